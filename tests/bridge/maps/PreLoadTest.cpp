/*
 * Exercises the engine's resource preloading through reference counts, lock flags, progress and
 * callbacks. Each test calls Start before its first request, then runs frames until the loads
 * finish, and compares what is held before and after unlocking. A handle the test loads itself
 * serves as a control: its reference has to survive every release made by the preloader.
 */
#include <gmock/gmock.h>

#include "tests/support/ElementFixture.h"
#include "tests/support/MapFixture.h"

namespace {

using namespace LightQz;

class PreLoadTest : public ElementContent<MapFixture> {
protected:
    /// The references beyond that of the resource's manager, and whether it is locked.
    static std::pair<int, bool> Holds(int id) {
        // The lookup's own reference is given back before the count is read, so only the manager's
        // remains to subtract. An id without a resource yields {0, false}, the same as one that
        // nobody holds.
        const auto resource = Service().GetResource(id);
        Service().UnLoadResource(resource);
        return resource != nullptr ? std::pair(resource->GetRef() - 1, resource->IsLockResource())
                                   : std::pair(0, false);
    }
};

TEST_F(PreLoadTest, TheMapPreloadHoldsEachResourceOnceAndNeverReleasesMore) {
    Start();
    // The sword is listed twice on purpose: with ownSword the count must reach 2, not 3.
    AddDisplayRow(7, kSuit)._mapDefaultDisplay.Set(eBoneName{}, {kSword, kSword});
    const auto ownSword = Load(kSword);
    EXPECT_EQ(engine->GetPreLoadProgress(), 1);
    const std::vector<int32_t> displays{kHero, kStatue, 404};
    engine->PreLoadResource(displays, {}, true, {});
    EXPECT_LT(engine->GetPreLoadProgress(), 1);
    FramesUntil([this] { return engine->GetPreLoadProgress() == 1; });
    engine->PreLoadResource(std::vector{7, kHero}, {}, true, {});
    EXPECT_LT(engine->GetPreLoadProgress(), 1) << "A completed preload starts again with further resources.";
    FramesUntil([this] { return engine->GetPreLoadProgress() == 1; });
    EXPECT_EQ(Holds(kFigure), std::pair(1, true));
    EXPECT_EQ(Holds(kFirstClip + kStand).first, 1);
    EXPECT_EQ(Holds(kFirstClip + kAttack).first, 0);
    EXPECT_EQ(Holds(kSword).first, 2);

    // The second pass repeats the same unlock, and kProp was never preloaded. Neither may push a
    // count below what others hold, so the sword stays at 1 for ownSword.
    for (int repeat = 0; repeat < 2; ++repeat) {
        engine->UnLockResource(std::vector<uint32_t>{55}, std::vector{kHero, kStatue, 7, kProp}, {});
        EXPECT_EQ(Holds(kFigure), std::pair(0, false));
        EXPECT_EQ(Holds(kSword).first, 1);
        EXPECT_EQ(engine->GetPreLoadProgress(), 1);
    }
    EXPECT_TRUE(engine->HasResourceByDisplayId(7));
    EXPECT_FALSE(engine->HasResourceByDisplayId(404));
    EXPECT_FALSE(engine->HasResourceBySceneId(404));
}

TEST_F(PreLoadTest, TheMapPreloadHoldsTheEffectsOfElementCombines) {
    Start();
    AddTrack(1, eElementType::eAttachBone);
    AddTrack(1, eElementType::eAttachPos);
    AddTrack(2, eElementType::eLinkObject);
    AddTrack<RESOURCE_ELEMENTDATA>(3, eElementType::eAttachPos)._uResID = 404;
    const std::vector<int32_t> combines{1, 2, 3, 99};

    engine->PreLoadResource({}, combines, true, {});
    EXPECT_LT(engine->GetPreLoadProgress(), 1);
    FramesUntil([this] { return engine->GetPreLoadProgress() == 1; });
    EXPECT_EQ(Holds(kSpark), std::pair(1, true));
    EXPECT_EQ(Holds(kBeam), std::pair(1, true));

    engine->UnLockResource({}, {}, combines);
    EXPECT_EQ(Holds(kSpark), std::pair(0, false));
    EXPECT_EQ(Holds(kBeam), std::pair(0, false));

    // The extra pack is not installed, and the element data does not say which effects are part of it.
    const runtime::ScopedAssign extraPack(GlobalConfig::s_bHasExtraPack, true);
    // No frames run here: a request whose only resource is missing has to report progress 1 at
    // once.
    engine->PreLoadResource({}, std::vector{3}, true, {});
    EXPECT_TRUE(log.Contains("预加载元素资源不存在,请检查是否在A包中, resID=404"));
    EXPECT_EQ(engine->GetPreLoadProgress(), 1);
}

TEST_F(PreLoadTest, OnlyTheLatestRequestCallsBackEvenIfOneOfItsFilesIsMissing) {
    catalogue.rows.push_back({.id = 20000099, .name = "absent", .type = "model", .extra = 1});
    Start();
    std::vector<int32_t> calls;
    const OnResLoaded loaded = [&calls](const runtime::Value& number) { calls.push_back(number.As<int32_t>()); };
    engine->PreLoadResources(std::vector{kSuit}, false, loaded, 1);
    engine->PreLoadResources(std::vector{kSword, 20000099}, true, loaded, 2);
    // Requests 1 and 3 both pass false, so 3 replaces 1, while request 2 passes true and is kept.
    // The empty list finishes first, giving 3, then 2.
    engine->PreLoadResources({}, false, loaded, 3);
    FramesUntil([&calls] { return calls.size() == 2; });
    // Extra frames give a late callback from request 1 the chance to show up.
    Frames(5);
    EXPECT_THAT(calls, testing::ElementsAre(3, 2));
    EXPECT_EQ(Holds(kSuit).first, 0);

    // The next request must not release again what has been unlocked.
    const auto ownSword = Load(kSword);
    engine->UnPreLoadResources(std::vector{kSword, kSword});
    engine->PreLoadResources(std::vector{kSuit}, false, {}, {});
    // The remaining 1 is ownSword; 0 would mean that the duplicate id or the following request
    // released a reference it did not own.
    EXPECT_EQ(Holds(kSword), std::pair(1, false));
}

}  // namespace
