/*
 * Builds the item previews of a cut, finds an update order for them and hands the screen to the
 * cut's camera. `InitCSPreview` fills the item list and derives the dependency graph and the
 * update order, both of which hold indexes into that list. `InitEntityForPreview` then creates the
 * entities in that order, so it needs the first call. An edge of the graph leads from an item to
 * one that must be updated after it, and a depth-first search turns the graph into an order or
 * reports a cycle.
 */
#include "cutscenes/preview/CutScenePreview.h"

#include <algorithm>
#include <numeric>

#include "cutscenes/CutSceneFactory.h"
#include "cutscenes/CutSceneUI.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/data/CutSceneKeys.h"
#include "cutscenes/preview/CameraPreview.h"
#include "cutscenes/preview/ObjectPreview.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

CutScenePreview::CutScenePreview() = default;

CutScenePreview::~CutScenePreview() {
    Destroy();
}

void CutScenePreview::InitCSPreview() {
    if (mData == nullptr) {
        return;
    }
    // Item previews must be destroyed before they are deleted. The camera pointer refers into the
    // list, so it is reset together with it.
    for (const auto& item : mItemPreviews) {
        item->Destroy();
    }
    mItemPreviews.clear();
    mCamItemPreview = nullptr;
    for (const auto& data : mData->ItemDatas()) {
        // A record that yields no preview is skipped, so indexes count the previews and not the
        // cut's records.
        if (auto item = CutSceneFactory::CreateItemPreview(*data, *mData, *this)) {
            mItemPreviews.push_back(std::move(item));
        }
    }
    StructureElementMap();
    // Old replacements would change the edges that the sort adds, so they are cleared before it.
    mReplacement.clear();
    mIsSortUsed = ReSortByRelation();
    // After a cycle the edges are laid out in the two flat lists, from which the tool can choose
    // an entry for `mReplacement`.
    if (!mIsSortUsed) {
        CreateEdges();
    }
    mRoleManager.Clear();
}

void CutScenePreview::InitEntityForPreview() {
    if (mItemPreviews.empty()) {
        return;
    }
    // A rotation key may look at a role whose item is initialised later.
    for (const auto& item : mItemPreviews) {
        // Destroying first lets this method run again on items that already have their entities.
        item->Destroy();
        if (const auto* object = dynamic_cast<const ObjectPreview*>(item.get())) {
            mRoleManager.AddRole(object->GetObjItemData());
        }
    }
    for (const int32_t index : mUpdateSort) {
        mItemPreviews[index]->InitItem();
        // With several camera items, the last one in the update order takes the screen.
        if (auto* camera = dynamic_cast<CameraPreview*>(mItemPreviews[index].get())) {
            mCamItemPreview = camera;
        }
    }
    CheckUI();
    CorrectSceneCam();
}

void CutScenePreview::Destroy() {
    for (const auto& item : mItemPreviews) {
        item->Destroy();
    }
    runtime::Destroy(mCutSceneUILayer.Get());
    mPreviewTime = 0;
}

void CutScenePreview::SetPreviewTime(float time) {
    // An end of 0 counts as not set. With a range from 2 to 10, a time of 12 becomes 10.
    const bool hasRange = mSceneStartTime != 0 && mSceneEndTime != 0;
    // If the start lies after the end, this yields the end, whereas std::clamp would be undefined.
    mPreviewTime = hasRange ? std::min(std::max(time, mSceneStartTime), mSceneEndTime) : time;
}

int32_t CutScenePreview::GetObjItemIdxByType(int32_t roleID) const {
    const auto found = std::ranges::find_if(mItemPreviews, [roleID](const auto& item) {
        const auto* object = dynamic_cast<const ObjectPreview*>(item.get());
        return object != nullptr && object->RoleID() == roleID;
    });
    return found != mItemPreviews.end() ? static_cast<int32_t>(found - mItemPreviews.begin()) : 0;
}

int32_t CutScenePreview::GetItemIdxByEditID(int32_t editID) const {
    const auto found = std::ranges::find(mItemPreviews, editID, &BaseItemPreview::EditID);
    return found != mItemPreviews.end() ? static_cast<int32_t>(found - mItemPreviews.begin()) : 0;
}

bool CutScenePreview::IsNeedGameUI() const {
    return runtime::Required(mData).bNeedGameUI();
}

runtime::Camera* CutScenePreview::GetUICam() const {
    return mUICamera.Get();
}

void CutScenePreview::CheckUI() {
    CutSceneUI::RequestRoot([weak = std::weak_ptr(mSelf)](runtime::Object*, int32_t, const runtime::Value&) {
        if (const auto self = weak.lock()) {
            (*self)->InitUI();
        }
    });
}

void CutScenePreview::InitUI() {
    if (CutSceneUI::FindCamera(mUICamera) && mUICamera) {
        mUICamera->cullingMask = CutSceneUI::CullingMask(runtime::Required(mData));
    }
}

void CutScenePreview::CorrectSceneCam() {
    if (mCamItemPreview != nullptr) {
        mCamItemPreview->ProhibitSceneCams();
    }
}

