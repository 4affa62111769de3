#include "objects/sprites/SpriteObject2D.h"

#include "components/effects/CustomAnimationController.h"
#include "objects/sprites/DisplayObject2D.h"
#include "objects/sprites/EffectObject2D.h"
#include "runtime/animation/Animator.h"
#include "runtime/graphics/Renderer.h"
#include "tests/objects/sprites/PlanarFixture.h"
#include "tests/support/BundleWriter.h"

namespace LightQz {
namespace {

TEST(SpriteRecordsTest, HeadingsSelectDirections) {
    const std::pair<float, int32_t> cases[] = {{0, 0},   {22.9f, 0}, {23, 1},  {67, 1},  {68, 2},   {202, 4},
                                               {203, 5}, {-22, 0},   {-23, 7}, {-90, 6}, {-427, 7}, {765, 1}};
    for (const auto& [heading, direction] : cases) {
        EXPECT_EQ(SpriteObject2D::DirectionOf(heading), direction) << heading;
    }
}

TEST(SpriteRecordsTest, ListsEndAtTheLastBarAndCountInPixels) {
    std::vector<SPRITEEXDATA> anchors;
    SPRITEEXDATA::StringToDataList("32_-64_0.5_9|12_-30||1_2_3", anchors);
    ASSERT_EQ(anchors.size(), 3U);
    EXPECT_EQ((runtime::Vec3{anchors[0].x, anchors[0].y, anchors[0].time}), (runtime::Vec3{0.5f, -1, 0.5f}));
    EXPECT_EQ(anchors[1].x, 0);
    EXPECT_THROW(SPRITEEXDATA::StringToDataList("a_b_c|", anchors), runtime::ParseError);

    std::vector<SPRITEFOOTINFO> feet;
    SPRITEFOOTINFO::StringToDataList("12.5_-30|7|", feet);
    EXPECT_EQ(SPRITEFOOTINFO::DataListToString(feet), "12.5_-30|0_0|");
}

/// A walker and a blade, which are both sprites. A frame is 4 units wide, and its opaque part is the square from x -1
/// to 0 and y -1 to 1: green while standing and blue while running.
class SpriteObject2DTest : public PlanarFixture<0> {
protected:
    static constexpr int kWalker = 20000011, kBlade = 20000012, kWalkerDisplay = 11, kBladeDisplay = 12;

    SpriteObject2DTest() {
        const Bytes animator = Bytes().Int(513, 9).Add(Blob(Bytes().Int(1).Byte(1).Float(1).Int(0, 0)));
        const TemplateSection body{.nodes = {{1, "body", -1, RendererRecord(8, 2, {}).Add(animator)}, {2, "foot", 1}}};
        AddTemplate(kWalker, "walker", "model", body);
        AddTemplate(kBlade, "blade", "model", body);
        for (const int model : {kWalker, kBlade}) {
            for (const int index : {kStand, kRun}) {
                AddFile({.id = AnimationOf(model, index),
                         .name = std::to_string(AnimationOf(model, index)),
                         .type = "overridecontroller",
                         .extra = index << 24 | 77,
                         .extraString = model == kWalker ? "0_0_0|0_0_0|64_64_0|0_0_0|0_0_0|" : "0_0_0|0_0_0|96_0_0|"},
                        AnimationBundle(index == kStand ? runtime::Color{0, 1, 0, 1} : runtime::Color{0, 0, 1, 1}));
            }
        }
        Start();
        AddShader(ShaderIds::SHADER_SPRITE_NORMAL, "lightqz/2d/sprite");
        CsvWrapperManager::Inst->GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex)
            ->AddShaderCSV(
                std::make_shared<SHADERIND>(SHADERIND{"lightqz/2d/sprite", ShaderIds::SHADER_SPRITE_NORMAL, 0, ""}));
        ShaderManager::Inst->PreLoadShader();  // It finds the table.
        AddShader(ShaderIds::SHADER_SPRITE_OUTLINE, "lightqz/2d/sprite_outline");
        for (const auto& [model, display] : {std::pair(kWalker, kWalkerDisplay), std::pair(kBlade, kBladeDisplay)}) {
            CsvWrapperManager::Inst->GetCsv<ObjectAnimationResidCsv>(eAllCSV::eObjectAnimationResID)
                ->Add(std::make_shared<OBJECTANIMTION>(
                    OBJECTANIMTION{model, "", {0, AnimationOf(model, kStand), AnimationOf(model, kRun)}}));
            AddDisplayRow(display, model)._mapSortingOrders[eBoneName::eWeapon_r] = {10, 11, 12, 13, 14};
        }
        LookFromTheFront();
    }

