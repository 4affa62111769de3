#include "components/option/SceneNodeOption2D.h"

#include "components/collision/shapes/ColliderShapeParams.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/physics/Collider2D.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;

class SceneNodeOption2DTest : public SceneFixture {
protected:
    Node& node = *Node::Create();
    SceneNodeOption2D& option = *node.Add<SceneNodeOption2D>();
};

TEST_F(SceneNodeOption2DTest, OnlyAnExistingSortingGroupTakesTheSetting) {
    option.UseSortingGroup(false);
    option.SetIsRoot(false);
    EXPECT_EQ(node.Get<SortingGroup>(), nullptr);
    option.SetIsRoot(true);
    SortingGroup* group = option.GetSortingGroup();
    ASSERT_NE(group, nullptr);
    EXPECT_TRUE(group->Enabled());

    option.SetIsRoot(true);
    option.CheckSortingGroup();
    EXPECT_FALSE(group->Enabled());
    option.UseSortingGroup(true);
    EXPECT_TRUE(group->Enabled());
    EXPECT_EQ(node.GetAll<SortingGroup>().size(), 1u);
}

TEST_F(SceneNodeOption2DTest, ARecordReplacesOrUpdatesTheCollider) {
    ColliderShapeCircleParams circle;
    circle.hasRigidBody = true;
    option.SetCollider(&circle);
    const Ref<CircleCollider2D> first = node.Get<CircleCollider2D>();
    circle.SetRadius(3);
    option.SetCollider(&circle);
    EXPECT_EQ(first->radius, 3);
    EXPECT_EQ(node.GetAll<Rigidbody2D>().size(), 1u);

    ColliderShapeQuadParams quad;
    quad.Setoffset({1, 2});
    quad.Setsize({3, 4});
    option.SetCollider(&quad);
    const auto* box = dynamic_cast<BoxCollider2D*>(node.Get<Collider2D>());
    ASSERT_NE(box, nullptr);
    EXPECT_TRUE(box->offset == quad.offset() && box->size == quad.size() && box->isTrigger);
    EXPECT_EQ(node.Get<Rigidbody2D>(), nullptr);

    // The type of this record does not match its class.
    circle.mType = eColliderShapeType::CST_Triangle;
    option.SetCollider(&circle);
    EXPECT_EQ(node.Get<Collider2D>(), box);

    ColliderShapeTriangleParams triangle;
    triangle.SetPoint2({5, 6});
    triangle.hasRigidBody = true;
    option.SetCollider(&triangle);
    EXPECT_EQ(node.Get<PolygonCollider2D>()->points, (std::vector<Vec2>{{}, {}, {5, 6}}));
    EXPECT_FALSE(node.Get<Collider2D>()->isTrigger);

    option.SetCollider(nullptr);
    Frames();
    EXPECT_FALSE(first);
    EXPECT_EQ(node.Get<Collider2D>(), nullptr);
    EXPECT_EQ(node.Get<Rigidbody2D>(), nullptr);
}

}  // namespace
