#pragma once

#include <optional>
#include <string>
#include <unordered_set>
#include <vector>

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIAtlas;
class UIFont;
class UILabel;
class UISprite;

/// The replacement of one authored bitmap font.
struct UIFontGlobalItemData {
    static void Describe(runtime::TypeInfo<UIFontGlobalItemData>& type);

    std::string srcFontName;
    runtime::Ref<UIFont> uifont;
};

/// A sprite that the global atlas replaces.
struct UIFontGlobalSpriteData {
    static void Describe(runtime::TypeInfo<UIFontGlobalSpriteData>& type);

    std::string atlasName;
    std::string spriteName;
};

/// The replacement fonts and sprites of one language. It is on the node of the global font template's bitmap font, and
/// `UIFontGlobalUtil` calls it.
class UIFontGlobalData : public StreamDataBehaviour {
public:
    /// Dynamic fonts and fonts with a replacement of their own are never switched.
    static bool CanUseGlobalFont(UIFont& font);
    bool CanReplaceSprite(const std::string& name);
    /// Switches the label's bitmap font without laying it out again. Logs and returns false if there is no entry.
    bool UpdateGlobalBMPFont(UILabel& label);
    /// Moves a listed sprite to the global atlas and any other one back. Returns true if it moved to the global atlas.
    bool UpdateGlobalUISprite(UISprite& sprite);

    static void Describe(runtime::TypeInfo<UIFontGlobalData>& type);

    std::vector<UIFontGlobalItemData> itemDatas;
    std::vector<UIFontGlobalSpriteData> uispriteDatas;
    runtime::Ref<UIAtlas> mAtlas;
    std::string spriteName;

private:
    /// The names in `uispriteDatas` when it was first needed.
    std::optional<std::unordered_set<std::string>> uispriteDataDic;
};

/// Applies the global font to the label on its own node when it wakes.
class UIFontGlobal : public StreamDataBehaviour {
public:
    void UpdatGlobalFont();
    static void Describe(runtime::TypeInfo<UIFontGlobal>& type);

    bool useGlobalUIFont = false;

protected:
    void Wake() override { UpdatGlobalFont(); }
};

}  // namespace LightQz