    static int AnimationOf(int model, int index) { return 140000000 + 10 * (model - kWalker) + index; }
    static std::vector<uint8_t> AnimationBundle(runtime::Color color) {
        runtime::Image image(32, 32);
        for (int y = 8; y < 24; ++y) {
            for (int x = 8; x < 16; ++x) {
                uint8_t* pixel = image.At(x, y);
                pixel[1] = color.g > 0 ? 255 : 0;
                pixel[2] = color.b > 0 ? 255 : 0;
                pixel[3] = 255;
            }
        }
        std::string states;
        for (int heading = 0; heading < 360; heading += 45) {
            states += (heading > 0 ? ", " : "") +
                      (R"({"clip": {"asset": "blank"}, "name": ")" + std::to_string(heading)) + "\"}";
        }
        using runtime::AssetKind;
        return BundleWriter()
            .Add("image", AssetKind::Image, runtime::EncodePng(image))
            .Add("frame", AssetKind::Sprite, R"({"texture": {"asset": "image"}, "pixelsPerUnit": 8})")
            .Add("blank", AssetKind::Clip, "{}")
            .Add("frames", AssetKind::Clip, R"({"wrapMode": "Loop", "frameRate": 1, "curves": [
                {"type": "NativeEngine.SpriteRenderer", "property": "m_Sprite", "objects": [[0, {"asset": "frame"}]]}]})")
            .Add("directions", AssetKind::Controller, R"({"layers": [{"states": [)" + states + "]}]}")
            .Add("animation", AssetKind::OverrideController,
                 R"({"base": {"asset": "directions"}, "clips": [["blank", {"asset": "frames"}]]})")
            .Bytes();
    }

    static DisplayObject2D& Playing(int displayID = kWalkerDisplay, runtime::Vec2 position = {}) {
        auto& display = dynamic_cast<DisplayObject2D&>(ReadyDisplay(displayID, position));
        FramesUntil([&display] { return display.GetSprite()->IsPlaying(); });
        Frames();
        return display;
    }
    static std::string StateOf(const SpriteObject2D& sprite) {
        return sprite.GetObject()->Get<runtime::Animator>()->Current()->name;
    }
    static runtime::SpriteRenderer& RendererOf(const SpriteObject2D& sprite) {
        return *sprite.GetObject()->Get<runtime::SpriteRenderer>();
    }
};

TEST_F(SpriteObject2DTest, ItDrawsItsAnimationMirrorsItWhenFacingRightAndCanBeHidden) {
    DisplayObject2D& walker = Playing();
    EXPECT_TRUE(IsNear(Seen({-0.12f, 0}), {0, 1, 0, 1}));
    EXPECT_TRUE(IsNear(Seen({0.12f, 0}), runtime::kBlack));

    walker.RotateByDir({1, 0, 0}, 5);
    FramesUntil([&walker] {
        walker.PlayAnim(kRun, 0, false);  // The resource is requested once, although it is still loading.
        return walker.GetSprite()->GetAnimationID() == kRun;
    });
    Frames();
    EXPECT_EQ(StateOf(*walker.GetSprite()), "270");
    EXPECT_EQ(walker.GetNode()->Transform().LocalEuler(), runtime::Vec3());
    EXPECT_TRUE(IsNear(Seen({0.12f, 0}), {0, 0, 1, 1}));

    walker.SetShow(false);
    Frames();
    EXPECT_TRUE(IsNear(Seen({0.12f, 0}), runtime::kBlack));
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;

    const std::shared_ptr<Resource> run = Load(AnimationOf(kWalker, kRun));
    const int32_t users = run->GetRef();
    Registry().DeleteDisplayObject(walker.GetDisplayHandle());
    Frames(2);
    Registry().UpdateForDestroy(0, 0);
    Registry().OnLowMemoryCallback();
    EXPECT_EQ(run->GetRef(), users - 1);
    EXPECT_EQ(Resource::GetMapGame2Resource().at(run->ResID()), 0);
}

