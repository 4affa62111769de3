#pragma once

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "runtime/graphics/Mesh.h"
#include "tests/support/UIFixture.h"
#include "ui/core/panel/UIShaderProperties.h"

namespace menus {

using runtime::Rect;
using runtime::Vec2;

/// A square of one colour on the screen. The controls are made of such squares, and the colour says which one it is. So
/// the model can say what is drawn where, and in which order.
struct Square {
    int number = 0;  // that of the control, or `kMask`
    int part = 0;
    Rect area;  // in pixels from the bottom left
    bool isSolid = false;

    bool operator==(const Square&) const = default;
};
/// The number of what dims the screen below a window.
constexpr int kMask = -1;
constexpr float kMaskAlpha = 0.5f;
/// The part of a square that is half transparent, as none is in the end.
constexpr int kFaded = -1;
constexpr float kNumbers = 4096;

inline Rect Intersection(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(std::min(a.Right(), b.Right()) - x, 0.0f), std::max(std::min(a.Top(), b.Top()) - y, 0.0f)};
}

/// Whether there is something to be seen for sure. Roundings decide about anything smaller.
inline bool IsLarge(const Rect& area) {
    return area.width > 4 && area.height > 4;
}

/// A screen that can change its size, and finds the squares in what is drawn on it.
class SquareScreen final : public ResizableScreen {
public:
    void Begin(const runtime::View& view) override { view_ = view; }
    void Draw(const runtime::DrawCall& call) override {
        const std::vector<runtime::Color>& colors = call.mesh->Colors();
        const std::vector<runtime::Vec3>& positions = call.mesh->Positions();
        if ((!isWatching && !isRecording) || view_.target != nullptr || colors.size() != positions.size()) {
            return;
        }
        const Vec2 screen = ScreenSize();
        const runtime::Mat4 toClip = view_.projection * view_.view * call.world;
        const auto toScreen = [&](Vec2 position) {
            const runtime::Vec4 clip = toClip * runtime::Vec4{position.x, position.y, 0, 1};
            return Vec2{(clip.x / clip.w + 1) * screen.x / 2, (clip.y / clip.w + 1) * screen.y / 2};
        };
        for (std::size_t i = 0; i + 3 < positions.size(); i += 4) {
            const auto [r, g, b, a] = colors[i];
            const bool isMask = r == 0 && g == 0 && b == 0;
            if (a < 0.01f || (!isMask && std::abs(r + g - 1) > 1e-5f)) {
                continue;
            }
            const Rect area = Clip(call, {positions[i].x, positions[i].y, positions[i + 2].x - positions[i].x,
                                          positions[i + 2].y - positions[i].y});
            const Vec2 low = toScreen({area.x, area.y}), high = toScreen({area.Right(), area.Top()});
            const Rect onScreen{low.x, low.y, high.x - low.x, high.y - low.y};
            if (onScreen.width > 0 && onScreen.height > 0) {
                const auto read = [](float value) { return static_cast<int>(std::lround(value * kNumbers)); };
                const bool isFaded = std::abs(a - (isMask ? kMaskAlpha : 1)) > 0.02f;
                const Square seen{isMask ? kMask : read(r), isFaded ? kFaded : isMask ? 0 : read(b), onScreen};
                if (isWatching) {
                    squares.push_back(seen);
                }
                if (isRecording) {
                    recorded.push_back(seen);
                }
            }
        }
    }

    bool isWatching = false;
    std::vector<Square> squares;
    /// The same for what several frames draw.
    bool isRecording = false;
    std::vector<Square> recorded;

private:
    /// Cuts off what the shader hides.
    static Rect Clip(const runtime::DrawCall& call, Rect area) {
        for (const int32_t property : LightQz::UIShaderProperties::Get().ClipRange) {
            const auto* data = call.Find(property);
            if (const auto* range = data != nullptr ? std::get_if<runtime::Vec4>(data) : nullptr) {
                const Vec2 half{1 / range->z, 1 / range->w};
                area = Intersection(area, {(-1 - range->x) * half.x, (-1 - range->y) * half.y, 2 * half.x, 2 * half.y});
            }
        }
        return area;
    }

    runtime::View view_;
};

/// Collects the squares that the model expects, from back to front. Positions are in units of the UI from the centre of
/// the screen.
class Picture {
public:
    explicit Picture(Vec2 screen) : screen_(screen), scale_(std::min(screen.x / 1280, screen.y / 720)) {}

    Rect ToScreen(Rect area) const {
        return {screen_.x / 2 + area.x * scale_, screen_.y / 2 + area.y * scale_, area.width * scale_,
                area.height * scale_};
    }
    /// Half the width of the screen.
    float HalfWidth() const { return screen_.x / scale_ / 2; }
    void Add(int number, int part, Rect area, bool isSolid = false) {
        if (area.width > 0 && area.height > 0) {
            squares.push_back({number, part, ToScreen(area), isSolid});
        }
    }

    std::vector<Square> squares;

private:
    Vec2 screen_;
    float scale_;
};

}  // namespace menus
