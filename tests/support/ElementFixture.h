#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "elements/ElementCombineLocation.h"
#include "elements/ElementCombineSingleton.h"
#include "elements/records/CharacterRecords.h"
#include "elements/records/ElementCombineData.h"
#include "elements/records/ElementCombineResource.h"
#include "elements/records/FlightRecords.h"
#include "elements/records/ScreenRecords.h"
#include "elements/tracks/ElementTrackFactory.h"
#include "objects/engine/EffectObject.h"
#include "objects/sound/SoundSingleton.h"
#include "render/post/PostEffectSingleton.h"
#include "tests/render/effects/trails/EffectRecords.h"
#include "tests/support/ObjectFixture.h"

/// Adds empty element data, a beam and a bolt to the cast of `Base`, which derives from `ObjectContent`, and lets a
/// test define combines in code.
template <class Base>
class ElementContent : public Base {
protected:
    using eElementType = LightQz::eElementType;
    static constexpr int kElementData = 6, kBeam = 30000002, kBolt = 30000003;

    ElementContent() {
        this->AddCompressedFile({.id = kElementData, .name = "element", .type = "element", .url = "bytes/"},
                                Bytes().Int(LightQz::ELEMENT_GLOBAL_DATA::s_curVersion).Text("").Int(0).all);
        this->AddTemplate(kBeam, "beam", "effect", {.nodes = {{1, "beam", -1, BeamRecord(0, {})}}});
        this->AddTemplate(kBolt, "bolt", "effect", {.nodes = {{1, "bolt", -1, BoltRecord(0, {})}}});
    }

    static LightQz::ElementCombineSingleton& Elements() { return *LightQz::ElementCombineSingleton::Inst; }

    /// The definition with this id, which is created if necessary.
    static LightQz::ELEMENTCOMBINE_DATA& Definition(int id) {
        Elements().GetElementResource()->TryCreateEC(id, "test", "");
        return *Elements().GetElementResource()->GetElementCombineData(id);
    }
    /// Appends a root track whose index is its position. A resource track shows the spark, a beam or a bolt.
    template <class Record = LightQz::ELEMENTDATA>
    static Record& AddTrack(int id, eElementType type, float begin = 0, float end = 1) {
        LightQz::ELEMENTCOMBINE_DATA& data = Definition(id);
        auto& record = *data._listElement.emplace_back(LightQz::ElementTrackFactory::CreateElementData(type));
        record._nSelfIndex = static_cast<int>(data._listKeys.size());
        record._fBeingTime = begin;
        record._fEndTime = record.EndTimeIsInvalid() ? LightQz::ELEMENT_GLOBAL_DATA::MAX_TIME_VALUE : end;
        if (auto* resource = dynamic_cast<LightQz::RESOURCE_ELEMENTDATA*>(&record)) {
            resource->_uResID = type == eElementType::eLinkObject     ? kBeam
                                : type == eElementType::eLightingBolt ? kBolt
                                                                      : Base::kSpark;
            resource->_sResName = "spark";
        }
        data._listKeys.emplace_back();
        return dynamic_cast<Record&>(record);
    }
    /// The keys of the track that was added last.
    static LightQz::FrameKeyElementData& Keys(int id) { return Definition(id)._listKeys.back(); }

    /// The effect objects that exist now.
    static std::vector<LightQz::EffectObject*> Effects() {
        std::vector<LightQz::EffectObject*> effects;
        for (const auto& entry : Base::Registry()._GetObjectMap(false)) {
            if (auto* effect = dynamic_cast<LightQz::EffectObject*>(entry.second.Get())) {
                effects.push_back(effect);
            }
        }
        return effects;
    }
};

/// The element service with a caster at the origin and a target at (0, 0, 10), without the engine facade. The effects
/// are loaded, so an effect object is ready one frame after its creation.
///
///     Start();
///     AddTrack<FLIGHT_LINER_ELEMENTDATA>(1, eFly)._fSpeed = 5;
///     Play(Request(1));
class ElementFixture : public ElementContent<ObjectFixture> {
protected:
    ElementFixture() {
        AddService<LightQz::SoundSingleton>().InitSingleton();
        AddService<LightQz::PostEffectSingleton>().InitSingleton();
        AddService<LightQz::ElementCombineSingleton>().InitSingleton();
    }
    ~ElementFixture() override { StopServices(); }  // Shutting down raises callbacks that write to `events`.

    void Start() {
        ObjectFixture::Start();
        for (const int id : {kElementData, kSpark, kBeam, kBolt}) {
            Load(id);
        }
        Elements().OnEngineInitedAndProLoadResLoaded();
        caster = ReadyDisplay(kHero, {0, 0}).GetDisplayHandle();
        target = ReadyDisplay(kHero, {0, 10}).GetDisplayHandle();
        log.Clear();
    }
    LightQz::DisplayObjectQz& Caster() const { return *Registry().GetDisplayObject(caster); }
    LightQz::DisplayObjectQz& Target() const { return *Registry().GetDisplayObject(target); }

    /// A request from the caster to the target, which `Play` takes over. Its callbacks add "hit 0", "time 0", "end 0"
    /// and "done" to `events`.
    LightQz::ElementCombineLocation& Request(int id) {
        using Location = LightQz::ElementCombineLocation;
        Location& request = *LightQz::Take<Location>().release();
        request._uElementCombineID = id;
        request._uHandleSrc = caster;
        request._uHandleDest = target;
        request._vDestPos = {0, 0, 10};
        request._fReduceBlankTime = 0;
        request._bUnitizationTime = false;
        const auto noteHit = [this](std::string kind) {
            return [this, kind](uint32_t, Location&, int32_t track, eElementType) {
                events.push_back(kind + std::to_string(track));
                return true;
            };
        };
        request._ElementHitTarget = noteHit("hit ");
        request._ElementConfigTimeHitTarget = noteHit("time ");
        request._ElementItemTrackEnd = [this](int32_t track, Location&, eElementType) {
            events.push_back("end " + std::to_string(track));
        };
        request._ElementCombineEnd = [this](Location&) { events.push_back("done"); };
        return request;
    }
    static uint32_t Play(LightQz::ElementCombineLocation& request, bool autoDelete = true) {
        return Elements()._CreateElementCombine(LightQz::Pooled<LightQz::ElementCombineLocation>(&request), autoDelete);
    }
    static bool IsPlaying(uint32_t handle) { return Elements().GetSerial(handle) != 0; }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    uint32_t caster = 0, target = 0;
    std::vector<std::string> events;

private:
    const runtime::ScopedAssign<int32_t> starts_{LightQz::EngineQualitySet::s_InitObjectSpeed, 1000};
    const runtime::ScopedAssign<int32_t> instances_{LightQz::EngineQualitySet::s_InstObjectSpeed, 1000};
};
