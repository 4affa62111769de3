#pragma once

#include <string>
#include <string_view>

#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

/// A keyboard shortcut for its node: the key presses and clicks the node, selects it, or both. It is idle while an
/// input field has the focus.
class UIKeyBinding : public StreamDataBehaviour {
public:
    /// Whether an enabled binding uses the key.
    static bool IsBound(int32_t key);
    static bool IsModifierActive(UIEnum::eModifier modifier);
    virtual bool IsModifierActive() const { return IsModifierActive(modifier); }
    static UIEnum::eModifier GetActiveModifier();

    /// Returns a text such as "eControl+S".
    static std::string GetString(int32_t key, UIEnum::eModifier modifier);
    virtual std::string ToString() const { return GetString(keyCode, modifier); }
    /// Returns whether there is a text. It is not parsed: the results are always no key and no modifier.
    static bool GetKeyCode(std::string_view text, int32_t& key, UIEnum::eModifier& modifier);
    std::string_view captionText() const { return "not supprot"; }

    /// The submit callback of the node's input field.
    virtual void OnSubmit(int32_t useID);
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIKeyBinding>& type);

    int32_t keyCode = 0;
    UIEnum::eModifier modifier = UIEnum::eModifier::eAny;
    UIEnum::eAction action = UIEnum::eAction::ePressAndClick;

protected:
    virtual void OnBindingPress(bool pressed);
    virtual void OnBindingClick();

private:
    void SelectNode();

    /// The key submitted the input field, so its release must not select the field again.
    bool mIgnoreUp = false;
    bool mIsInput = false;
    bool mPress = false;
};

}  // namespace LightQz
