// The Lua module through which scripts configure input fields, read them and listen to them.

#include "host/util/GameStringUtils.h"
#include "lua_api/ui/EventHandlers.h"
#include "lua_api/ui/WidgetBridge.h"
#include "ui/controls/field/UIInput.h"
#include "ui/text/WgtText.h"

namespace luaBridge {
namespace {

using LightQz::UIInput;

const auto kUIInputBridge =
    WidgetBridge<UIInput>("UIInputBridge")
        .GetSet("InputType", &UIInput::inputType)
        .GetSet("OnReturnKey", &UIInput::onReturnKey)
        .GetSet("KeyboardType", &UIInput::keyboardType)
        .GetSet("IsHideInput", &UIInput::hideInput)
        .GetSet("IsSelectAllTextOnFocus", &UIInput::selectAllTextOnFocus)
        .GetSet("Validation", &UIInput::validation)
        // 0 means no limit.
        .GetSet("CharacterLimit", &UIInput::characterLimit)
        // The key of the stored setting that keeps the text.
        .GetSet("SavedAs", &UIInput::savedAs)
        .GetSet("ActiveTextColor", &UIInput::activeTextColor)
        .GetSet("CaretColor", &UIInput::caretColor)
        .GetSet("SelectionColor", &UIInput::selectionColor)
        .GetSet("NeedSelRestEncodeState", &UIInput::needSelRestEncodeState)
        // The text that an empty field shows.
        .GetSet("DefaultText", &UIInput::defaultText, &UIInput::SetdefaultText)
        .GetSet("DefaultColor", &UIInput::defaultColor, &UIInput::SetdefaultColor)
        .Function("GetIsInputShouldBeHidden", &UIInput::inputShouldBeHidden)
        .GetSet("Text", &UIInput::text, &UIInput::Settext)
        .GetSet("Value", &UIInput::Value, &UIInput::SetValue)
        // (text, notify): with `notify`, the change handlers are called.
        .Function("Set", &UIInput::Set)
        // (text): sets it without its markup.
        .Function(
            "SetSymbolStr",
            [](UIInput& input, std::string_view content) { input.SetValue(LightQz::WgtText::StripSymbols(content)); })
        // The length as that of a name: a Chinese character counts 3, and a Latin one 2.
        .Function("GetTextByteLength",
                  [](UIInput& input) { return ZUroz::GameStringUtils::GetNameLength(input.text()); })
        // (text): returns what the validation and the limit leave of it.
        .Function("Validate", &UIInput::Validate)
        .GetSet("Selected", &UIInput::selected, &UIInput::Setselected)
        .GetSet("IsSelected", &UIInput::isSelected, &UIInput::SetisSelected)
        // These three count characters from 0.
        .GetSet("CursorPosition", &UIInput::cursorPosition, &UIInput::SetcursorPosition)
        .GetSet("SelectionStart", &UIInput::selectionStart, &UIInput::SetselectionStart)
        .GetSet("SelectedEnd", &UIInput::selectionEnd, &UIInput::SetselectionEnd)
        // (callbackId): called when the player presses the return key. The change handler is called for each change.
        .Function("AddSubmitEventHandler", &AddEventHandler<&UIInput::onSubmit, UIInput>)
        .Function("RemoveSubmitEventHandler", &RemoveEventHandler<&UIInput::onSubmit, UIInput>)
        .Function("AddChangeEventHandler", &AddEventHandler<&UIInput::onChange, UIInput>)
        .Function("RemoveChangeEventHandler", &RemoveEventHandler<&UIInput::onChange, UIInput>)
        .Function("Submit", &UIInput::Submit)
        // These two use the stored setting `SavedAs`.
        .Function("SaveValue", &UIInput::SaveValue)
        .Function("LoadValue", &UIInput::LoadValue)
        .Function("UpdateLabel", &UIInput::UpdateLabel)
        .Function("RemoveFocus", [](UIInput& input) { input.RemoveFocus(); })
        .Function("Start", &UIInput::Start)
        .Function("Update", &UIInput::Update)
        // (hasFocus): these three are called by the client.
        .Function("OnSelect", &UIInput::OnSelect)
        .Function("OnPress", &UIInput::OnPress)
        .Function("OnDrag", &UIInput::OnDrag);

}  // namespace
}  // namespace luaBridge
