#include "lua_api/ui/IdPair.h"
#include "runtime/graphics/Texture.h"
#include "runtime/lua/Module.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UISprite.h"
#include "ui/facade/ResLoadCell.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/icon/UIIconLoadUtils.h"

// The Lua module of the UI facade. Scripts call its member functions on the instance:
// `UIResFacade.inst:ExeDestroyResourcesByUid(uid, true)`.

namespace luaBridge {

namespace {

/// The component index -1 names the sprite on the root of the instance.
LightQz::UISprite* FindIconSprite(IdPair address, Checked checked) {
    const runtime::Type& type = runtime::TypeOf<LightQz::UISprite>();
    return static_cast<LightQz::UISprite*>(address.componentId == -1
                                               ? address.FindOnNode(type, RootIndex::ZeroAndMinusOne, checked)
                                               : address.FindComponent(type, checked));
}

LightQz::UISprite& ShowIconSprite(IdPair address) {
    LightQz::UISprite& sprite = *FindIconSprite(address, Checked::No);
    sprite.GetNode().SetActive(true);
    return sprite;
}

LightQz::UISprite* FindSecondIconSprite(IdPair address) {
    return address.fatherId != -1 ? FindIconSprite(address, Checked::Fully) : nullptr;
}

void SetItemIcon(int32_t parentId, int32_t findId, const std::string& spName, int32_t type, bool adjustSize,
                 int32_t secondParentId, int32_t secondFindId) {
    UIIconLoadUtils::inst().SetItemIcon(ShowIconSprite({parentId, findId}), spName, type, adjustSize,
                                        FindSecondIconSprite({secondParentId, secondFindId}));
}

void SetItemIconByAtlasName(int32_t parentId, int32_t findId, const std::string& spName, int32_t type, bool adjustSize,
                            int32_t secondParentId, int32_t secondFindId, const std::string& atlasName) {
    UIIconLoadUtils::inst().SetItemIconByAtlasName(ShowIconSprite({parentId, findId}), spName, type, adjustSize,
                                                   FindSecondIconSprite({secondParentId, secondFindId}), atlasName);
}

const auto kUIResFacadeModule =
    runtime::lua::Module("luaBridge.load.UIResFacade")
        .Class<UIResFacade>()
        .Property("inst", &UIResFacade::inst, nullptr)
        .Property("pathDic", &UIResFacade::pathDic, nullptr)
        // (callId, allResCallId, isOpen, paths, isTexture, uid): loads UI templates or textures. `allResCallId` is
        // answered when all have loaded: with the id of a new instance of the first template, or with one id for each
        // texture. `callId` is answered in the same way as soon as the first missing one has loaded. If none is
        // missing, that needs `isOpen`. The id is -1 if the file is missing or damaged. A `uid` other than 0 keeps the
        // resources until `DestroyResourcesByUid`.
        .Function("LoadByPath", &UIResFacade::LoadByPath)
        // (callId, allResCallId, isOpen, paths, isTexture): the same with a new `uid`, which it returns.
        .Function("LoadByPathWithAutoUid", &UIResFacade::LoadByPathWithAutoUid)
        // (callId): withdraws a request whose answer is still to come.
        .Function("Unload", &UIResFacade::Unload)
        // (path): creates another instance of a loaded template and returns its id, or -1.
        .Function("GetNewFindId", &UIResFacade::GetNewFindId)
        .Function("GetObjByFindId", &UIResFacade::GetObjByFindId)
        .Function("GetBinderByFindId", &UIResFacade::GetBinderByFindId)
        // (id, part)
        .Function("GetObjByFindIdAndComponentID", &UIResFacade::GetObjByFindIdAndComponentID)
        .Function("GetTextureByFindId", &UIResFacade::GetTextureByFindId)
        .Function("CreateCellBySceneNode", &UIResFacade::CreateCellBySceneNode)
        // (id): destroys an instance.
        .Function("DestroyObject", &UIResFacade::DestroyObject)
        .Function("DestoryStoryObject", &UIResFacade::DestoryStoryObject)
        // (path): unloads the template, unless it has instances.
        .Function("DestroyResource", &UIResFacade::DestroyResource)
        .Function("DestroyResourcesByUid", &UIResFacade::DestroyResourcesByUid)
        // (uid, isDynamic): does the same. `isDynamic` is for a `uid` of `LoadByPathWithAutoUid`.
        .Function("ExeDestroyResourcesByUid", &UIResFacade::ExeDestroyResourcesByUid)
        // Destroys all instances, the global font and the UI root.
        .Function("DestroyAllObject", &UIResFacade::DestroyAllObject)
        .Function("IsResLoaded", &UIResFacade::IsResLoaded)
        // (path): whether the template exists and is installed.
        .Function("HasResByPath", &UIResFacade::HasResByPath)
        .Function("GetResId", &UIResFacade::GetResId)
        .Function("GetResCell", &UIResFacade::GetResCell)
        .Function("StoreResCell", &UIResFacade::StoreResCell)
        // The client calls these two itself.
        .Function("MainPanelLoaded", &UIResFacade::MainPanelLoaded)
        .Function("AllResLoadComplete", &UIResFacade::AllResLoadComplete)
        // Shows the icon `spName` on the sprite at the first address, once its atlas has loaded. `type` is 0 for an
        // item, 1 for a skill, 2 for equipment, 3 for a buff, 4 for a notice or 5 for a face, and chooses the atlases.
        // The sprite at the second address is hidden. -1 in its place means none.
        .Function("SetItemIcon", &SetItemIcon)
        // The same for a `type` of the game's own, whose atlases have names that begin with `atlasName`.
        .Function("SetItemIconByAtlasName", &SetItemIconByAtlasName)
        // Scripts may call these two debugging hooks, which have no effect.
        .Function("CacheCurrentState", [](UIResFacade&, int32_t) {})
        .Function("CompareCurrentState", [](UIResFacade&, int32_t) {});

const auto kTemplateBinderModule = runtime::lua::Module("ZUroz.TemplateBinder.TemplateBinder")
                                       .Class<ZUroz::TemplateBinder>()
                                       .Function("GetComponent", &ZUroz::TemplateBinder::GetComponent)
                                       .Function("GetSceneNode", &ZUroz::TemplateBinder::GetSceneNode);

}  // namespace

}  // namespace luaBridge
