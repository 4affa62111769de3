/*
 * Checks how a chain of three nodes, each the parent of the next, turns local places, angles and
 * scales into world ones and back. Values are set at one level and read at another, so a test
 * covers both the arithmetic and the passing down of changes. Steps within a test build on each
 * other: most expected numbers depend on what the lines before have set.
 */
#include "runtime/scene/Transform.h"

#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

// Compares by distance, as turns in floats do not come out exact. The arguments are evaluated
// again for the message when the check fails, so they must have no side effects.
#define EXPECT_NEAR_VEC(a, b) EXPECT_LT(Length((a) - (b)), 1e-4f) << ToText(a) << " " << ToText(b)

class TransformTest : public SceneFixture {
protected:
    // The order of these three matters: each initializer takes the node of the one before as its
    // parent.
    Transform& top = Node::Create("top")->Transform();
    Transform& child = Node::Create("child", &top.GetNode())->Transform();
    Transform& leaf = Node::Create("leaf", &child.GetNode())->Transform();
};

TEST_F(TransformTest, PlacesFollowTheChain) {
    top.SetPosition({10, 0, 0});
    top.SetEuler({0, 90, 0});  // +z to +x
    top.SetLocalScale({2, 2, 2});
    child.SetLocalPosition({0, 0, 1});
    leaf.SetLocalPosition({0, 1, 0});
    // The leaf is at (0, 1, 1) within the top; doubled that is (0, 2, 2), turned it is (2, 2, 0),
    // and the top's own (10, 0, 0) makes it (12, 2, 0).
    EXPECT_NEAR_VEC(leaf.Position(), (Vec3{12, 2, 0}));
    EXPECT_NEAR_VEC(leaf.Scale(), (Vec3{2, 2, 2}));
    EXPECT_NEAR_VEC(leaf.Forward(), (Vec3{1, 0, 0}));
    EXPECT_NEAR_VEC(leaf.ToLocal(leaf.ToWorld({1, 2, 3})), (Vec3{1, 2, 3}));
    // A direction takes the scale and the turn but no position.
    EXPECT_NEAR_VEC(leaf.DirectionToWorld({0, 0, 1}), (Vec3{2, 0, 0}));
    EXPECT_NEAR_VEC(leaf.DirectionToLocal({2, 0, 0}), (Vec3{0, 0, 1}));
    leaf.SetPosition({0, 0, 0});
    EXPECT_NEAR_VEC(leaf.Position(), (Vec3{0, 0, 0}));
    // Moves along the leaf's own axes but in world lengths: 3 along z becomes 3 along world x, not
    // 6, despite the doubled scale.
    leaf.Translate({0, 0, 3});
    EXPECT_NEAR_VEC(leaf.Position(), (Vec3{3, 0, 0}));
    top.SetPosition({0, 0, 0});
    EXPECT_NEAR_VEC(leaf.Position(), (Vec3{-7, 0, 0}));
}

TEST_F(TransformTest, AnglesReadBackAsWritten) {
    top.SetLocalEuler({10, -370, 725});
    EXPECT_EQ(top.LocalEuler(), (Vec3{10, -370, 725}));
    EXPECT_EQ(top.Euler(), (Vec3{10, -370, 725}));
    top.SetLocalRotation(FromEuler({0, -90, 0}));
    // Angles worked out from a rotation need not be those it was made from: -90 reads back as 270.
    EXPECT_NEAR_VEC(top.LocalEuler(), (Vec3{0, 270, 0}));
}

