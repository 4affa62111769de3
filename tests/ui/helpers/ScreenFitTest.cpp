/*
 * Checks that anchors, stretches and cameras fit themselves to their container or to the screen,
 * which starts at 800 by 600. Each test sets up components, runs frames so that they update, then
 * compares positions and sizes with values worked out by hand. UI coordinates have their origin at
 * the screen centre, so the corners lie at 400 and 300 either way.
 */
#include "tests/support/AtlasMaker.h"
#include "tests/support/UIFixture.h"
#include "ui/core/fit/UIAnchor.h"
#include "ui/core/fit/UIOrthoCamera.h"
#include "ui/core/fit/UIStretch.h"
#include "ui/core/fit/UIViewport.h"
#include "ui/core/image/UISprite.h"

namespace {

using namespace LightQz;
using namespace runtime;

class ScreenFitTest : public UIFixture {
protected:
    static void ExpectAt(const Component& component, Vec2 wanted) {
        EXPECT_NEAR(component.Transform().LocalPosition().x, wanted.x, 0.01f);
        EXPECT_NEAR(component.Transform().LocalPosition().y, wanted.y, 0.01f);
    }
    static Vec2 SizeOf(const UIWidget& widget) { return {float(widget.width()), float(widget.height())}; }
};

TEST_F(ScreenFitTest, AnAnchorPlacesItsNodeInEachKindOfContainer) {
    auto* clip = Add<UIPanel>(nullptr, {50, 0, 0});
    clip->Setclipping(UIEnum::eClipping::eSoftClip);  // Its region is 300 by 200.
    Node* group = WgtTools::AddChildStepLayer(root);
    AddQuad(group, {-100, 0, 0});
    QuadWidget* quad = AddQuad(group, {200, 30, 0});
    using enum UIEnum::eSide;
    // Each result is the chosen point of the container plus the offset of -10, -10. The panel at x
    // 50 has its top right at 200, 100, which gives 190, 90. The group has no size of its own, so
    // the bounds of its two quads count: x from -150 to 250 and y from -50 to 80 put the bottom
    // centre at 50, -50. The root and a null container both use the screen.
    const std::tuple<Node*, UIEnum::eSide, Vec2> cases[] = {
        {&clip->GetNode(), eTopRight, {190, 90}},
        {&quad->GetNode(), eLeft, {140, 20}},
        {group, eBottom, {40, -60}},
        {root, eTopLeft, {-410, 290}},
        {nullptr, eBottomRight, {390, -310}},
    };
    for (const auto& [container, side, wanted] : cases) {
        auto* anchor = Add<UIAnchor>();
        anchor->container = container;
        anchor->side = side;
        anchor->pixelOffset = {-10, -10};
        Frames();
        ExpectAt(*anchor, wanted);
        // An anchor switches itself off once it has placed its node.
        EXPECT_FALSE(anchor->Enabled());
    }
}

TEST_F(ScreenFitTest, AStretchSizesItsWidgetAndFollowsTheScreen) {
    using enum UIEnum::eUIStretchStyle;
    // Sizes are for the later 1024 by 768 screen. The plain styles take half its width and a
    // quarter of its height. The ratio styles keep 16:9: filling needs 768 * 16 / 9 = 1365 in
    // width, fitting needs 1024 * 9 / 16 = 576 in height. eBasedOnHeight takes both sides from the
    // height, so its width is 384.
    const std::pair<UIEnum::eUIStretchStyle, Vec2> cases[] = {
        {eNone, {100, 100}},          {eHorizontal, {512, 100}},        {eVertical, {100, 192}},
        {eBoth, {512, 192}},          {eFillKeepingRatio, {1365, 768}}, {eFitInternalKeepingRatio, {1024, 576}},
        {eBasedOnHeight, {384, 192}},
    };
    std::vector<QuadWidget*> quads;
    for (const auto& [style, wanted] : cases) {
        auto* stretch = quads.emplace_back(AddQuad())->GetNode().Add<UIStretch>();
        stretch->style = style;
        stretch->relativeSize = {0.5f, 0.25f};
        stretch->initialSize = {16, 9};
    }
    // The stretches run once at the old resolution, so the sizes checked below prove that they
    // follow a later change.
    Frames();
    Screen::SetResolution(1024, 768, false);
    Frames(2);
    for (std::size_t i = 0; i < quads.size(); ++i) {
        EXPECT_EQ(SizeOf(*quads[i]), cases[i].second) << i;
    }
}

TEST_F(ScreenFitTest, AStretchPadsSpritesPanelsAndScales) {
    auto* sprite = Add<UISprite>();
    sprite->Setatlas(MakeAtlas({MakeSpriteData("a", {0, 0, 8, 8})}));
    // The sprite's padding is multiplied by the atlas pixel size, so it loses 20 on each axis
    // while the panel and the plain node lose 10.
    sprite->atlas()->SetpixelSize(2);
    auto* clip = Add<UIPanel>();
    Node* plain = WgtTools::AddChildStepLayer(root);
    for (Node* node : {&sprite->GetNode(), &clip->GetNode(), plain}) {
        auto* stretch = node->Add<UIStretch>();
        stretch->style = UIEnum::eUIStretchStyle::eBoth;
        stretch->borderPadding = {10, 10};
    }
    Frames();
    EXPECT_EQ(SizeOf(*sprite), (Vec2{780, 580}));
    EXPECT_EQ(clip->baseClipRegion(), (Vec4{0, 0, 790, 590}));
    EXPECT_EQ(plain->Transform().LocalScale(), (Vec3{790, 590, 1}));
}

TEST_F(ScreenFitTest, CamerasFollowTheirMarkersAndTheScreen) {
    auto* inset = Node::Create()->Add<Camera>();
    auto* viewport = inset->GetNode().Add<UIViewport>();
    viewport->sourceCamera = camera;
    // The markers span x from -200 and y from 0 to 150. On an 800 by 600 screen the left edge is
    // 200 / 800 = 0.25, the bottom 300 / 600 = 0.5 and the height 150 / 600 = 0.25, which becomes
    // the orthographic size.
    viewport->topLeft = &AddQuad(nullptr, {-200, 150, 0})->Transform();
    viewport->bottomRight = &AddQuad(nullptr, {0, 0, 0})->Transform();
    auto* flat = Node::Create()->Add<Camera>();
    flat->GetNode().Add<UIOrthoCamera>();
    Frames();
    EXPECT_NEAR(inset->Viewport().x, 0.25f, 1e-4f);
    EXPECT_NEAR(inset->Viewport().y, 0.5f, 1e-4f);
    EXPECT_NEAR(inset->orthographicSize, 0.25f, 1e-4f);
    EXPECT_EQ(flat->orthographicSize, 300);

    viewport->topLeft->GetNode().SetActive(false);
    // Outside a UIRoot the size is half the screen height, 300. Under one it becomes 1.
    flat->GetNode().SetParent(&Node::Create()->Add<UIRoot>()->GetNode(), Keep::Local);
    Frames();
    EXPECT_FALSE(inset->Enabled());
    EXPECT_EQ(flat->orthographicSize, 1);
    EXPECT_TRUE(log.Contains("Disabling UIOrthoCamera."));
}

}  // namespace
