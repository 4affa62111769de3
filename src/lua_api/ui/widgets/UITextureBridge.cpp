// The Lua module through which scripts show loaded textures and photo stages.

#include "lua_api/ui/WidgetBridge.h"
#include "objects/photo/PhotoSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Texture.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UITexture.h"
#include "ui/facade/UIResFacade.h"

namespace luaBridge {
namespace {

using LightQz::UITexture;

void ShowLoadedTexture(UITexture& widget, int32_t textureFindId, int32_t textureAlphaFindId, bool isChangeAlpha) {
    runtime::Texture* texture = UIResFacade::GetTextureByFindId(textureFindId);
    if (textureAlphaFindId != 0 && isChangeAlpha) {
        widget.SetAlphaTexture(UIResFacade::GetTextureByFindId(textureAlphaFindId));
    } else if (const runtime::Texture* alpha = widget.GetAlphaTexture()) {
        runtime::Log::Error("不允许把有alpha通道的Texture切换成非alpha通道的！！！" + widget.GetNode().Name() +
                            "  UITex.GetAlphaTexture():" + alpha->Name());
    }
    widget.SetMainTexture(texture);
}

void ShowPhotoStage(UITexture& widget, int32_t stageId) {
    widget.SetPhotoTexture(runtime::Required(LightQz::PhotoSingleton::Inst).GetTarget(stageId));
}

runtime::Vec2 MainTextureSize(UITexture& widget) {
    const runtime::Texture* texture = widget.GetMainTexture();
    if (texture == nullptr) {
        throw runtime::NullReferenceError("The widget " + widget.GetNode().Name() + " has no texture.");
    }
    return {static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
}

void ResizeFirstWidget(UITexture& texture, int width, int height) {
    LightQz::UIWidget* widget = texture.GetNode().Get<LightQz::UIWidget>();
    widget->Setwidth(width);
    widget->Setheight(height);
}

const auto kUITextureBridge = WidgetBridge<UITexture>("UITextureBridge")
                                  // Left, bottom, right and top, in pixels.
                                  .GetSet("Border", &UITexture::GetBorder, &UITexture::SetBorder)
                                  .Property("fixedAspect", &UITexture::fixedAspect, &UITexture::SetfixedAspect)
                                  .Function("GetPremultipliedAlpha", &UITexture::GetPremultipliedAlpha)
                                  .Function("GetDrawingDimensions", &UITexture::GetDrawingDimensions)
                                  .Function("MakePixelPerfect", &UITexture::MakePixelPerfect)
                                  // (width, height)
                                  .Function("setSize", &ResizeFirstWidget)
                                  // The size of the texture in pixels.
                                  .Function("GetSize", &MainTextureSize)
                                  // (textureId, alphaTextureId, changesAlpha): the ids are those with which
                                  // `UIResFacade.LoadByPath` answers. The second one is 0 for an image without a
                                  // separate alpha texture.
                                  .Function("SetMainTexture", &ShowLoadedTexture, Checked::Binder)
                                  // (stageId): shows a photo stage, which `PhotoBridgeManager` has activated.
                                  .Function("SetMainTextureByPhoto", &ShowPhotoStage, Checked::Binder)
                                  // (x, y, width, height): the part of the texture that is shown, from 0 to 1.
                                  .Function("SetUVRect", &UITexture::SetuvRect, Checked::Binder);

}  // namespace
}  // namespace luaBridge
