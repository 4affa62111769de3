#pragma once

#include <optional>

#include "runtime/core/Delegate.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/widgets/tree/MyTreeData.h"

namespace LightQz {

class UILabel;
class UISprite;

using ItemClick = runtime::Delegate<void(const MyTreeData*)>;
using TitleItemClick = ItemClick;

/// What the two kinds of rows of a `MyTree` have in common: an entry, a background and a label with the entry's name.
class MyTreeRow : public StreamDataBehaviour {
public:
    /// Throws NullReferenceError while the row has no entry.
    const MyTreeData& Entry() const;
    /// Calls `itemClick` with the entry, which is null if there is none. It has the form of an event listener's
    /// handler.
    virtual void OnClickHandler(runtime::Node* node, int32_t userID);
    static void Describe(runtime::TypeInfo<MyTreeRow>& type);

    runtime::Ref<UISprite> bg;
    runtime::Ref<UILabel> text;
    std::optional<MyTreeData> treeData;
    ItemClick itemClick;

protected:
    void ShowEntry(MyTreeData data);
    /// Activates or deactivates the node of a sprite that may be missing.
    static void ShowSprite(const runtime::Ref<UISprite>& sprite, bool isShown);
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyTreeRow>();
