// The widgets of an open popup list: building, placing and animating them.

#include <algorithm>

#include "components/collision/Collider2DQuick.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Texture.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/controls/tween/TweenColor.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/controls/tween/TweenScale.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtTools.h"
#include "ui/core/image/UI2DSprite.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/input/UICamera.h"
#include "ui/input/UIEventListener.h"
#include "ui/text/UILabel.h"

namespace LightQz {

using runtime::RoundToInt;
using runtime::Vec3;

namespace {

constexpr float kPopupFadeSeconds = 0.15f;
constexpr float kHighlightMoveSeconds = 0.1f;
constexpr float kLeastCloseSeconds = 0.1f;

template <class Tween, class Target>
void EaseOutTo(const UIWidget& widget, Target target, float seconds = kPopupFadeSeconds) {
    if (Tween* tween = Tween::Begin(widget.GetNode(), seconds, target)) {
        tween->method = UIEnum::eUITweenerMethod::eEaseOut;
    }
}

}  // namespace

float UIPopupList::AtlasPixelSize() const {
    // Without an atlas, 1 leaves the border sizes unscaled.
    return atlas ? atlas->pixelSize() : 1;
}

runtime::Bounds UIPopupList::FindOrigin() const {
    const runtime::Camera* camera = mPanel->anchorCamera();
    // A list opened by a call while another node is selected appears at the pointer. These bounds
    // have no size, so the width then comes from the labels alone. Otherwise the list opens next
    // to its own node.
    if (openOn == UIEnum::eOpenOn::eManual && mSelection != &GetNode() && camera != nullptr) {
        const runtime::Vec2 pointer = UICamera::lastEventPosition();
        return {UISpace::ToLocal(mPanel->Transform(), camera->ScreenToWorld({pointer.x, pointer.y, 0})), {}};
    }
    return WgtMath::CalculateRelativeWidgetBounds(&mPanel->Transform(), &Transform(), false, false);
}

bool UIPopupList::OpensAbove() const {
    if (position != UIEnum::ePositionType::eAuto) {
        return position == UIEnum::ePositionType::eAbove;
    }
    UICamera* events = UICamera::FindCameraForLayer(mSelection->Layer());
    // In the automatic mode a list in the lower half of the view opens upwards: a height of 0.3
    // gives true. It reads startingPosition, which BuildList must therefore set first. Without a
    // camera the list opens below.
    return events != nullptr && events->cachedCamera()->WorldToViewport(startingPosition).y < 0.5f;
}

// Builds the widgets from the top down in the space of the new node, whose y falls from row to
// row, and moves that node to its final place at the end. Show must have set mPanel and
// mSelection.
void UIPopupList::BuildList() {
    const runtime::Bounds origin = FindOrigin();
    // In its own panel the list starts from depth 0; in the shared one it must lie above the
    // widgets that are already there.
    const int depth = separatePanel ? 0 : WgtTools::CalculateNextDepth(&mPanel->GetNode());
    mChild = WgtTools::AddChildStepLayer(&mPanel->GetNode(), false, GetNode().Layer());
    mChild->SetName("Drop-down List");
    if (separatePanel) {
        auto* panel = mChild->Add<UIPanel>();
        panel->Setdepth(kPanelDepth);
        panel->SetsortingOrder(mPanel->sortingOrder());
    }
    // A provisional place, needed to choose the side. PlaceList replaces it once the size is
    // known.
    mChild->Transform().SetLocalPosition(origin.Min());
    startingPosition = mChild->Transform().Position();
    const bool placeAbove = OpensAbove();

    mBackground = AddListSprite(background2DSprite.Get(), backgroundSprite, backgroundColor, depth);
    if (!mBackground) {
        return;
    }
    mBgBorder = mBackground->GetBorder().y;
    // With a border of 6 and an overlap of 2, the top lies at 10 for a list above the node and at
    // 2 for one below.
    const float top = placeAbove ? 2 * mBgBorder - static_cast<float>(overlap) : static_cast<float>(overlap);
    mBackground->Transform().SetLocalPosition({0, top, 0});
    mHighlight = AddListSprite(highlight2DSprite.Get(), highlightSprite, highlightColor, depth + 1);
    if (!mHighlight) {
        return;
    }

    // A selection that is no longer among the items would leave no row highlighted. Dropping it
    // highlights the first one.
    if (mSelectedItem && std::ranges::find(items, *mSelectedItem) == items.end()) {
        mSelectedItem.reset();
    }
    const float margin = mBackground->GetBorder().x + padding.x, rowHeight = LabelHeight() + padding.y;
    // With a top of 0, a border of 6, padding of 4 and labels 16 high, three rows lie at -10, -30
    // and -50, and y ends at -70. The width begins with that of the origin less the margins and
    // grows to the widest label.
    float y = top - mBgBorder - padding.y, width = std::max(origin.Size().x - 2 * margin, 0.0f);
    mLabelList.clear();
    for (const std::string& item : items) {
        UILabel& label = AddItemLabel(item, margin, y);
        width = std::max(width, label.printedSize().x);
        // If several items equal the selection, the last of them keeps the highlight.
        if (mSelectedItem ? item == *mSelectedItem : mLabelList.empty()) {
            Highlight(&label, true);
        }
        mLabelList.push_back(&label);
        y -= rowHeight;
    }
    // A second pass, because the common width is known only after every label has been measured.
    for (const runtime::Ref<UILabel>& label : mLabelList) {
        FitItemLabel(*label, width);
    }
    mBackground->Setwidth(RoundToInt(width + 2 * margin));
    // For the same three rows the height is 2 * 6 + 4 + 3 * 20 = 76, which leaves the padding and
    // the border below the last label.
    mBackground->Setheight(RoundToInt(2 * mBgBorder + padding.y + rowHeight * static_cast<float>(items.size())));
    // Doubled to cover both sides. GetHighlightPosition shifts the sprite outwards by one border
    // to match.
    const runtime::Vec4 highlightBorders = mHighlight->GetBorder() * (2 * AtlasPixelSize());
    mHighlight->Setwidth(RoundToInt(width + highlightBorders.x));
    mHighlight->Setheight(RoundToInt(LabelHeight() + highlightBorders.w));

    // The animations read their targets from the widgets, so this must follow all sizing and
    // placing.
    if (isAnimated) {
        AnimateColor(*mBackground);
        // A time scale such as 0.05 would stretch the movement, so only the background fades in. A
        // scale of 0 still animates everything.
        if (const float timeScale = runtime::Time::Scale(); timeScale <= 0 || timeScale >= 0.1f) {
            const float bottom = y + LabelHeight() - mBgBorder;
            Animate(*mHighlight, placeAbove, bottom);
            for (const runtime::Ref<UILabel>& label : mLabelList) {
                Animate(*label, placeAbove, bottom);
            }
            AnimateScale(*mBackground, placeAbove);
        }
    }
    // It moves the parent node only, so the tweens started above, which use local positions, keep
    // their targets.
    PlaceList(origin, placeAbove);
}

UIBasicSprite* UIPopupList::AddListSprite(runtime::Sprite* sprite2D, const std::string& spriteName,
                                          runtime::Color color, int depth) const {
    UIBasicSprite* sprite = nullptr;
    if (sprite2D != nullptr) {
        auto* standAlone = WgtTools::AddWidget<UI2DSprite>(mChild.Get(), depth);
        standAlone->Setsprite2D(sprite2D);
        sprite = standAlone;
    } else if (atlas) {
        sprite = WgtTools::AddSprite(mChild.Get(), atlas.Get(), spriteName, depth);
    } else {
        // Without a 2D sprite or an atlas there is nothing to draw, and BuildList stops at the
        // null.
        return nullptr;
    }
    // All positions of the list are computed for top left corners.
    sprite->SetrawPivot(UIEnum::ePivot::eTopLeft);
    sprite->Setcolor(color);
    return sprite;
}

UILabel& UIPopupList::AddItemLabel(const std::string& item, float x, float y) {
    UILabel& label = *WgtTools::AddWidget<UILabel>(mChild.Get(), mBackground->depth() + 2);
    // The name is the row's index, which holds because BuildList adds the label to mLabelList only
    // afterwards.
    label.GetNode().SetName(std::to_string(mLabelList.size()));
    label.SetrawPivot(UIEnum::ePivot::eTopLeft);
    // The label must take its natural width first, so that printedSize can be compared.
    // FitItemLabel then fixes it.
    label.SetoverflowMethod(UIEnum::eOverflow::eResizeFreely);
    label.SetambigiousFont(ambigiousFont());
    label.SetfontSize(fontSize);
    label.SetfontStyle(fontStyle);
    label.Setalignment(alignment);
    label.Setcolor(textColor);
    label.Settext(DisplayText(item));
    label.Transform().SetLocalPosition({x, y, -1});

    UIEventListener* listener = UIEventListener::Get(&label.GetNode());
    listener->RegistonHover(runtime::Bind<&UIPopupList::OnItemHover>(this));
    listener->RegistOnPress(runtime::Bind<&UIPopupList::OnItemPress>(this));
    listener->parameter = item;
    return label;
}

void UIPopupList::FitItemLabel(UILabel& label, float width) const {
    runtime::Node& node = label.GetNode();
    // With a width of 180, labels 16 high and padding of 4, the area is 180 by 20 around (90, -8).
    // Rows are also 20 apart, so the areas touch and the pointer meets no gap between items.
    const runtime::Vec2 center{width / 2, -LabelHeight() / 2}, size{width, LabelHeight() + padding.y};
    // The hit test finds quick colliders only, whatever the event type of the camera.
    if (GlobalConfig::s_bUIUseSelfBoxCollider) {
        auto* quick = node.Add<BoxCollider2DQuick>();
        quick->offset = center;
        quick->size = size;
    } else {
        WgtTools::AddWidgetCollider(&node);
    }
    if (auto* box = node.Get<runtime::BoxCollider>()) {
        box->center = {center.x, center.y, 0};
        box->size = {size.x, size.y, 1};
    } else if (auto* box2D = node.Get<runtime::BoxCollider2D>()) {
        box2D->offset = center;
        box2D->size = size;
    }
    // Switched off before the width changes, so that the label does not replace the area set
    // above.
    label.autoResizeBoxCollider = false;
    label.SetoverflowMethod(UIEnum::eOverflow::eShrinkContent);
    label.Setwidth(RoundToInt(width));
}

void UIPopupList::PlaceList(const runtime::Bounds& origin, bool placeAbove) const {
    const Vec3 size{static_cast<float>(mBackground->width()), static_cast<float>(mBackground->height()), 0};
    Vec3 place = origin.Min(), min = origin.Min();
    // Take an origin from y 0 to 40, a border of 6, a height of 76 and no overlap. Above, the node
    // goes to 34 + 76 - 6 = 104; the background starts 12 higher and ends at 40, the top of the
    // origin. Below, the node stays at 0, where the background begins.
    if (placeAbove) {
        min.y = origin.Max().y - mBgBorder;
        place.y = min.y + size.y - mBgBorder;
    } else {
        min.y += mBgBorder - size.y;
    }
    Vec3 max = min + size;
    if (const runtime::Transform* parent = WgtTools::ParentOf(mPanel->Transform())) {
        min = UISpace::Convert(min, &mPanel->Transform(), parent);
        max = UISpace::Convert(max, &mPanel->Transform(), parent);
    }
    // In a panel that clips, the list is not shifted into view.
    if (!mPanel->hasClipping()) {
        place += mPanel->OffsetIntoView({min.x, min.y}, {max.x, max.y});
    }
    const Vec3 rounded = WgtTools::Round(place);
    // Whole numbers in x and y; the depth keeps its exact value.
    mChild->Transform().SetLocalPosition({rounded.x, rounded.y, place.z});
}

// The highlight.

void UIPopupList::Highlight(UILabel* label, bool instant) {
    if (!mHighlight) {
        return;
    }
    mHighlightedLabel = label;
    if (instant || !isAnimated) {
        mHighlight->Transform().SetLocalPosition(GetHighlightPosition());
        return;
    }
    EaseOutTo<TweenPosition>(*mHighlight, GetHighlightPosition(), kHighlightMoveSeconds);
    // One follower is enough: it asks for the position of the highlighted label in each frame, so
    // it also follows a later change of label.
    if (!mHighlightFollower.Running()) {
        mHighlightFollower = runtime::StartRoutine(this, UpdateTweenPosition());
    }
}

Vec3 UIPopupList::GetHighlightPosition() const {
    if (!mHighlightedLabel || !mHighlight) {
        return {};
    }
    // A label at (10, -10, -1) with borders x 3 and w 2 and a pixel size of 1 puts the highlight
    // at (7, -8, 0), one border out to the left and to the top.
    const runtime::Vec4 border = mHighlight->GetBorder() * AtlasPixelSize();
    return mHighlightedLabel->Transform().LocalPosition() + Vec3{-border.x, border.w, 1};
}

runtime::Steps UIPopupList::UpdateTweenPosition() {
    const runtime::Ref<TweenPosition> tween =
        mHighlight && mHighlightedLabel ? mHighlight->GetNode().Get<TweenPosition>() : nullptr;
    // It ends when the tween is disabled or gone, and the next animated move then starts a new
    // follower.
    while (tween && tween->Enabled()) {
        tween->to = GetHighlightPosition();
        co_yield runtime::NextFrame();
    }
}

// Animation.

void UIPopupList::Animate(UIWidget& widget, bool placeAbove, float bottom) {
    AnimateColor(widget);
    AnimatePosition(widget, placeAbove, bottom);
}

void UIPopupList::AnimateColor(UIWidget& widget) {
    // Read before the alpha is cleared, or the widget would fade to transparent.
    const runtime::Color color = widget.color();
    widget.SetAlpha(0);
    EaseOutTo<TweenColor>(widget, color);
}

void UIPopupList::AnimatePosition(UIWidget& widget, bool placeAbove, float bottom) {
    const Vec3 target = widget.Transform().LocalPosition();
    // Below the node, the rows all start at the top of the list and slide down to their places;
    // above it, they start at the bottom and slide up.
    widget.Transform().SetLocalPosition({target.x, placeAbove ? bottom : 0, target.z});
    EaseOutTo<TweenPosition>(widget, target);
}

void UIPopupList::AnimateScale(UIWidget& widget, bool placeAbove) {
    // The background starts at the height of one row. With a height of 76, labels of 16 and
    // borders of 6, that is 28, a scale of about 0.37.
    const float height = static_cast<float>(widget.height()), leastHeight = LabelHeight() + 2 * mBgBorder;
    widget.Transform().SetLocalScale({1, leastHeight / height, 1});
    EaseOutTo<TweenScale>(widget, Vec3{1, 1, 1});
    // Scaling keeps the top edge in place, but a list above its node must grow from its bottom.
    // Starting 28 - 76 = -48 lower holds the bottom edge still, because both tweens have the same
    // duration and easing.
    if (placeAbove) {
        const Vec3 target = widget.Transform().LocalPosition();
        widget.Transform().SetLocalPosition(target + Vec3{0, leastHeight - height, 0});
        EaseOutTo<TweenPosition>(widget, target);
    }
}

void UIPopupList::FadeOut(runtime::Node& list) const {
    // The list is inactive if its view is being hidden or destroyed.
    if (!isAnimated || !list.ActiveInTree()) {
        mFadeOutComplete = RealTime::time() + kLeastCloseSeconds;
        runtime::Destroy(&list);
        return;
    }
    for (UIWidget* widget : list.GetAllBelow<UIWidget>()) {
        const runtime::Color color = widget->color();
        EaseOutTo<TweenColor>(*widget, runtime::Color{color.r, color.g, color.b, 0});
        // Labels that are fading out must not take hovers or presses any more.
        if (runtime::Switchable* collider = UICamera::FindCollider(widget->GetNode())) {
            collider->SetEnabled(false);
        }
    }
    mFadeOutComplete = RealTime::time() + kPopupFadeSeconds;
    // The delay equals the length of the fade, so the node goes when its widgets have become
    // transparent.
    runtime::DestroyLater(&list, kPopupFadeSeconds);
}

}  // namespace LightQz
