/*
 * Rebuilds a list of labels and buttons in every frame and draws it over the screen. `Collect`
 * raises the pass, whose handlers call `Label` and `Button`; these append to a pending list, which
 * then replaces the shown one that `DrawAll` and `HoldsInput` read. A button has no object of its
 * own: its click is worked out inside the call of `Button`, from the current touches and the one
 * press that the shared state remembers between frames. Callers measure areas from the top,
 * whereas touches and drawing measure from the bottom, so `FromTop` stands between them.
 */
#include "runtime/screen/DebugGui.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/input/Input.h"
#include "runtime/screen/ScreenCanvas.h"
#include "runtime/screen/ScreenPass.h"
#include "runtime/text/TextMesh.h"

namespace runtime {
namespace {

constexpr int32_t kGuiFontSize = 13;
constexpr float kGuiLineHeight = 18, kGuiMargin = 4;
constexpr Color kGuiBorder{0.62f, 0.66f, 0.72f, 1}, kGuiFace{0.17f, 0.19f, 0.23f, 1};
constexpr Color kGuiPressedFace{0.22f, 0.4f, 0.66f, 1};

struct GuiControl {
    Rect area;
    std::string text;
    bool isButton = false;
};

/// The touch that is pressing a button. A button is identified by its area.
struct GuiPress {
    int32_t finger = 0;
    Rect area;
};

struct DebugGuiState {
    std::vector<GuiControl> pending, shown;
    float nextLabelTop = 0;
    std::optional<GuiPress> press;
    DelegateList<void()> pass;
    Ref<Mesh> textMesh;
};

DebugGuiState& GuiState() {
    static DebugGuiState& state = *new DebugGuiState;
    return state;
}

/// Converts an area measured from the top left of the screen to one measured from the bottom left.
Rect FromTop(const Rect& area) {
    // On a screen 720 pixels high, an area at y = 10 with a height of 30 starts at 720 - 10 - 30 =
    // 680 from the bottom.
    return {area.x, GraphicsDevice::Current().ScreenSize().y - area.y - area.height, area.width, area.height};
}

bool BeginsIn(const Touch& touch, const Rect& area) {
    return touch.phase == TouchPhase::Began && FromTop(area).Contains(touch.position);
}

/// Lays out one line of text, centred in a button or from the top left corner of a label.
void LayOutControl(Mesh& mesh, Font& font, const GuiControl& control, Mat4& world) {
    const float width = LayOutText(mesh, font, control.text, {}, kGuiFontSize);
    const Rect area = FromTop(control.area);
    const float left = control.isButton ? area.Center().x - width / 2 : area.x;
    // The line of text is centred on the middle of the area. Below, the ascent is taken off to get
    // from the top of the line to its baseline.
    const float top = area.Center().y + static_cast<float>(font.LineHeight(kGuiFontSize)) / 2;
    // Whole pixels keep the letters sharp.
    world = Trs({std::round(left), std::round(top) - static_cast<float>(font.Ascent(kGuiFontSize)), 0}, kNoRotation,
                {1, 1, 1});
}

}  // namespace

DelegateList<void()>& DebugGui::Pass() {
    return GuiState().pass;
}

void DebugGui::Label(Vec2 topLeft, std::string_view text) {
    for (std::string& line : text::Split(text::Replace(text, "\r", ""), "\n")) {
        // A width of 0 is enough: a label is placed by its left edge and is not tested for
        // touches.
        GuiState().pending.push_back({{topLeft.x, topLeft.y, 0, kGuiLineHeight}, std::move(line), false});
        topLeft.y += kGuiLineHeight;
    }
}

void DebugGui::Label(std::string_view text) {
    float& top = GuiState().nextLabelTop;
    Label({kGuiMargin, kGuiMargin + top}, text);
    // Counts line breaks, so that the next label clears all lines of this one. After "a\nb" at the
    // top, with lines at 4 and 22, the next label starts at 4 + 36 = 40.
    top += kGuiLineHeight * static_cast<float>(1 + std::ranges::count(text, '\n'));
}

bool DebugGui::Button(const Rect& area, std::string_view text) {
    DebugGuiState& state = GuiState();
    state.pending.push_back({area, std::string(text), true});
    for (const Touch& touch : Input::Touches()) {
        // There is one press at a time, so a second finger cannot start another. As the area
        // identifies the button, one that moves or changes its size during a press no longer
        // matches and gets no click.
        if (!state.press && BeginsIn(touch, area)) {
            state.press = GuiPress{touch.finger, area};
        } else if (state.press && state.press->finger == touch.finger && state.press->area == area &&
                   touch.phase == TouchPhase::Ended) {
            // Lifting the finger ends the press wherever it happens, but it is a click only inside
            // the area.
            state.press.reset();
            return FromTop(area).Contains(touch.position);
        }
    }
    return false;
}

bool DebugGui::HoldsInput() {
    // The game sees a new touch in its update, before the buttons do.
    const auto isTouched = [](const GuiControl& control) {
        // Tests the buttons of the last `Collect`, because those of this frame have not been asked
        // for yet.
        return control.isButton &&
               std::ranges::any_of(Input::Touches(), [&](const Touch& touch) { return BeginsIn(touch, control.area); });
    };
    return GuiState().press || std::ranges::any_of(GuiState().shown, isTouched);
}

void DebugGui::Collect() {
    DebugGuiState& state = GuiState();
    state.pass.Each([](const auto& handler) {
        try {
            handler();
        } catch (...) {
            Log::Caught("The debug GUI");
        }
    });
    const auto keepsPressing = [&state](const Touch& touch) {
        return touch.finger == state.press->finger && touch.phase < TouchPhase::Ended;
    };
    // Runs after the pass, so that `Button` sees the end of a touch first. It drops a press whose
    // button was not asked for again or whose touch is gone; otherwise `HoldsInput` would stay
    // true and no other button could be pressed.
    if (state.press && std::ranges::none_of(Input::Touches(), keepsPressing)) {
        state.press.reset();
    }
    std::swap(state.shown, state.pending);
    state.pending.clear();
    // Automatic labels start from the top again in the next frame.
    state.nextLabelTop = 0;
}

void DebugGui::DrawAll() {
    DebugGuiState& state = GuiState();
    if (state.shown.empty()) {
        return;
    }
    if (!state.textMesh) {
        state.textMesh = Make<Mesh>();
    }
    Font& font = *ScreenPass::SystemFont();
    // The old image is erased only if neither a camera nor a canvas has drawn over it.
    ScreenPass::Begin(!Camera::AnyDrawsToScreen() && !ScreenCanvas::AnyEnabled());
    for (const GuiControl& control : state.shown) {
        if (control.isButton) {
            const Rect area = FromTop(control.area);
            const bool pressed = state.press && state.press->area == control.area;
            ScreenPass::Draw(ScreenPass::Image(area, kGuiBorder, nullptr));
            // The face is inset by one pixel on each side, which leaves the first rectangle
            // visible as a border.
            ScreenPass::Draw(ScreenPass::Image({area.x + 1, area.y + 1, area.width - 2, area.height - 2},
                                               pressed ? kGuiPressedFace : kGuiFace, nullptr));
        }
        ScreenPass::Drawable letters;
        // One mesh serves all controls, so each text is drawn before the next one is laid out over
        // it.
        LayOutControl(*state.textMesh, font, control, letters.world);
        letters.mesh = state.textMesh.Get();
        letters.material = ScreenPass::TextMaterial();
        letters.texture = font.Material()->MainTexture();
        ScreenPass::Draw(letters);
    }
}

void DebugGui::Reset() {
    GuiState() = {};
}

}  // namespace runtime
