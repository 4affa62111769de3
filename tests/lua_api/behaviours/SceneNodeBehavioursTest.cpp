/*
 * Runs node behaviours in a small scene and checks what they leave on the scene graph: parents,
 * transforms, lifetimes, vertices and cloned values. Some behaviours act as soon as a setter is
 * called, others need time to pass, so a test calls Frames only where the effect comes from
 * updates.
 */
#include "lua_api/behaviours/SceneNodeBehaviours.h"

#include <gtest/gtest.h>

#include "lua_api/behaviours/AuthoredValues.h"
#include "lua_api/behaviours/SceneLevelManager.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/scene/Scene.h"
#include "tests/support/SceneFixture.h"

namespace runtime {
namespace {

class SceneNodeBehaviours : public SceneFixture {};

TEST_F(SceneNodeBehaviours, ALayerPutsItsNodeUnderARootThatIsFoundOrBuilt) {
    using LightQz::eSortingLayer;
    Node* authored = Node::Create("TerrainLayer");
    Node* tree = Node::Create("tree");
    auto* data = tree->Add<luaBridge::SceneModelData>();
    data->SetLayer(eSortingLayer::eTerrain);
    EXPECT_EQ(tree->Parent(), authored);
    EXPECT_EQ(authored->Get<SortingGroup>(), nullptr);
    // Values outside the layers leave the parent as it was.
    for (const int outside : {5, -1}) {
        data->SetLayer(static_cast<eSortingLayer>(outside));
        EXPECT_EQ(tree->Parent(), authored);
    }

    // With the scene's root node gone, the layer node has to be built, root included, and unlike
    // the authored one it gets a sorting group.
    Destroy(Node::Find(Scene::ActiveName()));
    data->SetLayer(eSortingLayer::eTopMost);
    EXPECT_EQ(tree->Path(), Scene::ActiveName() + "/TopMostLayer/tree");
    EXPECT_EQ(tree->Parent()->Get<SortingGroup>()->sortingLayer, 4);
}

TEST_F(SceneNodeBehaviours, ALockedCameraOrbitsItsTarget) {
    Node* target = Node::Create();
    target->Transform().SetPosition({1, 2, 3});
    auto* lock = Node::Create()->Add<luaBridge::CameraLock>();
    lock->SetTarget(target);
    lock->Dis = 0.8f;
    lock->RotateX = 45;
    lock->RotateY = 90;
    Frames();
    // 0.8 * cos 45° and 0.8 * sin 45° are both 0.5657, the distance back and up. The view
    // direction follows RotateY and stays level despite the tilt.
    EXPECT_LT(Length(lock->Transform().Position() - Vec3{1 - 0.5657f, 2 + 0.5657f, 3}), 0.001);
    EXPECT_LT(Length(lock->Transform().Forward() - Vec3{1, 0, 0}), 0.001);
}

TEST_F(SceneNodeBehaviours, AnObstacleGoesOneAndAHalfSecondsAfterItIsTold) {
    const Ref<Node> obstacle = Node::Create();
    obstacle->Add<luaBridge::ObstacleDisappear>();
    // Time before the message does not count: 2.5 s pass first, then 11 frames make 1.375 s and
    // the twelfth makes 1.5 s.
    Frames(20, 0.125);
    obstacle->Send("F_PlayDestroy", std::string("fall"));
    Frames(11, 0.125);
    EXPECT_TRUE(obstacle);
    Frames(1, 0.125);
    EXPECT_FALSE(obstacle);
}

TEST_F(SceneNodeBehaviours, AMeshIsScaledFromItsBaseVerticesAndTheSharedOneIsKept) {
    Mesh* quad = Mesh::Primitive(Mesh::Kind::Quad);
    const Vec3 corner = quad->Positions()[0];
    Node* node = Node::Create();
    node->Add<MeshFilter>()->SetSharedMesh(quad);
    auto* size = node->Add<luaBridge::MeshSize>();
    const Mesh& own = *node->Get<MeshFilter>()->SharedMesh();
    size->SetV_Size({2, 2, 2});
    EXPECT_EQ(own.Positions()[0], corner) << "There are no base vertices yet.";

    size->F_InitMesh();
    size->SetV_Size({4, 4, 4});
    size->SetV_Size({2, 3, 1});
    // Scaling starts from the stored vertices, so 2, 3, 1 after 4, 4, 4 gives a factor of 2 in x,
    // not 8.
    EXPECT_EQ(own.Positions()[0], (Vec3{2 * corner.x, 3 * corner.y, 0}));
    EXPECT_EQ(quad->Positions()[0], corner);
}

TEST_F(SceneNodeBehaviours, AuthoredValuesSurviveCloning) {
    auto* trigger = Node::Create()->Add<luaBridge::TriggerMessager>();
    trigger->m_triggerAreaName = "gate";
    trigger->m_triggerAreaIndex = -1;
    EXPECT_EQ(Clone(&trigger->GetNode())->Get<luaBridge::TriggerMessager>()->Key(), "gate_-1");
}

}  // namespace
}  // namespace runtime
