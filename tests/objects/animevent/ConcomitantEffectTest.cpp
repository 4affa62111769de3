#include "objects/animevent/ConcomitantEffectManager.h"
#include "objects/animevent/ConcomitantResource.h"
#include "objects/engine/AnimationObject.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

class ConcomitantEffectTest : public ObjectFixture {
protected:
    /// The figure's run has a spark at (1, 2, 3) from 0.5 s to 1.5 s, and a shake for the first second.
    static Bytes File() {
        Bytes file = Bytes().Int(2, 77, 0, kFigure, 1, 0, 3, 0, 0, 5).Float(0, 0, 0, 0, 0, 0, 1, 2, 3);
        file.Int(1, 5).Text("sparks").Text("").Text("spark").Text("").Int(kSpark).Float(0.5f, 0, 1, 0, 0);
        return file.Byte(1).Byte(1).Float(1).Byte(0).Byte(1);
    }
    bool StartWith(const Bytes& file) {
        AddCompressedFile({.id = 12, .name = "concomitantevent", .type = "ccevent", .url = "bytes/"}, file.all);
        Start();
        return Load(12)->IsLoaded();
    }
    static ObjectWrapper* Spark() {
        for (const auto& [handle, object] : Registry()._GetObjectMap(false)) {
            if (object->GetObjectBaseInfo()->m_uResID == kSpark) {
                return object.Get();
            }
        }
        return nullptr;
    }
    static bool Shaking() { return RenderSingleton::Inst->GetCameraWorld(eWorldType::eTrueWorld)->IsInCameraShake(); }
    static AnimationObject& RunningFigure() {
        auto& figure = ReadyObject<AnimationObject>(kFigure);
        figure.PlayAnimationFade(kRun, 0, true);
        FramesUntil([&figure] { return figure.IsAnimStarted(kRun); });
        return figure;
    }
};

TEST_F(ConcomitantEffectTest, TheChannelsStartAndEndAtTheirTimes) {
    ASSERT_TRUE(StartWith(File()));
    EXPECT_EQ(ConcomitantEffectData::FindTable(77, 0), nullptr);
    AnimationObject& figure = RunningFigure();
    EXPECT_TRUE(Shaking());
    Frames(22);
    EXPECT_EQ(Spark(), nullptr);
    FramesUntil([] { return Spark() != nullptr; });
    EXPECT_EQ(Spark()->GetPos(), (runtime::Vec3{1, 2, 3}));
    figure.SetPos({5, 0, 6});
    Frames(30);
    EXPECT_EQ(Spark()->GetPos(), (runtime::Vec3{5, 0, 6}));
    EXPECT_FALSE(Shaking());
    Frames(23);
    EXPECT_EQ(Spark(), nullptr);
    EXPECT_EQ(ConcomitantEffectManager::Inst->Count(), 0u);
}

TEST_F(ConcomitantEffectTest, DeletingTheOwnerEndsTheEffect) {
    ASSERT_TRUE(StartWith(File()));
    for (const bool cache : {false, true}) {
        AnimationObject& figure = RunningFigure();
        FramesUntil([] { return Spark() != nullptr; });
        Registry()._DeleteObject(figure.GetObjectHandle(), false, cache);
        Frames(2);
        EXPECT_EQ(Spark(), nullptr) << cache;
        EXPECT_FALSE(Shaking());
        EXPECT_EQ(ConcomitantEffectManager::Inst->Count(), 0u);
    }
}

TEST_F(ConcomitantEffectTest, AnEffectThatEndsKeepsTheShakeOfALaterOne) {
    ASSERT_TRUE(StartWith(File()));
    const AnimationObject& first = RunningFigure();
    RunningFigure();
    Registry()._DeleteObject(first.GetObjectHandle(), false, false);
    Frames(2);
    EXPECT_TRUE(Shaking());
}

TEST_F(ConcomitantEffectTest, ATruncatedFileLeavesNoTables) {
    Bytes file = File();
    file.all.pop_back();
    EXPECT_FALSE(StartWith(file));
    EXPECT_EQ(ConcomitantEffectData::FindTable(kFigure, 0), nullptr);
}

}  // namespace
}  // namespace LightQz
