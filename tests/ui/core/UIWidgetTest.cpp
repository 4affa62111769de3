/*
 * Follows widgets through the panel's update, in which changed ones are filled, moved ones are
 * transformed and hidden ones lose their vertices. A test changes a widget through its setters,
 * its node or its stored fields, runs Frames and then checks the geometry, the visibility or the
 * panel it belongs to. Sizes, pivots and sorting take effect at once and are checked without a
 * frame. The last tests cover geometry buffers and widgets whose size depends on a distance.
 */
#include "components/collision/Collider2DQuick.h"
#include "kernel/config/RenderConfig.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "tests/support/Allocations.h"
#include "tests/support/UIFixture.h"
#include "ui/core/UIBlankWidget.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/panel/UIScale.h"

namespace {

using namespace LightQz;
using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;
using UIEnum::ePivot;

using UIWidgetTest = UIFixture;

TEST_F(UIWidgetTest, AChangeRefillsOnceAndAMoveOnlyTransforms) {
    QuadWidget* widget = AddQuad();
    int moves = 0;
    // The callback counts the frames in which the panel found the widget changed, and fills counts
    // how often its vertices were built anew.
    widget->onChange = [&moves] { ++moves; };
    Frames(3);
    EXPECT_EQ(std::pair(widget->fills, moves), std::pair(1, 1));

    // Neither an equal colour nor a move of 0.0005 counts as a change.
    widget->Setcolor(widget->color());
    widget->Transform().SetLocalPosition({0.0005f, 0, 0});
    Frames();
    EXPECT_EQ(std::pair(widget->fills, moves), std::pair(1, 1));

    widget->Transform().SetLocalPosition({10, 20, 0});
    Frames();
    EXPECT_EQ(std::pair(widget->fills, moves), std::pair(1, 2));
    // Vertex 2 is the upper right corner, at 10 + 50 and 20 + 50.
    EXPECT_LT(Length(widget->geometry.mRtpVerts[2] - Vec3{60, 70, 0}), 0.001f);

    // Two changes before a frame share a single fill. The corner is now at 10 + 10 and 20 + 20.
    widget->Setcolor({1, 0, 0, 1});
    widget->SetDimensions(20, 40);
    Frames();
    EXPECT_EQ(std::pair(widget->fills, moves), std::pair(2, 3));
    EXPECT_LT(Length(widget->geometry.mRtpVerts[2] - Vec3{20, 40, 0}), 0.001f);

    // A panel with static widgets does not look for moved nodes, so the count stays at 3.
    panel->widgetsAreStatic = true;
    widget->Transform().SetLocalPosition({});
    Frames();
    EXPECT_EQ(moves, 3);
}

TEST_F(UIWidgetTest, MovingAndRecolouringAllocateNothing) {
    QuadWidget* widget = AddQuad();
    widget->updateAnchors = UIEnum::eAnchorUpdate::eOnUpdate;
    QuadWidget* target = AddQuad();
    widget->SetAnchorTransform(&target->Transform());
    const auto step = [&](float value) {
        target->Transform().SetLocalPosition({value, 0, 0});
        target->SetAlpha(1 / value);
        Frames();
    };
    // These rounds let buffers grow to their final size. Counting starts afterwards, so that it
    // covers the steady state alone.
    for (const float value : {1.0f, 2.0f, 3.0f}) {
        step(value);
    }
    const Allocations allocations;
    step(4);
    Frames();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(UIWidgetTest, AlphaMultipliesDownTheTreeAndHidesAtZero) {
    QuadWidget* outer = AddQuad();
    QuadWidget* inner = AddQuad(&outer->GetNode());
    inner->SetAlpha(0.5f);
    Frames();
    // The colour's own alpha is the widget's alpha, so the child ends up with 0.5 * 0.5 = 0.25.
    outer->Setcolor({1, 1, 1, 0.5f});
    Frames();
    EXPECT_EQ(inner->geometry.cols[0].a, 0.25f);

    // The parent is still just visible with 0.002, while the child's product of 0.001 already
    // counts as hidden.
    outer->SetAlpha(0.002f);
    Frames();
    EXPECT_TRUE(outer->isVisible());
    EXPECT_FALSE(inner->isVisible());
    EXPECT_FALSE(inner->hasVertices());

    outer->SetAlpha(1);
    Frames();
    EXPECT_TRUE(inner->hasVertices());
}

TEST_F(UIWidgetTest, AWidgetThatIsDisabledForATimeStillPassesItsAlphaOn) {
    QuadWidget* parent = AddQuad();
    QuadWidget* child = AddQuad(&parent->GetNode());
    Frames();
    // The alpha drops immediately before the parent is disabled and rises after it is enabled. The
    // child must not stay at the 0 from the time between.
    parent->SetAlpha(0);
    parent->SetEnabled(false);
    Frames();
    parent->SetEnabled(true);
    parent->SetAlpha(1);
    Frames();
    EXPECT_TRUE(child->isVisible());
}

TEST_F(UIWidgetTest, AWidgetBelowADisabledOneFadesInWithThoseAboveIt) {
    QuadWidget* top = AddQuad();
    QuadWidget* disabled = AddQuad(&top->GetNode());
    const QuadWidget* child = AddQuad(&disabled->GetNode());
    // A disabled widget is skipped for drawing but remains a link in the chain, so the alpha of
    // the topmost widget still reaches the child.
    disabled->SetEnabled(false);
    top->SetAlpha(0);
    child->Transform().SetLocalPosition({5, 0, 0});
    Frames();
    EXPECT_FALSE(child->isVisible());
    top->SetAlpha(1);
    Frames();
    EXPECT_TRUE(child->isVisible());
}

TEST_F(UIWidgetTest, AWidgetReappearsWhenItsColourIsWrittenDirectly) {
    QuadWidget* plain = AddQuad();
    QuadWidget* animated = AddQuad();
    animated->GetNode().Add<runtime::Animator>();
    plain->SetAlpha(0);
    animated->SetAlpha(0);
    Frames();
    for (QuadWidget* widget : {plain, animated}) {
        // Writing through the reflected field bypasses Setcolor and whatever it marks as changed.
        // The panel has to notice the new alpha itself, even for widgets that it had already
        // hidden.
        widget->ExactType().FindField("mColor")->Store(widget, &runtime::kWhite);
    }
    Frames();
    EXPECT_TRUE(plain->hasVertices());
    EXPECT_TRUE(animated->hasVertices());
}

TEST_F(UIWidgetTest, AClipThatWritesStoredFieldsIsDrawn) {
    panel->Setclipping(UIEnum::eClipping::eSoftClip);
    panel->SetbaseClipRegion({0, 0, 100, 100});
    QuadWidget* widget = AddQuad();
    // This quad covers 100 to 200, while the clip region ends at 50. When its width has grown to
    // 400 the region ends at 200, and the quad becomes visible.
    const QuadWidget* outside = AddQuad(root, {150, 0, 0});
    auto* clip = runtime::Make<runtime::AnimationClip>();
    const auto animate = [clip](const char* path, const runtime::Type& type, const char* property, float to) {
        clip->SetCurve(path, type, property, runtime::AnimationCurve::Linear(0, 0, 0.1f, to));
    };
    animate(widget->Name().c_str(), runtime::TypeOf<UIWidget>(), "mWidth", 300);
    animate(widget->Name().c_str(), runtime::TypeOf<UIWidget>(), "mColor.r", 0.5f);
    // The empty path addresses the node that carries the player, and the others name a child of
    // it.
    animate("", runtime::TypeOf<UIPanel>(), "mClipRange.z", 400);
    auto* player = root->Add<runtime::ClipPlayer>();
    player->AddClip(clip, "open");
    player->Play("open");
    Frames(10);
    EXPECT_EQ(widget->geometry.verts[2].x - widget->geometry.verts[0].x, 300);
    EXPECT_EQ(widget->geometry.cols[0].r, 0.5f);
    EXPECT_TRUE(outside->isVisible());
}

TEST_F(UIWidgetTest, AWidgetBelongsToTheNearestPanelWhileItIsEnabled) {
    UIPanel* other = Add<UIPanel>();
    other->Setdepth(3);
    other->GetNode().SetLayer(8);
    QuadWidget* widget = AddQuad(root, {}, 7);
    Frames();
    EXPECT_EQ(widget->panel, panel);

    widget->GetNode().SetParent(&other->GetNode(), runtime::Keep::Local);
    // The widget has to be told about its new parent. The call then takes effect immediately, so
    // that panel and layer are right without a frame.
    WgtTools::MarkParentAsChanged(&widget->GetNode());
    EXPECT_EQ(widget->panel, other);
    // The panel's depth counts 10000 times: 3 * 10000 + 7. A disabled widget has no panel to add,
    // which leaves 7.
    EXPECT_EQ(widget->raycastDepth(), 30007);
    EXPECT_EQ(widget->GetNode().Layer(), 8);

    widget->SetEnabled(false);
    EXPECT_EQ(widget->raycastDepth(), 7);
    widget->SetEnabled(true);
    EXPECT_EQ(widget->panel, other);
}

TEST_F(UIWidgetTest, AHandlerMayDestroyItsWidgetDuringThePanelsUpdate) {
    QuadWidget* onMove = AddQuad();
    QuadWidget* onFill = AddQuad();
    QuadWidget* survivor = AddQuad();
    // Both handlers run while the panel is going through its widgets. It must cope with entries
    // that disappear and still give the remaining widget its draw call.
    onMove->onChange = [onMove] { runtime::Destroy(&onMove->GetNode()); };
    onFill->onPostFill = [](UIWidget* widget, int, VertexList&, UvList&, ColorList&) {
        runtime::Destroy(&widget->GetNode());
    };
    Frames(3);
    ASSERT_EQ(panel->widgets.size(), 1u);
    EXPECT_TRUE(survivor->drawCall);
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(UIWidgetTest, WidgetsSortByDepthAndThenByMaterial) {
    QuadWidget* a = AddQuad();
    QuadWidget* b = AddQuad();
    EXPECT_EQ(UIWidget::PanelCompareFunc(a, b), 0);
    b->SetMaterial(runtime::Make<runtime::Material>());
    EXPECT_EQ(std::pair(UIWidget::PanelCompareFunc(a, b), UIWidget::PanelCompareFunc(b, a)), std::pair(-1, 1));
    // A widget without a material comes after one that has a material.
    a->SetMaterial(nullptr);
    EXPECT_EQ(std::pair(UIWidget::PanelCompareFunc(a, b), UIWidget::PanelCompareFunc(b, a)), std::pair(1, -1));
    // The depth decides first. By material alone the result would still be 1.
    b->Setdepth(1);
    EXPECT_EQ(UIWidget::PanelCompareFunc(a, b), -1);
}

TEST_F(UIWidgetTest, SizesRespectTheMinimumAndTheAspectRatio) {
    QuadWidget* widget = AddQuad();
    widget->Setwidth(1);
    EXPECT_EQ(widget->width(), 2);

    // A centred widget needs an even width, so 101 becomes 100. The centre is taken from the full
    // width, and 50.5 rounds up to 51.
    widget->SetRect(0, 0, 101, 50);
    EXPECT_EQ(widget->Transform().LocalPosition(), (Vec3{51, 25, 0}));
    EXPECT_EQ(widget->GetLocalSize(), (runtime::Vec2{100, 50}));

    // The height now rules, so a new width is ignored. The ratio is that of the rectangle set
    // above, 100 to 50, and a height of 80 gives 160.
    widget->keepAspectRatio = UIEnum::eAspectRatioSource::eBasedOnHeight;
    widget->Setwidth(30);
    EXPECT_EQ(widget->width(), 100);
    widget->Setheight(80);
    EXPECT_EQ(widget->width(), 160);
}

TEST_F(UIWidgetTest, TheColliderFollowsASizeThatIsSetWhileTheWidgetIsHidden) {
    QuadWidget* widget = AddQuad();
    const auto* collider = widget->GetNode().Add<BoxCollider2DQuick>();
    widget->autoResizeBoxCollider = true;
    // The first round sets the size before the widget has had a frame, the second after it has
    // already run.
    for (const int width : {200, 300}) {
        widget->GetNode().SetActive(false);
        widget->Setwidth(width);
        widget->GetNode().SetActive(true);
        Frames();
        EXPECT_EQ(collider->size.x, width);
    }
}

TEST_F(UIWidgetTest, ThePivotMovesTheNodeAndTheRawPivotTheRectangle) {
    QuadWidget* widget = AddQuad(root, {0, 0, 0.5f});
    // The node moves to the corner and the rectangle stays in place. The depth of 0.5 must
    // survive.
    widget->Setpivot(ePivot::eBottomLeft);
    EXPECT_EQ(widget->Transform().LocalPosition(), (Vec3{-50, -50, 0.5f}));

    // The raw pivot leaves the node at -50, -50, so the rectangle now reaches from -150 to -50 in
    // both directions.
    widget->SetrawPivot(ePivot::eTopRight);
    // The region is given in fractions of the rectangle and limited to 0 and 1, so -1 and 2 mean
    // its full height. The bounds below ignore it and use the whole rectangle.
    widget->SetdrawRegion({0.25f, -1, 0.5f, 2});
    EXPECT_EQ(widget->GetDrawingDimensions(), (Vec4{-75, -100, -50, 0}));
    EXPECT_LT(Length(widget->CalculateBounds(&root->Transform()).Min() - Vec3{-150, -150, 0.5f}), 0.001f);
}

TEST_F(UIWidgetTest, GeometryWritesOnlyTheChannelsThatAreAskedFor) {
    UIGeometry geometry;
    AddQuad()->OnFill(geometry.verts, geometry.uvs, geometry.cols);
    VertexList verts, normals;
    UvList uvs, uv2;
    ColorList cols;
    TangentList tangents;
    geometry.WriteToBuffers(verts, uvs, cols, &normals, &tangents, &uv2);
    EXPECT_TRUE(uvs.empty() && uv2.empty());  // It is not transformed yet.

    geometry.ApplyTransform(runtime::Trs({1, 0, 0}, runtime::kNoRotation, {-2, 2, 2}), true);
    geometry.WriteToBuffers(verts, uvs, cols, &normals, &tangents, &uv2);
    geometry.WriteToMergerBuffers(verts, uvs, cols, tangents, {0, 1, 0, 0});
    // The first call added four vertices, so index 4 starts the second batch. Its corner -50, -50
    // becomes -50 * -2 + 1 = 101 and -50 * 2 = -100.
    EXPECT_EQ(verts.at(4), (Vec3{101, -100, 0}));
    EXPECT_EQ(normals, VertexList(4, {0, 0, -1}));
    // The second set of coordinates holds the corners from before the transformation. The tangent
    // of the first batch points left, because the scale mirrors the horizontal axis.
    EXPECT_EQ(uv2.at(0), (runtime::Vec2{-50, -50}));
    EXPECT_EQ(tangents.at(3), (Vec4{-1, 0, 0, -1}));
    EXPECT_EQ(tangents.at(7), (Vec4{0, 1, 0, 0}));
}

TEST_F(UIWidgetTest, ABlankWidgetOrdersItsSortingGroupAndHasNoBounds) {
    auto* blank = Add<UIBlankWidget>();
    blank->SetAlpha(0);
    Frames();
    // The group is added when the widget is already running, and it still gets its order. An alpha
    // of 0 does not hide a blank widget.
    auto* group = blank->GetNode().Add<runtime::SortingGroup>();
    Frames();
    EXPECT_TRUE(blank->isVisible());
    EXPECT_EQ(group->sortingOrder, 3000);
    EXPECT_EQ(WgtMath::CalculateRelativeWidgetBoundsTransform(&root->Transform()), runtime::Bounds{});
}

// Creates the scale object that the font entries need and records the size of the entry that is
// applied. A plain quad has no such object, which is why ClearFontInfo throws for it below.
struct DistanceScaledWidget : UIWidget {
    DistanceScaledWidget() { m_uiscale = std::make_shared<UIScale>(); }
    void _UseInfo(const LQzAttachFontInfo& info) override { fontSize = info.fFontSize; }
    static void Describe(runtime::TypeInfo<DistanceScaledWidget>& type) { type.Base<UIWidget>(); }
    float fontSize = 0;
};

TEST_F(UIWidgetTest, ASizeRequestedBeforeTheStartIsAppliedAtTheStart) {
    auto* widget = Add<DistanceScaledWidget>();
    widget->AddFontInfo(std::make_shared<LQzAttachFontInfo>(LQzAttachFontInfo{.fAbsSize = 10, .fFontSize = 24}));
    // The request is kept until the widget starts, so nothing is applied before the first frame.
    widget->UpdateAbsSize(15);
    EXPECT_EQ(widget->fontSize, 0);
    Frames();
    EXPECT_EQ(widget->fontSize, 24);
    EXPECT_THROW(AddQuad()->ClearFontInfo(), runtime::NullReferenceError);
}

TEST_F(UIWidgetTest, ASpriteInTheWorldKeepsItsSizeOnTheScreen) {
    auto* sprite = Add<LQzSprite>();
    sprite->SetDimensions(50, 100);
    sprite->AddFontInfo(std::make_shared<LQzAttachFontInfo>(LQzAttachFontInfo{.fFontSize = 20, .fDis = 3}));
    const auto removed = std::make_shared<LQzAttachFontInfo>(LQzAttachFontInfo{.fAbsSize = 1, .bShow = false});
    sprite->AddFontInfo(removed);
    // The expected values come from the entry that remains, with its size of 20 and its distance
    // of 3.
    sprite->RemoveFontInfo(removed);
    Frames();
    // Dividing by the camera height and using the root's scale cancels both, so the expected
    // numbers do not depend on the fixture.
    const float unit = root->Transform().Scale().x / RenderConfig::CameraHeight;
    sprite->SetTransformInfo(2 * unit, 2, 1, 7);
    sprite->UpdateAbsSize(5);
    EXPECT_NEAR(sprite->Transform().LocalScale().x, 20 / 50.0f, 1e-4);
    EXPECT_NEAR(sprite->Transform().LocalScale().y, 20 / 100.0f, 1e-4);
    EXPECT_NEAR(sprite->Transform().LocalPosition().y, 3 + 7, 1e-4);
}

TEST_F(UIWidgetTest, AnAnchoredWidgetKeepsItsAspectRatio) {
    QuadWidget *frame = AddQuad(), *widget = AddQuad();
    frame->SetDimensions(200, 100);
    widget->SetAnchorTransform(&frame->Transform());
    widget->aspectRatio = 4;
    for (const auto& [source, size] : {std::pair{UIEnum::eAspectRatioSource::eBasedOnWidth, Vec2{200, 50}},
                                       {UIEnum::eAspectRatioSource::eBasedOnHeight, {400, 100}}}) {
        // The side that rules comes from the anchors, 200 or 100, and the other follows from the
        // ratio of 4: 200 / 4 = 50 and 100 * 4 = 400.
        widget->keepAspectRatio = source;
        widget->ResetAndUpdateAnchors();
        EXPECT_EQ(widget->GetLocalSize(), size);
    }
}

}  // namespace