void CutScenePreview::StructureElementMap() {
    mElementMap.Clear();
    for (const auto& item : mItemPreviews) {
        if (const auto* element = dynamic_cast<const ElementPreview*>(item.get())) {
            // An element with neither role gets no entry.
            if (const int32_t role = element->SrcRoleID() != 0 ? element->SrcRoleID() : element->DestRoleID()) {
                mElementMap[role].push_back(element->EditID());
            }
        }
    }
}

int32_t CutScenePreview::GetCandidateRole(int32_t roleID) const {
    const auto found = mReplacement.find(roleID);
    return found != mReplacement.end() ? found->second : 0;
}

bool CutScenePreview::ReSortByRelation() {
    mGraph.Clear();
    mUpdateSort.resize(mItemPreviews.size());
    // The file's order is the starting point. It stays in place if there are no relations or if
    // `TopologySort` fails, since that writes the order only on success.
    std::iota(mUpdateSort.begin(), mUpdateSort.end(), 0);
    for (const int32_t index : mUpdateSort) {
        AddRelations(index);
    }
    return mGraph.Empty() || TopologySort();
}

void CutScenePreview::AddRelations(int32_t index) {
    const BaseItemPreview& item = *mItemPreviews[index];
    if (const auto* element = dynamic_cast<const ElementPreview*>(&item)) {
        // An element comes after both of its roles.
        for (const int32_t role : {element->SrcRoleID(), element->DestRoleID()}) {
            if (role != 0) {
                AddEdge(GetObjItemIdxByType(role), index);
            }
        }
    }
    if (item.ItemType() != eCutSceneItemsType::eCSI_Object) {
        return;
    }
    for (const auto& entry : item.GetKeyByType(eCutSceneKeyType::eRotation)) {
        const auto& key = static_cast<const CutSceneRotateKey&>(*entry);
        if (key.DirType() != eCutSceneDirectionType::eTargetObject) {
            continue;
        }
        const int32_t target = GetObjItemIdxByType(key.LookRoleID());
        // With a replacement, the edge from the looked-at item to this one is left out, and both
        // come after the candidate instead. Say items 1 and 2 look at each other, which gives the
        // edges 2 to 1 and 1 to 2. If the role of item 3 replaces that of item 2, the edges are 3
        // to 2, 3 to 1 and 1 to 2, and the order 3, 1, 2 satisfies them.
        if (const int32_t candidate = GetCandidateRole(key.LookRoleID())) {
            AddEdge(GetObjItemIdxByType(candidate), target);
            AddEdge(GetObjItemIdxByType(candidate), index);
        } else {
            AddEdge(target, index);
        }
    }
}

void CutScenePreview::AddEdge(int32_t from, int32_t to) {
    std::vector<int32_t>& successors = mGraph[from];
    // Several keys may look at the same role, and one edge is enough for them.
    if (std::ranges::find(successors, to) == successors.end()) {
        successors.push_back(to);
    }
}

bool CutScenePreview::TopologySort() {
    std::vector<Mark> marks(mItemPreviews.size(), Mark::Unvisited);
    std::vector<int32_t> finished;
    for (int32_t index = 0; index < static_cast<int32_t>(marks.size()); ++index) {
        if (!Dfs(index, marks, finished)) {
            return false;
        }
    }
    // An item is finished after its successors, so the reversed list puts it before them. With
    // items 0 to 2 and one edge from 2 to 0, they finish as 0, 1, 2 and are updated as 2, 1, 0.
    mUpdateSort.assign(finished.rbegin(), finished.rend());
    return true;
}

bool CutScenePreview::Dfs(int32_t index, std::vector<Mark>& marks, std::vector<int32_t>& finished) const {
    // Meeting an item that is still on the path closes a cycle, which includes an item that refers
    // to itself. A finished item was searched earlier without a cycle and needs no second visit.
    if (marks[index] != Mark::Unvisited) {
        return marks[index] == Mark::Finished;
    }
    marks[index] = Mark::OnPath;
    if (const std::vector<int32_t>* successors = mGraph.Find(index)) {
        for (const int32_t successor : *successors) {
            if (!Dfs(successor, marks, finished)) {
                return false;
            }
        }
    }
    marks[index] = Mark::Finished;
    finished.push_back(index);
    return true;
}

void CutScenePreview::CreateEdges() {
    mGraphEdgeStart.clear();
    mGraphEdgeEnd.clear();
    for (const auto& [from, successors] : mGraph) {
        // Entries at the same position form one edge: item 2 with the successors 0 and 1 gives the
        // starts 2, 2 and the ends 0, 1.
        mGraphEdgeStart.insert(mGraphEdgeStart.end(), successors.size(), from);
        mGraphEdgeEnd.insert(mGraphEdgeEnd.end(), successors.begin(), successors.end());
    }
}

void CutScenePreview::AddVirtualObjItem() {
    // The sort rebuilds the graph, so the flat lists filled here hold the edges from before it.
    CreateEdges();
    mIsSortUsed = ReSortByRelation();
}

}  // namespace LightQz
