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
        .GetSet("CharacterLimit", &UIInput::characterLimit)
        .GetSet("SavedAs", &UIInput::savedAs)
        .GetSet("ActiveTextColor", &UIInput::activeTextColor)
        .GetSet("CaretColor", &UIInput::caretColor)
        .GetSet("SelectionColor", &UIInput::selectionColor)
        .GetSet("NeedSelRestEncodeState", &UIInput::needSelRestEncodeState)
        .GetSet("DefaultText", &UIInput::defaultText, &UIInput::SetdefaultText)
        .GetSet("DefaultColor", &UIInput::defaultColor, &UIInput::SetdefaultColor)
        .Function("GetIsInputShouldBeHidden", &UIInput::inputShouldBeHidden)
        .GetSet("Text", &UIInput::text, &UIInput::Settext)
        .GetSet("Value", &UIInput::Value, &UIInput::SetValue)
        .Function("Set", &UIInput::Set)
        .Function(
            "SetSymbolStr",
            [](UIInput& input, std::string_view content) { input.SetValue(LightQz::WgtText::StripSymbols(content)); })
        .Function("GetTextByteLength",
                  [](UIInput& input) { return ZUroz::GameStringUtils::GetNameLength(input.text()); })
        .Function("Validate", &UIInput::Validate)
        .GetSet("Selected", &UIInput::selected, &UIInput::Setselected)
        .GetSet("IsSelected", &UIInput::isSelected, &UIInput::SetisSelected)
        .GetSet("CursorPosition", &UIInput::cursorPosition, &UIInput::SetcursorPosition)
        .GetSet("SelectionStart", &UIInput::selectionStart, &UIInput::SetselectionStart)
        .GetSet("SelectedEnd", &UIInput::selectionEnd, &UIInput::SetselectionEnd)
        .Function("AddSubmitEventHandler", &AddEventHandler<&UIInput::onSubmit, UIInput>)
        .Function("RemoveSubmitEventHandler", &RemoveEventHandler<&UIInput::onSubmit, UIInput>)
        .Function("AddChangeEventHandler", &AddEventHandler<&UIInput::onChange, UIInput>)
        .Function("RemoveChangeEventHandler", &RemoveEventHandler<&UIInput::onChange, UIInput>)
        .Function("Submit", &UIInput::Submit)
        .Function("SaveValue", &UIInput::SaveValue)
        .Function("LoadValue", &UIInput::LoadValue)
        .Function("UpdateLabel", &UIInput::UpdateLabel)
        .Function("RemoveFocus", [](UIInput& input) { input.RemoveFocus(); })
        .Function("Start", &UIInput::Start)
        .Function("Update", &UIInput::Update)
        .Function("OnSelect", &UIInput::OnSelect)
        .Function("OnPress", &UIInput::OnPress)
        .Function("OnDrag", &UIInput::OnDrag);

}  // namespace
}  // namespace luaBridge
