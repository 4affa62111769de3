// The size, pivot, corners, anchoring and collider of UIWidget.

#include <algorithm>

#include "components/collision/Collider2DQuick.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Numbers.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"
#include "ui/core/UISpace.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"

namespace LightQz {
namespace {

/// How far the two edges of one axis move.
struct EdgeMoves {
    float low = 0;
    float high = 0;
};

/// Divides a change of size between the edges of an anchored axis. An edge that alone is anchored stays where it is;
/// with both anchored, the pivot stays.
EdgeMoves SplitGrowth(int64_t growth, const AnchorPoint& low, const AnchorPoint& high, float pivot) {
    // With one edge anchored, the pivot is replaced so that the other edge takes the whole change.
    // At a pivot of 0.5 the change is rounded down to an even number, so that both halves are
    // whole: a growth of 5 becomes 4 and gives -2 and 2.
    if (!low.target || !high.target) {
        pivot = low.target ? 0 : 1;
    }
    const auto amount = static_cast<float>(pivot == 0.5f ? growth & ~1 : growth);
    return {-amount * pivot, amount * (1 - pivot)};
}

}  // namespace

void UIWidget::OnShapeChanged() {
    if (autoResizeBoxCollider) {
        ResizeCollider();
    }
    MarkAsChanged();
}

// Does not apply the minimums that Setwidth and Setheight apply. A free widget records its new
// ratio; the other modes derive one side from the other, so with a ratio of 1.5 based on height, a
// height of 100 gives a width of 150 whatever width was passed.
void UIWidget::SetDimensions(int newWidth, int newHeight) {
    if (newWidth == mWidth && newHeight == mHeight) {
        return;
    }
    mWidth = newWidth;
    mHeight = newHeight;
    const auto w = static_cast<float>(newWidth), h = static_cast<float>(newHeight);
    switch (keepAspectRatio) {
        case UIEnum::eAspectRatioSource::eFree: aspectRatio = w / h; break;
        case UIEnum::eAspectRatioSource::eBasedOnHeight: mWidth = runtime::RoundToInt(aspectRatio * h); break;
        case UIEnum::eAspectRatioSource::eBasedOnWidth: mHeight = runtime::RoundToInt(w / aspectRatio); break;
    }
    mMoved = true;
    OnShapeChanged();
}

// A width that follows the height is left alone, since SetDimensions would derive it from the
// height again. On an anchored axis the change goes through the edges, so that the anchors move
// along with the size.
void UIWidget::Setwidth(int value) {
    value = std::max(value, GetMinWidth());
    if (value == mWidth || keepAspectRatio == UIEnum::eAspectRatioSource::eBasedOnHeight) {
        return;
    }
    if (!GetIsAnchoredHorizontally()) {
        SetDimensions(value, mHeight);
        return;
    }
    // The subtraction is done in 64 bits so that it cannot overflow. Equal moves mean that nothing
    // changes, as when a centred widget should grow by 1.
    const EdgeMoves moves = SplitGrowth(int64_t{value} - mWidth, leftAnchor, rightAnchor, pivotOffset().x);
    if (moves.low != moves.high) {
        WgtMath::AdjustWidget(*this, moves.low, 0, moves.high, 0);
    }
}

void UIWidget::Setheight(int value) {
    value = std::max(value, GetMinHeight());
    if (value == mHeight || keepAspectRatio == UIEnum::eAspectRatioSource::eBasedOnWidth) {
        return;
    }
    if (!GetIsAnchoredVertically()) {
        SetDimensions(mWidth, value);
        return;
    }
    const EdgeMoves moves = SplitGrowth(int64_t{value} - mHeight, bottomAnchor, topAnchor, pivotOffset().y);
    if (moves.low != moves.high) {
        WgtMath::AdjustWidget(*this, 0, moves.low, 0, moves.high);
    }
}

// Keeps the bottom left corner in place by moving the position, so that corner has to be read
// before mPivot changes. When a widget 100 wide goes from a left to a centred pivot, the corner
// goes from 0 to -50 and the position moves by 50.
void UIWidget::Setpivot(UIEnum::ePivot value) {
    if (value == mPivot) {
        return;
    }
    const runtime::Vec3 before = GetLocalCorners()[0];
    mChanged = true;
    mPivot = value;
    runtime::Transform& transform = Transform();
    // The detour through the world would not be precise in a hidden layer.
    const runtime::Vec3 shift = Scale(before - GetLocalCorners()[0], transform.LocalScale());
    const runtime::Vec3 position = transform.LocalPosition();
    // Scale and then rotation bring the shift into the parent's space, where the local position is
    // measured.
    const runtime::Vec3 rounded = WgtTools::Round(position + transform.LocalRotation() * shift);
    transform.SetLocalPosition({rounded.x, rounded.y, position.z});
}

// Leaves the position alone, so the rectangle moves around it, unlike in Setpivot.
void UIWidget::SetrawPivot(UIEnum::ePivot value) {
    if (value != mPivot) {
        mPivot = value;
        OnShapeChanged();
    }
}

void UIWidget::SetdrawRegion(runtime::Vec4 value) {
    if (value != mDrawRegion) {
        mDrawRegion = value;
        OnShapeChanged();
    }
}

// The order is bottom left, top left, top right, bottom right. Callers rely on entries 0 and 2
// being opposite corners.
Quad UIWidget::GetLocalCorners() {
    const auto [left, bottom, right, top] = LocalEdges();
    return {{{left, bottom, 0}, {left, top, 0}, {right, top, 0}, {right, bottom, 0}}};
}

Quad UIWidget::GetWorldCorners() {
    const runtime::Mat4& world = Transform().World();
    Quad corners = UIWidget::GetLocalCorners();
    for (runtime::Vec3& corner : corners) {
        corner = world.AffinePoint(corner);
    }
    return corners;
}

// The order is left, top, right, bottom, each being the middle of a side.
Quad UIWidget::GetSides(runtime::Transform* relativeTo) {
    const auto [left, bottom, right, top] = LocalEdges();
    const float x = (left + right) / 2, y = (bottom + top) / 2;
    const Quad sides{{{left, y, 0}, {x, top, 0}, {right, y, 0}, {x, bottom, 0}}};
    // A child that is anchored to its parent needs no detour through world space.
    return relativeTo == &Transform() ? sides : UISpace::Convert(sides, &Transform(), relativeTo);
}

runtime::Vec3 UIWidget::localCenter() {
    const Quad corners = GetLocalCorners();
    return (corners[0] + corners[2]) / 2;
}

runtime::Vec3 UIWidget::worldCenter() {
    return Transform().ToWorld(localCenter());
}

runtime::Vec2 UIWidget::GetLocalSize() {
    const Quad corners = GetLocalCorners();
    return {corners[2].x - corners[0].x, corners[2].y - corners[0].y};
}

// The draw region holds fractions of the widget: x and y for the low edges, z and w for the high
// ones. With edges at -50 and 50, an x of 0.25 puts the left drawing edge at -25.
runtime::Vec4 UIWidget::GetDrawingDimensions() {
    const auto [left, bottom, right, top] = LocalEdges();
    return {runtime::Lerp(left, right, mDrawRegion.x), runtime::Lerp(bottom, top, mDrawRegion.y),
            runtime::Lerp(left, right, mDrawRegion.z), runtime::Lerp(bottom, top, mDrawRegion.w)};
}

runtime::Bounds UIWidget::CalculateBounds(runtime::Transform* relativeParent) {
    const Quad corners = relativeParent != nullptr ? UISpace::Convert(GetLocalCorners(), &Transform(), relativeParent)
                                                   : GetLocalCorners();
    runtime::Bounds bounds{corners[0], {}};
    for (const runtime::Vec3& corner : corners) {
        bounds.Include(corner);
    }
    return bounds;
}

// The position is set last because the size setters may move an anchored widget. It uses the size
// as passed, not the even one: x 10 and width 101 with a centred pivot give 60.5, hence 61.
void UIWidget::SetRect(float x, float y, float newWidth, float newHeight) {
    const runtime::Vec2 offset = pivotOffset();
    // An even size keeps the edges of a centred widget on whole pixels.
    Setwidth(runtime::RoundHalfUp(newWidth) & (offset.x == 0.5f ? ~1 : ~0));
    Setheight(runtime::RoundHalfUp(newHeight) & (offset.y == 0.5f ? ~1 : ~0));
    MoveAnchorsTo(x, y, newWidth, newHeight);
    Transform().SetLocalPosition({std::floor(runtime::Lerp(x, x + newWidth, offset.x) + 0.5f),
                                  std::floor(runtime::Lerp(y, y + newHeight, offset.y) + 0.5f),
                                  Transform().LocalPosition().z});
}

void UIWidget::OnAnchor() {
    runtime::Transform& transform = Transform();
    const runtime::Vec3 position = transform.LocalPosition();
    const auto [left, bottom, right, top] =
        GetAnchoredSides(LocalEdges() + runtime::Vec4{position.x, position.y, position.x, position.y});

    // A widget that follows a single point, such as a name above a character, hides while that is behind the camera.
    const bool oneTarget = leftAnchor.target == rightAnchor.target && leftAnchor.target == bottomAnchor.target &&
                           leftAnchor.target == topAnchor.target;
    runtime::Transform* space = WgtTools::ParentOf(transform);
    mIsInFront = !hideIfOffScreen || !oneTarget || leftAnchor.GetSides(space) || GetLocalPos(leftAnchor, space).z >= 0;

    int w = runtime::RoundHalfUp(right - left);
    int h = runtime::RoundHalfUp(top - bottom);
    // A ratio of 0 counts as not set, which also avoids a division by zero. The minimums come
    // afterwards and win over the ratio.
    if (aspectRatio != 0 && keepAspectRatio == UIEnum::eAspectRatioSource::eBasedOnHeight) {
        w = runtime::RoundToInt(static_cast<float>(h) * aspectRatio);
    } else if (aspectRatio != 0 && keepAspectRatio == UIEnum::eAspectRatioSource::eBasedOnWidth) {
        h = runtime::RoundToInt(static_cast<float>(w) / aspectRatio);
    }
    w = std::max(w, GetMinWidth());
    h = std::max(h, GetMinHeight());

    const runtime::Vec2 offset = pivotOffset();
    const runtime::Vec3 placed{std::nearbyint(runtime::Lerp(left, right, offset.x)),
                               std::nearbyint(runtime::Lerp(bottom, top, offset.y)), position.z};
    // This is the square of the distance, so moves below about 0.03 units are dropped and do not
    // mark the widget as changed.
    if (Dot(placed - position, placed - position) > 0.001f) {
        transform.SetLocalPosition(placed);
        mChanged |= mIsInFront;
    }
    // The fields are written directly, since SetDimensions would also store a new ratio for a free
    // widget.
    if (w != mWidth || h != mHeight) {
        mWidth = w;
        mHeight = h;
        mChanged |= mIsInFront;
        if (autoResizeBoxCollider) {
            ResizeCollider();
        }
    }
}

void UIWidget::MakePixelPerfect() {
    runtime::Transform& transform = Transform();
    const runtime::Vec3 scale = transform.LocalScale();
    transform.SetLocalPosition(WgtTools::Round(transform.LocalPosition()));
    // Only the sign of the old scale survives, so a mirrored widget stays mirrored; 0 becomes 1.
    transform.SetLocalScale({scale.x < 0 ? -1.0f : 1.0f, scale.y < 0 ? -1.0f : 1.0f, 1});
}

// Takes the size from the local scale without its sign, so -120.4 gives a width of 120. The scale
// itself is left as it was.
void UIWidget::UpgradeFrom265() {
    const runtime::Vec3 scale = Transform().LocalScale();
    mWidth = runtime::RoundToInt(std::abs(scale.x));
    mHeight = runtime::RoundToInt(std::abs(scale.y));
    WgtTools::UpdateWidgetColliderConsider(&GetNode(), true);
}

// The quick collider counts only while its global setting is on. The cast gives null both for a
// missing collider and for one of another shape.
bool UIWidget::hasBoxCollider() const {
    const runtime::Node& node = GetNode();
    return (GlobalConfig::s_bUIUseSelfBoxCollider && node.Get<Collider2DQuick>() != nullptr) ||
           dynamic_cast<runtime::BoxCollider*>(node.Get<runtime::Collider>()) != nullptr ||
           node.Get<runtime::BoxCollider2D>() != nullptr;
}

// An inactive widget only notes that the resize is due; a later call while it is active resizes
// the collider and clears the note.
void UIWidget::ResizeCollider() {
    mResizesColliderOnInit = !WgtTools::GetActiveBehaviour(this);
    if (!mResizesColliderOnInit) {
        WgtTools::UpdateWidgetCollider(&GetNode());
    }
}

}  // namespace LightQz
