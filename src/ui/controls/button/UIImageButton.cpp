#include "ui/controls/button/UIImageButton.h"

#include "runtime/physics/Collider.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIImageButton>();

namespace LightQz {

static const runtime::Described<UIImageButton> describedUIImageButton;

void UIImageButton::Describe(runtime::TypeInfo<UIImageButton>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIImageButton")
        .Base<StreamDataBehaviour>()
        .Field("target", &UIImageButton::target)
        .Field("normalSprite", &UIImageButton::normalSprite)
        .Field("hoverSprite", &UIImageButton::hoverSprite)
        .Field("pressedSprite", &UIImageButton::pressedSprite)
        .Field("disabledSprite", &UIImageButton::disabledSprite)
        .Field("pixelSnap", &UIImageButton::pixelSnap)
        .Message("OnHover", &UIImageButton::OnHover)
        .Message("OnPress", &UIImageButton::OnPress);
}

bool UIImageButton::isEnabled() const {
    const auto* collider = GetNode().Get<runtime::Collider>();
    return collider != nullptr && collider->Enabled();
}

void UIImageButton::SetisEnabled(bool value) {
    if (auto* collider = GetNode().Get<runtime::Collider>()) {
        collider->SetEnabled(value);
        UpdateImage();
    }
}

void UIImageButton::OnEnable() {
    if (!target) {
        target = GetNode().GetBelow<UISprite>();
    }
    UpdateImage();
}

void UIImageButton::OnHover(bool isOver) {
    if (isEnabled()) {
        ShowSprite(isOver ? hoverSprite : normalSprite);
    }
}

void UIImageButton::OnPress(bool isPressed) {
    if (isPressed) {
        ShowSprite(pressedSprite);
    } else {
        UpdateImage();
    }
}

void UIImageButton::UpdateImage() {
    if (isEnabled()) {
        OnHover(UICamera::IsHighlighted(&GetNode()));
    } else {
        ShowSprite(disabledSprite);
    }
}

void UIImageButton::ShowSprite(const std::string& name) {
    UIAtlas* atlas = target ? target->atlas() : nullptr;
    if (atlas != nullptr && atlas->GetSprite(name) != nullptr) {
        target->SetspriteName(name);
        if (pixelSnap) {
            target->MakePixelPerfect();
        }
    }
}

}  // namespace LightQz