TEST_F(TransformTest, MovingToAnotherParentKeepsWhatIsAsked) {
    top.SetLocalPosition({5, 0, 0});
    top.SetLocalEuler({0, 90, 0});
    top.SetLocalScale({2, 4, 2});
    Node* moved = Node::Create("moved");
    moved->Transform().SetLocalPosition({1, 2, 3});
    moved->Transform().SetLocalEuler({0, 400, 0});
    const Vec3 forward = moved->Transform().Forward();
    // There is no parent before or after, so the 400 degrees must not be worked out anew and come
    // back as 40.
    EXPECT_TRUE(moved->SetParent(nullptr, Keep::World));
    EXPECT_EQ(moved->Transform().LocalEuler(), (Vec3{0, 400, 0}));

    EXPECT_TRUE(moved->SetParent(&top.GetNode(), Keep::World));
    EXPECT_NEAR_VEC(moved->Transform().Position(), (Vec3{1, 2, 3}));
    EXPECT_NEAR_VEC(moved->Transform().Forward(), forward);
    // The scale can be kept exactly because both turns are about y and the top scales x and z
    // alike; the local scale becomes (0.5, 0.25, 0.5).
    EXPECT_NEAR_VEC(moved->Transform().Scale(), (Vec3{1, 1, 1}));
    EXPECT_TRUE(moved->SetParent(nullptr, Keep::World));
    EXPECT_NEAR_VEC(moved->Transform().LocalPosition(), (Vec3{1, 2, 3}));
    EXPECT_TRUE(moved->SetParent(&top.GetNode(), Keep::Local));
    EXPECT_NEAR_VEC(moved->Transform().LocalPosition(), (Vec3{1, 2, 3}));
    // The local (1, 2, 3) is scaled to (2, 8, 6), turned to (6, 8, -2) and moved by 5 along x.
    EXPECT_NEAR_VEC(moved->Transform().Position(), (Vec3{5 + 6, 8, -2}));
}

TEST_F(TransformTest, TurnsToPointsAndAxes) {
    leaf.LookAt({0, 0, -5});
    EXPECT_NEAR_VEC(leaf.Forward(), (Vec3{0, 0, -1}));
    // A point at the leaf's own place gives no direction, so the rotation stays.
    leaf.LookAt(leaf.Position());
    EXPECT_NEAR_VEC(leaf.Forward(), (Vec3{0, 0, -1}));
    const Vec3 right = leaf.Right();
    leaf.LookAt({0, 5, 0});  // along up: the right axis stays
    EXPECT_NEAR_VEC(leaf.Forward(), (Vec3{0, 1, 0}));
    EXPECT_NEAR_VEC(leaf.Right(), right);

    leaf.SetRotation(kNoRotation);
    leaf.SetUp({1, 0, 0});  // the shortest way keeps the forward axis
    EXPECT_NEAR_VEC(leaf.Up(), (Vec3{1, 0, 0}));
    EXPECT_NEAR_VEC(leaf.Forward(), (Vec3{0, 0, 1}));
    leaf.SetForward({0, 0, -1});
    EXPECT_NEAR_VEC(leaf.Forward(), (Vec3{0, 0, -1}));
    leaf.SetRotation(kNoRotation);
    leaf.SetPosition({1, 0, 0});
    leaf.RotateAround({0, 0, 0}, {0, 1, 0}, 90);
    // The position turns about the point from +x to -z, and the leaf itself turns by the same 90
    // degrees.
    EXPECT_NEAR_VEC(leaf.Position(), (Vec3{0, 0, -1}));
    EXPECT_NEAR_VEC(leaf.Forward(), (Vec3{1, 0, 0}));
}

TEST_F(TransformTest, OneFlagTellsOfEveryChange) {
    EXPECT_TRUE(leaf.Changed());
    for (Transform* transform : {&top, &child, &leaf}) {
        transform->SetChanged(false);
    }
    top.SetLocalPosition({1, 0, 0});
    EXPECT_TRUE(leaf.Changed());
    leaf.SetChanged(false);
    EXPECT_TRUE(child.Changed());
    // The child is still flagged from the move above. The change must reach the leaf all the same,
    // so passing it down may not stop at a node that is already flagged.
    child.SetLocalScale({1, 2, 1});
    EXPECT_TRUE(leaf.Changed());
    leaf.SetChanged(false);
    leaf.GetNode().SetParent(nullptr, Keep::Local);
    EXPECT_TRUE(leaf.Changed());
    leaf.SetChanged(false);
    // The leaf has left the chain, so moves of its former ancestors no longer concern it.
    top.SetLocalPosition({2, 0, 0});
    EXPECT_FALSE(leaf.Changed());
    leaf.SetChanged(true);
    EXPECT_TRUE(leaf.Changed());
}

}  // namespace
