#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "runtime/math/Shapes.h"
#include "ui/core/AnchorPoint.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

class UIWidget;

/// The UI's math: colours, texture coordinates, widget bounds, springs, and moving or resizing widgets by whole pixels.
/// Widgets, panels, the text engine and the controls call it.
class WgtMath {
public:
    /// The size limit of the operations that take no maximum.
    static constexpr int kMaxWidgetSize = 100000;

    // Scalars and indexes.
    /// The factor is not clamped.
    static float Lerp(float from, float to, float factor) { return to * factor + (1 - factor) * from; }
    static int ClampIndex(int value, int max) { return value < 0 ? 0 : value < max ? value : max - 1; }
    static int RepeatIndex(int value, int max);
    /// Brings an angle in degrees into -180 to 180.
    static float WrapAngle(float angle);
    static float Wrap01(float value);
    static float RotateTowards(float from, float to, float maxAngle);

    // Hexadecimal digits and packed colours. A packed colour is 0xRRGGBBAA.
    /// Returns 15 for a character that is no hexadecimal digit.
    static int HexToDecimal(char16_t character);
    static std::string DecimalToHex8(int number);
    static std::string DecimalToHex24(int number);
    static std::string DecimalToHex32(int number);
    /// The channels are not clamped, so one outside 0 to 1 spills into its neighbours.
    static int ColorToInt(runtime::Color color);
    static runtime::Color IntToColor(int value);
    static runtime::Color HexToColor(uint32_t value) { return IntToColor(static_cast<int>(value)); }
    static std::string IntToBinary(int value, int bits);

    // Pixel rectangles have their origin at the top left of a texture, and texture coordinates at the bottom left.
    static runtime::Rect ConvertToTexCoords(runtime::Rect rect, int width, int height);
    static runtime::Rect ConvertToPixels(runtime::Rect rect, int width, int height, bool round);
    static runtime::Rect MakePixelPerfect(runtime::Rect rect);
    static runtime::Rect MakePixelPerfectWH(runtime::Rect rect, int width, int height);
    /// Returns the offset that moves the rectangle into the area, or makes it cover an area that is smaller.
    static runtime::Vec2 ConstrainRect(runtime::Vec2 minRect, runtime::Vec2 maxRect, runtime::Vec2 minArea,
                                       runtime::Vec2 maxArea);

    // The bounds of the enabled widgets of a tree. A null transform gives the zero box.
    static runtime::Bounds CalculateAbsoluteWidgetBounds(runtime::Transform* transform);
    /// A clipping panel counts with its own corners instead of its content.
    static runtime::Bounds CalculateRelativeWidgetBounds(runtime::Transform* relativeTo, runtime::Transform* content,
                                                         bool considerInactive, bool considerChildren);
    static runtime::Bounds CalculateRelativeWidgetBoundsTransform(runtime::Transform* transform);
    static runtime::Bounds CalculateRelativeWidgetBoundConsider(runtime::Transform* transform, bool considerInactive);

    // Springs advance in steps of one millisecond, so they do not depend on the frame rate.
    static float SpringLerpStrength(float strength, float deltaTime);
    static float SpringLerpFloat(float from, float to, float strength, float deltaTime);
    static runtime::Vec2 SpringLerpVec2(runtime::Vec2 from, runtime::Vec2 to, float strength, float deltaTime);
    static runtime::Vec3 SpringLerpVec3(runtime::Vec3 from, runtime::Vec3 to, float strength, float deltaTime);
    static runtime::Quat SpringLerpQua(runtime::Quat from, runtime::Quat to, float strength, float deltaTime);
    /// Damps the velocity and returns the distance travelled.
    static runtime::Vec3 SpringDampenVec3(runtime::Vec3& velocity, float strength, float deltaTime);
    static runtime::Vec2 SpringDampenVec2(runtime::Vec2& velocity, float strength, float deltaTime);

    // Distances in screen pixels.
    static float DistancePointToLineSegment(runtime::Vec2 point, runtime::Vec2 a, runtime::Vec2 b);
    /// Returns 0 for a position inside the quad.
    static float DistanceToRectangle(const std::array<runtime::Vec2, 4>& screenPoints, runtime::Vec2 mousePos);
    static float DistanceToRectangleCam(const Quad& worldPoints, runtime::Vec2 mousePos, const runtime::Camera& camera);

    /// Returns the position of a pivot as fractions of the rectangle, from its bottom left corner.
    static runtime::Vec2 GetPivotOffset(UIEnum::ePivot pivot) {
        const auto index = static_cast<uint32_t>(pivot);
        if (index > 8) {
            return {};
        }
        return {0.5f * static_cast<float>(index % 3), 1 - 0.5f * static_cast<float>(index / 3)};
    }
    static UIEnum::ePivot GetPivot(runtime::Vec2 offset);

    // These move a rectangle or its edges by whole pixels, and update the offsets of its anchors to match.
    static void MoveRect(UIRect& rect, float x, float y);
    static void MoveWidget(UIRect& rect, float x, float y) { MoveRect(rect, x, y); }
    static void AdjustWidget(UIWidget& widget, float left, float bottom, float right, float top);
    static void AdjustWidgetMin(UIWidget& widget, float left, float bottom, float right, float top, int minWidth,
                                int minHeight);
    static void AdjustWidgetMinMax(UIWidget& widget, float left, float bottom, float right, float top, int minWidth,
                                   int minHeight, int maxWidth, int maxHeight);
    /// Drags the edge or corner that the pivot names by (x, y). For the centre, (x, y) is the new size.
    static void ResizeWidgetMin(UIWidget& widget, UIEnum::ePivot pivot, float x, float y, int minWidth, int minHeight);
    static void ResizeWidgetMinMax(UIWidget& widget, UIEnum::ePivot pivot, float x, float y, int minWidth,
                                   int minHeight, int maxWidth, int maxHeight);

    // The screen.
    /// Scales a height to a density of 96 dots per inch and makes it even.
    static int AdjustByDPI(float height);
    static runtime::Vec2 ScreenToPixels(runtime::Vec2 position, runtime::Transform& relativeTo);
    static runtime::Vec2 ScreenToParentPixels(runtime::Vec2 position, runtime::Transform& relativeTo);
    /// Returns the point of the UI that lies over a world position, in the space of the parent of `relativeTo`.
    static runtime::Vec3 WorldToLocalPointAllCamRelative(runtime::Vec3 worldPosition, const runtime::Camera& worldCam,
                                                         const runtime::Camera& uiCam, runtime::Transform* relativeTo);
    /// Places a UI node over a world position.
    static void OverlayPositionAllCam(runtime::Transform& transform, runtime::Vec3 worldPosition,
                                      const runtime::Camera& worldCam, const runtime::Camera& myCam);
    static void OverlayPositionWorldCam(runtime::Transform& transform, runtime::Vec3 worldPosition,
                                        const runtime::Camera& worldCam);
    static void OverlayPosition(runtime::Transform& transform, runtime::Transform& target);
};

}  // namespace LightQz
