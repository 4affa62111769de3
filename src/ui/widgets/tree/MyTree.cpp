/*
 * Turns a flat list of entries, linked by parent ids, into one column of rows that are kept and
 * reused. SetData hides the rows of the last call, stores the entries and walks them depth first
 * from the id "0". Each visited entry goes to AddRow, which picks the kind of row and its height,
 * and then to ShowRow, which reuses a row or makes one. The two index counters give both the next
 * row to use and the height, so they must be zero before a walk. Rows are held by find id, since a
 * script may destroy them.
 */
#include "ui/widgets/tree/MyTree.h"

#include <algorithm>
#include <unordered_map>

#include "ui/core/WgtTools.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/widgets/scroll/MyUIScrollView.h"
#include "ui/widgets/tree/MyTreeItem.h"
#include "ui/widgets/tree/MyTreeTitleItem.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyTree>();

namespace LightQz {

using luaBridge::UIResFacade;

static const runtime::Described<MyTree> describedMyTree;

void MyTree::Describe(runtime::TypeInfo<MyTree>& type) {
    type.Name("WgtExtend.Tree.MyTree")
        .Base<StreamDataBehaviour>()
        .Field("itemTitleHeight", &MyTree::itemTitleHeight)
        .Field("itemHeight", &MyTree::itemHeight)
        .Field("isItemCenter", &MyTree::isItemCenter)
        .Field("uiScrollView", &MyTree::uiScrollView)
        .Field("treeHeight", &MyTree::treeHeight)
        .Field("uTreeTitleItem", &MyTree::uTreeTitleItem)
        .Field("treeTitleItemName", &MyTree::treeTitleItemName)
        .Field("uTreeItem", &MyTree::uTreeItem)
        .Field("treeItemName", &MyTree::treeItemName)
        .Field("needAutoClose", &MyTree::needAutoClose)
        .Field("needAutoCloseSelectOne", &MyTree::needAutoCloseSelectOne)
        .Field("needParentEvet", &MyTree::needParentEvet)
        .Field("callbackIdList", &MyTree::callbackIdList)
        .Message("ResetScrollViewPos", &MyTree::ResetScrollViewPos);
}

void MyTree::SetTitleAndItemName(std::string titleName, std::string itemName) {
    treeTitleItemName = std::move(titleName);
    treeItemName = std::move(itemName);
}

std::vector<int32_t> MyTree::SetData(std::vector<MyTreeData> entries) {
    itemTitleIndex = itemChildIndex = 0;
    // Every row is hidden first, because the walk activates only the rows that it needs. An id
    // whose row is gone yields null and is skipped.
    for (const std::vector<int32_t>* rows : {&itemTitleList, &itemList}) {
        for (const int32_t findId : *rows) {
            if (runtime::Node* row = UIResFacade::GetObjByFindId(findId)) {
                UIScrollView::DeactivateItem(*row);
            }
        }
    }
    dataList = std::move(entries);
    WalkEntries();
    if (uiScrollView) {
        uiScrollView->KeepContentInView();
    }

    // With title rows 4 and 7 and item row 9, the result is 4, 7, -1, 9.
    std::vector<int32_t> findIds = itemTitleList;
    findIds.push_back(-1);
    findIds.insert(findIds.end(), itemList.begin(), itemList.end());
    return findIds;
}

void MyTree::WalkEntries() {
    /// The children of one id, and the state of the walk through them.
    struct Family {
        const MyTreeData* parent = nullptr;
        std::vector<MyTreeData*> children;
        std::size_t next = 0;
        int32_t level = 0;
        bool isBeingWalked = false;
    };
    // The keys view the id strings in dataList, and the families point to its entries, so the list
    // must not change during the walk.
    std::unordered_map<std::string_view, Family> families;
    for (MyTreeData& entry : dataList) {
        families[entry.parentID].children.push_back(&entry);
        // Of several entries with one id, the first becomes the parent, which is also the one that
        // GetItemData finds.
        if (Family& own = families[entry.id]; own.parent == nullptr) {
            own.parent = &entry;
        }
    }

    // The entries come from a script, so the walk does not recurse, and it skips an id that is its own ancestor.
    std::vector<Family*> path;
    const auto enter = [&path](Family& family) {
        if (!std::exchange(family.isBeingWalked, true)) {
            // A family can be entered again after its walk has ended, if two open entries share an
            // id, so the position starts over.
            family.next = 0;
            family.level = family.parent != nullptr ? family.parent->level + 1 : 0;
            path.push_back(&family);
        }
    };
    enter(families["0"]);
    while (!path.empty()) {
        Family& family = *path.back();
        if (family.next == family.children.size()) {
            family.isBeingWalked = false;
            path.pop_back();
            continue;
        }
        // The position moves on before any children are entered, so the walk resumes at the next
        // sibling.
        MyTreeData& entry = *family.children[family.next++];
        entry.level = family.level;
        AddRow(entry);
        if (entry.expand) {
            enter(families[entry.id]);
        }
    }
}

void MyTree::AddRow(const MyTreeData& entry) {
    // With heights 50 and 30, one title and two items above give y = -50 - 60 = -110.
    const float y = -itemTitleHeight * itemTitleIndex - itemHeight * itemChildIndex;
    if (entry.level == 0) {
        ShowRow(itemTitleList, itemTitleIndex++, treeTitleItemName, y);
    } else {
        // For heights 50 and 30 the shift is 10. It puts the top edge of a centred item 25 above
        // y, where that of a centred title lies.
        ShowRow(itemList, itemChildIndex++, treeItemName, isItemCenter ? y + (itemTitleHeight - itemHeight) / 2 : y);
    }
}

void MyTree::ShowRow(std::vector<int32_t>& findIds, std::size_t number, const std::string& path, float y) {
    runtime::Node* row = number < findIds.size() ? UIResFacade::GetObjByFindId(findIds[number]) : nullptr;
    if (row == nullptr) {
        // AddRow has already counted the entry, so it still takes up its height in the column.
        if (path.empty()) {
            return;
        }
        const int32_t findId = UIResFacade::CreateInstance(path);
        row = UIResFacade::GetObjByFindId(findId);
        if (row == nullptr) {
            throw runtime::NullReferenceError("No tree row can be made from \"" + path + "\".");
        }
        luaBridge::UIUtilsFacade::SetSceneNodeParent(*row, GetNode(), true);
        // The number is in use if a script has destroyed the row.
        (number < findIds.size() ? findIds[number] : findIds.emplace_back()) = findId;
    }
    WgtTools::SetActive(row, true);
    row->Transform().SetLocalPosition({0, y, 0});
}

const MyTreeData* MyTree::GetItemData(const std::string& id) const {
    // The pointer leads into dataList and is valid until the next SetData.
    const auto found = std::ranges::find(dataList, id, &MyTreeData::id);
    return found != dataList.end() ? &*found : nullptr;
}

void MyTree::ResetScrollViewPos() {
    if (uiScrollView) {
        uiScrollView->SpringResetPosition();
    }
}

void MyTree::OnNodeDestroyed() {
    std::ranges::for_each(std::exchange(itemTitleList, {}), &UIResFacade::DestroyObject);
    std::ranges::for_each(std::exchange(itemList, {}), &UIResFacade::DestroyObject);
}

}  // namespace LightQz
