#include "lua_api/ui/WidgetBridge.h"
#include "ui/widgets/chat/ChatFaceLabel.h"

namespace luaBridge {
namespace {

using LightQz::ChatFaceLabel;

const auto kChatFaceLabelBridge =
    WidgetBridge<ChatFaceLabel>("ChatFaceLabelBridge")
        .Function("SetTxt", &ChatFaceLabel::SetTxt)
        .Function("SetCommonTxt", &ChatFaceLabel::SetCommonTxt)
        .Setter("SetIsFaceXReturn", &ChatFaceLabel::isFaceXReturn)
        .Function("GetLineNum", &ChatFaceLabel::lineNum)
        .Function("GetSize", &ChatFaceLabel::GetSize)
        .Function("CalculateTxtSize", [](ChatFaceLabel& chat, std::string_view text, int32_t maxW,
                                         int32_t /*fontSize*/) { return chat.CalculateTxtSize(text, maxW); })
        .Function("CalculateSingleLineX", &ChatFaceLabel::CalculateSingleLineX)
        .Function(
            "StripSymbols",
            [](ChatFaceLabel& chat, std::optional<std::string> text) { return text ? chat.StripSymbols(*text) : text; })
        .Function("Clear", &ChatFaceLabel::Clear, Checked::Component)
        .Function("Destory", &ChatFaceLabel::Destory, Checked::Component);

}  // namespace
}  // namespace luaBridge
