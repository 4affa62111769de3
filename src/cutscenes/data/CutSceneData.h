#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cutscenes/data/CutSceneCtrlData.h"
#include "cutscenes/data/CutSceneItemBaseData.h"
#include "cutscenes/data/CutSceneRoleManager.h"
#include "kernel/core/LeakTracker.h"
#include "kernel/data/WorldType.h"

namespace LightQz {

/// The content of a cut-scene file: its settings, its item records and its role table. `CutScenesResource` loads it,
/// and the timeline (`CutScenes`) and the preview build their items from it.
class CutSceneData : public LeakTracker {
public:
    using Items = std::vector<std::unique_ptr<CutSceneItemBaseData>>;

    /// Returns false, and leaves the record without items, for a file that is too new or has an unknown kind of item.
    /// Throws OutOfRanceError if the file ends early.
    bool Load(RuvoStream& lf);

    std::unique_ptr<LeakTracker> NewEmpty() const override { return std::make_unique<CutSceneData>(); }
    /// Empties the role table.
    void Destroy() override { mRoleManager.Clear(); }
    /// The copy always has its own items, keys and roles.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Moves all items but the UI panels to where the control data places the cut.
    void Modify(const CutSceneCtrlData& ctrlData);
    /// Adds the resources of all items to the list. `count` receives the number of those that were added.
    void GetResList(CutSceneResList& list, CutSceneResCount& count) const;
    std::vector<std::string> GetAllCutSceneSounds() const;

    /// The items in the order of the file.
    const Items& ItemDatas() const { return mCutSceneItemDatas; }
    int32_t ItemCount() const { return static_cast<int32_t>(mCutSceneItemDatas.size()); }
    CutSceneRoleManager& RoleManager() { return mRoleManager; }

    int32_t Version() const { return mSettings.mVersion; }
    /// In seconds.
    float TotalTime() const { return mSettings.mTotalTime; }
    bool IsNeedUIRoot() const { return mSettings.mbHaveUIItem; }
    bool IsFog() const { return mSettings.mbFog; }
    void SetIsFog(bool value) { mSettings.mbFog = value; }
    /// Whether the cut plays among the game's objects, with the main camera.
    bool IsTrueWold() const { return mSettings.mbTrueWorld; }
    void SetIsTrueWold(bool value) { mSettings.mbTrueWorld = value; }
    eWorldType WorldType() const { return IsTrueWold() ? eWorldType::eTrueWorld : eWorldType::eCutSceneWorld; }
    /// Whether the game's other sounds are muted.
    bool bCutSceneSoundOnly() const { return mSettings.mbCutSceneSoundOnly; }
    void SetbCutSceneSoundOnly(bool value) { mSettings.mbCutSceneSoundOnly = value; }
    /// Whether the map is hidden too, in a cut that is not in the true world.
    bool bOnlyCutScene() const { return mSettings.mOnlyCutScene; }
    void SetbOnlyCutScene(bool value) { mSettings.mOnlyCutScene = value; }
    /// Whether the game's UI stays visible.
    bool bNeedGameUI() const { return mSettings.mbNeedGameUI; }
    void SetbNeedGameUI(bool value) { mSettings.mbNeedGameUI = value; }
    int32_t SceneID() const { return mSettings.mSceneID; }
    void SetSceneID(int32_t id) { mSettings.mSceneID = id; }
    /// The file's own placement, which applies if the play context has none. Null if there is none.
    const CutSceneCtrlData* InnerCtrlData() const {
        return mSettings.mbUseInnerCtrlData ? mSettings.mInnerCtrlData.get() : nullptr;
    }
    /// The role that the main player plays, or 0.
    int32_t IdxDynBindAsMVP() const { return mSettings.mIdxDynBindAsMVP; }
    /// Reserved for an authoring tool; in the client it logs an error and changes nothing.
    void SetIdxDynBindAsMVP(int32_t roleID);

    // The section that a timeline in loop mode plays, in frames of 1/30 s. A start after the end, and an end after the
    // total time, are ignored.
    float CutSceneStartFrame() const { return mSettings.mbCutSceneBorderStartFrame; }
    float CutSceneEndFrame() const { return mSettings.mbCutSceneBorderEndFrame; }
    void SetCutSceneStartFrame(float frame);
    void SetCutSceneEndFrame(float frame);
    float CutSceneStartTime() const { return CutSceneStartFrame() / kFrameRate; }
    float CutSceneEndTime() const { return CutSceneEndFrame() / kFrameRate; }

private:
    static constexpr float kFrameRate = 30;

    /// Everything that a copy takes over unchanged.
    struct Settings {
        int16_t mVersion = 10;
        bool mbTrueWorld = false;
        bool mbCutSceneSoundOnly = false;
        bool mbNeedGameUI = false;
        bool mbFog = true;
        bool mOnlyCutScene = false;
        float mTotalTime = 0;
        bool mbHaveUIItem = false;
        int32_t mSceneID = 0;
        bool mbUseInnerCtrlData = false;
        std::shared_ptr<CutSceneCtrlData> mInnerCtrlData;
        int32_t mIdxDynBindAsMVP = 0;
        float mbCutSceneBorderStartFrame = 0, mbCutSceneBorderEndFrame = 0;
    };

    void LoadHeader(RuvoStream& lf, eCutSceneVersion version);
    bool LoadItems(RuvoStream& lf, eCutSceneVersion version);

    Settings mSettings;
    Items mCutSceneItemDatas;
    CutSceneRoleManager mRoleManager;
};

}  // namespace LightQz
