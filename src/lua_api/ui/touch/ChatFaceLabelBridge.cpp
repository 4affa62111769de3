#include "lua_api/ui/WidgetBridge.h"
#include "ui/widgets/chat/ChatFaceLabel.h"

namespace luaBridge {
namespace {

using LightQz::ChatFaceLabel;
/// Nil counts as an empty text.
using ChatText = std::optional<std::string>;

const auto kChatFaceLabelBridge =
    WidgetBridge<ChatFaceLabel>("ChatFaceLabelBridge")
        .Function("SetTxt", &ChatFaceLabel::SetTxt)
        .Function("SetCommonTxt", [](ChatFaceLabel& chat, ChatText text) { chat.SetCommonTxt(text.value_or("")); })
        .Setter("SetIsFaceXReturn", &ChatFaceLabel::isFaceXReturn)
        .Function("GetLineNum", &ChatFaceLabel::lineNum)
        .Function("GetSize", &ChatFaceLabel::GetSize)
        .Function("CalculateTxtSize",
                  [](ChatFaceLabel& chat, ChatText text, int32_t maxW, int32_t /*fontSize*/) {
                      return chat.CalculateTxtSize(text.value_or(""), maxW);
                  })
        .Function("CalculateSingleLineX",
                  [](ChatFaceLabel& chat, ChatText text, int32_t fontSize) {
                      return chat.CalculateSingleLineX(text.value_or(""), fontSize);
                  })
        .Function("StripSymbols",
                  [](ChatFaceLabel& chat, ChatText text) { return text ? chat.StripSymbols(*text) : text; })
        .Function("Clear", &ChatFaceLabel::Clear, Checked::Component)
        .Function("Destory", &ChatFaceLabel::Destory, Checked::Component);

}  // namespace
}  // namespace luaBridge
