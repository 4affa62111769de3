// The bridges through which scripts build a tree list and fill its rows.

#include "lua_api/ui/WidgetBridge.h"
#include "runtime/scene/Node.h"
#include "ui/widgets/tree/MyTree.h"
#include "ui/widgets/tree/MyTreeItem.h"
#include "ui/widgets/tree/MyTreeTitleItem.h"

namespace luaBridge {

namespace {

using LightQz::MyTree;
using LightQz::MyTreeData;
using LightQz::MyTreeItem;
using LightQz::MyTreeTitleItem;

/// Builds one entry for each element of `offsets`, from the elements at the same position of the other arrays.
std::vector<int32_t> SetTreeData(MyTree& tree, const std::vector<float>& offsets, const std::vector<std::string>& ids,
                                 const std::vector<std::string>& parentIds, const std::vector<std::string>& names,
                                 const std::vector<bool>& expanded) {
    if (std::min({ids.size(), parentIds.size(), names.size(), expanded.size()}) < offsets.size()) {
        throw runtime::IndexError("An array of the tree's entries is shorter than the array of offsets.");
    }
    std::vector<MyTreeData> entries;
    entries.reserve(offsets.size());
    for (std::size_t i = 0; i < offsets.size(); ++i) {
        entries.push_back(
            {.offset = offsets[i], .id = ids[i], .parentID = parentIds[i], .name = names[i], .expand = expanded[i]});
    }
    return tree.SetData(std::move(entries));
}

/// An index below 1 names the row on the root of the instance, and any other a bound row.
template <class Row>
Row& GetItem(IdPair address) {
    if (address.componentId >= 1) {
        return address.Get<Row>();
    }
    return static_cast<Row&>(*address.FindOnNode(runtime::TypeOf<Row>(), RootIndex::BelowOne, Checked::No));
}

void SetMyTreeData(IdPair row, float offset, const std::string& id, const std::string& parentID, int32_t /*level*/,
                   const std::string& name, bool expand) {
    GetItem<MyTreeItem>(row).SetData(
        {.offset = offset, .id = id, .parentID = parentID, .name = name, .expand = expand});
}

void SetTitleData(IdPair row, float offset, const std::string& id, const std::string& parentID, const std::string& name,
                  bool expand, const std::string& selectId, const std::string& selectParentId, bool hasChild,
                  bool ignoreForSelectBg) {
    MyTreeData entry{.offset = offset, .id = id, .parentID = parentID, .name = name, .expand = expand};
    entry.ignoreSelectForBg = ignoreForSelectBg;
    GetItem<MyTreeTitleItem>(row).SetData(std::move(entry), selectId, selectParentId, hasChild);
}

const auto kMyTreeBridge = WidgetBridge<MyTree>("MyTreeBridge")
                               // (titleTemplate, itemTemplate): the UI templates of the two kinds of rows.
                               .Function("SetTitleAndItemName", &MyTree::SetTitleAndItemName)
                               // (offsets, ids, parentIds, names, expanded): arrays with one element for each entry.
                               // Returns the ids of the title rows' instances, then -1, then those of the item rows.
                               // `SetData` of the title bridge and `SetMyTreeData` fill them.
                               .Function("SetData", &SetTreeData)
                               .Function("ResetScrollViewPos", &MyTree::ResetScrollViewPos)
                               // These three are only stored.
                               .GetSet("NeedAutoClose", &MyTree::needAutoClose)
                               .GetSet("NeedAutoCloseSelectOne", &MyTree::needAutoCloseSelectOne)
                               .GetSet("NeedParentEvet", &MyTree::needParentEvet);

const auto kMyTreeItemBridge =
    WidgetBridge<MyTreeItem>("MyTreeItemBridge")
        .Static("GetTreeItemExpand", [](IdPair row) { return GetItem<MyTreeItem>(row).Entry().expand; })
        // (offset, entryId, parentId, level, name, expand)
        .Static("SetMyTreeData", &SetMyTreeData)
        .Static("GetSelected", [](IdPair row) { return GetItem<MyTreeItem>(row).selected(); })
        .Static("SetSelected", [](IdPair row, bool value) { GetItem<MyTreeItem>(row).setSelected(value); });

const auto kMyTreeTitleItemBridge =
    WidgetBridge<MyTreeTitleItem>("MyTreeTitleItemBridge")
        .Static("GetMyTreeExpand", [](IdPair row) { return GetItem<MyTreeTitleItem>(row).Entry().expand; })
        .Static("GetHasChild", [](IdPair row) { return GetItem<MyTreeTitleItem>(row).hasChild; })
        .Static("SetHasChild", [](IdPair row, bool value) { GetItem<MyTreeTitleItem>(row).hasChild = value; })
        // (offset, entryId, parentId, name, expand, selectedId, selectedParentId, hasChild, ignoreForSelectBg)
        .Static("SetData", &SetTitleData)
        .Static("SetTextColor", [](IdPair row) { GetItem<MyTreeTitleItem>(row).SetTextColor(); })
        .Static("RemoveClick", [](IdPair, int32_t /*callbackId*/) {});

}  // namespace

}  // namespace luaBridge
