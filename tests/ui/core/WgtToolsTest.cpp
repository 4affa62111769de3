/*
 * Exercises the helpers that build and rearrange a widget tree: adding, adopting, activating and
 * destroying nodes, ordering depths, fitting colliders and keeping widgets on the screen. Most
 * tests change nodes below the fixture's root and read the effect back, some at once and some only
 * after Frames(), and that difference is part of what they check. The file test at the end uses
 * the plain host fixture, since saving and loading need no widgets.
 */
#include "components/collision/Collider2DQuick.h"
#include "runtime/physics/Collider.h"
#include "tests/support/HostFixture.h"
#include "tests/support/UIFixture.h"
#include "ui/input/UICamera.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::Vec2;
using runtime::Vec3;

using WgtToolsTest = UIFixture;

TEST_F(WgtToolsTest, NewChildrenTakeLayerNameAndNextDepth) {
    EXPECT_EQ(WgtTools::AddChildStepLayer(root)->Layer(), root->Layer());
    EXPECT_EQ(WgtTools::AddChildStepLayer(root, false, 40)->Layer(), 0);
    EXPECT_EQ(WgtTools::GetHierarchy(&Add<UIPanel>()->GetNode()), "UI Root\\Panel");

    AddQuad(root, {}, 3);
    AddQuad(root, {}, 7)->GetNode().Add<runtime::BoxCollider>();
    // With the flag set, the quad at depth 7 is skipped because it has a collider, so the next
    // depth follows 3. AddWidget counts both quads and takes 8.
    EXPECT_EQ(WgtTools::CalculateNextDepthIgnoreCollider(root, true), 4);
    EXPECT_EQ(WgtTools::AddWidget<UIWidget>(root)->depth(), 8);
}

TEST_F(WgtToolsTest, AWidgetWithoutPanelMovesIntoTheRootOfItsLayerOrGetsANewOne) {
    Node* sameLayer = Node::Create();
    sameLayer->SetLayer(root->Layer());
    QuadWidget* adopted = AddQuad(sameLayer);
    Node* otherLayer = Node::Create();
    otherLayer->SetLayer(9);
    QuadWidget* separate = AddQuad(otherLayer);
    Frames(2);

    EXPECT_EQ(adopted->panel, panel);
    EXPECT_EQ(adopted->parent(), panel);
    ASSERT_NE(separate->root(), nullptr);
    // The new root's camera draws only layer 9. It runs after the existing camera and clears
    // nothing but depth, so the picture already drawn stays visible beneath.
    const auto* second = separate->root()->GetNode().GetBelow<runtime::Camera>();
    EXPECT_EQ(second->cullingMask, 1u << 9);
    EXPECT_EQ(second->clearFlags, runtime::ClearFlags::Depth);
    EXPECT_EQ(second->depth, camera->depth + 1);
    EXPECT_TRUE(separate->drawCall);

    // A flat root that already exists on the layer is reused, while asking for a 3D one creates
    // another.
    EXPECT_EQ(WgtTools::CreateUIRoot(false, root->Layer()), panel);
    EXPECT_EQ(WgtTools::CreateUIRoot(true, root->Layer())->Name(), "UI Root (3D)");
}

TEST_F(WgtToolsTest, DrawCreatesEachWidgetOnce) {
    int created = 0;
    const OnInitFunc count = [&created](UIWidget*) { ++created; };
    QuadWidget* first = WgtTools::Draw<QuadWidget>("cursor", count);
    EXPECT_EQ(WgtTools::Draw<QuadWidget>("cursor", count), first);
    EXPECT_EQ(WgtTools::GetHierarchy(&first->GetNode()), "UI Root\\Immediate Mode GUI\\cursor");
    // No frame runs before the next Draw, so the entry kept for this name must be recognised as
    // destroyed at once and the callback must run a second time.
    runtime::Destroy(&first->GetNode());
    WgtTools::Draw<QuadWidget>("cursor", count);
    EXPECT_EQ(created, 2);
}

TEST_F(WgtToolsTest, ActivatingReachesTheChildrenOnlyIfNoneIsActive) {
    Node* top = Node::Create("top", root);
    Node* child = Node::Create("child", top);
    Node* hidden = Node::Create("hidden", child);
    // This active sibling is what keeps "hidden" switched off. Below "top" no child is active, so
    // activation goes on to "child"; there it finds "shown" active and stops.
    Node::Create("shown", child);
    for (Node* node : {top, child, hidden}) {
        node->SetActive(false);
    }
    WgtTools::SetActive(top, true);
    EXPECT_TRUE(child->ActiveInTree());
    EXPECT_FALSE(hidden->Active());
}

