#include <algorithm>
#include <cmath>

#include "data/stream/ElementRuvoText.h"
#include "render/camera/CameraWorld.h"
#include "runtime/core/Numbers.h"
#include "tests/support/Allocations.h"
#include "tests/support/ElementFixture.h"

namespace {

using namespace LightQz;

/// Sets the track's duration and all its speeds, times and distances to 0, by changing its text form.
void ZeroAllNumbers(std::unique_ptr<ELEMENTDATA>& record) {
    constexpr int kHeadItems = 13;
    ElementRuvoText text, zeros;
    record->SaveToTxt(text);
    for (int item = 0; text.ReadAvailable(); ++item) {
        const std::string value = text.ReadString();
        const bool keep = item < kHeadItems || !runtime::ParseFloat(value);
        zeros.WriteString(keep || dynamic_cast<POST_EFFECT_ELEMENTDATA*>(record.get()) != nullptr ? value : "0");
    }
    auto zeroed = ELEMENTDATA::LoadAndNewByStr(zeros);
    zeroed->_fEndTime = zeroed->EndTimeIsInvalid() ? zeroed->_fEndTime : zeroed->_fBeingTime;
    if (auto* resource = dynamic_cast<RESOURCE_ELEMENTDATA*>(zeroed.get())) {
        resource->_uResID = static_cast<RESOURCE_ELEMENTDATA&>(*record)._uResID;
    }
    record = std::move(zeroed);
}

class ElementInterruption : public ElementFixture {
protected:
    enum Variant { kPlain, kZeros, kRepeating, kVariants };
    enum Blow { kDeleteCaster, kDeleteTarget, kDeleteCombine, kBlows };
    static constexpr int kFrames = 6;
    static constexpr double kStep = 0.1;

    void Define(int id, eElementType type, Variant variant) {
        AddTrack(id, type, 0.15f, 0.45f);
        Keys(id).offsetFrame._keyFrames = {{0, {9, 0, 0}}, {0, {12, 0, 0}}, {0.3f, {15, 0, 0}}};
        Definition(id)._bRepeat = variant == kRepeating;
        if (variant == kZeros) {
            ZeroAllNumbers(Definition(id)._listElement[0]);
        }
    }

    void PlayAndInterrupt(int id, Blow blow, int frame) {
        ElementCombineLocation& request = Request(id);
        request._vDestPos = {0, 0, 2};
        request._uDropItemHandleID = request._uItemFlyHandleID = target;
        request._uOthers = {target};
        Caster().SetPosXYZ(0, 0, 0);
        Target().SetPosXYZ(0, 0, 2);
        const uint32_t handle = Play(request);
        RunChecked(frame);
        if (blow == kDeleteCombine) {
            Elements()._DeleteElementCombine(handle, frame % 2 == 0);
        } else {
            Registry().DeleteDisplayObject(blow == kDeleteCaster ? caster : target);
            RunChecked(2);
            Elements()._DeleteElementCombine(handle, true);
            (blow == kDeleteCaster ? caster : target) = ReadyDisplay().GetDisplayHandle();
        }
        Caster().SetShow(true);
        Frames();
        EXPECT_EQ(Effects().size(), 0u);
    }

    void RunChecked(int frames) {
        for (int i = 0; i < frames; ++i) {
            Frames(1, kStep);
            for (const auto& entry : Registry()._GetObjectMap(false)) {
                if (const runtime::Node* node = entry.second->GetObject()) {
                    ASSERT_TRUE(std::isfinite(runtime::Length(node->Transform().ToWorld({1, 1, 1})))) << node->Name();
                }
            }
        }
    }
};

TEST_F(ElementInterruption, EveryTrackSurvivesLosingItsCasterItsTargetOrItsCombineInAnyFrame) {
    Start();
    const auto spark = Load(kSpark);
    int id = 0;
    for (int type = 1; type < ElementType::kCount; ++type) {
        for (int variant = 0; variant < kVariants; ++variant) {
            Define(++id, static_cast<eElementType>(type), static_cast<Variant>(variant));
            for (int blow = 0; blow < kBlows; ++blow) {
                for (int frame = 0; frame <= kFrames && !HasFailure(); ++frame) {
                    SCOPED_TRACE(testing::Message() << "type " << type << ", variant " << variant << ", blow " << blow
                                                    << ", frame " << frame);
                    Registry().SetMVPObject(caster);
                    PlayAndInterrupt(id, static_cast<Blow>(blow), frame);
                }
            }
        }
    }
    for (const runtime::LogLine& line : log.Lines()) {
        ASSERT_NE(line.level, runtime::LogLevel::Exception) << line.text;
    }
    EXPECT_FALSE(RenderSingleton::Inst->GetCameraWorld(eWorldType::eTrueWorld)->IsInCameraShake());
    EXPECT_EQ(PostEffectSingleton::Inst->GetPostEffect(eWorldType::eTrueWorld, ePostEffectType::eSceneDistortion),
              nullptr);
    Registry().OnLowMemoryCallback();  // It empties the caches.
    EXPECT_EQ(spark->GetRef(), 3);     // The manager's, the fixture's and this test's.
}

TEST_F(ElementInterruption, AThousandRoundsOfCombinesLeaveNothingBehind) {
    constexpr int kTypes = ElementType::kCount - 1, kEndings = 4;
    Start();
    for (int type = 1; type <= kTypes; ++type) {
        Define(type, static_cast<eElementType>(type), kPlain);
        Definition(type)._fLifeTime = 0.5f;
    }
    // The number of runtime objects and of bytes in use after so many rounds.
    const auto play = [this](int rounds) {
        for (int round = 0; round < rounds; ++round) {
            Registry().SetMVPObject(caster);
            Caster().SetPosXYZ(0, 0, 0);
            Target().SetPosXYZ(0, 0, 2);
            ElementCombineLocation& request = Request(1 + round % kTypes);
            request._vDestPos = {0, 0, 2};
            request._uDropItemHandleID = request._uItemFlyHandleID = target;
            request._uOthers = {target};
            const uint32_t handle = Play(request);
            const int ending = round / kTypes % kEndings;
            Frames(ending == 0 ? 10 : 3, kStep);
            if (ending == 3) {
                Elements()._ClearAllElementCombine(true, true);
            } else if (IsPlaying(handle)) {
                Elements()._DeleteElementCombine(handle, ending == 1);
            }
            events.clear();
            log.Clear();
        }
        Frames(10, 1);
        Registry().OnLowMemoryCallback();
        runtime::UnloadUnusedAssets();
        Frames(3);
        const auto objects = std::ranges::count_if(runtime::ObjectTable::All(),
                                                   [](const runtime::Object* object) { return object != nullptr; });
        return std::pair(objects, Allocations::BytesInUse());
    };
    const auto [objectsBefore, bytesBefore] = play(2 * kTypes * kEndings);
    const auto [objects, bytes] = play(1000);
    EXPECT_EQ(objects, objectsBefore);
    EXPECT_LT(bytes, bytesBefore + 1000);
}

}  // namespace
