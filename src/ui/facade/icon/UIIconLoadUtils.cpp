/*
 * Finds an icon among the numbered atlases of its kind and puts it on a sprite, at once if a
 * loaded atlas has it, otherwise after a load. A request first withdraws the sprite's earlier
 * ones, then joins the load under way for that kind or starts one. On completion the load's record
 * leaves its map, the new group becomes the kept one, and the waiting sprites are served. Whole
 * atlases requested by name take a similar path with a map of their own.
 */
#include "ui/facade/icon/UIIconLoadUtils.h"

#include "runtime/scene/Node.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"

namespace luaBridge {

using LightQz::UIAtlas;
using LightQz::UISprite;

namespace {

/// Returns false if the atlas is null or lacks the icon.
bool SpriteAddAtlas(UISprite& sprite, UIAtlas* atlas, const std::string& spriteName, bool adjustSize) {
    if (atlas == nullptr || atlas->GetSprite(spriteName) == nullptr) {
        return false;
    }
    sprite.Setatlas(atlas);
    sprite.SetspriteName(spriteName);
    if (adjustSize) {
        sprite.MakePixelPerfect();
    }
    return true;
}

void ShowInPlaceOf(UISprite& shown, UISprite& hidden) {
    // Only the local position is copied, so the two coincide only if their parents share a
    // coordinate space. Hiding comes before showing, so that one sprite passed as both ends up
    // visible.
    shown.Transform().SetLocalPosition(hidden.Transform().LocalPosition());
    hidden.GetNode().SetActive(false);
    shown.GetNode().SetActive(true);
}

}  // namespace

UIIconLoadUtils& UIIconLoadUtils::inst() {
    static auto& instance = *new UIIconLoadUtils;
    return instance;
}

UIAtlas* UIIconLoadUtils::AtlasOf(const std::string& path) {
    if (const auto found = _atlasDic.find(path); found != _atlasDic.end()) {
        return found->second.Get();
    }
    runtime::Node* node = UIResFacade::GetObjByFindId(UIResFacade::CreateInstance(path));
    if (node == nullptr) {
        return nullptr;
    }
    node->SetActive(false);
    // A node without an atlas component is stored as null and not instantiated again. A failed
    // instantiation above stores nothing, so the next call repeats it.
    return (_atlasDic[path] = node->Get<UIAtlas>()).Get();
}

void UIIconLoadUtils::SetItemIcon(UISprite& sprite, const std::string& spriteName, int32_t type, bool adjustSize,
                                  UISprite* secondSprite) {
    const auto prefix = _resDic.find(type);
    if (prefix == _resDic.end()) {
        throw runtime::ArgumentError("The icon kind " + std::to_string(type) + " has no atlas name.");
    }
    StopWaiting(sprite);
    if (secondSprite != nullptr && secondSprite != &sprite) {
        // In a list item that is used again, it may still show the previous icon.
        secondSprite->GetNode().SetActive(false);
    }

    UIResFacade::Paths paths;
    bool isAnyMissing = false;
    for (int32_t index = 0; index < kMaxAtlasesPerKind; ++index) {
        std::string path = prefix->second + std::to_string(index);
        // The numbering must have no gaps: with prefix0, prefix1 and prefix3, the search ends at 2
        // and never reaches prefix3.
        if (!UIResFacade::HasResByPath(path)) {
            break;
        }
        if (!UIResFacade::IsResLoaded(path)) {
            isAnyMissing = true;
        } else if (UIAtlas* atlas = AtlasOf(path)) {
            // An icon in prefix0 goes on `sprite`. One in prefix2 goes on the second sprite, if
            // given, which then replaces `sprite`.
            const bool usesSecond = index != 0 && secondSprite != nullptr;
            if (SpriteAddAtlas(usesSecond ? *secondSprite : sprite, atlas, spriteName, adjustSize)) {
                if (usesSecond) {
                    ShowInPlaceOf(*secondSprite, sprite);
                }
                return;
            }
        }
        paths.push_back(std::move(path));
    }
    // A joining request takes over the paths and the size flag of the load under way. If all
    // atlases are loaded and none has the icon, no load is started.
    if (const auto loading = _loadingDic.find(type); loading != _loadingDic.end()) {
        loading->second.waiting.push_back({&sprite, spriteName});
    } else if (isAnyMissing) {
        const LoadCallBack loadBack = [type](int32_t dynUid) { inst().LoadComplete(type, dynUid); };
        // The record must be in the map before the load starts, because LoadComplete reads its
        // first path. It notes only `sprite`, so an icon that arrives late does not go on the
        // second sprite.
        _loadingDic[type] = {{{&sprite, spriteName}}, paths, adjustSize, loadBack};
        UIResFacade::inst()->ShapeLoad(paths, loadBack, false);
    }
}

void UIIconLoadUtils::SetItemIconByAtlasName(UISprite& sprite, const std::string& spriteName, int32_t type,
                                             bool adjustSize, UISprite* secondSprite, const std::string& atlasName) {
    // An existing prefix wins: kind 0 keeps `pre_icon_bag` whatever name is passed.
    _resDic.try_emplace(type, atlasName);
    SetItemIcon(sprite, spriteName, type, adjustSize, secondSprite);
}

void UIIconLoadUtils::LoadComplete(int32_t type, int32_t dynUid) {
    // The record leaves the map before any sprite changes, so a new request for this kind starts a
    // load of its own.
    const IconLoadComponent load = std::move(_loadingDic[type]);
    _loadingDic.erase(type);
    KeepLoaded(load.paths.front(), dynUid);
    for (const auto& [sprite, spriteName] : load.waiting) {
        for (const std::string& path : load.paths) {
            if (!sprite || SpriteAddAtlas(*sprite, AtlasOf(path), spriteName, load.adjustSize)) {
                break;
            }
        }
    }
}

void UIIconLoadUtils::LoadOtherPackageAtlas(UISprite& sprite, const std::string& atlasName) {
    StopWaiting(sprite);
    if (const auto loading = _otherPackageLoadingDic.find(atlasName); loading != _otherPackageLoadingDic.end()) {
        loading->second.waiting.push_back({&sprite, ""});
        return;
    }
    if (!UIResFacade::HasResByPath(atlasName)) {
        return;
    }
    if (UIResFacade::IsResLoaded(atlasName)) {
        SetOtherPackageSprite(&sprite, atlasName);
        return;
    }
    const LoadCallBack loadBack = [atlasName](int32_t dynUid) { inst().LoadOtherPackageComplete(atlasName, dynUid); };
    _otherPackageLoadingDic[atlasName] = {{{&sprite, ""}}, {}, false, loadBack};
    UIResFacade::inst()->ShapeLoad({atlasName}, loadBack, false);
}

void UIIconLoadUtils::LoadOtherPackageComplete(const std::string& atlasName, int32_t dynUid) {
    KeepLoaded(atlasName, dynUid);
    const IconLoadComponent load = std::move(_otherPackageLoadingDic[atlasName]);
    _otherPackageLoadingDic.erase(atlasName);
    for (const WaitingSprite& waiting : load.waiting) {
        SetOtherPackageSprite(waiting.sprite.Get(), atlasName);
    }
}

// The exchange stores the new group's id and returns the old one, which is then released. For a
// first load the old id is 0.
void UIIconLoadUtils::KeepLoaded(const std::string& firstPath, int32_t dynUid) {
    // An atlas that is missing or damaged is requested again with each icon that is not in the others.
    UIResFacade::inst()->ExeDestroyResourcesByUid(std::exchange(m_dynUids[firstPath], dynUid), true);
}

void UIIconLoadUtils::SetOtherPackageSprite(UISprite* sprite, const std::string& atlasName) {
    if (UIAtlas* atlas = sprite != nullptr ? AtlasOf(atlasName) : nullptr) {
        sprite->Setatlas(atlas);
    }
}

void UIIconLoadUtils::StopWaiting(const UISprite& sprite, std::string_view spriteName) {
    const auto isWaiting = [&](const WaitingSprite& waiting) {
        // Without a name, every request of the sprite matches. With one, a request for that same
        // image stays. The load itself goes on even if no sprite waits for it any more.
        return waiting.sprite == &sprite && (spriteName.empty() || waiting.spriteName != spriteName);
    };
    for (auto& [type, load] : _loadingDic) {
        std::erase_if(load.waiting, isWaiting);
    }
    for (auto& [atlasName, load] : _otherPackageLoadingDic) {
        std::erase_if(load.waiting, isWaiting);
    }
}

void UIIconLoadUtils::Clear() {
    UIResFacade& facade = *UIResFacade::inst();
    for (const auto& [type, load] : std::exchange(_loadingDic, {})) {
        // Cancelling needs the callback that was passed to ShapeLoad, which is why each record
        // keeps it.
        facade.UnloadShapeLoad(load.loadBack);
    }
    for (const auto& [atlasName, load] : std::exchange(_otherPackageLoadingDic, {})) {
        facade.UnloadShapeLoad(load.loadBack);
    }
    for (const auto& [firstPath, dynUid] : std::exchange(m_dynUids, {})) {
        facade.ExeDestroyResourcesByUid(dynUid, true);
    }
    _atlasDic.clear();
}

}  // namespace luaBridge
