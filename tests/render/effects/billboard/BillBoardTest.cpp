#include "render/effects/billboard/BillBoardBehaviour.h"
#include "render/effects/billboard/CombinedBillBoard.h"
#include "render/effects/billboard/IgnoreRotation.h"
#include "tests/render/camera/CameraFixture.h"
#include "tests/resources/loaders/templates/TemplateFixture.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::Vec3;

using BillBoardTest = CameraFixture;

TEST_F(BillBoardTest, FacesTheCameraAboutItsAxis) {
    using enum eBillBoardAxisType;
    const runtime::ScopedAssign gameType(GlobalConfig::s_GameType, 3);  // like 2, a 3D game
    MainCamera().Transform().LookAt({2, -3, 6});
    auto* billboard = Node::Create("leaf")->Add<BillBoardBehaviour>();
    billboard->Transform().SetPosition({50, 0, 0});
    for (const auto& [axis, facing] :
         {std::pair{eAxisAny, Vec3{-2, 3, -6}}, {eAxisX, {0, 3, -6}}, {eAxisY, {-2, 0, -6}}, {eAxisZ, {-2, 3, 0}}}) {
        billboard->m_uRotAxis = axis;
        Frames();
        EXPECT_TRUE(Near(billboard->Transform().Forward(), Normalize(facing)));
    }

    // No direction is left when the camera looks along the axis.
    MainCamera().Transform().SetRotation(runtime::kNoRotation);
    Frames();
    EXPECT_TRUE(Near(billboard->Transform().Forward(), Normalize(Vec3{-2, 3, 0})));
}

TEST_F(BillBoardTest, FollowsTheCameraOfItsLayerUnlessItWasGivenOne) {
    Node& node = *Node::Create("leaf");
    auto* billboard = node.Add<BillBoardBehaviour>();
    const auto facing = [&] {
        Frames();
        return node.Transform().Forward();
    };
    node.SetLayer(10);
    EXPECT_TRUE(Near(facing(), {0, 0, 1}));
    EXPECT_TRUE(log.Contains("公告板脚本异常，请先创建好该世界相机！！normalworld"));

    CameraWorld& photo = AddWorld(World::eSmallPhotoWorld);
    photo.GetRoot()->Transform().LookAt({1, 0, 0});
    node.SetLayer(9);
    EXPECT_TRUE(Near(facing(), {-1, 0, 0}));

    billboard->SetRenderCamera(&MainCamera(), true);
    node.SetLayer(10);
    EXPECT_TRUE(Near(facing(), {0, 0, -1}));

    node.SetActive(false);
    node.SetLayer(9);
    node.SetActive(true);
    EXPECT_TRUE(Near(facing(), {-1, 0, 0}));

    log.Clear();
    runtime::Destroy(photo.GetRoot());
    EXPECT_TRUE(Near(facing(), {-1, 0, 0}));
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(BillBoardTest, CombinedBillboardsAreWrittenOnlyWhenTheCameraTurns) {
    Node& node = *Node::Create("merged");
    auto* material = runtime::Make<runtime::Material>();
    node.Add<runtime::MeshRenderer>()->SetSharedMaterial(material);
    node.Add<CombinedBillBoard>()->m_arrPos = {{1, 2, 3}, {4, 5, 6}};
    MainCamera().Transform().LookAt({1, -1, 0});
    Frames();
    const auto* matrices = material->Values().Find<std::vector<runtime::Mat4>>(runtime::Shader::Id("_TransMatrix"));
    ASSERT_NE(matrices, nullptr);
    EXPECT_TRUE(Near(matrices->at(1).Direction({0, 0, 1}), {-1, 0, 0}));
    EXPECT_TRUE(Near(matrices->at(1).Direction({0, 1, 0}), {0, 1, 0}));
    EXPECT_EQ(node.Transform().LocalRotation(), runtime::kNoRotation);

    material->Values().Clear();
    MainCamera().Transform().SetPosition({9, 9, 9});
    Frames();
    EXPECT_TRUE(material->Values().Empty());
}

TEST_F(BillBoardTest, IgnoreRotationUndoesTheParentsRotation) {
    Node* slot = Node::Create("slot", Node::Create("bone"));
    slot->Add<IgnoreRotation>();
    slot->Parent()->Transform().SetLocalEuler({10, 70, 30});
    Frames();
    EXPECT_TRUE(Near(slot->Transform().Forward(), {0, 0, 1}));
}

using BillBoardConstructorTest = TemplateFixture;

TEST_F(BillBoardConstructorTest, InstancesGetTheStoredAxisAndAnUnknownOneIsRefused) {
    const auto withAxis = [](int axis) {
        Bytes record;
        record.Int(543, 545, 7).Text("LightQz.RenderSystem.BillBoardBehaviour").Text("").Byte(1).Int(0);
        return TemplateSection{.nodes = {{1, "leaf", -1, record.Add(Blob(Bytes().Int(axis)))}}};
    };
    const auto* billboard = Instantiate(withAxis(3)).Get<BillBoardBehaviour>();
    ASSERT_NE(billboard, nullptr);
    EXPECT_EQ(billboard->m_uRotAxis, eBillBoardAxisType::eAxisY);
    EXPECT_THROW(Instantiate(withAxis(5)), runtime::ApplicationError);
}

}  // namespace
