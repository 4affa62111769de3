#pragma once

#include <string>

#include "runtime/scene/Node.h"
#include "ui/facade/UIResFacade.h"

namespace LightQz {

class MyUIGridItem;

/// The UI template from which a list widget makes its items. It loads the template, keeps it loaded until `Release`,
/// and remembers the instances that it made, so that the widget can destroy them.
class ItemTemplate {
public:
    /// `owner` is the widget that has this object as a member. The items become children of its node.
    ItemTemplate(runtime::Component& owner, runtime::Delegate<void()> onLoaded)
        : m_owner(owner), m_onLoaded(std::move(onLoaded)) {}

    /// The parent of the items.
    const runtime::Node& List() const { return m_owner.GetNode(); }
    /// It is empty while there is no template.
    const std::string& Path() const { return _itemLoadPath; }
    /// Releases the old template. The new one is not loaded yet.
    void SetPath(std::string path);
    bool IsLoaded() const { return isResLoaded; }
    /// Whether there is a path that is neither loaded nor loading.
    bool NeedsLoad() const { return !_itemLoadPath.empty() && !isResLoaded && !m_isLoading; }
    /// If the facade already has the template, `onLoaded` runs inside the call.
    void Load();
    /// Cancels the load, or lets the facade unload the template once it has no instances.
    void Release();

    /// Makes an active item. Throws NullReferenceError if the template is not available.
    MyUIGridItem& MakeItem();
    /// Destroys every item that was made, releases the template and forgets its path.
    void DestroyItems();

private:
    luaBridge::LoadCallBack LoadHandler();
    void OnLoadFinished(int32_t dynUid);

    runtime::Component& m_owner;
    const runtime::Delegate<void()> m_onLoaded;
    std::string _itemLoadPath;
    bool m_isLoading = false;
    bool isResLoaded = false;
    /// The load group that keeps the template, or 0.
    int32_t m_dynUid = 0;
    std::vector<int32_t> m_madeFindIds;
};

}  // namespace LightQz
