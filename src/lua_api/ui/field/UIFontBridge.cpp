// The Lua module through which scripts inspect a font and edit its symbols.

#include "lua_api/ui/WidgetBridge.h"
#include "ui/text/font/UIFont.h"

namespace luaBridge {
namespace {

using LightQz::UIFont;

const auto kUIFontBridge = WidgetBridge<UIFont>("UIFontBridge")
                               .Property("texWidth", &UIFont::texWidth, &UIFont::SettexWidth)
                               .Property("texHeight", &UIFont::texHeight, &UIFont::SettexHeight)
                               .Property("spriteName", &UIFont::spriteName, &UIFont::SetspriteName)
                               .Property("defaultSize", &UIFont::defaultSize, &UIFont::SetdefaultSize)
                               .Function("hasSymbols", &UIFont::hasSymbols)
                               .Function("premultipliedAlphaShader", &UIFont::premultipliedAlphaShader)
                               .Function("packedFontShader", &UIFont::packedFontShader)
                               .Function("isValid", &UIFont::isValid)
                               .Function("isDynamic", &UIFont::isDynamic)
                               .Function("MarkAsChanged", &UIFont::MarkAsChanged)
                               .Function("UpdateUVRect", &UIFont::UpdateUVRect)
                               // (sequence, sprite): a text with this sequence, such as ":)", shows the sprite in its
                               // place.
                               .Function("AddSymbol", &UIFont::AddSymbol)
                               // (sequence)
                               .Function("RemoveSymbol", &UIFont::RemoveSymbol)
                               // (oldSequence, newSequence)
                               .Function("RenameSymbolBefore", &UIFont::RenameSymbolBefore)
                               // (sprite): whether the font has its glyphs or a symbol from this sprite.
                               .Function("UsesSprite", &UIFont::UsesSprite);

}  // namespace
}  // namespace luaBridge
