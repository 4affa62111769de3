// The Lua module through which scripts scroll and fade the material of a renderer in the UI.

#include "lua_api/ui/WidgetBridge.h"
#include "ui/facade/effect/UIMaterial.h"

namespace luaBridge {
namespace {

using LightQz::UIMaterial;

const auto kUIMaterialBridge =
    WidgetBridge<UIMaterial>("UIMaterialBridge")
        // The setter takes the name of a texture property, x and y.
        .GetSet("TextureOffset", &UIMaterial::GetTextureOffset, &UIMaterial::SetTextureOffset)
        .GetSet("MainTexOffset", &UIMaterial::GetMainTexOffset, &UIMaterial::SetMainTexOffset)
        .GetSet("Tex2Offset", &UIMaterial::GetTex2Offset, &UIMaterial::SetTex2Offset)
        // (alpha): changes every renderer with this material.
        .Function("SetMainTexAlpha", &UIMaterial::SetMainTexAlpha, Checked::Component)
        // (alpha): changes this renderer only.
        .Function("SetAlphaPropertyBlock", &UIMaterial::SetAlphaPropertyBlock, Checked::Component);

}  // namespace
}  // namespace luaBridge
