/*
 * Switches labels and sprites to the fonts and the atlas of one language. Fonts are matched by the
 * name of the authored font, and sprites by their sprite name. A font switch is one-way here,
 * while a sprite remembers the atlas it came from and returns to it once its name is no longer
 * listed. UIFontGlobal is the component that starts the font switch for the label on its own node.
 */
#include "ui/language/UIFontGlobalData.h"

#include "kernel/core/LDebug.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/language/UIFontGlobalUtil.h"
#include "ui/text/UILabel.h"
#include "ui/text/font/UIFont.h"

namespace LightQz {

static const runtime::Described<UIFontGlobalItemData> describedUIFontGlobalItemData;
static const runtime::Described<UIFontGlobalSpriteData> describedUIFontGlobalSpriteData;
static const runtime::Described<UIFontGlobalData> describedUIFontGlobalData;
static const runtime::Described<UIFontGlobal> describedUIFontGlobal;

bool UIFontGlobalData::CanUseGlobalFont(UIFont& font) {
    return !font.isDynamic() && font.replacement() == nullptr;
}

bool UIFontGlobalData::CanReplaceSprite(const std::string& name) {
    // The set is built on the first call, and an empty optional means "not built yet", so an empty
    // list is not scanned again. Later changes to `uispriteDatas` have no effect on it.
    if (!uispriteDataDic) {
        uispriteDataDic.emplace();
        for (const UIFontGlobalSpriteData& sprite : uispriteDatas) {
            uispriteDataDic->insert(sprite.spriteName);
        }
    }
    return uispriteDataDic->contains(name);
}

bool UIFontGlobalData::UpdateGlobalBMPFont(UILabel& label) {
    // The label must have a bitmap font here. UIFontGlobalUtil checks this before the call.
    const std::string& name = label.mFont->Name();
    for (const UIFontGlobalItemData& item : itemDatas) {
        if (item.srcFontName == name) {
            label.mFont = item.uifont;
            return true;
        }
    }
    LDebug::Error("UIFont替换失败，找不到对应的BMFont" + name);
    return false;
}

bool UIFontGlobalData::UpdateGlobalUISprite(UISprite& sprite) {
    UIAtlas* current = sprite.atlas();
    if (current == nullptr) {
        sprite.repleacedSrcAtlas = nullptr;
        return false;
    }
    const bool listed = CanReplaceSprite(sprite.spriteName());
    // Nothing to do if the sprite is already where it belongs: listed and on the global atlas, or
    // unlisted and on another one.
    if (listed == (mAtlas == current)) {
        return false;
    }
    // The flag is up only during the atlas change, which marks the change as a replacement.
    sprite.isUIGlobalState = true;
    sprite.Setatlas(listed ? mAtlas.Get() : sprite.repleacedSrcAtlas.Get());
    sprite.isUIGlobalState = false;
    // Must follow the switch, which still reads the saved atlas on the way back. A sprite that has
    // returned keeps no saved atlas.
    sprite.repleacedSrcAtlas = listed ? current : nullptr;
    return listed;
}

void UIFontGlobal::UpdatGlobalFont() {
    if (UILabel* label = useGlobalUIFont ? GetNode().Get<UILabel>() : nullptr) {
        UIFontGlobalUtil::UpdateGlobalUIFont(*label);
    }
}

void UIFontGlobalItemData::Describe(runtime::TypeInfo<UIFontGlobalItemData>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Ext.UIFontGlobalItemData")
        .Field("srcFontName", &UIFontGlobalItemData::srcFontName)
        .Field("uifont", &UIFontGlobalItemData::uifont);
}

void UIFontGlobalSpriteData::Describe(runtime::TypeInfo<UIFontGlobalSpriteData>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Ext.UIFontGlobalSpriteData")
        .Field("atlasName", &UIFontGlobalSpriteData::atlasName)
        .Field("spriteName", &UIFontGlobalSpriteData::spriteName);
}

// The name set is left out, since it is derived from `uispriteDatas`.
void UIFontGlobalData::Describe(runtime::TypeInfo<UIFontGlobalData>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Ext.UIFontGlobalData")
        .Base<StreamDataBehaviour>()
        .Field("itemDatas", &UIFontGlobalData::itemDatas)
        .Field("uispriteDatas", &UIFontGlobalData::uispriteDatas)
        .Field("mAtlas", &UIFontGlobalData::mAtlas)
        .Field("spriteName", &UIFontGlobalData::spriteName);
}

void UIFontGlobal::Describe(runtime::TypeInfo<UIFontGlobal>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Ext.UIFontGlobal")
        .Base<StreamDataBehaviour>()
        .Field("useGlobalUIFont", &UIFontGlobal::useGlobalUIFont)
        .Message("UpdatGlobalFont", &UIFontGlobal::UpdatGlobalFont);
}

}  // namespace LightQz
