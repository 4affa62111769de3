#include "runtime/graphics/Texture.h"
#include "runtime/lua/Module.h"
#include "runtime/scene/Node.h"
#include "ui/facade/ResLoadCell.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIResFacade.h"

// The Lua module of the UI facade. Scripts call its member functions on the instance:
// `UIResFacade.inst:ExeDestroyResourcesByUid(uid, true)`.

namespace luaBridge {

namespace {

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
        // Scripts may call these two debugging hooks, which have no effect.
        .Function("CacheCurrentState", [](UIResFacade&, int32_t) {})
        .Function("CompareCurrentState", [](UIResFacade&, int32_t) {});

const auto kTemplateBinderModule = runtime::lua::Module("ZUroz.TemplateBinder.TemplateBinder")
                                       .Class<ZUroz::TemplateBinder>()
                                       .Function("GetComponent", &ZUroz::TemplateBinder::GetComponent)
                                       .Function("GetSceneNode", &ZUroz::TemplateBinder::GetSceneNode);

}  // namespace

}  // namespace luaBridge
