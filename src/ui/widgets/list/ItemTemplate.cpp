/*
 * Drives one UI template through loading, use and release for a list widget. Two flags hold the
 * state: `m_isLoading` from the request to the answer, and `isResLoaded` from the answer to the
 * release. `Release` uses them to decide between cancelling the request and dissolving the load
 * group. Instances are tracked apart from the template, by find id, and outlive a release until
 * `DestroyItems`.
 */
#include "ui/widgets/list/ItemTemplate.h"

#include "runtime/core/Text.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/widgets/list/MyUIGridItem.h"

namespace LightQz {

using luaBridge::UIResFacade;

void ItemTemplate::SetPath(std::string path) {
    Release();
    _itemLoadPath = std::move(path);
}

luaBridge::LoadCallBack ItemTemplate::LoadHandler() {
    return runtime::Bound<&ItemTemplate::OnLoadFinished>{.target = this, .guard = &m_owner};
}

void ItemTemplate::Load() {
    if (NeedsLoad()) {
        // Set before the request, because `OnLoadFinished` may run inside the call and must have
        // the last word on the flag.
        m_isLoading = true;
        UIResFacade::inst()->ShapeLoad({_itemLoadPath}, LoadHandler(), false);
    }
}

void ItemTemplate::OnLoadFinished(int32_t dynUid) {
    m_isLoading = false;
    m_dynUid = dynUid;
    // Set even before success is known, so that `Release` also dissolves the group of a failed
    // load.
    isResLoaded = true;
    if (UIResFacade::IsResLoaded(runtime::text::ToLower(_itemLoadPath))) {
        m_onLoaded();
    } else {
        Release();  // The file is missing or damaged. The next refresh of the list tries it again.
    }
}

void ItemTemplate::Release() {
    if (std::exchange(m_isLoading, false)) {
        UIResFacade::inst()->UnloadShapeLoad(LoadHandler());
    }
    if (std::exchange(isResLoaded, false)) {
        // Dissolving the group also gives the path back.
        UIResFacade::inst()->ExeDestroyResourcesByUid(std::exchange(m_dynUid, 0), true);
    }
}

MyUIGridItem& ItemTemplate::MakeItem() {
    const int32_t findId = UIResFacade::CreateInstance(_itemLoadPath);
    runtime::Node* node = UIResFacade::GetObjByFindId(findId);
    if (node == nullptr) {
        throw runtime::NullReferenceError("No list item can be made from \"" + _itemLoadPath + "\".");
    }
    // Recorded before the node is set up, so that `DestroyItems` finds it even if a later step
    // throws.
    m_madeFindIds.push_back(findId);
    luaBridge::UIUtilsFacade::SetTransformParent(node->Transform(), m_owner.Transform(), true);
    MyUIGridItem& item = *node->GetOrAdd<MyUIGridItem>();
    item.findId = findId;
    return item;
}

void ItemTemplate::DestroyItems() {
    SetPath({});
    // Empties the list first, so a second call destroys nothing again.
    for (const int32_t findId : std::exchange(m_madeFindIds, {})) {
        UIResFacade::DestroyObject(findId);
    }
}

}  // namespace LightQz
