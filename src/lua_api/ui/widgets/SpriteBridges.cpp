// The Lua modules for image widgets in general, for atlas sprites, and for atlases.

#include "lua_api/ui/WidgetBridge.h"
#include "runtime/scene/Node.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/facade/icon/UIIconLoadUtils.h"

namespace luaBridge {
namespace {

using LightQz::UIAtlas;
using LightQz::UIBasicSprite;
using LightQz::UISprite;

/// The icon of a currency may be in another resource package's copy of the sprite's atlas. The scripts know which.
void UseAtlasOfOwningPackage(UISprite& sprite, const std::string& spriteName) {
    const std::string package = ZUroz::CsCallLuaMgr::JudgeIsInOtherPackage(spriteName);
    if (package.empty()) {
        return;
    }
    if (sprite.atlas() == nullptr) {
        throw runtime::NullReferenceError("The sprite for " + spriteName + " has no atlas.");
    }
    const std::string atlasName = sprite.atlas()->GetNode().Name(), suffix = "-" + package;
    if (atlasName.find(suffix) == atlasName.npos) {
        UIIconLoadUtils::inst().LoadOtherPackageAtlas(sprite, atlasName + suffix);
    }
}

/// A nil name is an error only once the sprite has been found.
void SetSpriteName(UISprite& sprite, const std::optional<std::string>& name) {
    if (!name) {
        throw runtime::NullReferenceError("The sprite name is nil.");
    }
    UIIconLoadUtils::inst().StopWaiting(sprite, *name);
    if (name->find("_currency_") != name->npos) {
        UseAtlasOfOwningPackage(sprite, *name);
    }
    sprite.SetspriteName(*name);
}

const auto kUIBasicSpriteBridge = WidgetBridge<UIBasicSprite>("UIBasicSpriteBridge")
                                      // The part of the sprite that is drawn, from 0 to 1.
                                      .Property("fillAmount", &UIBasicSprite::fillAmount, &UIBasicSprite::SetfillAmount)
                                      .Property("invert", &UIBasicSprite::invert, &UIBasicSprite::Setinvert)
                                      .Function("GetMinWidth", &UIBasicSprite::GetMinWidth)
                                      .Function("GetMinHeight", &UIBasicSprite::GetMinHeight)
                                      .Function("hasBorder", &UIBasicSprite::hasBorder)
                                      .Function("GetPremultipliedAlpha", &UIBasicSprite::GetPremultipliedAlpha)
                                      // The size of a texture pixel in UI units.
                                      .Function("GetPixelSize", &UIBasicSprite::GetPixelSize)
                                      .Static("InitTempData", [] {});

const auto kUISpriteBridge =
    WidgetBridge<UISprite>("UISpriteBridge")
        .Property("spriteName", &UISprite::spriteName, &SetSpriteName, Checked::Fully)
        .Function("name", [](UISprite& sprite) { return sprite.GetNode().Name(); })
        .Function("nameSet", [](UISprite& sprite, const std::string& name) { sprite.GetNode().SetName(name); })
        .Property("applyGradient", &UISprite::applyGradient, &UISprite::SetapplyGradient)
        .Function("isValid", &UISprite::isValid)
        // Left, bottom, right and top, in pixels.
        .Function("GetBorder", &UISprite::GetBorder)
        .Function("GetPixelSize", &UISprite::GetPixelSize)
        .Function("GetMinWidth", &UISprite::GetMinWidth)
        .Function("GetMinHeight", &UISprite::GetMinHeight)
        .Function("GetDrawingDimensions", &UISprite::GetDrawingDimensions)
        .Function("GetPremultipliedAlpha", &UISprite::GetPremultipliedAlpha)
        .Function("MakePixelPerfect", &UISprite::MakePixelPerfect)
        .Function("getSpriteType", &UISprite::SpriteType)
        // (type): an `eUISpriteType`, such as sliced or filled.
        .Function("setSpriteType", &UISprite::SetSpriteType);

const auto kUIAtlasBridge = WidgetBridge<UIAtlas>("UIAtlasBridge")
                                .Property("pixelSize", &UIAtlas::pixelSize, &UIAtlas::SetpixelSize)
                                .Function("premultipliedAlpha", &UIAtlas::premultipliedAlpha)
                                // (prefix): returns the prefix if it is the name of a sprite, or else a random name
                                // that starts with it.
                                .Function("GetRandomSprite", &UIAtlas::GetRandomSprite)
                                .Function("MarkSpriteListAsChanged", &UIAtlas::MarkSpriteListAsChanged)
                                .Function("SortAlphabetically", &UIAtlas::SortAlphabetically)
                                .Function("GetListOfSprites", [](UIAtlas& atlas) { return atlas.GetListOfSprites(); })
                                // (match): the names that contain all of its words.
                                .Function("GetListOfSpritesMatch", &UIAtlas::GetListOfSpritesMatch)
                                .Function("MarkAsChanged", &UIAtlas::MarkAsChanged);

}  // namespace
}  // namespace luaBridge
