#include "lua_api/ui/WidgetBridge.h"
#include "ui/widgets/chat/ChatFaceLabel.h"

namespace luaBridge {
namespace {

using LightQz::ChatFaceLabel;

const auto kChatFaceLabelBridge =
    WidgetBridge<ChatFaceLabel>("ChatFaceLabelBridge")
        // (text): codes in the text become faces.
        .Function("SetTxt", &ChatFaceLabel::SetTxt)
        // (text): shows the text as it is.
        .Function("SetCommonTxt", &ChatFaceLabel::SetCommonTxt)
        // It has no effect.
        .Setter("SetIsFaceXReturn", &ChatFaceLabel::isFaceXReturn)
        .Function("GetLineNum", &ChatFaceLabel::lineNum)
        .Function("GetSize", &ChatFaceLabel::GetSize)
        .Function("CalculateTxtSize", [](ChatFaceLabel& chat, std::string_view text, int32_t maxW,
                                         int32_t /*fontSize*/) { return chat.CalculateTxtSize(text, maxW); })
        // (text, fontSize): estimates the width of the text on one line.
        .Function("CalculateSingleLineX", &ChatFaceLabel::CalculateSingleLineX)
        .Function(
            "StripSymbols",
            [](ChatFaceLabel& chat, std::optional<std::string> text) { return text ? chat.StripSymbols(*text) : text; })
        .Function("Clear", &ChatFaceLabel::Clear, Checked::Component)
        .Function("Destory", &ChatFaceLabel::Destory, Checked::Component);

}  // namespace
}  // namespace luaBridge