TEST_F(WgtToolsTest, DestroyDetachesAtOnceWithoutActivating) {
    Node* list = WgtTools::AddChildStepLayer(root);
    list->SetActive(false);
    const runtime::Ref<QuadWidget> first = AddQuad(list), second = AddQuad(list);
    // The children leave the list immediately but exist until the next frame. Taken out of an
    // inactive parent they could become active for that time, which must not happen.
    WgtTools::DestroyChildren(list->Transform());
    EXPECT_EQ(list->ChildCount(), 0);
    EXPECT_FALSE(first->ActiveAndEnabled());
    Frames();
    EXPECT_FALSE(first || second);
}

TEST_F(WgtToolsTest, BringingForwardRenumbersWithoutGaps) {
    QuadWidget* a = AddQuad(root, {}, 5);
    QuadWidget* b = AddQuad(root, {}, 5);
    QuadWidget* c = AddQuad(root, {}, 9);
    UIPanel* inner = Add<UIPanel>();
    inner->Setdepth(4);
    Frames();
    WgtTools::NormalizeDepths();
    // Equal depths stay equal and gaps close, so 5, 5, 9 become 0, 0, 1. Panels are numbered
    // separately from widgets.
    EXPECT_EQ((std::array{a->depth(), b->depth(), c->depth(), inner->depth()}), (std::array{0, 0, 1, 1}));
    WgtTools::BringForward(&a->GetNode());
    // The raised widget goes above c, and the renumbering closes the gap it leaves.
    EXPECT_EQ((std::array{a->depth(), b->depth(), c->depth()}), (std::array{2, 0, 1}));
    WgtTools::PushBack(&inner->GetNode());
    EXPECT_EQ(std::pair(inner->depth(), panel->depth()), std::pair(0, 1));

    // The lowest enabled widget decides. Here it has depth 0 in a panel of depth 1, and that one
    // step of panel depth counts 10000.
    EXPECT_EQ(WgtTools::CalculateRaycastDepth(root), 10000);
    // Without widgets the answer is 0, but with only disabled ones it is the largest int, because
    // the search for a minimum found no candidate.
    EXPECT_EQ(WgtTools::CalculateRaycastDepth(&inner->GetNode()), 0);
    AddQuad(&inner->GetNode())->SetEnabled(false);
    EXPECT_EQ(WgtTools::CalculateRaycastDepth(&inner->GetNode()), std::numeric_limits<int>::max());
}

TEST_F(WgtToolsTest, AColliderOfTheCamerasKindFollowsItsWidget) {
    root->GetBelow<UICamera>()->eventType = UIEnum::eUICameraEventType::eUI_3D;
    QuadWidget* solid = AddQuad();
    // Updating fits a collider that exists and never adds one here.
    WgtTools::UpdateWidgetCollider(&solid->GetNode());
    EXPECT_FALSE(solid->hasBoxCollider());
    WgtTools::AddWidgetCollider(&solid->GetNode());
    // Showing the left half of 100 units leaves -50 to 0, so the box has its centre at -25 and a
    // width of 50, without another call to the helper.
    solid->SetdrawRegion({0, 0, 0.5f, 1});
    const auto* box = solid->GetNode().Get<runtime::BoxCollider>();
    EXPECT_EQ(std::pair(box->center, box->size), std::pair(Vec3{-25, 0, 0}, Vec3{50, 100, 0}));

    root->GetBelow<UICamera>()->eventType = UIEnum::eUICameraEventType::eUI_2D;
    Node* group = WgtTools::AddChildStepLayer(root);
    QuadWidget* flat = AddQuad(group);
    WgtTools::AddWidgetCollider(&flat->GetNode());
    flat->SetrawPivot(UIEnum::ePivot::eBottomLeft);
    flat->Setwidth(60);
    // The group has no widget of its own, so its collider encloses its content. With the pivot at
    // the bottom left, 60 by 100 units have their centre at (30, 50) for both nodes.
    WgtTools::AddWidgetCollider(group);
    for (const Node* node : {&flat->GetNode(), group}) {
        const auto* quick = node->Get<BoxCollider2DQuick>();
        EXPECT_LT(Length(quick->offset - Vec2{30, 50}) + Length(quick->size - Vec2{60, 100}), 0.01f);
    }
}