TEST_F(SpriteObject2DTest, AnAnimationThatIsRequestedBeforeTheBodyHasLoadedIsKept) {
    for (const bool reused : {false, true}) {
        auto& walker = dynamic_cast<DisplayObject2D&>(*Registry().GetDisplayObject(CreateDisplay(kWalkerDisplay)));
        const SpriteObject2D& body = *walker.GetSprite();
        walker.PlayAnim(kRun, 0, false);
        walker.RotateByAngle(90, 0);
        FramesUntil([&body] { return body.IsPlaying(); });
        EXPECT_EQ(body.GetAnimationID(), kRun) << reused;
        EXPECT_EQ(StateOf(body), "90") << reused;
        Registry()._DeleteObject(walker.GetEntityHandle(), false, true);
    }
}

TEST_F(SpriteObject2DTest, AFirstAnimationThatIsMissingIsReplacedByTheDefault) {
    MoveToExtraPack({AnimationOf(kWalker, kRun)});
    for (const int missing : {kRun, kMissing}) {  // The first one has a resource without a file.
        auto& walker = dynamic_cast<DisplayObject2D&>(*Registry().GetDisplayObject(CreateDisplay(kWalkerDisplay)));
        walker.PlayAnim(missing, 0, false);
        FramesUntil([&walker] { return walker.GetSprite()->IsPlaying(); });
        EXPECT_EQ(walker.GetSprite()->GetAnimationID(), kStand);
        Registry()._DeleteObject(walker.GetEntityHandle(), false, true);
    }
}

TEST_F(SpriteObject2DTest, ItMovesAndWalksInThePlane) {
    DisplayObject2D& walker = Playing(kWalkerDisplay, {1, 2});
    SpriteObject2D& body = *walker.GetSprite();
    ExpectAt(body.GetPos(), {1, 2, 0});
    walker.SetPos(0, 0);
    walker.MoveTo({3, 4, 9}, 5);
    EXPECT_FALSE(body.MoveTo(0, 0, 5));
    body.Update(0, 0.5f);
    ExpectAt(body.GetPos(), {1.5f, 2, 0});
    body.Update(0, 0.5f);

    const runtime::Vec3 path[] = {{3, 3, 7}, {0, 3, 0}};
    walker.GotoPath(path, 1, 0);
    body.Update(0, 1.5f);
    ExpectAt(body.GetPos(), {3, 3, 0});
    EXPECT_EQ(StateOf(body), "180");
    body.Update(0, 0.5f);  // The half second that was left over counts too.
    ExpectAt(body.GetPos(), {2, 3, 0});
    walker.RotateTo(body.GetPos(), 0);  // This is no direction.
    EXPECT_EQ(StateOf(body), "90");
}

