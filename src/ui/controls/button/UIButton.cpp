/*
 * A button adds sprites and a click event to the tinting of its base class. OnInit records the
 * sprite that the target shows as the normal one, and SetState first lets the base class change
 * the colour and then picks the sprite of the new state. Both sprite kinds take the same path, and
 * the setters skip the kind that the target does not have. Whether the button takes input depends
 * on the component and on its colliders together, and OnClick checks this before it executes the
 * callbacks.
 */
#include "ui/controls/button/UIButton.h"

#include "components/collision/Collider2DQuick.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"
#include "ui/core/image/UI2DSprite.h"
#include "ui/core/image/UISprite.h"
#include "ui/input/UICamera.h"
#include "ui/input/UIGlobaleEventManager.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIButton>();

namespace LightQz {

static const runtime::Described<UIButton> describedUIButton;

using UIEnum::eState;

void UIButton::Describe(runtime::TypeInfo<UIButton>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIButton")
        .Base<UIButtonColor>()
        .Field("dragHighlight", &UIButton::dragHighlight)
        .Field("hoverSprite", &UIButton::hoverSprite)
        .Field("pressedSprite", &UIButton::pressedSprite)
        .Field("disabledSprite", &UIButton::disabledSprite)
        .Field("hoverSprite2D", &UIButton::hoverSprite2D)
        .Field("pressedSprite2D", &UIButton::pressedSprite2D)
        .Field("disabledSprite2D", &UIButton::disabledSprite2D)
        .Field("pixelSnap", &UIButton::pixelSnap)
        .Field("onClick", &UIButton::onClick)
        .Message("OnClick", &UIButton::OnClick);
}

void UIButton::OnInit() {
    // The base class finds mWidget, which the casts below need. If it stays null, both casts give
    // null and no sprite is ever shown.
    UIButtonColor::OnInit();
    mSprite = dynamic_cast<UISprite*>(mWidget.Get());
    mSprite2D = dynamic_cast<UI2DSprite*>(mWidget.Get());
    if (mSprite) {
        mNormalSprite = mSprite->spriteName();
    }
    if (mSprite2D) {
        mNormalSprite2D = mSprite2D->sprite2D();
    }
}

void UIButton::OnEnable() {
    if (!GetIsEnabled()) {
        // SetState initialises the button if necessary, so a disabled button gets its look at
        // once. An enabled one that has not been used yet is left alone.
        SetState(eState::eDisabled, true);
    } else if (mInitDone) {
        OnHover(UICamera::IsHighlighted(&GetNode()));
    }
}

bool UIButton::GetIsEnabled() const {
    const auto isOn = [](const runtime::Switchable* collider) { return collider != nullptr && collider->Enabled(); };
    const runtime::Node& node = GetNode();
    // One enabled collider of any kind is enough, but the quick collider counts only while the
    // global switch is on.
    return Enabled() && ((GlobalConfig::s_bUIUseSelfBoxCollider && isOn(node.Get<Collider2DQuick>())) ||
                         isOn(node.Get<runtime::Collider>()) || isOn(node.Get<runtime::Collider2D>()));
}

void UIButton::SetIsEnabled(bool value) {
    if (GetIsEnabled() == value) {
        return;
    }
    runtime::Switchable* collider = UICamera::FindCollider(GetNode());
    if (collider == nullptr) {
        SetEnabled(value);
        return;
    }
    collider->SetEnabled(value);
    // All buttons of the node depend on the same collider, so each of them has to change its look,
    // not just this one.
    for (UIButton* button : GetNode().GetAll<UIButton>()) {
        button->SetState(value ? eState::eNormal : eState::eDisabled, false);
    }
}

// Sprites.

void UIButton::SetState(eState newState, bool immediate) {
    // This must come first, because it runs OnInit on first use and thereby fills the normal
    // sprites that are read below. It ignores a repeated state, but the sprite is still applied.
    UIButtonColor::SetState(newState, immediate);
    const auto show = [this](const std::string& name, const runtime::Ref<runtime::Sprite>& sprite) {
        SetSpriteStr(name);
        SetSprite(sprite.Get());
    };
    switch (newState) {
        case eState::eNormal: show(mNormalSprite, mNormalSprite2D); break;
        case eState::eHover:
            // Hover falls back to the normal sprite. The pressed and disabled states have no such
            // fallback: with an empty pressedSprite, a hovered button that is pressed keeps its
            // hover sprite.
            show(hoverSprite.empty() ? mNormalSprite : hoverSprite, hoverSprite2D ? hoverSprite2D : mNormalSprite2D);
            break;
        case eState::ePressed: show(pressedSprite, pressedSprite2D); break;
        case eState::eDisabled: show(disabledSprite, disabledSprite2D); break;
    }
}

const std::string& UIButton::normalSprite() {
    // Before initialisation, the name would still be empty.
    CacheDefaultColor();
    return mNormalSprite;
}

void UIButton::SetnormalSprite(const std::string& name) {
    CacheDefaultColor();
    // Compared before the name is replaced. It catches a state that borrows the normal sprite,
    // such as hover without a hoverSprite, which must show the new one as well.
    const bool wasShown = mSprite && mSprite->spriteName() == mNormalSprite;
    mNormalSprite = name;
    if (wasShown || mState == eState::eNormal) {
        SetSpriteStr(mNormalSprite);
    }
}

runtime::Sprite* UIButton::normalSprite2D() {
    CacheDefaultColor();
    return mNormalSprite2D.Get();
}

void UIButton::SetnormalSprite2D(runtime::Sprite* sprite) {
    CacheDefaultColor();
    // As for the named sprite, the comparison needs the old normal sprite.
    const bool wasShown = mSprite2D && mNormalSprite2D == mSprite2D->sprite2D();
    mNormalSprite2D = sprite;
    if (wasShown || mState == eState::eNormal) {
        SetSprite(sprite);
    }
}

void UIButton::SetSpriteStr(const std::string& name) {
    if (mSprite && !name.empty() && name != mSprite->spriteName()) {
        mSprite->SetspriteName(name);
        // The widget is resized only when the sprite really changes, so setting the same name
        // again keeps its size.
        if (pixelSnap) {
            mSprite->MakePixelPerfect();
        }
    }
}

void UIButton::SetSprite(runtime::Sprite* sprite) {
    if (mSprite2D && sprite != nullptr && sprite != mSprite2D->sprite2D()) {
        mSprite2D->Setsprite2D(sprite);
        if (pixelSnap) {
            mSprite2D->MakePixelPerfect();
        }
    }
}

// Events.

bool UIButton::ReactsToDrag() const {
    // Without dragHighlight, only a drag that started with a press on this very node counts.
    return dragHighlight || (UICamera::currentTouch != nullptr && UICamera::currentTouch->pressed == &GetNode());
}

void UIButton::OnDragOver() {
    if (ReactsToDrag()) {
        UIButtonColor::OnDragOver();
    }
}

void UIButton::OnDragOut() {
    if (ReactsToDrag()) {
        UIButtonColor::OnDragOut();
    }
}

void UIButton::OnClick() {
    // A click that arrives while any button executes its callbacks is dropped, since current is
    // shared by all buttons.
    if (current != nullptr || !GetIsEnabled() || UICamera::currentTouchID == UICamera::kRightButton ||
        UICamera::currentTouchID == UICamera::kMiddleButton) {
        return;
    }
    // The global listeners hear of the click before the button's own callbacks, while current is
    // still null.
    UIGlobaleEventManager::CallOnButtonItemPress(this);
    const runtime::ScopedAssign announcing(current, this);
    EventDelegate::Execute(onClick);
}

}  // namespace LightQz
