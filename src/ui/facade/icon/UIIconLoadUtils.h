#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "ui/facade/UIResFacade.h"

namespace LightQz {
class UIAtlas;
class UISprite;
}  // namespace LightQz

namespace luaBridge {

/// Puts icons on sprites for the scripts. The icons of one kind are spread over the atlases prefix0, prefix1 and so on.
/// The loaded ones are searched first. The others are then loaded as one group, and the sprite changes when that has
/// arrived. A sprite that is given another icon before then gets only the later one. Atlases stay loaded until `Clear`.
class UIIconLoadUtils {
public:
    /// The built-in icon kinds.
    static constexpr int32_t eItem = 0, eSkill = 1, eEquip = 2, eBuff = 3, eNotify = 4, eFace = 5, eSaoguang = 6;

    static UIIconLoadUtils& inst();
    /// Restores the initial state. It belongs to `UIResFacade::Reset`.
    static void Reset() { inst() = {}; }

    /// An icon that no atlas has leaves the sprite unchanged. `secondSprite`, if given, is hidden, unless a loaded atlas
    /// other than the first has the icon. Then it shows the icon in place of `sprite`. Throws ArgumentError for an
    /// unknown kind.
    void SetItemIcon(LightQz::UISprite& sprite, const std::string& spriteName, int32_t type, bool adjustSize,
                     LightQz::UISprite* secondSprite);
    /// Like SetItemIcon, but `atlasName` becomes the prefix of a kind that has none yet.
    void SetItemIconByAtlasName(LightQz::UISprite& sprite, const std::string& spriteName, int32_t type, bool adjustSize,
                                LightQz::UISprite* secondSprite, const std::string& atlasName);
    /// Gives the sprite this atlas, which is loaded first if necessary. An unknown name does nothing.
    void LoadOtherPackageAtlas(LightQz::UISprite& sprite, const std::string& atlasName);
    /// For a sprite that a script gives another image directly. Withdraws the sprite's earlier requests, so that a late
    /// atlas does not replace the image, except for one that asks for the image `spriteName` itself.
    void StopWaiting(const LightQz::UISprite& sprite, std::string_view spriteName = {});
    /// Cancels the loads and forgets the atlases. The prefixes stay.
    void Clear();

private:
    static constexpr int32_t kMaxAtlasesPerKind = 100;

    struct WaitingSprite {
        runtime::Ref<LightQz::UISprite> sprite;
        std::string spriteName;
    };
    /// A load under way.
    struct IconLoadComponent {
        std::vector<WaitingSprite> waiting;
        UIResFacade::Paths paths;
        /// The flag of the request that started the load applies to all sprites.
        bool adjustSize = false;
        LoadCallBack loadBack;
    };

    /// Instantiates the atlas of a loaded path, once. Returns null if that fails.
    LightQz::UIAtlas* AtlasOf(const std::string& path);
    void LoadComplete(int32_t type, int32_t dynUid);
    void LoadOtherPackageComplete(const std::string& atlasName, int32_t dynUid);
    void SetOtherPackageSprite(LightQz::UISprite* sprite, const std::string& atlasName);
    /// Makes the load group the one that keeps the atlases loaded, in place of the previous group with this first path.
    void KeepLoaded(const std::string& firstPath, int32_t dynUid);

    /// The prefix of each kind.
    std::map<int32_t, std::string> _resDic{{eItem, "pre_icon_bag"},         {eSkill, "pre_icon_skill"},
                                           {eEquip, "pre_icon_equip"},      {eBuff, "pre_icon_buff"},
                                           {eNotify, "pre_icon_buff"},      {eFace, "pre_icon_face"},
                                           {eSaoguang, "pre_icon_saoguang"}};
    std::map<int32_t, IconLoadComponent> _loadingDic;
    std::map<std::string, IconLoadComponent> _otherPackageLoadingDic;
    std::unordered_map<std::string, runtime::Ref<LightQz::UIAtlas>> _atlasDic;
    /// The load groups that keep the atlases of the finished loads, by their first path.
    std::unordered_map<std::string, int32_t> m_dynUids;
};

}  // namespace luaBridge
