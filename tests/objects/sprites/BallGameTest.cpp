#include "components/option/SceneNodeOption.h"
#include "objects/sprites/DisplayObjectBolo.h"
#include "objects/sprites/EffectObject2D.h"
#include "objects/sprites/MinDynamicObject2D.h"
#include "objects/sprites/SkeletonObject2D.h"
#include "render/camera/CameraFrustum.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/skeleton/SkeletonAnimation.h"
#include "tests/objects/sprites/PlanarFixture.h"
#include "tests/support/SkeletonWriter.h"

namespace LightQz {
namespace {

/// The blob is the skeleton of SkeletonWriter.h in yellow, with nodes that follow its two bones. The twin stores the
/// same as bytes, mirrored and without a material.
class BallGameTest : public PlanarFixture<GlobalConfig::s_GameBolobo> {
protected:
    static constexpr int kBlob = 141000001, kTwin = 141000002, kSkin = 1000, kBlobDisplay = 11, kTwinDisplay = 12;
    static constexpr int kSkeletonShader = 60100;
    static constexpr runtime::Color kYellow{1, 1, 0, 1}, kArmRed{1, 0, 0, 1};

    BallGameTest() {
        const MaterialSection skin{.shaderId = kSkeletonShader,
                                   .queue = 3000,
                                   .properties = {MaterialSection::Vector(kColor, runtime::Vec4(kYellow))}};
        AddFile({.id = kSkin, .name = "skin", .type = "material"}, skin.Write().all);
        AddSkeleton(kBlob, "blob", {.material = kSkin});
        AddSkeleton(kTwin, "twin", {.asBytes = true, .material = 77, .zSpacing = 3, .order = 5, .flipX = true});
        catalogue.AddDependencies(kBlob, {kSkin});
        Start();
        ShaderManager::Inst->m_mats[kSkeletonShader] = runtime::Shader::Find("Skel2D/Skeleton");
        AddDisplayRow(kBlobDisplay, kBlob);
        AddDisplayRow(kTwinDisplay, kTwin);
    }

