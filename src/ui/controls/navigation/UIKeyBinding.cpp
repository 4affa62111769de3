/*
 * Turns a key into press and click messages or a selection on its node. On each frame Update
 * checks focus, key and modifier, then handles the key going down and coming up. mPress links the
 * two, so a release counts only after a press that this binding has seen. On a node with an input
 * field, Start also subscribes to the submit event, which can hold back the selection at the next
 * release.
 */
#include "ui/controls/navigation/UIKeyBinding.h"

#include <algorithm>

#include "runtime/input/KeyName.h"
#include "ui/controls/field/UIInput.h"
#include "ui/input/UICamera.h"

namespace LightQz {

using UIEnum::eAction;
using UIEnum::eModifier;

static const runtime::Described<UIKeyBinding> describedUIKeyBinding;

void UIKeyBinding::Describe(runtime::TypeInfo<UIKeyBinding>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIKeyBinding")
        .Base<StreamDataBehaviour>()
        .Field("keyCode", &UIKeyBinding::keyCode)
        .Field("modifier", &UIKeyBinding::modifier)
        .Field("action", &UIKeyBinding::action)
        .Message("OnSubmit", &UIKeyBinding::OnSubmit);
}

bool UIKeyBinding::IsBound(int32_t key) {
    // Modifiers are not compared, so a binding for Control and S also makes S count as bound.
    return std::ranges::any_of(runtime::All<UIKeyBinding>(),
                               [key](UIKeyBinding* binding) { return binding->Enabled() && binding->keyCode == key; });
}

bool UIKeyBinding::IsModifierActive(eModifier modifier) {
    namespace Key = runtime::Key;
    switch (modifier) {
        case eModifier::eAny: return true;
        case eModifier::eShift: return UICamera::GetKey(Key::LeftShift) || UICamera::GetKey(Key::RightShift);
        case eModifier::eControl: return UICamera::GetKey(Key::LeftControl) || UICamera::GetKey(Key::RightControl);
        case eModifier::eAlt: return UICamera::GetKey(Key::LeftAlt) || UICamera::GetKey(Key::RightAlt);
        // This and GetActiveModifier call each other, but that method asks just for Alt, Shift and
        // Control, so the recursion ends after one step.
        case eModifier::eNone: return GetActiveModifier() == eModifier::eNone;
    }
    return false;
}

eModifier UIKeyBinding::GetActiveModifier() {
    // The first match wins: with Alt and Shift held the result is eAlt, although IsModifierActive
    // is true for eShift as well.
    for (const eModifier candidate : {eModifier::eAlt, eModifier::eShift, eModifier::eControl}) {
        if (IsModifierActive(candidate)) {
            return candidate;
        }
    }
    return eModifier::eNone;
}

std::string UIKeyBinding::GetString(int32_t key, eModifier modifier) {
    const std::string prefix = modifier != eModifier::eNone ? runtime::TypeOf<eModifier>().ToText(&modifier) + "+" : "";
    return prefix + runtime::KeyName(key);
}

bool UIKeyBinding::GetKeyCode(std::string_view text, int32_t& key, eModifier& modifier) {
    key = 0;
    modifier = eModifier::eNone;
    return !text.empty();
}

void UIKeyBinding::Start() {
    auto* input = GetNode().Get<UIInput>();
    // Looked up once, so an input field that is added to the node after Start is not noticed.
    mIsInput = input != nullptr;
    if (mIsInput) {
        EventDelegate::AddCallShot(input->onSubmit, runtime::Bind<&UIKeyBinding::OnSubmit>(this),
                                   SelectCallbackId(s_DicSubmitID, &GetNode()), false);
    }
}

void UIKeyBinding::OnSubmit(int32_t /*useID*/) {
    // A submit with another key, or without the required modifier, must not hold back a selection
    // by this binding.
    if (UICamera::currentKey() == keyCode && IsModifierActive()) {
        mIgnoreUp = true;
    }
}

void UIKeyBinding::Update() {
    if (UICamera::inputHasFocus() || keyCode == 0 || !IsModifierActive()) {
        return;
    }
    const bool clicks = action == eAction::ePressAndClick || action == eAction::eAll;
    if (UICamera::GetKeyDownFunction(keyCode)) {
        // Recorded for each action, because selecting on release depends on it as much as clicking
        // does.
        mPress = true;
        if (clicks) {
            // The current key is set before the message goes out, so that a handler can tell which
            // key caused it.
            UICamera::SetcurrentKey(keyCode);
            OnBindingPress(true);
        }
    }
    if (!UICamera::GetKeyUp(keyCode)) {
        return;
    }
    const bool wasPressed = std::exchange(mPress, false);
    if (clicks && wasPressed) {
        UICamera::SetcurrentKey(keyCode);
        // The order is release, click and then, for eAll, selection, so click handlers run before
        // the selection changes.
        OnBindingPress(false);
        OnBindingClick();
    }
    if (action == eAction::eSelect || action == eAction::eAll) {
        if (wasPressed) {
            SelectNode();
        }
        // The flag holds back one release at most. It is cleared even if no press was seen, so
        // that the next full press can select again.
        mIgnoreUp = false;
    }
}

void UIKeyBinding::SelectNode() {
    // A plain node becomes the hovered object, and an input field becomes the selected one. The
    // focus is tested again for the field because a click handler may have moved it since Update
    // checked.
    if (!mIsInput) {
        UICamera::SethoveredObject(&GetNode());
    } else if (!mIgnoreUp && !UICamera::inputHasFocus()) {
        UICamera::SetselectedObject(&GetNode());
    }
}

void UIKeyBinding::OnBindingPress(bool pressed) {
    UICamera::Notify(&GetNode(), "OnPress", pressed);
}

void UIKeyBinding::OnBindingClick() {
    UICamera::Notify(&GetNode(), "OnClick");
}

}  // namespace LightQz
