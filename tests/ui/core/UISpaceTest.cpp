/*
 * Places nodes relative to each other as if every layer and window above them were shown at full
 * scale. The same expectations run below the visible root and below a hidden layer, and with view
 * scales of one, nothing and nearly nothing.
 */
#include "ui/core/UISpace.h"

#include "tests/support/UIFixture.h"
#include "ui/core/WgtMath.h"
#include "ui/facade/UIShowFacade.h"

namespace {

using namespace LightQz;
using luaBridge::UIShowFacade;
using runtime::Node;
using runtime::Vec3;

class UISpaceTest : public UIFixture {
protected:
    UISpaceTest() {
        layer->Transform().SetLocalPosition(UIShowFacade::HIDE_POS);
        layer->Transform().SetLocalScale(UIShowFacade::HIDE_S);
    }
    Node* AddNode(Node* parent, Vec3 position = {}, Vec3 scale = {1, 1, 1}) {
        Node* node = WgtTools::AddChildStepLayer(parent);
        node->Transform().SetLocalPosition(position);
        node->Transform().SetLocalScale(scale);
        return node;
    }
    static void ExpectNear(Vec3 point, Vec3 wanted) { EXPECT_LT(Length(point - wanted), 1e-3f) << ToText(point); }

    // The initializer runs after UIFixture is built, so root exists, and before the constructor's
    // body, which hides the layer.
    Node* layer = AddNode(root);
};

TEST_F(UISpaceTest, PositionsAreThoseWithAllLayersShown) {
    const runtime::Transform& outside = AddNode(root, {100, 20, 0})->Transform();
    for (const Vec3 scale : {Vec3{1, 1, 1}, Vec3{}, Vec3{1e-4f, 1e-4f, 1}}) {
        for (Node* parent : {root, layer}) {
            Node* view = AddNode(parent, {30, 0, 0}, scale);
            const runtime::Transform& space = AddNode(view, {0, -40, 0}, {2, 2, 1})->Transform();
            runtime::Transform& node = AddNode(&space.GetNode())->Transform();
            // The view's scale counts as 1: (100 - 30) / 2 = 35 and (20 + 40) / 2 = 30.
            ExpectNear(UISpace::Convert(Vec3{}, &outside, &space), {35, 30, 0});
            ExpectNear(UISpace::ToLocal(outside, UISpace::ToWorld(space, {35, 30, 0})), {});
            UISpace::MoveTo(node, UISpace::PositionOf(outside));
            ExpectNear(node.LocalPosition(), {35, 30, 0});
            EXPECT_EQ(UISpace::IsCollapsed(node), parent == layer || scale.x != 1);

            // Changing the parent keeps place and size. The scale of 2 moves into the node below
            // root and is taken out again on the way back.
            UISpace::SetParent(node.GetNode(), root);
            ExpectNear(node.LocalPosition(), {100, 20, 0});
            ExpectNear(node.LocalScale(), {2, 2, 1});
            UISpace::SetParent(node.GetNode(), &space.GetNode());
            ExpectNear(node.LocalPosition(), {35, 30, 0});
            ExpectNear(node.LocalScale(), {1, 1, 1});
        }
    }
}

TEST_F(UISpaceTest, ANodeThatIsScaledToNothingHasNoSizeForTheNodesAroundIt) {
    for (Node* parent : {root, layer}) {
        Node* list = AddNode(parent);
        // The scale of nothing applies here, because the node lies below the list. Its quad
        // shrinks to the point 200, and the offset of 70 vanishes too.
        AddQuad(AddNode(list, {200, 0, 0}, {}), {70, 0, 0});
        AddQuad(list);
        const runtime::Bounds bounds = WgtMath::CalculateRelativeWidgetBoundsTransform(&list->Transform());
        ExpectNear(bounds.Min(), {-50, -50, 0});
        ExpectNear(bounds.Max(), {200, 50, 0});
    }
}

}  // namespace
