/*
 * Checks the flat quads that are drawn in shared meshes, from the pool that keeps their records up
 * to the pixels on the screen, and the effects attached to a camera. UIObjectFactory creates the
 * quads and returns ids whose range tells the type, such as 100000000 for the first shadow and
 * 400000000 for the first single quad. Later calls need only the id to move, colour or remove a
 * quad. Changes become visible when a frame runs, so each test runs frames before it reads a
 * pixel.
 */
#include "objects/overlays/CameraEffect.h"
#include "objects/overlays/quads/BottomShadowObjectList.h"
#include "objects/overlays/quads/UICombineObjectList.h"
#include "objects/overlays/quads/UIObjectFactory.h"
#include "tests/objects/overlays/OverlayFixture.h"
#include "tests/support/BundleWriter.h"

namespace LightQz {
namespace {

using enum eCombineType;

TEST(CombinePlanePoolTest, OverflowRecordsMoveIntoFreedSlotsAndKeepTheirIds) {
    const runtime::Log::Capture log;
    // The limit is 10 drawn records. Ids 0 to 9 get a slot, and 10 and 11 are kept but not drawn.
    CombinePlaneInfoLimitPool pool(10);
    for (int32_t id = 0; id < 12; ++id) {
        ASSERT_EQ(pool.CreateCombineBase(), id);
        pool.SetVertex(id, float(id), 0, 1, 1);
    }
    EXPECT_EQ(pool.GetRenderCount(), 10);
    EXPECT_FALSE(pool.GetDataById(10)->m_bIsRender);

    EXPECT_TRUE(pool.RemoveObject(5));
    // Record 10 takes over the slot of the removed record 5 with its vertex data, and callers can
    // go on using id 10.
    EXPECT_EQ(pool.GetDataById(10), pool.GetList()[5]);
    EXPECT_EQ(pool.GetList()[5]->m_vertex, (runtime::Vec4{10, 0, 1, 1}));
    EXPECT_FALSE(pool.RemoveObject(5));
    EXPECT_EQ(pool.CreateCombineBase(), 5);
    // Id 5 is free again, but its slot is taken, so the new record waits without one and starts
    // with cleared values.
    EXPECT_EQ(pool.GetDataById(5)->m_iIndex, 0);
    EXPECT_EQ(pool.GetDataById(5)->m_vertex, runtime::Vec4());

    // Slots are reused in the order in which they were freed, and ids in the opposite order.
    for (const int32_t id : {5, 11, 7, 3}) {
        pool.RemoveObject(id);
    }
    // Records 5 and 11 had no slot, so removing them frees none. Slots 7 and 3 become empty with
    // nobody left to fill them: 10 - 2 = 8.
    EXPECT_EQ(pool.GetRenderCount(), 8);
    EXPECT_EQ(pool.CreateCombineBase(), 3);
    // Id 3 was freed last and slot 7 was freed first, so the new record combines the two.
    EXPECT_EQ(pool.GetDataById(3)->m_iIndex, 7);
    pool.Reset();
    EXPECT_EQ(pool.CreateCombineBase(), 0);
    EXPECT_EQ(pool.GetRenderCount(), 1);
}

class CombinedQuadsTest : public OverlayFixture {
protected:
    CombinedQuadsTest() {
        // A white shadow can be told from the black background, where a dark one could not.
        runtime::Image white(2, 2);
        std::ranges::fill(white.pixels, 255);
        AddFile({.id = 4, .name = "shadow", .type = "tex"},
                BundleWriter().Add("shadow", runtime::AssetKind::Image, runtime::EncodePng(white)).Bytes());
        quads.InitSingleton();
        Start();
    }

