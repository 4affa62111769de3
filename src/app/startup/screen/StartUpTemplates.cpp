/*
 * Builds the loading screen and the dialog in code, with gradients and plates painted at run time
 * in place of image files. Two builders are registered with BuiltIn under fixed names while static
 * objects are initialised, and the Make methods later create the nodes by those names. Each
 * builder adds its component to the root or a child, then creates the parts through AddImage and
 * AddText and stores the ones the component works with in its fields. Other parts are found later
 * by their node names, so these names are part of the contract.
 */
#include "app/startup/screen/StartUpTemplates.h"

#include <algorithm>
#include <cmath>

#include "app/startup/FirstMeet.h"
#include "app/startup/screen/FirstAlert.h"
#include "app/startup/screen/FirstLoadingView.h"
#include "runtime/bundle/BuiltIn.h"
#include "runtime/graphics/Texture.h"
#include "runtime/scene/Node.h"
#include "runtime/screen/ScreenButton.h"
#include "runtime/screen/ScreenCanvas.h"
#include "runtime/screen/ScreenImage.h"
#include "runtime/screen/ScreenText.h"

namespace ZUroz {
namespace templates {
namespace {

using namespace runtime;

constexpr Color kNight{0.04f, 0.07f, 0.15f, 1};
constexpr Color kSlate{0.11f, 0.14f, 0.25f, 1};
constexpr Color kDusk{0.24f, 0.29f, 0.45f, 1};
constexpr Color kAmber{0.89f, 0.56f, 0.27f, 1};
constexpr Color kGold{0.98f, 0.80f, 0.50f, 1};
constexpr Color kIvory{0.97f, 0.94f, 0.87f, 1};

// As an anchor or pivot, {0, 0} is the bottom left corner and {1, 1} the top right. As a stretch,
// 1 is the full side of the parent.
constexpr Vec2 kCentre{0.5f, 0.5f}, kBottom{0.5f, 0}, kWholeParent{1, 1};

// Fades run between two alphas of the same colour, so that the hue does not shift on the way.
constexpr Color WithAlpha(Color color, float alpha) {
    return {color.r, color.g, color.b, alpha};
}

// Images ---------------------------------------------------------------------------------------------------------

/// A smooth gradient from the left to the right, or from the bottom to the top.
Texture2D* Gradient(Color from, Color to, bool horizontal) {
    constexpr int32_t kSteps = 128;
    // One pixel across is enough, because the part's layout stretches the texture.
    Texture2D* texture = horizontal ? Make<Texture2D>(kSteps, 1) : Make<Texture2D>(1, kSteps);
    for (int32_t i = 0; i < kSteps; ++i) {
        // Dividing by kSteps - 1 makes the last pixel reach exactly 1. The curve below is flat at
        // both ends, so no edge shows: a t of 0.25 becomes 0.0625 * 2.5 = 0.156.
        const float t = static_cast<float>(i) / (kSteps - 1);
        texture->SetPixel(horizontal ? i : 0, horizontal ? 0 : i, Lerp(from, to, t * t * (3 - 2 * t)));
    }
    return texture;
}

/// A rectangle with round corners, a vertical gradient and a thin outline.
Texture2D* Plate(Vec2 size, Color bottom, Color top, Color outline) {
    // The size is in pixels and equals the size of the part that shows the plate. A stretched
    // plate would get distorted corners and an uneven outline.
    constexpr float kRadius = 10, kOutlineWidth = 1.5f;
    Image image(static_cast<int32_t>(size.x), static_cast<int32_t>(size.y));
    for (int32_t y = 0; y < image.height; ++y) {
        const Color fill = Lerp(bottom, top, static_cast<float>(y) / size.y);
        // How far the pixel's centre lies beyond the straight part of the side, or 0 within it.
        // For a height of 54 the bottom row gives |0.5 - 27| - 17 = 9.5.
        const float dy = std::max(std::abs(static_cast<float>(y) + 0.5f - size.y / 2) - (size.y / 2 - kRadius), 0.0f);
        for (int32_t x = 0; x < image.width; ++x) {
            const float dx =
                std::max(std::abs(static_cast<float>(x) + 0.5f - size.x / 2) - (size.x / 2 - kRadius), 0.0f);
            // With dx = 0 and dy = 9.5 the depth is 1, the outermost row of a straight edge. In
            // the corner both are 9.5, and 10 - 13.4 + 0.5 = -2.9 lies outside.
            const float depth = kRadius - std::sqrt(dx * dx + dy * dy) + 0.5f;  // how far inside the edge the pixel is
            // Up to a depth of 1.5 the pixel has the outline's colour, at 2 it is half outline and
            // half fill, and beyond 2.5 it is pure fill. The test keeps the blend factor from
            // passing 1.
            const Color color =
                depth > kOutlineWidth + 1 ? fill : Lerp(outline, fill, std::max(depth - kOutlineWidth, 0.0f));
            uint8_t* pixel = image.At(x, y);
            pixel[0] = static_cast<uint8_t>(color.r * 255);
            pixel[1] = static_cast<uint8_t>(color.g * 255);
            pixel[2] = static_cast<uint8_t>(color.b * 255);
            // Depths between 0 and 1 give partial alpha, which smooths the round corners. The
            // alpha of the given colours is not used.
            pixel[3] = static_cast<uint8_t>(std::clamp(depth, 0.0f, 1.0f) * 255);
        }
    }
    return Texture2D::From(image);
}

// Parts ----------------------------------------------------------------------------------------------------------

/// The rectangle of a part; see ScreenPart.
struct Layout {
    // Size adds to the share of the parent that stretch takes: a size of {0, 230} with a stretch
    // of {1, 0} is as wide as the parent and 230 high.
    Vec2 position{};
    Vec2 size{};
    Vec2 anchor = kCentre;
    Vec2 pivot = kCentre;
    Vec2 stretch{};
};

// Part is ScreenImage or ScreenText here; it needs the layout fields and a color.
template <class Part>
Part* AddPart(Node& parent, std::string_view name, const Layout& layout, Color color) {
    Node* node = Node::Create(name, &parent);
    node->Transform().SetLocalPosition({layout.position.x, layout.position.y, 0});
    Part* part = node->Add<Part>();
    part->size = layout.size;
    part->anchor = layout.anchor;
    part->pivot = layout.pivot;
    part->stretch = layout.stretch;
    part->color = color;
    return part;
}

ScreenImage* AddImage(Node& parent, std::string_view name, const Layout& layout, Color color) {
    return AddPart<ScreenImage>(parent, name, layout, color);
}

ScreenImage* AddImage(Node& parent, std::string_view name, const Layout& layout, Texture2D* texture) {
    // White leaves the texture's own colours as they are.
    ScreenImage* image = AddImage(parent, name, layout, kWhite);
    image->texture = texture;
    return image;
}

ScreenText* AddText(Node& parent, std::string_view name, const Layout& layout, int32_t fontSize, Color color) {
    auto* text = AddPart<ScreenText>(parent, name, layout, color);
    text->fontSize = fontSize;
    return text;
}

// Templates ------------------------------------------------------------------------------------------------------

void BuildLoadingScreen(Node& root) {
    constexpr Vec2 kBarSize{800, 6};
    constexpr float kBarY = 64;

    // FirstLoadingView and LoadingMovie look up "bg", "bgmask", "bg2" and "bg3" by name and pass
    // over a missing one, so a renamed node would silently stop being switched. FirstMeet has to
    // be on the root, because the view searches the nodes above it for that component.
    root.Add<ScreenCanvas>();
    auto* controller = root.Add<FirstMeet>();
    Node& node = *Node::Create("loadingview", &root);
    auto* view = node.Add<FirstLoadingView>();
    controller->loadingview = view;

    // An evening sky, for a package without a background of its own.
    view->img_bg = AddImage(node, "img_bg", {.stretch = kWholeParent}, Gradient(kDusk, kNight, false));
    // A glow over the lower 55% of the sky, which fades out towards its top.
    AddImage(view->img_bg->GetNode(), "bg", {.anchor = kBottom, .pivot = kBottom, .stretch = {1, 0.55f}},
             Gradient(WithAlpha(kAmber, 0.4f), WithAlpha(kAmber, 0), false));
    // Inactive until the movie style is shown.
    AddImage(node, "bgmask", {.stretch = kWholeParent}, WithAlpha(kBlack, 0.6f))->GetNode().SetActive(false);

    // A shade that keeps the text readable on any background, and the track of the bar.
    AddImage(node, "bg2", {.size = {0, 230}, .anchor = kBottom, .pivot = kBottom, .stretch = {1, 0}},
             Gradient(WithAlpha(kNight, 0.8f), WithAlpha(kNight, 0), false));
    AddImage(node, "bg3", {.position = {0, kBarY}, .size = kBarSize, .anchor = kBottom}, WithAlpha(kIvory, 0.18f));
    // The pivot is on the left edge, so the horizontal scale that SetProgress sets makes the bar
    // grow to the right. Starting at -400 with a width of 800, the full bar covers the track bg3
    // exactly.
    view->bar_loading =
        AddImage(node, "bar_loading",
                 {.position = {-kBarSize.x / 2, kBarY}, .size = kBarSize, .anchor = kBottom, .pivot = {0, 0.5f}},
                 Gradient(kAmber, kGold, true));

    // The description sits 36 above the bar and the percentage 28 below it, so both follow a
    // change of kBarY.
    view->lab_desc =
        AddText(node, "lab_desc", {.position = {0, kBarY + 36}, .size = {920, 40}, .anchor = kBottom}, 22, kIvory);
    view->lab_prog =
        AddText(node, "lab_prog", {.position = {0, kBarY - 28}, .size = {200, 30}, .anchor = kBottom}, 18, kGold);
}

void BuildDialog(Node& root) {
    constexpr Vec2 kPanelSize{640, 340}, kButtonSize{230, 54};
    const Color outline = Lerp(kSlate, kGold, 0.55f);

    // The fields are filled in further down, and FirstAlert::Wake uses both buttons, so it must
    // not run before this builder has finished.
    auto* dialog = root.Add<FirstAlert>();
    AddImage(root, "shade", {.stretch = kWholeParent}, WithAlpha(kBlack, 0.45f));
    AddImage(root, "panel", {.position = {0, 14}, .size = kPanelSize}, Plate(kPanelSize, kNight, kSlate, outline));
    dialog->lab_title = AddText(root, "lab_title", {.position = {0, 148}, .size = {560, 44}}, 28, kGold);
    AddImage(root, "rule", {.position = {0, 114.5f}, .size = {560, 1}}, WithAlpha(kGold, 0.3f));
    dialog->lab_content = AddText(root, "lab_content", {.position = {0, 22}, .size = {580, 170}}, 22, kIvory);

    // Mirrors the place that Show gives to OK. With centres at -139 and 139 and a width of 230, a
    // gap of 48 remains between the buttons.
    Node& cancel = AddImage(root, "btn_cancel", {.position = {-139, -100}, .size = kButtonSize},
                            Plate(kButtonSize, kSlate, kDusk, outline))
                       ->GetNode();
    dialog->btn_cancel = cancel.Add<ScreenButton>();
    // The caption is a child of its button, so hiding Cancel hides both.
    dialog->lab_cancel_text = AddText(cancel, "lab_cancel_text", {.stretch = kWholeParent}, 23, kIvory);

    // Has no position of its own, because FirstAlert::Show sets one according to whether there is
    // a Cancel button.
    Node& ok = AddImage(root, "btn_ok", {.size = kButtonSize}, Plate(kButtonSize, kAmber, kGold, kGold))->GetNode();
    dialog->btn_ok = ok.Add<ScreenButton>();
    dialog->lab_ok_text = AddText(ok, "lab_ok_text", {.stretch = kWholeParent}, 23, kNight);
}

constexpr std::string_view kLoadingScreen = "FirstMeet", kDialog = "ui_first_alert";

// The value has no use of its own: its initialiser exists to register the builders. A template can
// therefore be made only after this file's static objects have been initialised.
const bool registered = [] {
    BuiltIn::Register(kLoadingScreen, &BuildLoadingScreen);
    BuiltIn::Register(kDialog, &BuildDialog);
    return true;
}();

}  // namespace
}  // namespace templates

runtime::Node& StartUpTemplates::MakeLoadingScreen() {
    return *runtime::BuiltIn::Make(templates::kLoadingScreen);
}

// The new node has no parent yet; FirstAlert::Create attaches it to the node of FirstMeet.
runtime::Node& StartUpTemplates::MakeDialog() {
    return *runtime::BuiltIn::Make(templates::kDialog);
}

}  // namespace ZUroz