TEST_F(SpriteObject2DTest, AnAttachmentFollowsWithAnchorsAndSortingOrdersUntilItIsParked) {
    DisplayObject2D& walker = Playing();
    Attach(walker, eBoneName::eWeapon_r, kBlade);
    auto& blade = dynamic_cast<SpriteObject2D&>(
        *walker.GetAttachFeature()->GetBoneAttachInfo(eBoneName::eWeapon_r)->front()->m_sobj);
    EXPECT_EQ(blade.GetObject()->Parent(), walker.GetSprite()->GetFootTransform());
    walker.SetAttachVisible_Engine(eBoneName::eWeapon_r, kBlade, false);
    FramesUntil([&blade] { return blade.IsPlaying(); });
    Frames();
    EXPECT_FALSE(blade.IsShowing());
    walker.SetAttachVisible_Engine(eBoneName::eWeapon_r, kBlade, true);
    EXPECT_TRUE(blade.IsShowing());

    walker.RotateByAngle(270, 0);
    walker.PlayAnim(kRun, 0, false);
    FramesUntil([&blade] { return blade.GetAnimationID() == kRun; });
    EXPECT_EQ(StateOf(blade), "270");
    EXPECT_TRUE(RendererOf(blade).flipX);
    EXPECT_EQ(RendererOf(blade).SortingOrder(), 12);
    ExpectAt(blade.GetPos(), {-0.5f, -1, 0});
    walker.GetNode()->Transform().SetLocalEuler({0, 90, 0});  // The keys of a cut scene turn the node.
    walker.SetDirection(45);
    EXPECT_EQ(walker.GetNode()->Transform().LocalEuler(), runtime::Vec3());
    EXPECT_EQ(StateOf(blade), "45");
    walker.SetEuler(0, 270, 0);
    EXPECT_EQ(StateOf(blade), "270");
    walker.RotateByAngle(180, 0);  // The blade has no anchor for this direction.
    EXPECT_EQ(RendererOf(blade).SortingOrder(), 14);
    ExpectAt(blade.GetPos(), {-0.5f, -1, 0});

    walker.DetachObject_Engine(eBoneName::eWeapon_r, kBlade, false);
    ASSERT_TRUE(blade.IsSleep());
    DisplayObject2D& reused = Playing(kBladeDisplay);
    ASSERT_EQ(reused.GetSprite(), &blade);
    EXPECT_EQ(RendererOf(blade).SortingOrder(), 0);
    walker.RotateByAngle(90, 0);
    EXPECT_EQ(StateOf(blade), "0");
    EXPECT_EQ(blade.GetAnimationID(), kStand);
}

TEST_F(SpriteObject2DTest, AWeaponThatStartsToPlayOnAHiddenWalkerAppearsWithIt) {
    for (const bool isArmedFirst : {true, false}) {
        SCOPED_TRACE(isArmedFirst);
        DisplayObject2D& walker = Playing();
        walker.SetShow(isArmedFirst);
        Attach(walker, eBoneName::eWeapon_r, kBlade);
        if (isArmedFirst) {
            walker.SetShow(false);
        }
        const AttachInfo& blade = *walker.GetAttachFeature()->GetBoneAttachInfo(eBoneName::eWeapon_r)->front();
        FramesUntil([&blade] { return blade.m_sobj->IsPlaying(); });
        Frames();
        EXPECT_FALSE(blade.m_obj->IsShowing());
        walker.SetShow(true);
        Frames();
        EXPECT_TRUE(blade.m_obj->IsShowing());
        EXPECT_TRUE(blade.m_ent->ActiveInTree());
    }
}

TEST_F(SpriteObject2DTest, FollowersHaveOneLeaderAndLoseItWithItsEnd) {
    SpriteObject2D &first = *Playing().GetSprite(), &follower = *Playing().GetSprite(), &other = *Playing().GetSprite();
    DisplayObject2D& second = Playing();
    first.RotateTo(45, 0);
    first.AddFollower(follower);
    EXPECT_EQ(StateOf(follower), "45");
    follower.SetManager(second.GetSprite());
    other.SetManager(second.GetSprite());
    first.RemoveFollower(follower);
    first.RotateTo(90, 0);
    EXPECT_EQ(StateOf(follower), "0");
    EXPECT_EQ(follower.GetManager(), second.GetSprite());

    Registry()._DeleteObject(second.GetEntityHandle(), false, false);
    EXPECT_EQ(follower.GetManager(), nullptr);
    EXPECT_EQ(other.GetManager(), nullptr);

    first.SetFootInfo({{}, {{}, {}, {-63, 1}}});
    first.RotateTo(270, 0);
    ExpectAt(first.GetFootTransform()->Transform().LocalPosition(), {-1, 0, 0});
}

TEST_F(SpriteObject2DTest, AWalkerThatIsPutElsewhereGoesOnFromThere) {
    DynamicObject& walker = *Playing().GetSprite();
    walker.Go(std::vector<runtime::Vec3>{{3, 0, 0}}, 1, 0);
    Frames(25);
    ExpectAt(walker.GetPos(), {0.5f, 0, 0});
    walker.SetPosXY(3, -4);
    Frames(100);
    ExpectAt(walker.GetPos(), {3, -2, 0});
}

