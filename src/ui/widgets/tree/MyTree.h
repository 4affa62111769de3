#pragma once

#include <string>
#include <vector>

#include "ui/core/StreamDataBehaviour.h"
#include "ui/widgets/tree/MyTreeData.h"

namespace LightQz {

class MyTreeItem;
class MyTreeTitleItem;
class MyUIScrollView;

/// Shows nested entries as one column of rows: title rows for the top level, and item rows below the open entries. It
/// only makes and places the rows. The script loads the two templates, fills the rows through their find ids, and gives
/// new entries to open or close one.
class MyTree : public StreamDataBehaviour {
public:
    /// Entries of a kind without a template get no row.
    void SetTitleAndItemName(std::string titleName, std::string itemName);
    /// Returns the find ids of all title rows, then -1, then those of all item rows. The rows in use come first in each
    /// group, from top to bottom, and the others are inactive. Throws NullReferenceError if a template is not loaded.
    std::vector<int32_t> SetData(std::vector<MyTreeData> entries);
    /// Returns the first entry with the id, or null.
    const MyTreeData* GetItemData(const std::string& id) const;
    void ResetScrollViewPos();
    static void Describe(runtime::TypeInfo<MyTree>& type);

    float itemTitleHeight = 0, itemHeight = 0;
    /// Places the item rows for templates whose origin is their centre.
    bool isItemCenter = false;
    runtime::Ref<MyUIScrollView> uiScrollView;
    std::string treeTitleItemName, treeItemName;

    // The tree only stores these, for the scripts and for UI data.
    bool needAutoClose = false, needAutoCloseSelectOne = true, needParentEvet = false;
    float treeHeight = 0;
    runtime::Ref<MyTreeTitleItem> uTreeTitleItem;
    runtime::Ref<MyTreeItem> uTreeItem;
    std::vector<int32_t> callbackIdList;

protected:
    /// Unregisters the rows, so that their templates can be unloaded.
    void OnNodeDestroyed() override;

private:
    void WalkEntries();
    void AddRow(const MyTreeData& entry);
    /// Shows a row of one kind at a height, and makes the row if it does not exist.
    void ShowRow(std::vector<int32_t>& findIds, std::size_t number, const std::string& path, float y);

    std::vector<MyTreeData> dataList;
    // The find ids of all rows that were made, and the number of rows in use.
    std::vector<int32_t> itemTitleList, itemList;
    int32_t itemTitleIndex = 0, itemChildIndex = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyTree>();
