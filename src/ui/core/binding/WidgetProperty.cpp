/*
 * Offers selected widget members by name, through getters and setters that work on a plain
 * component. `PropertyOf` wraps each pair of member functions into an entry with uniform function
 * pointers, and the entries form one constant table. `Find` picks the entry that fits both the
 * name and the component, and its functions are then called with that component.
 */
#include "ui/core/binding/WidgetProperty.h"

#include "ui/controls/bar/UIScrollBar.h"
#include "ui/controls/button/UIButtonColor.h"
#include "ui/controls/toggle/UIToggle.h"
#include "ui/controls/tween/UITweener.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/text/UILabel.h"

namespace LightQz {
namespace {

// `Result` is the getter's type without reference or const. A pointer is held as a `Ref`, because
// the value is read and written through the type description of `Stored`. Leaving out `Set` makes
// the property read-only.
template <class Owner, auto Get, auto Set = nullptr>
constexpr WidgetProperty PropertyOf(std::string_view name) {
    using Result = std::remove_cvref_t<std::invoke_result_t<decltype(Get), Owner&>>;
    using Stored = std::conditional_t<std::is_pointer_v<Result>, runtime::Ref<std::remove_pointer_t<Result>>, Result>;
    // The cast is unchecked, so the component must be of type `Owner`. `Find` establishes this
    // with its test of the owner.
    const auto get = [](runtime::Component& component) {
        const Stored stored = std::invoke(Get, static_cast<Owner&>(component));
        return runtime::TypeOf<Stored>().Read(&stored);
    };
    // The types are stored as functions and not called here, so the entry can be built at compile
    // time. They are looked up when the entry is used.
    WidgetProperty property{name, &runtime::TypeOf<Owner>, &runtime::TypeOf<Stored>, get, nullptr};
    // Without a setter, `set` stays null, so callers have to test it before a write.
    if constexpr (!std::is_null_pointer_v<decltype(Set)>) {
        property.set = [](runtime::Component& component, const runtime::Value& value) {
            Stored stored{};
            runtime::TypeOf<Stored>().Write(&stored, value);
            if constexpr (std::is_pointer_v<Result>) {
                // The setter expects a plain pointer, so the reference is unwrapped first.
                std::invoke(Set, static_cast<Owner&>(component), stored.Get());
            } else {
                std::invoke(Set, static_cast<Owner&>(component), stored);
            }
        };
    }
    return property;
}

using runtime::Transform;

// A name may occur more than once, such as `depth` for widgets and for panels, and the owner tells
// the entries apart. If several entries fit a component, the earlier one wins, so the order
// matters. `isVisible` and the width and height of a panel have no setter.
constexpr WidgetProperty kWidgetProperties[] = {
    PropertyOf<Transform, &Transform::Position, &Transform::SetPosition>("position"),
    PropertyOf<Transform, &Transform::Rotation, &Transform::SetRotation>("rotation"),
    PropertyOf<Transform, &Transform::Euler, &Transform::SetEuler>("eulerAngles"),
    PropertyOf<UIRect, &UIRect::GetAlpha, &UIRect::SetAlpha>("alpha"),
    PropertyOf<UIWidget, &UIWidget::color, &UIWidget::Setcolor>("color"),
    PropertyOf<UIWidget, &UIWidget::grayState, &UIWidget::SetgrayState>("grayState"),
    PropertyOf<UIWidget, &UIWidget::width, &UIWidget::Setwidth>("width"),
    PropertyOf<UIWidget, &UIWidget::height, &UIWidget::Setheight>("height"),
    PropertyOf<UIWidget, &UIWidget::depth, &UIWidget::Setdepth>("depth"),
    PropertyOf<UIWidget, &UIWidget::pivot, &UIWidget::Setpivot>("pivot"),
    PropertyOf<UIWidget, &UIWidget::drawRegion, &UIWidget::SetdrawRegion>("drawRegion"),
    PropertyOf<UIWidget, &UIWidget::isVisible>("isVisible"),
    PropertyOf<UIBasicSprite, &UIBasicSprite::fillAmount, &UIBasicSprite::SetfillAmount>("fillAmount"),
    PropertyOf<UISprite, &UISprite::atlas, &UISprite::Setatlas>("atlas"),
    PropertyOf<UISprite, &UISprite::spriteName, &UISprite::SetspriteName>("spriteName"),
    PropertyOf<UITexture, &UITexture::uvRect, &UITexture::SetuvRect>("uvRect"),
    PropertyOf<UILabel, &UILabel::text, &UILabel::Settext>("text"),
    PropertyOf<UILabel, &UILabel::fontSize, &UILabel::SetfontSize>("fontSize"),
    PropertyOf<UIPanel, &UIPanel::depth, &UIPanel::Setdepth>("depth"),
    PropertyOf<UIPanel, &UIPanel::sortingOrder, &UIPanel::SetsortingOrder>("sortingOrder"),
    PropertyOf<UIPanel, &UIPanel::clipOffset, &UIPanel::SetclipOffset>("clipOffset"),
    PropertyOf<UIPanel, &UIPanel::baseClipRegion, &UIPanel::SetbaseClipRegion>("baseClipRegion"),
    PropertyOf<UIPanel, &UIPanel::width>("width"),
    PropertyOf<UIPanel, &UIPanel::height>("height"),
    PropertyOf<UIProgressBar, &UIProgressBar::Value, &UIProgressBar::SetValue>("Value"),
    PropertyOf<UIProgressBar, &UIProgressBar::alpha, &UIProgressBar::Setalpha>("alpha"),
    PropertyOf<UIScrollBar, &UIScrollBar::barSize, &UIScrollBar::SetbarSize>("barSize"),
    PropertyOf<UIToggle, &UIToggle::value, &UIToggle::Setvalue>("value"),
    PropertyOf<UITweener, &UITweener::tweenFactor, &UITweener::SettweenFactor>("tweenFactor"),
};

}  // namespace

// The result points into the constant table, so it stays valid and the caller does not own it. It
// is null if no entry fits.
const WidgetProperty* WidgetProperty::Find(const runtime::Component& component, std::string_view name) {
    for (const WidgetProperty& property : kWidgetProperties) {
        // Comparing the name first means that the owner's type is looked up only for entries that
        // could fit.
        if (property.name == name && property.owner().Matches(&component)) {
            return &property;
        }
    }
    return nullptr;
}

}  // namespace LightQz