TEST_F(WgtToolsTest, TheFoundCameraAnswersForEveryLayerUntilItIsDestroyed) {
    auto* world = Node::Create()->Add<runtime::Camera>();
    EXPECT_EQ(WgtTools::FindCameraForLayer(root->Layer()), camera);
    EXPECT_EQ(WgtTools::FindCameraForLayer(8), camera);
    // The lookup follows without a frame in between, so a remembered camera has to be checked for
    // destruction before it is returned.
    runtime::Destroy(&camera->GetNode());
    EXPECT_EQ(WgtTools::FindCameraForLayer(8), world);
}

TEST_F(WgtToolsTest, TheSidesOfAnOddScreenMoveByHalfAPixel) {
    runtime::Screen::SetResolution(601, 601, false);
    Frames();
    // Half of 601 is 300.5. The left and top sides move outwards to the whole number 301, while
    // the corners keep the fraction.
    const Quad sides = WgtTools::GetSidesRelative(*camera, &root->Transform());
    EXPECT_NEAR(sides[0].x, -301, 0.01f);
    EXPECT_NEAR(sides[1].y, 301, 0.01f);
    EXPECT_NEAR(WgtTools::GetWorldCornersRelative(*camera, &root->Transform())[2].x, 300.5f, 0.01f);

    camera->orthographic = false;
    camera->nearClip = 1;
    camera->fieldOfView = 90;
    EXPECT_LT(Length(WgtTools::GetSidesDepth(*camera, 4)[3] - Vec3{0, -4, 4}), 0.001f);
}

TEST_F(WgtToolsTest, FittingKeepsWidgetsOnTheScreen) {
    runtime::Transform& tip = AddQuad(root, {370, 10, 0})->Transform();
    WgtTools::FitOnScreen(*camera, tip);
    // At 370 the quad's right edge is at 420, 20 beyond the screen's half width of 400.
    EXPECT_LT(Length(tip.LocalPosition() - Vec3{350, 10, 0}), 0.01f);
    for (const runtime::Camera* through : {camera, static_cast<runtime::Camera*>(nullptr)}) {
        tip.SetLocalPosition({});
        // Screen point (790, 5) is (390, -295) from the centre. Half the quad's size must fit
        // beside it, which gives (350, -250). Passing no camera has to lead to the same place.
        WgtTools::FitOnScreenPos(through, tip, {790, 5, 0});
        EXPECT_LT(Length(tip.LocalPosition() - Vec3{350, -250, 0}), 0.01f);
    }
}

TEST_F(WgtToolsTest, PixelPerfectRoundsEverythingButTheRoot) {
    runtime::Transform& widget = AddQuad(root, {2.5f, 3.5f, 0.5f})->Transform();
    widget.SetLocalScale({-3, 0, 2});
    const Vec3 rootScale = root->Transform().LocalScale();
    WgtTools::MakePixelPerfect(root->Transform());
    // Halves round to the even number, so 2.5 becomes 2 and 3.5 becomes 4. A scale keeps only its
    // sign, and zero counts as positive.
    EXPECT_EQ(std::pair(widget.LocalPosition(), widget.LocalScale()), std::pair(Vec3{2, 4, 0}, Vec3{-1, 1, 1}));
    EXPECT_EQ(root->Transform().LocalScale(), rootScale);
}

using WgtToolsFileTest = HostFixture;

TEST_F(WgtToolsFileTest, SaveTellsAnEmptyFileFromNoFileAndReportsFailure) {
    const std::vector<uint8_t> bytes{1, 2, 3}, none;
    EXPECT_TRUE(WgtTools::Save("layout", bytes));
    EXPECT_EQ(WgtTools::Load("layout"), bytes);
    // "layout" is a file at this point, so nothing can be stored below it as if it were a folder.
    EXPECT_FALSE(WgtTools::Save("layout/inside", bytes));
    EXPECT_TRUE(WgtTools::Save("layout", none));
    EXPECT_EQ(WgtTools::Load("layout"), none);
    EXPECT_TRUE(WgtTools::Save("layout", std::nullopt));
    // Removing a file that is already gone also counts as success.
    EXPECT_TRUE(WgtTools::Save("layout", std::nullopt));
    EXPECT_EQ(WgtTools::Load("layout"), std::nullopt);
}

}  // namespace
