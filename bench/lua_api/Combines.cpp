// What element combines add to the work that they cannot avoid: moving nodes, creating effects and reading fields.

#include <benchmark/benchmark.h>

#include <limits>

#include "bench/Ratio.h"
#include "data/stream/RecordArchive.h"
#include "tests/support/ElementFixture.h"
#include "tests/support/EngineFixture.h"
#include "tests/support/TestLua.h"

using namespace LightQz;
using runtime::Vec3;

namespace {

class Combines : public ElementContent<ObjectContent<EngineFixture>> {
public:
    Combines() {
        StartEngine();
        AddObjectRows();
        Load(kSpark);
        m_caster = ReadyDisplay(kHero, {0, 0}).GetDisplayHandle();
        m_target = ReadyDisplay(kHero, {0, 100000}).GetDisplayHandle();
    }

    bool AFrameOfFlights() {
        constexpr float kStep = 1e-4f;
        AddTrack(1, eElementType::eLinerFly3D);
        Definition(1)._fLifeTime = std::numeric_limits<float>::max();
        for (int i = 0; i < 255; ++i) {
            auto request = Take<ElementCombineLocation>();
            request->_uElementCombineID = 1;
            request->_uHandleSrc = m_caster;
            request->_uHandleDest = m_target;
            request->_fOutterLifeTime = std::numeric_limits<float>::max();
            Elements()._CreateElementCombine(std::move(request), true);
        }
        Frames(4);
        std::vector<runtime::Transform*> nodes;
        for (const EffectObject* effect : Effects()) {
            nodes.push_back(&effect->GetObject()->Transform());
        }
        const runtime::Transform& goal = Registry().GetDisplayObject(m_target)->GetNode()->Transform();

        const bool ok = WithinRatio(
            "A frame of 255 flights", 2, [&] { Elements().SingletonUpdate(0, kStep); },
            [&] {
                for (runtime::Transform* node : nodes) {
                    const Vec3 from = node->LocalPosition(), to = goal.Position();
                    node->SetLocalPosition(from + runtime::Normalize(to - from) * (8 * kStep));
                    node->LookAt(to);
                }
            });
        const bool allFlying = Effects().size() == 255;
        Elements()._ClearAllElementCombine(true, true);
        return ok && allFlying;
    }

    bool AWarmSkillFromLua() {
        constexpr int kPlays = 100;
        AddSkill(2);
        TestLua lua;
        lua.Run(R"(
            local Bridge = luaBridge.manager.ElementBridgeManager
            function Play(caster, target)
                return Bridge.CreateElementCombine(2, caster, target, 0, 0, 0, 0, 0, 9, 0, 0, false, 0, 0, 0, 1, 1, 1, false, 0,
                                                   "", "", "", "", false, "", 0, 0, 0, 0, 0, true, 1, 0)
            end
            function Delete(handle) Bridge.DeleteElementCombine(handle, true) end)");
        const auto play = lua.State().Global("Play"), remove = lua.State().Global("Delete");
        const auto readyEffects = [] {
            ObjectWrapper::ResetInitNum();
            Registry().SingletonUpdate(0, 0.01f);
        };
        return WithinRatio(
            "100 skills of three effects", 2.2,
            [&] {
                for (int i = 0; i < kPlays; ++i) {
                    const auto handle = play.Call<uint32_t>(m_caster, m_target);
                    Elements().SingletonUpdate(0, 0.01f);
                    readyEffects();
                    remove.Call(handle);
                }
            },
            [&] {
                for (int i = 0; i < kPlays; ++i) {
                    const uint32_t handles[] = {CreateObject(kSpark).GetObjectHandle(),
                                                CreateObject(kSpark).GetObjectHandle(),
                                                CreateObject(kSpark).GetObjectHandle()};
                    readyEffects();
                    for (const uint32_t handle : handles) {
                        Registry()._DeleteObject(handle, false, true);
                    }
                }
            });
    }

    static bool ReadingTheData() {
        constexpr int kCount = 5000;
        AddSkill(3);
        RuvoStream file(std::vector<uint8_t>(), false);
        file.WriteInt(ELEMENT_GLOBAL_DATA::s_curVersion);
        file.WriteString("");
        file.WriteInt(kCount);
        RecordArchive archive(file, RecordArchive::Write);
        ELEMENTCOMBINE_DATA& data = Definition(3);
        for (data._uID = 1; data._uID <= kCount; ++data._uID) {
            data.Fields(archive);
        }
        const std::vector<uint8_t> bytes = file.PopBuffer().Take();

        return WithinRatio(
            "Reading 5,000 combines", 3.3,
            [&] {
                auto resource = std::make_unique<ElementCombineResource>(nullptr);
                RuvoStream stream(bytes, true);
                resource->ReadFromStream(stream);
                return resource;
            },
            [&] {
                RuvoStream stream(bytes, true);
                ReadFields(stream, "isi");
                for (int i = 0; i < kCount; ++i) {
                    ReadSkillFields(stream);
                }
            });
    }

private:
    void TestBody() override {}

    static void AddSkill(int id) {
        AddTrack(id, eElementType::eAttachPos);
        AddTrack(id, eElementType::eLinerFly3D);
        AddTrack(id, eElementType::eAttachPos)._bPosBindSource = false;
    }

    /// Reads a string for each "s", a bool for each "b", an int for each "i" and a float for each "f".
    template <std::size_t N>
    static void ReadFields(RuvoStream& stream, const char (&kinds)[N]) {
#pragma GCC unroll 64
        for (std::size_t i = 0; i + 1 < N; ++i) {
            switch (kinds[i]) {
                case 's': benchmark::DoNotOptimize(stream.ReadString()); break;
                case 'b': benchmark::DoNotOptimize(stream.ReadBool()); break;
                case 'i': benchmark::DoNotOptimize(stream.ReadInt()); break;
                default: benchmark::DoNotOptimize(stream.ReadFloat());
            }
        }
    }
    static void ReadSkillFields(RuvoStream& stream) {
        ReadFields(stream, "sissfbibbbbbbfi");
        for (const bool isFlight : {false, true, false}) {
            ReadFields(stream, "siffbiiiibbbbisbb");
            if (isFlight) {
                ReadFields(stream, "fffbibibbfbifffbffffffbffffffbffffffbfffi");
            } else {
                ReadFields(stream, "fffbbbffffff");
            }
        }
        ReadFields(stream, "isbsbsb");
    }

    uint32_t m_caster = 0, m_target = 0;
    const runtime::ScopedAssign<int32_t> starts_{EngineQualitySet::s_InitObjectSpeed, 1000};
    const runtime::ScopedAssign<int32_t> instances_{EngineQualitySet::s_InstObjectSpeed, 1000};
};

}  // namespace

int main() {
    Combines combines;
    bool ok = combines.AWarmSkillFromLua();
    ok &= combines.AFrameOfFlights();
    ok &= Combines::ReadingTheData();
    return ok ? 0 : 1;
}
