/*
 * Checks the arithmetic that widgets rely on: wrapping, colour packing, rectangle conversion,
 * springs, bounds, resizing and the mapping of screen and world points. The simpler tests pass
 * plain numbers in and compare the results. The others hang quads of 100 by 100 units below the
 * fixture's root, then measure or resize them. The expected values pin down rounding and axis
 * directions, so a change in either shows up here.
 */
#include "ui/core/WgtMath.h"

#include "tests/support/UIFixture.h"

namespace {

using namespace LightQz;
using runtime::Rect;
using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

using WgtMathTest = UIFixture;

TEST_F(WgtMathTest, IndexesAndAnglesWrap) {
    EXPECT_EQ(WgtMath::RepeatIndex(-1, 4), 3);
    EXPECT_EQ(WgtMath::RepeatIndex(9, 0), 0);
    // Both ends of the range stay as they are, so 180 and -180 are not merged. Other angles move
    // by whole turns: 190 - 360 = -170 and -910 + 1080 = 170.
    for (const auto& [angle, wrapped] : {std::pair{180, 180}, {-180, -180}, {540, 180}, {190, -170}, {-910, 170}}) {
        EXPECT_EQ(WgtMath::WrapAngle(angle), wrapped) << angle;
    }
    // The short way from 10 to 350 is 20 degrees down. A step of 5 gives 5, while a step of 90
    // stops at the target, expressed as -10 and not as 350.
    EXPECT_EQ(WgtMath::RotateTowards(10, 350, 5), 5);
    EXPECT_EQ(WgtMath::RotateTowards(10, 350, 90), -10);
}

TEST_F(WgtMathTest, ColoursPackWithRedInTheHighestByte) {
    // Half intensity is 127.5 of 255 and rounds up to 128, which is 80 in hex.
    EXPECT_EQ(WgtMath::DecimalToHex32(WgtMath::ColorToInt({1, 0.5f, 0, 1})), "FF8000FF");
    EXPECT_EQ(WgtMath::HexToColor(0xFF0000FF), (runtime::Color{1, 0, 0, 1}));
    EXPECT_EQ(WgtMath::DecimalToHex24(0x7F00A0B0), "00A0B0");
    EXPECT_EQ(WgtMath::HexToDecimal('c'), 12);
    // A character that is no hex digit counts as 15.
    EXPECT_EQ(WgtMath::HexToDecimal('g'), 15);
    EXPECT_EQ(WgtMath::IntToBinary(5, 10), "00 00000101");
}

TEST_F(WgtMathTest, TheContentOfAHiddenLayerIsMeasuredExactly) {
    runtime::Node* layer = runtime::Node::Create("layer", root);
    layer->Transform().SetLocalPosition({5000, 5000, 0});
    runtime::Node* list = runtime::Node::Create("list", layer);
    AddQuad(list, {0, -753, 0});
    // At a scale of 1e-5, 753 units shrink to 0.00753 beside an offset of 5000, where neighbouring
    // floats lie about 0.0005 apart. At zero the layer's matrix has no inverse. A detour through
    // world space would therefore lose the result, which must depend only on what lies below the
    // list.
    for (const float scale : {1.0f, 1e-5f, 0.0f}) {
        layer->Transform().SetLocalScale({scale, scale, scale});
        EXPECT_NEAR(WgtMath::CalculateRelativeWidgetBoundsTransform(&list->Transform()).center.y, -753, 0.01f);
    }
}

TEST_F(WgtMathTest, TextureCoordinatesCountFromTheBottom) {
    const Rect pixels{16, 8, 32, 16};
    // Pixel rectangles count from the top and texture coordinates from the bottom, so y becomes 1
    // - (8 + 16) / 64 = 0.625. A texture without width returns the input unchanged.
    EXPECT_EQ(WgtMath::ConvertToTexCoords(pixels, 128, 64), (Rect{0.125f, 0.625f, 0.25f, 0.25f}));
    EXPECT_EQ(WgtMath::ConvertToTexCoords(pixels, 0, 64), pixels);
    EXPECT_EQ(WgtMath::ConvertToPixels({0.126f, 0.624f, 0.25f, 0.25f}, 128, 64, true), pixels);
    // The edges are rounded, not the size, and halves go to the even number: 1.5 and 2.5 both
    // become 2, which leaves a height of 0.
    EXPECT_EQ(WgtMath::MakePixelPerfect({0.5f, 1.5f, 2, 1}), (Rect{0, 2, 2, 0}));
}

TEST_F(WgtMathTest, ConstrainingMovesASmallRectangleInsideAndMakesALargeOneCover) {
    // The result is the offset to add. Here x from -15 to -5 needs +5 to reach the left limit, and
    // y up to 14 needs -4.
    EXPECT_EQ(WgtMath::ConstrainRect({-15, 8}, {-5, 14}, {-10, -10}, {10, 10}), (Vec2{5, -4}));
    // A width of 40 exceeds the area's 20, so the left edge moves from -4 to -10 to cover it.
    // Vertically -25 to 15 covers it already.
    EXPECT_EQ(WgtMath::ConstrainRect({-4, -25}, {36, 15}, {-10, -10}, {10, 10}), (Vec2{-6, 0}));
}

TEST_F(WgtMathTest, SpringsDoNotDependOnTheFrameRateAndStayFinite) {
    // The spring advances in whole milliseconds, each keeping 0.992 of the remaining distance at
    // strength 8. Two steps of 10 ms therefore equal one of 20 ms, and 0.4 ms rounds to no step at
    // all.
    const float twoSteps = WgtMath::SpringLerpFloat(WgtMath::SpringLerpFloat(0, 1, 8, 0.01f), 1, 8, 0.01f);
    EXPECT_FLOAT_EQ(WgtMath::SpringLerpStrength(8, 0.02f), twoSteps);
    EXPECT_NEAR(twoSteps, 1 - std::pow(0.992f, 20.0f), 1e-5f);
    EXPECT_EQ(WgtMath::SpringLerpStrength(8, 0.0004f), 0);

    // At strength 9 each millisecond keeps 0.991 of the speed, so 20 of them leave 8.346. Without
    // damping the distance is 10 * 20 * 0.06 = 12. A strength of 2000 would make the factor
    // negative; like NaN, it has to end at zero instead of spreading.
    for (const auto& [strength, distance, speed] :
         {std::tuple{9.0f, 10.977f, 8.346f}, {0.0f, 12.0f, 10.0f}, {2000.0f, 0.0f, 0.0f}, {NAN, 0.0f, 0.0f}}) {
        Vec2 velocity{10, 0};
        EXPECT_NEAR(WgtMath::SpringDampenVec2(velocity, strength, 0.02f).x, distance, 0.01f) << strength;
        EXPECT_NEAR(velocity.x, speed, 0.01f) << strength;
    }
}

TEST_F(WgtMathTest, TheDistanceToAQuadIsZeroInside) {
    const std::array<Vec2, 4> quad{{{0, 0}, {0, 10}, {10, 10}, {10, 0}}};
    for (const auto& [point, distance] : {std::pair{Vec2{5, 5}, 0}, {{-2, 5}, 2}, {{5, -3}, 3}, {{13, 14}, 5}}) {
        EXPECT_FLOAT_EQ(WgtMath::DistanceToRectangle(quad, point), distance);
    }
}

TEST_F(WgtMathTest, PivotsAndOffsetsCorrespond) {
    EXPECT_EQ(WgtMath::GetPivotOffset(UIEnum::ePivot::eTop), (Vec2{0.5f, 1}));
    EXPECT_EQ(WgtMath::GetPivotOffset(UIEnum::ePivot::eBottomRight), (Vec2{1, 0}));
    for (int i = 0; i <= 8; ++i) {
        EXPECT_EQ(WgtMath::GetPivot(WgtMath::GetPivotOffset(UIEnum::Pivot::IntToType(i))), UIEnum::Pivot::IntToType(i));
    }
}

TEST_F(WgtMathTest, BoundsSkipWhatIsExcludedAndStopAtAClippingPanel) {
    runtime::Node* content = WgtTools::AddChildStepLayer(root);
    AddQuad(content, {200, 0, 0});
    AddQuad(content, {0, 400, 0})->GetNode().SetActive(false);
    AddQuad(content, {900, 0, 0})->SetEnabled(false);
    QuadWidget* excluded = AddQuad(content, {900, 0, 0});
    // Leaves out the child below it as well, which also sits at x = 900.
    excluded->needCalculateBound = false;
    AddQuad(&excluded->GetNode());
    UIPanel* clip = Add<UIPanel>(content);
    clip->Setclipping(UIEnum::eClipping::eSoftClip);
    clip->SetbaseClipRegion({0, 0, 40, 200});
    AddQuad(&clip->GetNode(), {-900, 0, 0});
    Frames();

    // The first quad reaches x = 250. The clipping panel contributes its region of 40 by 200
    // around the origin, not the quad at -900 inside it.
    const runtime::Bounds active = WgtMath::CalculateRelativeWidgetBoundsTransform(&content->Transform());
    EXPECT_LT(Length(active.Min() - Vec3{-20, -100, 0}) + Length(active.Max() - Vec3{250, 100, 0}), 0.01f);
    EXPECT_NEAR(WgtMath::CalculateRelativeWidgetBoundConsider(&content->Transform(), true).Max().y, 450, 0.01f);

    // Child 2 is the disabled quad. With nothing to measure, the bounds collapse to a point at the
    // node's position.
    runtime::Transform& disabled = content->ChildAt(2)->Transform();
    EXPECT_EQ(WgtMath::CalculateAbsoluteWidgetBounds(&disabled), (runtime::Bounds{disabled.Position(), {}}));
}

TEST_F(WgtMathTest, DraggingAnEdgeKeepsTheOppositeOne) {
    using enum UIEnum::ePivot;
    struct Case {
        UIEnum::ePivot pivot, dragged;
        Vec2 drag;
        Vec4 edges;  // left, bottom, right and top afterwards
    };
    for (const Case& c :
         {Case{eCenter, eLeft, {3, 9}, {-48, -50, 50, 50}}, Case{eCenter, eLeft, {-3, 0}, {-54, -50, 50, 50}},
          Case{eCenter, eCenter, {101, 101}, {-50, -50, 50, 50}}, Case{eCenter, eCenter, {120, 60}, {-60, -30, 60, 30}},
          Case{eBottomLeft, eTopRight, {7, 500}, {0, 0, 107, 200}},
          Case{eBottomLeft, eBottomLeft, {500, -7}, {90, -7, 100, 100}},
          Case{eTopRight, eTopRight, {-500, 500}, {-100, -100, -90, 100}}}) {
        QuadWidget* widget = AddQuad();
        widget->SetrawPivot(c.pivot);
        WgtMath::ResizeWidgetMinMax(*widget, c.dragged, c.drag.x, c.drag.y, 10, 10, 200, 200);
        const Vec3 at = widget->Transform().LocalPosition();
        EXPECT_EQ(widget->GetDrawingDimensions() + (Vec4{at.x, at.y, at.x, at.y}), c.edges) << ToText(c.edges);
    }

    QuadWidget* turned = AddQuad();
    turned->Transform().SetLocalEuler({0, 0, 90});
    // The drag is given in the parent's axes. After a quarter turn, 20 upwards is 20 along the
    // widget's own right side, and the centre follows by half.
    WgtMath::ResizeWidgetMin(*turned, eRight, 0, 20, 2, 2);
    EXPECT_EQ(turned->width(), 120);
    EXPECT_LT(Length(turned->Transform().LocalPosition() - Vec3{0, 10, 0}), 0.001f);
}

TEST_F(WgtMathTest, ScreenAndWorldPositionsMapIntoTheUI) {
    runtime::Transform& node = AddQuad(root, {100, 0, 0})->Transform();
    EXPECT_LT(Length(WgtMath::ScreenToPixels({600, 400}, node) - Vec2{100, 100}), 0.01f);
    EXPECT_LT(Length(WgtMath::ScreenToParentPixels({600, 400}, node) - Vec2{200, 100}), 0.01f);

    auto* world = runtime::Node::Create()->Add<runtime::Camera>();
    world->fieldOfView = 90;
    WgtMath::OverlayPositionWorldCam(node, {0, 2, 4}, *world);
    // With a field of view of 90 degrees, half the view's height at depth 4 is 4. A height of 2 is
    // half of that, hence 150 of 300 pixels.
    EXPECT_NEAR(node.LocalPosition().y, 150, 0.01f);
    EXPECT_EQ(WgtMath::AdjustByDPI(1001), 602);
}

}  // namespace
