#pragma once

#include <map>
#include <memory>
#include <vector>

#include "cutscenes/data/CutSceneRoleManager.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/core/Value.h"

namespace runtime {
class Camera;
}

namespace LightQz {

class BaseItemPreview;
class CameraPreview;
class CutSceneData;

/// Shows a cut frozen at any time, for an authoring tool. It builds one preview for each camera, object, element and
/// UI item, and orders them so that each comes after the roles it refers to. The tool drives it:
///
///     preview.mData = &cut;
///     preview.InitCSPreview();
///     preview.InitEntityForPreview();
///     preview.SetPreviewTime(seconds);
///     for (const int32_t index : preview.UpdateSort()) {
///         preview.ItemPreviews()[index]->UpDate(preview.PreviewTime());
///     }
///
/// It must be deleted before the cut and before the engine.
class CutScenePreview {
public:
    using Lists = runtime::OrderedMap<int32_t, std::vector<int32_t>>;

    CutScenePreview();
    ~CutScenePreview();
    CutScenePreview(const CutScenePreview&) = delete;
    CutScenePreview& operator=(const CutScenePreview&) = delete;

    /// Builds and orders the item previews, in place of earlier ones. Does nothing without `mData`.
    void InitCSPreview();
    /// Creates their entities, brings up the UI and takes over the screen.
    void InitEntityForPreview();
    /// Destroys the entities. `InitEntityForPreview` brings them back.
    void Destroy();

    float PreviewTime() const { return mPreviewTime; }
    /// The time is clamped to the scene's range if both of its ends are set.
    void SetPreviewTime(float time);

    const std::vector<std::unique_ptr<BaseItemPreview>>& ItemPreviews() const { return mItemPreviews; }
    CutSceneRoleManager& RoleManager() { return mRoleManager; }
    // These return the index of the first matching item preview, or 0 if there is none.
    int32_t GetObjItemIdxByType(int32_t roleID) const;
    int32_t GetItemIdxByEditID(int32_t editID) const;

    // The UI and the cameras.

    bool IsNeedGameUI() const;
    runtime::Camera* GetUICam() const;
    /// Calls `InitUI` once there is a UI root.
    void CheckUI();
    /// Finds the UI camera and sets its mask.
    void InitUI();
    /// Takes the screen back after the player has used it.
    void CorrectSceneCam();

    // The update order.

    /// The indexes of the item previews in the order in which they must be updated.
    const std::vector<int32_t>& UpdateSort() const { return mUpdateSort; }
    /// False if the items refer to each other in a cycle. They then keep the order of the file.
    bool IsSortUsed() const { return mIsSortUsed; }
    /// Rebuilds the graph and the update order. Returns false for a cycle.
    bool ReSortByRelation();
    /// Flattens the graph into `mGraphEdgeStart` and `mGraphEdgeEnd`.
    void CreateEdges();
    /// Flattens the graph and sorts again.
    void AddVirtualObjItem();
    /// Rebuilds `ElementMap`.
    void StructureElementMap();
    /// The edit ids of the element items by their source role, or by their target role if they have no source.
    const Lists& ElementMap() const { return mElementMap; }
    /// The entry of `mReplacement`, or 0.
    int32_t GetCandidateRole(int32_t roleID) const;

    // Object previews raise these requests, and the tool answers and clears them.
    bool NeedReSort() const { return mNeedReSort; }
    void SetNeedReSort(bool value) { mNeedReSort = value; }
    bool NeedReStructure() const { return mNeedReStructure; }
    void SetNeedReStructure(bool value) { mNeedReStructure = value; }

    CutSceneData* mData = nullptr;
    float mSceneStartTime = 0, mSceneEndTime = 0;
    /// While either is set, the player shows the cut and the item previews skip their updates.
    bool mbActive = false, mbPause = false;
    /// To break a cycle, the tool may name another role that items look at in place of a role.
    std::map<int32_t, int32_t> mReplacement;
    std::vector<int32_t> mGraphEdgeStart, mGraphEdgeEnd;
    runtime::Ref<runtime::Node> mCutSceneUILayer;

private:
    enum class Mark { Unvisited, OnPath, Finished };

    void AddEdge(int32_t from, int32_t to);
    void AddRelations(int32_t index);
    bool TopologySort();
    bool Dfs(int32_t index, std::vector<Mark>& marks, std::vector<int32_t>& finished) const;

    std::vector<std::unique_ptr<BaseItemPreview>> mItemPreviews;
    CameraPreview* mCamItemPreview = nullptr;
    CutSceneRoleManager mRoleManager;
    float mPreviewTime = 0;
    runtime::Ref<runtime::Camera> mUICamera;
    /// The UI root may load after the preview has been deleted, so its callback holds this weakly.
    const std::shared_ptr<CutScenePreview*> mSelf = std::make_shared<CutScenePreview*>(this);

    Lists mElementMap;
    Lists mGraph;  // For each item index, the items that must come after it.
    std::vector<int32_t> mUpdateSort;
    bool mIsSortUsed = false;
    bool mNeedReSort = false, mNeedReStructure = false;
};

}  // namespace LightQz
