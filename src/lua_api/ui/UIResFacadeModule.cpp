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
        .Function("LoadByPath", &UIResFacade::LoadByPath)
        .Function("LoadByPathWithAutoUid", &UIResFacade::LoadByPathWithAutoUid)
        .Function("Unload", &UIResFacade::Unload)
        .Function("GetNewFindId", &UIResFacade::GetNewFindId)
        .Function("GetObjByFindId", &UIResFacade::GetObjByFindId)
        .Function("GetBinderByFindId", &UIResFacade::GetBinderByFindId)
        .Function("GetObjByFindIdAndComponentID", &UIResFacade::GetObjByFindIdAndComponentID)
        .Function("GetTextureByFindId", &UIResFacade::GetTextureByFindId)
        .Function("CreateCellBySceneNode", &UIResFacade::CreateCellBySceneNode)
        .Function("DestroyObject", &UIResFacade::DestroyObject)
        .Function("DestoryStoryObject", &UIResFacade::DestoryStoryObject)
        .Function("DestroyResource", &UIResFacade::DestroyResource)
        .Function("DestroyResourcesByUid", &UIResFacade::DestroyResourcesByUid)
        .Function("ExeDestroyResourcesByUid", &UIResFacade::ExeDestroyResourcesByUid)
        .Function("DestroyAllObject", &UIResFacade::DestroyAllObject)
        .Function("IsResLoaded", &UIResFacade::IsResLoaded)
        .Function("HasResByPath", &UIResFacade::HasResByPath)
        .Function("GetResId", &UIResFacade::GetResId)
        .Function("GetResCell", &UIResFacade::GetResCell)
        .Function("StoreResCell", &UIResFacade::StoreResCell)
        .Function("MainPanelLoaded", &UIResFacade::MainPanelLoaded)
        .Function("AllResLoadComplete", &UIResFacade::AllResLoadComplete)
        .Function("SetItemIcon", &SetItemIcon)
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