    UIObjectFactory& quads = AddService<UIObjectFactory>();
};

TEST_F(CombinedQuadsTest, GroundShadowsAppearUnderDisplaysOnceTheSceneHasLoaded) {
    static bool sceneLoaded;
    // A static keeps its value after the test, so it must be reset for a repeated run in the same
    // process.
    sceneLoaded = false;
    PhysicsWorld::s_IsActiveWorldInited = [] { return sceneLoaded; };
    MainCamera().Transform().SetPosition({kWidth / 2, 20, kHeight / 2});
    // Looking straight down from above the middle makes screen positions match ground positions.
    MainCamera().Transform().SetEuler({90, 0, 0});
    // No shadow list exists before the quality level is set, so there is no id to return, and -1
    // is rejected by later calls.
    EXPECT_EQ(quads.CreateCombineObject(eCT_Shadow, 0, 0, 1, 1), -1);
    EXPECT_FALSE(quads.SetVertex(-1, 0, 0, 1, 1));

    Registry().OnEngineQualityLevelChange(1);
    const int32_t id = quads.CreateCombineObject(eCT_Shadow, 50, 30, 20, 10);
    EXPECT_EQ(id, 100000000);
    const std::shared_ptr<Resource> texture = Load(4);
    Frames(2);
    EXPECT_EQ(Seen(50, 30), runtime::kBlack);
    sceneLoaded = true;
    Frames(1);
    // The shadow spans 40 to 60 in x and 25 to 35 in y, so (58, 33) is inside and (50, 37) is
    // outside.
    EXPECT_EQ(Seen(58, 33), runtime::kWhite);
    EXPECT_EQ(Seen(50, 37), runtime::kBlack);

    quads.SetOffsetXY(id, 150, 80);
    Frames(1);
    EXPECT_EQ(Seen(50, 30), runtime::kBlack);
    EXPECT_EQ(Seen(150, 80), runtime::kWhite);
    quads.RemoveObject(id);
    Frames(1);
    EXPECT_EQ(Seen(150, 80), runtime::kBlack);

    const int32_t references = texture->GetRef();
    // Level 2 removes the whole list, which must release its texture and make its ids invalid.
    Registry().OnEngineQualityLevelChange(2);
    EXPECT_FALSE(quads.SetOffsetXY(id, 0, 0));
    EXPECT_EQ(texture->GetRef(), references - 1);
    EXPECT_TRUE(Drawing("BottomShadowObject").empty());
}

TEST_F(CombinedQuadsTest, AShieldedDisplayHasNoGroundShadow) {
    const runtime::ScopedAssign lowQuality(EngineQualitySet::s_QLevel, 0);
    Registry().OnEngineQualityLevelChange(0);
    AddDisplayRow(10, kFigure)._bNeedShadow = true;
    DisplayObjectQz& display = ReadyDisplay(10);
    const CombinePlaneObjectListBase& shadows = *quads.GetCombineObject(eCT_Shadow);
    EXPECT_EQ(shadows.GetRenderCount(), 1);
    display.SetbShield(true);
    EXPECT_EQ(shadows.GetRenderCount(), 0);
    // Applying the settings again must not bring back the shadow of a shielded display.
    display.ApplyShadowSetting();
    EXPECT_EQ(shadows.GetRenderCount(), 0);
    display.SetbShield(false);
    EXPECT_EQ(shadows.GetRenderCount(), 1);
}

TEST_F(CombinedQuadsTest, OnlyAFigureThatIsSeenHasAGroundShadow) {
    PhysicsWorld::s_IsActiveWorldInited = [] { return true; };
    MainCamera().Transform().SetPosition({kWidth / 2, 20, kHeight / 2});
    MainCamera().Transform().SetEuler({90, 0, 0});
    const runtime::ScopedAssign lowQuality(EngineQualitySet::s_QLevel, 0);
    Registry().OnEngineQualityLevelChange(0);
    AddDisplayRow(10, kFigure)._bNeedShadow = true;
    DisplayObjectQz& display = ReadyDisplay(10, {50, 30});
    display.SetFakeShadowSize(20);
    const auto hasShadow = [] {
        // Each call runs two frames first, so the pixel shows the state after the latest change.
        Frames(2);
        return Seen(58, 33) == runtime::kWhite;
    };
    FramesUntil(hasShadow);
    for (const float alpha : {0.0f, 1.0f}) {
        // Alpha 0 removes the shadow, and alpha 1 must bring it back without any other call.
        display.ForceSetAlpha(alpha);
        EXPECT_EQ(hasShadow(), alpha > 0);
    }
    display.SetShow(false);
    EXPECT_FALSE(hasShadow());
}

TEST_F(CombinedQuadsTest, ImageListsAddMeshesAsNeededAndPruneThemLater) {
    auto list = std::make_unique<UICombineObjectList>(eCT_ImageTrans);
    list->SetTexture(Swatches());
    ASSERT_TRUE(quads.AddCombineObject(std::move(list)));
    // A second list of the same type is refused.
    EXPECT_FALSE(quads.AddCombineObject(std::make_unique<UICombineObjectList>(eCT_ImageTrans)));
    std::vector<int32_t> ids;
    // One mesh holds 80 images, so the last of these 81 needs a second mesh.
    for (int i = 0; i < 81; ++i) {
        ids.push_back(quads.CreateCombineObject(eCT_ImageTrans, 0, 0, 0, 0));
    }
    quads.SetVertex(ids[80], -1, 1, 1, 1);  // the lower left quarter
    quads.SetUV(ids[80], 0, 0, 0.5f, 1);
    Frames(1);
    ASSERT_EQ(Drawing("UICombineObject").size(), 2u);
    const runtime::Ref second = Drawing("UICombineObject")[1];
    const runtime::Ref material = second->SharedMaterial();
    EXPECT_EQ(Seen(50, 40), kRed);
    EXPECT_EQ(Seen(50, 10), kGreen);

    quads.RemoveObject(ids[3]);
    Frames(1);
    EXPECT_EQ(Drawing("UICombineObject").size(), 1u);
    // The last image has moved into the freed place in the first mesh. It looks the same, although
    // one renderer fewer is drawing.
    EXPECT_EQ(Seen(50, 40), kRed);
    // Without a camera nothing is drawn, and the spare mesh ages. It survives 400 frames but is
    // gone, with its material, after 1100.
    MainCamera().SetEnabled(false);
    Frames(400);
    EXPECT_TRUE(second);
    Frames(700);
    EXPECT_FALSE(second);
    EXPECT_FALSE(material);
}

TEST_F(CombinedQuadsTest, SingleQuadsAreUprightAndReuseTheOldestFreedId) {
    const runtime::Ref texture = Swatches()->MainTexture();
    const int32_t ui = quads.CreateObject(texture.Get(), true), other = quads.CreateObject(texture.Get(), false);
    EXPECT_EQ(ui, 400000000);
    quads.SetVertex(ui, -1, -1, 1, 2);
    quads.SetUV(ui, 0, 0, 0.5f, 1);
    quads.SetVertex(other, 0, -1, 1, 2);
    quads.SetUV(other, 0.5f, 0, 0.5f, 1);
    Frames(1);
    EXPECT_EQ(Seen(50, 90), kRed);
    EXPECT_EQ(Seen(150, 50), kBlue);

    quads.SetVisibleByType(eCT_Object, false);
    Frames(1);
    EXPECT_EQ(Seen(50, 10), kGreen);
    // Hiding the type affects the quad created with false. The other one, on the left, stays
    // visible.
    EXPECT_EQ(Seen(150, 50), runtime::kBlack);

    quads.RemoveObject(other);
    quads.RemoveObject(ui);
    EXPECT_FALSE(quads.SetRGBA(ui, 1, 1, 1, 1));
    // `other` was removed first, so its id is given out first.
    EXPECT_EQ(quads.CreateObject(nullptr, true), other);
    // This id belongs to the shadows, which can only be shown or hidden as a whole type.
    quads.SetVisibleById(100000000, false);
    EXPECT_TRUE(log.Contains("请使用SetVisibleByType"));
}

TEST_F(CombinedQuadsTest, CameraEffectsAreCreatedOnceAndReleased) {
    runtime::Node* root = runtime::Node::Create("Root");
    root->Transform().SetEuler({0, 90, 0});
    CameraEffect(eWorldType::eTrueWorld, root).ActiveCameraEffect(true, kSword);  // It ends while the load is pending.
    CameraEffect effects(eWorldType::eTrueWorld, root);
    effects.ActiveCameraEffect(true, kSpark);
    // Asking twice must create one effect and take one reference, so the single call below that
    // switches it off releases everything.
    effects.ActiveCameraEffect(true, kSpark);
    Load(kSword);
    const std::shared_ptr<Resource> spark = Load(kSpark);
    const std::vector<runtime::Renderer*> shown = runtime::All<runtime::Renderer>();
    // The sword's load ended after its owner was gone, so only the spark may appear.
    ASSERT_EQ(shown.size(), 1u);
    // The root's quarter turn about y carries an offset of ten along its own z axis to the world's
    // x axis.
    EXPECT_LT(Length(shown[0]->Transform().Position() - runtime::Vec3{10, 0, 0}), 0.001f);

    const int32_t references = spark->GetRef();
    effects.ActiveCameraEffect(false, kSpark);
    EXPECT_EQ(spark->GetRef(), references - 1);
    EXPECT_TRUE(runtime::All<runtime::Renderer>().empty());
}

}  // namespace
}  // namespace LightQz
