/*
 * Collects the arithmetic behind the UI: wrapping of numbers, colour packing, rectangles, widget
 * bounds, springs, distances, resizing and conversion between cameras. The functions keep no state
 * of their own; results are returned or written to the widget, transform or velocity passed in.
 * The shorter variants of a function fill in defaults and forward to the fullest one. Resizing
 * ends in AdjustWidgetMinMax, which limits each axis separately and then updates anchors, position
 * and size together. Screen and overlay functions pick their camera by the layer of a node and
 * convert the point into a transform's space.
 */
#include "ui/core/WgtMath.h"

#include <algorithm>
#include <limits>

#include "kernel/data/StringProxy.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "runtime/platform/Device.h"
#include "ui/core/CornerBounds.h"
#include "ui/core/UISpace.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"

namespace LightQz {
namespace {

runtime::Rect RectFromEdges(float xMin, float yMin, float xMax, float yMax) {
    return {xMin, yMin, xMax - xMin, yMax - yMin};
}

// Returns the shift that brings the rectangle into the area, or 0 if it fits. If the rectangle is
// larger, the area is widened by the excess on both sides: a rectangle from 10 to 40 and an area
// from 5 to 25 give an excess of 10, an upper limit of 35 and a shift of -5.
float ConstrainAxis(float minRect, float maxRect, float minArea, float maxArea) {
    const float excess = std::max((maxRect - minRect) - (maxArea - minArea), 0.0f);
    return std::max(minArea - excess - minRect, 0.0f) - std::max(maxRect - (maxArea + excess), 0.0f);
}

/// Without `considerChildren`, a widget on the node stands for everything below it.
void AddWidgetTree(CornerBounds& bounds, const runtime::Node& node, bool considerInactive, bool isRoot,
                   bool considerChildren) {
    if (!bounds.Enter(node, considerInactive, isRoot) || (bounds.AddWidgetOf(node) && !considerChildren)) {
        return;
    }
    for (const runtime::Node* child : node.Children()) {
        const UIWidget* widget = child->Get<UIWidget>();
        // A child with an enabled widget is left out together with everything below it, unless it
        // sets needCalculateBound. The children get true for considerChildren, so that option only
        // affects the node where the walk starts.
        if (widget == nullptr || !widget->Enabled() || widget->needCalculateBound) {
            AddWidgetTree(bounds, *child, considerInactive, false, true);
        }
    }
}

// Unlike AddWidgetTree, this goes on below a widget; only an inactive node ends the descent.
void AddActiveWidgets(CornerBounds& bounds, const runtime::Node& node) {
    if (node.ActiveInTree()) {
        bounds.AddWidgetOf(node);
        for (const runtime::Node* child : node.Children()) {
            AddActiveWidgets(bounds, *child);
        }
    }
}

// One step stands for a millisecond. The cap of one second limits the loop in SpringLerpFloat to
// 1000 steps after a long frame.
int SpringSteps(float deltaTime) {
    return runtime::RoundToInt(std::min(deltaTime, 1.0f) * 1000);
}

// Sums up the decay in closed form instead of step by step: the duration is the integral of
// perStep to the power of t over all steps. A perStep of 1 is handled apart because its logarithm
// is 0. With strength 9 and 0.016 seconds, perStep is 0.991, about 0.865 of the velocity remains
// and the duration is about 14.9. The distance must be computed before the velocity is reduced.
template <class Vector>
Vector SpringDampen(Vector& velocity, float strength, float deltaTime) {
    const float perStep = std::max(0.0f, 1 - strength * 0.001f);  // The order of the arguments turns NaN into 0.
    const auto steps = static_cast<float>(SpringSteps(deltaTime));
    const float remaining = std::pow(perStep, steps);
    const float duration = perStep == 1 ? steps : (remaining - 1) / std::log(perStep);
    const Vector distance = velocity * duration * 0.06f;
    velocity *= remaining;
    return distance;
}

/// The result of moving the two edges of one axis of a widget.
struct AdjustedAxis {
    int size;
    /// How far the pivot moves along the axis.
    float shift;
};

// Positive amounts move an edge to the right or upwards, so the size grows by high minus low. With
// size 100, pivot 0, a low move of 95 and a minimum of 20, the wanted size of 5 becomes 20 and the
// low move is cut to 80, which leaves the high edge in place. If both edges move, the low one
// takes the whole correction.
AdjustedAxis AdjustAxis(int size, float pivot, float lowAmount, float highAmount, int minSize, int maxSize) {
    // A centred widget stays on whole pixels only if its size is even.
    const bool centred = pivot == 0.5f;
    int64_t low = runtime::RoundHalfUp(lowAmount), high = runtime::RoundHalfUp(highAmount);
    if (centred && (low == 0 || high == 0)) {
        low &= ~1;
        high &= ~1;
    }
    const int64_t wanted = size + high - low;
    const int limited = wanted < minSize ? minSize : wanted > maxSize ? maxSize : static_cast<int>(wanted);
    // A limit holds back the edge that moved.
    (low != 0 ? low : high) += low != 0 ? wanted - limited : limited - wanted;
    return {centred ? limited & ~1 : limited, WgtMath::Lerp(static_cast<float>(low), static_cast<float>(high), pivot)};
}

// Without a camera for the layer, the screen position comes back unconverted after a warning.
runtime::Vec2 ScreenToSpace(runtime::Vec2 position, int layer, const runtime::Transform& space) {
    const runtime::Camera* camera = WgtTools::FindCameraForLayer(layer);
    if (camera == nullptr) {
        runtime::Log::Warning("No camera found for layer " + std::to_string(layer));
        return position;
    }
    const runtime::Vec3 local = UISpace::ToLocal(space, camera->ScreenToWorld({position.x, position.y, 0}));
    return {local.x, local.y};
}

}  // namespace

// Scalars and indexes.

int WgtMath::RepeatIndex(int value, int max) {
    if (max < 1) {
        return 0;
    }
    // The remainder has the sign of the value, so -1 with a max of 4 gives -1 and then 3.
    const int rest = value % max;
    return rest < 0 ? rest + max : rest;
}

// The result lies between -180 and 180, and both ends are possible: 270 becomes -90, while 180 and
// -180 stay as they are.
float WgtMath::WrapAngle(float angle) {
    const float rest = std::fmod(angle, 360.0f);
    return rest > 180 ? rest - 360 : rest < -180 ? rest + 360 : rest;
}

float WgtMath::Wrap01(float value) {
    return value - std::floor(value);
}

// Turns the shorter way round. From 350 to 10 the difference is 20, so a maxAngle of 5 gives 355.
// The result is not wrapped: a maxAngle of 30 gives 370.
float WgtMath::RotateTowards(float from, float to, float maxAngle) {
    const float difference = WrapAngle(to - from);
    return from + (std::abs(difference) <= maxAngle ? difference : difference < 0 ? -maxAngle : maxAngle);
}

// Hexadecimal digits and packed colours.

int WgtMath::HexToDecimal(char16_t character) {
    if (character >= '0' && character <= '9') {
        return character - '0';
    }
    if (character >= 'a' && character <= 'e') {
        return character - 'a' + 10;
    }
    // The letter f and every character that is not a hexadecimal digit end up as 15.
    return character >= 'A' && character <= 'E' ? character - 'A' + 10 : 15;
}

std::string WgtMath::DecimalToHex8(int number) {
    return StringProxy::ToXString(number & 0xFF, 2);
}

std::string WgtMath::DecimalToHex24(int number) {
    return StringProxy::ToXString(number & 0xFFFFFF, 6);
}

std::string WgtMath::DecimalToHex32(int number) {
    return StringProxy::ToXString(number, 8);
}

// Red goes into the highest byte and alpha into the lowest, so opaque red gives 0xFF0000FF, which
// is negative as an int. The channels have to lie between 0 and 1 to stay within their bytes.
int WgtMath::ColorToInt(runtime::Color color) {
    const auto bits = [](float channel) { return static_cast<uint32_t>(runtime::RoundToInt(channel * 255)); };
    return static_cast<int>(bits(color.r) << 24 | bits(color.g) << 16 | bits(color.b) << 8 | bits(color.a));
}

runtime::Color WgtMath::IntToColor(int value) {
    // The mask removes the sign bits that the shift of a negative value brings in.
    const auto channel = [value](int shift) { return static_cast<float>(value >> shift & 0xFF) * (1.0f / 255); };
    return {channel(24), channel(16), channel(8), channel(0)};
}

std::string WgtMath::IntToBinary(int value, int bits) {
    std::string digits;
    for (int left = bits; left > 0; --left) {
        // The space comes before the digit, so a count of exactly 8, 16 or 24 bits starts with
        // one. Digits beyond the 32nd repeat the sign bit.
        if (left == 8 || left == 16 || left == 24) {
            digits += ' ';
        }
        digits += (value >> std::min(left - 1, 31) & 1) != 0 ? '1' : '0';
    }
    return digits;
}

// Rectangles and texture coordinates.

runtime::Rect WgtMath::ConvertToTexCoords(runtime::Rect rect, int width, int height) {
    if (width == 0 || height == 0) {
        return rect;
    }
    // The vertical axis is flipped: in a texture 256 high, pixel rows 0 to 64 become 0.75 to 1.
    // ConvertToPixels flips it back.
    const auto w = static_cast<float>(width), h = static_cast<float>(height);
    return RectFromEdges(rect.x / w, 1 - rect.Top() / h, rect.Right() / w, 1 - rect.y / h);
}

runtime::Rect WgtMath::ConvertToPixels(runtime::Rect rect, int width, int height, bool round) {
    const auto w = static_cast<float>(width), h = static_cast<float>(height);
    const runtime::Rect pixels = RectFromEdges(rect.x * w, (1 - rect.Top()) * h, rect.Right() * w, (1 - rect.y) * h);
    return round ? MakePixelPerfect(pixels) : pixels;
}

// Rounds the edges and not the size, so rectangles that share an edge still meet. An x of 0.4 with
// a width of 1.2 has edges 0.4 and 1.6, which become 0 and 2.
runtime::Rect WgtMath::MakePixelPerfect(runtime::Rect rect) {
    return RectFromEdges(std::nearbyint(rect.x), std::nearbyint(rect.y), std::nearbyint(rect.Right()),
                         std::nearbyint(rect.Top()));
}

runtime::Rect WgtMath::MakePixelPerfectWH(runtime::Rect rect, int width, int height) {
    return ConvertToTexCoords(ConvertToPixels(rect, width, height, true), width, height);
}

runtime::Vec2 WgtMath::ConstrainRect(runtime::Vec2 minRect, runtime::Vec2 maxRect, runtime::Vec2 minArea,
                                     runtime::Vec2 maxArea) {
    return {ConstrainAxis(minRect.x, maxRect.x, minArea.x, maxArea.x),
            ConstrainAxis(minRect.y, maxRect.y, minArea.y, maxArea.y)};
}

// Widget bounds.

runtime::Bounds WgtMath::CalculateAbsoluteWidgetBounds(runtime::Transform* transform) {
    if (transform == nullptr) {
        return {};
    }
    CornerBounds bounds(nullptr);
    AddActiveWidgets(bounds, transform->GetNode());
    return bounds.Result(transform->Position());
}

runtime::Bounds WgtMath::CalculateRelativeWidgetBounds(runtime::Transform* relativeTo, runtime::Transform* content,
                                                       bool considerInactive, bool considerChildren) {
    if (relativeTo == nullptr || content == nullptr) {
        return {};
    }
    CornerBounds bounds(relativeTo);
    AddWidgetTree(bounds, content->GetNode(), considerInactive, true, considerChildren);
    return bounds.Result({});
}

runtime::Bounds WgtMath::CalculateRelativeWidgetBoundsTransform(runtime::Transform* transform) {
    return CalculateRelativeWidgetBounds(transform, transform, false, true);
}

runtime::Bounds WgtMath::CalculateRelativeWidgetBoundConsider(runtime::Transform* transform, bool considerInactive) {
    return CalculateRelativeWidgetBounds(transform, transform, considerInactive, true);
}

// Springs.

float WgtMath::SpringLerpStrength(float strength, float deltaTime) {
    // Springing from 0 to 1 gives the share of the way that is covered, which the vector and
    // rotation variants use for a single interpolation. Strength 10 over 0.016 seconds gives about
    // 0.149.
    return SpringLerpFloat(0, 1, strength, deltaTime);
}

// Fixed steps make the result depend little on the frame rate: two frames of 8 ms take as many
// steps as one of 16 ms. A negative time leaves the value unchanged.
float WgtMath::SpringLerpFloat(float from, float to, float strength, float deltaTime) {
    for (int step = SpringSteps(deltaTime); step > 0; --step) {
        from = runtime::Lerp(from, to, strength * 0.001f);
    }
    return from;
}

runtime::Vec2 WgtMath::SpringLerpVec2(runtime::Vec2 from, runtime::Vec2 to, float strength, float deltaTime) {
    return runtime::Lerp(from, to, SpringLerpStrength(strength, deltaTime));
}

runtime::Vec3 WgtMath::SpringLerpVec3(runtime::Vec3 from, runtime::Vec3 to, float strength, float deltaTime) {
    return runtime::Lerp(from, to, SpringLerpStrength(strength, deltaTime));
}

runtime::Quat WgtMath::SpringLerpQua(runtime::Quat from, runtime::Quat to, float strength, float deltaTime) {
    return Slerp(from, to, SpringLerpStrength(strength, deltaTime));
}

runtime::Vec3 WgtMath::SpringDampenVec3(runtime::Vec3& velocity, float strength, float deltaTime) {
    return SpringDampen(velocity, strength, deltaTime);
}

runtime::Vec2 WgtMath::SpringDampenVec2(runtime::Vec2& velocity, float strength, float deltaTime) {
    return SpringDampen(velocity, strength, deltaTime);
}

// Distances.

float WgtMath::DistancePointToLineSegment(runtime::Vec2 point, runtime::Vec2 a, runtime::Vec2 b) {
    // The quotient is the place of the point along the line, 0 at a and 1 at b. For a (0, 0), b
    // (10, 0) and point (4, 3) it is 0.4 and the distance is 3. If a equals b, it is set to 0 to
    // avoid dividing by zero.
    const float squaredLength = Dot(b - a, b - a);
    return Length(point - runtime::Lerp(a, b, squaredLength != 0 ? Dot(point - a, b - a) / squaredLength : 0));
}

float WgtMath::DistanceToRectangle(const std::array<runtime::Vec2, 4>& screenPoints, runtime::Vec2 mousePos) {
    // The position is inside if a ray from it to the right crosses an odd number of edges.
    bool inside = false;
    float nearest = std::numeric_limits<float>::max();
    // Starting with the last point includes the edge that closes the outline. The points have to
    // follow one another around it.
    runtime::Vec2 q = screenPoints[3];
    for (const runtime::Vec2 p : screenPoints) {
        // The first test passes only if the ends lie on different sides of the position's height,
        // so a level edge never reaches the division by q.y - p.y.
        if ((q.y > mousePos.y) != (p.y > mousePos.y) &&
            mousePos.x < (q.x - p.x) * (mousePos.y - p.y) / (q.y - p.y) + p.x) {
            inside = !inside;
        }
        nearest = std::min(nearest, DistancePointToLineSegment(mousePos, q, p));
        q = p;
    }
    return inside ? 0 : nearest;
}

float WgtMath::DistanceToRectangleCam(const Quad& worldPoints, runtime::Vec2 mousePos, const runtime::Camera& camera) {
    std::array<runtime::Vec2, 4> screenPoints;
    for (std::size_t i = 0; i < screenPoints.size(); ++i) {
        const runtime::Vec3 point = camera.WorldToScreen(worldPoints[i]);
        screenPoints[i] = {point.x, point.y};
    }
    return DistanceToRectangle(screenPoints, mousePos);
}

// Moving and resizing.

UIEnum::ePivot WgtMath::GetPivot(runtime::Vec2 offset) {
    // Offsets other than exactly 0 or 1 count as the middle. The enum has to run row by row from
    // the top left: offset (1, 0) gives row 2 and column 2, hence 8.
    const int column = offset.x == 0 ? 0 : offset.x == 1 ? 2 : 1;
    const int row = offset.y == 1 ? 0 : offset.y == 0 ? 2 : 1;
    return static_cast<UIEnum::ePivot>(row * 3 + column);
}

// Moves by whole units, with halves rounded up: 2.5 becomes 3 and -2.5 becomes -2. The anchors
// shift by the same amount, so that they agree with the new position.
void WgtMath::MoveRect(UIRect& rect, float x, float y) {
    const runtime::Vec3 move{std::floor(x + 0.5f), std::floor(y + 0.5f), 0};
    rect.Transform().SetLocalPosition(rect.Transform().LocalPosition() + move);
    if (!rect.isAnchored()) {
        return;
    }
    rect.leftAnchor.Shift(move.x);
    rect.rightAnchor.Shift(move.x);
    rect.bottomAnchor.Shift(move.y);
    rect.topAnchor.Shift(move.y);
    rect.UpdateAnchors();
}

void WgtMath::AdjustWidget(UIWidget& widget, float left, float bottom, float right, float top) {
    AdjustWidgetMin(widget, left, bottom, right, top, 2, 2);
}

void WgtMath::AdjustWidgetMin(UIWidget& widget, float left, float bottom, float right, float top, int minWidth,
                              int minHeight) {
    AdjustWidgetMinMax(widget, left, bottom, right, top, minWidth, minHeight, kMaxWidgetSize, kMaxWidgetSize);
}

// The amounts are moves of the edges along the widget's own axes, so a left of -10 widens it by
// 10. The widget's own minimums apply even if the caller passes smaller ones.
void WgtMath::AdjustWidgetMinMax(UIWidget& widget, float left, float bottom, float right, float top, int minWidth,
                                 int minHeight, int maxWidth, int maxHeight) {
    const runtime::Vec2 pivot = widget.pivotOffset();
    const AdjustedAxis x =
        AdjustAxis(widget.width(), pivot.x, left, right, std::max(minWidth, widget.GetMinWidth()), maxWidth);
    const AdjustedAxis y =
        AdjustAxis(widget.height(), pivot.y, bottom, top, std::max(minHeight, widget.GetMinHeight()), maxHeight);

    runtime::Transform& transform = widget.Transform();
    // The rotation turns the shift from the widget's axes into those of the parent, where the
    // position is measured.
    const runtime::Vec3 shift = transform.LocalRotation() * runtime::Vec3{x.shift, y.shift, 0};
    const runtime::Vec3 position = transform.LocalPosition() + runtime::Vec3{shift.x, shift.y, 0};
    const auto width = static_cast<float>(x.size), height = static_cast<float>(y.size);
    // The anchors need the lower left corner, which lies pivot times size before the position:
    // position 50, pivot 0.5 and width 104 give -2.
    widget.MoveAnchorsTo(position.x - pivot.x * width, position.y - pivot.y * height, width, height);
    transform.SetLocalPosition(position);
    widget.SetDimensions(x.size, y.size);
}

void WgtMath::ResizeWidgetMin(UIWidget& widget, UIEnum::ePivot pivot, float x, float y, int minWidth, int minHeight) {
    ResizeWidgetMinMax(widget, pivot, x, y, minWidth, minHeight, kMaxWidgetSize, kMaxWidgetSize);
}

void WgtMath::ResizeWidgetMinMax(UIWidget& widget, UIEnum::ePivot pivot, float x, float y, int minWidth, int minHeight,
                                 int maxWidth, int maxHeight) {
    // For the centre, x and y are the wanted size; for the other pivots they are a drag in the
    // parent's space. With a width of 100, an x of 110 moves both edges outwards by 5.
    if (pivot == UIEnum::ePivot::eCenter) {
        const auto halfX = static_cast<float>(runtime::RoundToInt(x - static_cast<float>(widget.width())) >> 1);
        const auto halfY = static_cast<float>(runtime::RoundToInt(y - static_cast<float>(widget.height())) >> 1);
        if (halfX != 0 || halfY != 0) {
            AdjustWidgetMin(widget, -halfX, -halfY, halfX, halfY, minWidth, minHeight);
        }
    } else if (pivot >= UIEnum::ePivot::eTopLeft && pivot <= UIEnum::ePivot::eBottomRight) {
        const runtime::Vec3 drag = Inverse(widget.Transform().LocalRotation()) * runtime::Vec3{x, y, 0};
        // A corner moves its two edges and the middle of a side only one: the top left pivot moves
        // the left and the top edge.
        const runtime::Vec2 edge = GetPivotOffset(pivot);
        AdjustWidgetMinMax(widget, edge.x == 0 ? drag.x : 0, edge.y == 0 ? drag.y : 0, edge.x == 1 ? drag.x : 0,
                           edge.y == 1 ? drag.y : 0, minWidth, minHeight, maxWidth, maxHeight);
    }
}

// The screen.

int WgtMath::AdjustByDPI(float height) {
    // Scales a height from 96 dots per inch to the device's density and rounds an odd result up to
    // an even one. At 320 dpi, 30 becomes 9 and then 10. A reported density of 0 is replaced by a
    // usual one.
    const runtime::Device& device = runtime::Device::Current();
    const float usualDpi = device.platform == runtime::RunningPlatform::Editor ? 96 : 160;
    const int adjusted = runtime::RoundToInt(96 / (device.dpi != 0 ? device.dpi : usualDpi) * height);
    return runtime::ToInt(static_cast<double>(adjusted) + (adjusted & 1));
}

runtime::Vec2 WgtMath::ScreenToPixels(runtime::Vec2 position, runtime::Transform& relativeTo) {
    return ScreenToSpace(position, relativeTo.GetNode().Layer(), relativeTo);
}

runtime::Vec2 WgtMath::ScreenToParentPixels(runtime::Vec2 position, runtime::Transform& relativeTo) {
    // The result is in the space that the transform's local position uses. A transform without a
    // parent falls back to its own space.
    const runtime::Transform* parent = WgtTools::ParentOf(relativeTo);
    return ScreenToSpace(position, relativeTo.GetNode().Layer(), parent != nullptr ? *parent : relativeTo);
}

runtime::Vec3 WgtMath::WorldToLocalPointAllCamRelative(runtime::Vec3 worldPosition, const runtime::Camera& worldCam,
                                                       const runtime::Camera& uiCam, runtime::Transform* relativeTo) {
    // The viewport is the link between the two cameras: a point in the middle of one view lands in
    // the middle of the other. The conversion goes to the parent's space, so that
    // OverlayPositionAllCam can store the result as the local position.
    const runtime::Vec3 point = uiCam.ViewportToWorld(worldCam.WorldToViewport(worldPosition));
    return UISpace::Convert(point, nullptr, relativeTo != nullptr ? WgtTools::ParentOf(*relativeTo) : nullptr);
}

void WgtMath::OverlayPositionAllCam(runtime::Transform& transform, runtime::Vec3 worldPosition,
                                    const runtime::Camera& worldCam, const runtime::Camera& myCam) {
    transform.SetLocalPosition(WorldToLocalPointAllCamRelative(worldPosition, worldCam, myCam, &transform));
}

void WgtMath::OverlayPositionWorldCam(runtime::Transform& transform, runtime::Vec3 worldPosition,
                                      const runtime::Camera& worldCam) {
    if (const runtime::Camera* myCam = WgtTools::FindCameraForLayer(transform.GetNode().Layer())) {
        OverlayPositionAllCam(transform, worldPosition, worldCam, *myCam);
    }
}

void WgtMath::OverlayPosition(runtime::Transform& transform, runtime::Transform& target) {
    const runtime::Camera* myCam = WgtTools::FindCameraForLayer(transform.GetNode().Layer());
    const runtime::Camera* worldCam = WgtTools::FindCameraForLayer(target.GetNode().Layer());
    // The transform stays where it is unless both layers have a camera.
    if (myCam != nullptr && worldCam != nullptr) {
        OverlayPositionAllCam(transform, UISpace::PositionOf(target), *worldCam, *myCam);
    }
}

}  // namespace LightQz