    void AddSkeleton(int id, const std::string& name, const SkeletonRecord& record) {
        const auto follower = [](int objectId, std::string_view bone) {
            return Bytes()
                .Int(572, objectId)
                .Add(Blob(Bytes().Text(bone).Int(0).Byte(1).Byte(1).Byte(1).Byte(1).Float(1).Int(0)));
        };
        const Bytes root = Bytes().Int(570, 11).Add(Blob(record.Write())).Int(571, 12).Add(Blob({}));
        AddTemplate(id, name, "smodel2d",
                    {.nodes = {{1, name, -1, root},
                               {2, "root", 1, follower(13, "root")},
                               {3, "v_weapon_r", 2, follower(14, "arm")}}});
    }
    static DisplayObjectBolo& Ball(int displayID = kBlobDisplay, runtime::Vec2 position = {}) {
        return dynamic_cast<DisplayObjectBolo&>(ReadyDisplay(displayID, position));
    }
    /// An object of this kind with the model of the figure.
    template <class Object>
    static Object& ReadyFigure(eObjectType type, float heading = 0) {
        auto info = ObjectSingleton::_CreateCommonBaseInfo(kFigure, eWorldType::eTrueWorld, true, {}, heading);
        info->m_eObjectType = type;
        auto& object = *Registry().GetDynamicObject<Object>(Registry()._CreateBaseObject({}, std::move(info)));
        FramesUntil([&object] { return object.IsInited(); });
        return object;
    }
    template <class Object>
    static void ExpectPlainReuse(eObjectType type) {
        auto& object = ReadyFigure<Object>(type);
        const runtime::Material& material = *object.m_voz->_op->_mtrl;
        const runtime::Color plain = material.Color();
        object.SetVecColor(0.5f, 0, 0);
        object.SetCastOutline(true, {});
        Registry()._DeleteObject(object.GetObjectHandle(), false, true);
        ASSERT_EQ(&ReadyFigure<Object>(type), &object);
        EXPECT_EQ(material.Color(), plain);
        EXPECT_FALSE(object.m_voz->_bOutline);
    }
    static std::shared_ptr<runtime::TrackEntry> EntryOf(const DisplayObjectQz& display) {
        return display.GetNode()->Get<runtime::SkeletonAnimation>()->State().Current(0);
    }
};

TEST_F(BallGameTest, ASkeletonDrawsAnimatesCarriesItsAttachmentsAndWarps) {
    LookFromTheFront();
    DisplayObjectBolo& blob = Ball();
    Frames();
    EXPECT_TRUE(IsNear(Seen({0, 0}), kYellow));
    EXPECT_TRUE(IsNear(Seen({0.6f, 0}), kArmRed));
    EXPECT_TRUE(IsNear(Seen({-0.32f, 0}), runtime::kBlack));

    blob.PlayAnim(kRun, 0, false, 0.98f);
    blob.SetAnimationRate(0);
    blob.SetWarpParams({1, 0}, 10, 0);
    blob.ChangeWarpState(true);
    Frames(2);
    EXPECT_TRUE(IsNear(Seen({0.26f, 0.4f}), kArmRed));
    EXPECT_TRUE(IsNear(Seen({-0.32f, 0}), kYellow)) << "The tail points away from the direction of movement.";
    EXPECT_NEAR(blob._GetBoneObject(eBoneName::eWeapon_r)->Transform().LocalEuler().z, 88.2f, 0.01f);

    blob.SetShow(false);
    Frames();
    EXPECT_TRUE(IsNear(Seen({0, 0}), runtime::kBlack));
    EXPECT_FALSE(log.Contains("形象不可使用"));
}

TEST_F(BallGameTest, ARecordKeepsItsOptionsAndSurvivesAMissingMaterial) {
    DisplayObjectBolo& twin = Ball(kTwinDisplay);
    Frames();
    EXPECT_TRUE(log.Contains("Fail to get related resource :77"));
    const runtime::Node& node = *twin.GetNode();
    EXPECT_EQ(node.Get<runtime::MeshRenderer>()->SharedMaterial()->Shader()->Name(), "Skel2D/Skeleton");
    EXPECT_EQ(node.Get<runtime::SkeletonAnimation>()->options.order, 5);
    const runtime::Mesh& mesh = *node.Get<runtime::MeshFilter>()->SharedMesh();
    ExpectAt(mesh.Positions().at(6), {-3, 0.25f, 3});
    EXPECT_EQ(mesh.Normals().size(), 8U);
}

TEST_F(BallGameTest, ASkeletonCutsOrQueuesByTheFadeAndNeverRestarts) {
    DisplayObjectBolo& blob = Ball();
    blob.SetAnimationRate(2);
    blob.PlayAnim(kRun, 0.01f, false);
    const auto run = EntryOf(blob);
    EXPECT_EQ(run->animation->name, "run");
    EXPECT_TRUE(run->loop);
    EXPECT_EQ(run->timeScale, 2);
    blob.PlayAnim(kRun, 0, true);
    blob.PlayAnim(kAttack, 0.011f, false);
    EXPECT_EQ(EntryOf(blob), run);

    FramesUntil([&] { return EntryOf(blob) != run; });
    EXPECT_NEAR(run->trackTime, 1, 0.1f);
    EXPECT_EQ(EntryOf(blob)->animation->name, "attack");
    EXPECT_FALSE(EntryOf(blob)->loop);
    EXPECT_EQ(EntryOf(blob)->mixDuration, 0.011f);
}

TEST_F(BallGameTest, AClipBodyStaysUprightShowsItsHeadingOnItsBoneAndRestartsItsClip) {
    DisplayObjectBolo& figure = Ball(kHero);
    auto& body = dynamic_cast<BallObject2D&>(*figure._GetInnerObject());
    EXPECT_EQ(figure.GetAnimationEventFeature(), nullptr);
    Attach(figure, eBoneName::eBack, kBlobDisplay, true);
    auto& child = dynamic_cast<SkeletonObject2D&>(
        *figure.GetAttachFeature()->GetAttachedDisplay(eBoneName::eBack)->_GetInnerObject());
    EXPECT_EQ(child.GetManager(), &body);

    body.SetDirection({-100, 0, 0});
    EXPECT_EQ(body.GetObject()->Transform().LocalEuler().z, 0);
    EXPECT_NEAR(body.GetBone(eBoneName::eBody)->Transform().LocalEuler().z, 90, 0.1f);
    EXPECT_NEAR(child.GetRotate(), 90, 0.1f);
    body.SetNeedRotation(true);
    body.SetRot(30);
    EXPECT_EQ(body.GetObject()->Transform().LocalEuler().z, 30);

    FramesUntil([&body] { return body.GetAnimTime() > 0.1f; });
    figure.PlayAnim(kStand, 0, true, 0.5f);
    EXPECT_EQ(body.GetAnimTime(), 0);
}

TEST_F(BallGameTest, OnlyTheBoneShowsTheHeadingWithWhichABodyIsCreatedOrReused) {
    const BallObject2D* first = nullptr;
    for (const float heading : {180.0f, 0.0f}) {
        auto& body = ReadyFigure<BallObject2D>(eObjectType::eBallObject2D, heading);
        EXPECT_EQ(body.GetObject()->Transform().LocalEuler(), runtime::Vec3());
        EXPECT_EQ(body.GetBone(eBoneName::eBody)->Transform().LocalEuler().z, heading);
        ASSERT_TRUE(first == nullptr || first == &body);
        first = &body;
        body.SetNeedRotation(true);
        body.SetRot(90);
        Registry()._DeleteObject(body.GetObjectHandle(), false, true);
    }
}

TEST_F(BallGameTest, AReusedObjectKeepsNeitherTintNorOutline) {
    ExpectPlainReuse<BallObject2D>(eObjectType::eBallObject2D);
    ExpectPlainReuse<EffectObject2D>(eObjectType::eEffectObject2D);
    ExpectPlainReuse<MinDynamicObject2D>(eObjectType::eMinDynamicObject2D);
}

TEST_F(BallGameTest, TheMinimalObjectTurnsItselfTheOtherWay) {
    auto& object = ReadyFigure<MinDynamicObject2D>(eObjectType::eMinDynamicObject2D);
    object.RotateByDir({-1, 0, 0}, 1);
    object.Update(0, 0.5f);
    EXPECT_NEAR(object.GetObject()->Transform().LocalEuler().z, -45, 0.01f);
}

TEST_F(BallGameTest, TheAbsoluteSizeChangesOverTimeAndReachesACopy) {
    DisplayObjectBolo& blob = Ball();
    blob.DisplayConfig()->_fPhysicBoundRadius = 1;
    blob.SetAbsoluteSizeTo(3, 3, 3, 2);
    blob.Update(0, 1);
    ExpectAt(blob.GetAbsoluteSize(), {2, 2, 2});
    EXPECT_EQ(blob.GetSize(), 1);

    DisplayObjectQz& copy =
        *Registry().GetDisplayObject(Registry().CloneCutSceneObject(blob.GetDisplayHandle(), true, {}));
    copy.Update(0, 1.5f);
    EXPECT_EQ(copy.GetAbsoluteSize(), (runtime::Vec3{3, 3, 3}));

    blob.DisplayConfig()->_fPhysicBoundRadius = 0;
    blob.SetAbsoluteSizeTo(5, 5, 5, 0);
    blob.Update(0, 0);
    EXPECT_EQ(blob.GetAbsoluteSize(), (runtime::Vec3{5, 5, 5}));
    EXPECT_EQ(blob.GetSize(), 1);
}

TEST_F(BallGameTest, BonesAreAddedOnceAndVisibilityIsACircle) {
    DisplayObjectBolo& blob = Ball();
    EXPECT_FALSE(blob.AddBone(eBoneName::eBody, {}, -1));
    EXPECT_FALSE(blob.AddBone(eBoneName::eHead, {}, static_cast<int32_t>(eBoneName::eBack)));
    EXPECT_TRUE(blob.AddBone(eBoneName::eHead, {}, 0));
    EXPECT_EQ(blob._GetBoneObject(eBoneName::eHead)->Parent(), blob._GetBoneObject(eBoneName::eBody));

    runtime::Camera& camera = *RenderSingleton::Inst->GetMainCamera();
    camera.orthographic = true;
    camera.orthographicSize = 4;
    camera.Transform().SetPosition({0, 0, -10});
    for (const auto& [y, wanted] : {std::pair(3.0f, eIntersection::Full), std::pair(4.2f, eIntersection::Intersect),
                                    std::pair(5.0f, eIntersection::None)}) {
        blob.SetPos(0, y);
        EXPECT_EQ(blob.IsInFrustum(), wanted) << y;
    }
}

}  // namespace
}  // namespace LightQz