TEST_F(SpriteObject2DTest, AnOutlineReachesARiderAndLeavesNoTint) {
    DisplayObject2D &walker = Playing(), &rider = Playing(kBladeDisplay);
    walker.AddRefObject(rider, eBoneName::eRide_link, false);
    FramesUntil([&] { return rider.GetSprite()->GetManager() == walker.GetSprite() && rider.IsShowing(); });

    constexpr runtime::Color kRed{1, 0, 0, 1};
    walker.SetCastOutline(true, kRed, kRed, 3);
    Frames();
    EXPECT_TRUE(IsNear(Seen({0.05f, 0}), kRed));
    EXPECT_TRUE(IsNear(Seen({-0.12f, 0}), {0, 1, 0, 1}));
    EXPECT_EQ(RendererOf(*rider.GetSprite()).SharedMaterial()->Shader()->Name(), "lightqz/2d/sprite_outline");
    walker.SetCastOutline(false, {}, {}, 0);
    Frames();
    EXPECT_TRUE(IsNear(Seen({0.05f, 0}), runtime::kBlack));
    EXPECT_TRUE(IsNear(Seen({-0.12f, 0}), {0, 1, 0, 1}));

    // A tint that is set during the outline stays.
    walker.SetCastOutline(true, kRed, kRed, 3);
    walker.GetSprite()->SetVecColor(1, 0.5f, 1);
    walker.SetCastOutline(false, {}, {}, 0);
    EXPECT_EQ(RendererOf(*walker.GetSprite()).SharedMaterial()->Color(), (runtime::Color{1, 0.5f, 1, 1}));

    // So does what equals the outline's colour.
    walker.ForceSetAlpha(0.25f);
    walker.SetCastOutline(true, kRed, kRed, 3);
    walker.GetSprite()->SetVecColor(1, 0, 0);
    walker.ForceSetAlpha(1);
    walker.SetCastOutline(false, {}, {}, 0);
    EXPECT_EQ(RendererOf(*walker.GetSprite()).SharedMaterial()->Color(), kRed);

    ShaderManager::Inst->m_mats.erase(ShaderIds::SHADER_SPRITE_OUTLINE);
    walker.SetCastOutline(true, kRed, kRed, 3);
    EXPECT_EQ(RendererOf(*walker.GetSprite()).SharedMaterial()->Shader()->Name(), "lightqz/2d/sprite");

    walker.RemoveRefObject(rider);
    EXPECT_EQ(rider.GetSprite()->GetManager(), nullptr);
    EXPECT_EQ(rider.GetNode()->Parent(), nullptr);
    EXPECT_FALSE(rider.m_bBindDisplay);
}

TEST_F(SpriteObject2DTest, EffectsAre2DObjectsWithinTheQuota) {
    RenderObjectVisiableMask::SetROVCount(4, 2);
    std::vector<EffectObject2D*> effects;
    for (int i = 0; i < 3; ++i) {
        effects.push_back(&ReadyObject<EffectObject2D>(kSpark));
        effects.back()->SetROVMask(4);
    }
    Frames();
    EXPECT_TRUE(effects[1]->IsShowing());
    EXPECT_FALSE(effects[2]->IsShowing());
    effects[0]->SetVisible(false);
    Frames();
    EXPECT_TRUE(effects[2]->IsShowing());
    EXPECT_EQ(effects[2]->HasAnimationByID(kStand), 0);

    effects[2]->SetUpdateScale(3);
    auto* merged = effects[2]->GetObject()->Add<CustomAnimationController>();
    effects[2]->GetObject()->Get<SceneNodeOption>()->_op->_cusAtor = merged;
    Frames();
    runtime::Log::Capture log;
    Registry()._DeleteObject(effects[2]->GetObjectHandle(), false, true);
    ASSERT_EQ(&ReadyObject<EffectObject2D>(kSpark), effects[2]);
    EXPECT_EQ(effects[2]->UpdateScale(), 1);
    EXPECT_TRUE(effects[2]->IsShowing());
    EXPECT_TRUE(log.Contains("合并资源为空"));  // The merged animation was replayed, but it has no data here.
}

}  // namespace
}  // namespace LightQz
