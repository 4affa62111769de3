#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/player/CutSceneContext.h"
#include "resources/core/ResourceUse.h"

namespace LightQz {

class CutSceneItem;
class CutScenesResource;

/// The timeline of one cut. It loads the cut's resources, builds the items for each play, runs the cut's clock, and
/// sets up the sound groups, the UI camera and the fog for the cut. `CutScenesSingleton` owns and drives it.
///
/// The callbacks of a play may stop the cut, release it or start another play of it.
class CutScenes : public std::enable_shared_from_this<CutScenes> {
public:
    /// The longest wait, in seconds, of a play that asks to wait for all resources.
    static constexpr float cForceActiveTime = 6;

    /// The resource must be loaded. `use` keeps it loaded until the timeline is destroyed.
    explicit CutScenes(std::shared_ptr<CutScenesResource> resource, ResourceUse use = {});
    ~CutScenes();
    CutScenes(const CutScenes&) = delete;
    CutScenes& operator=(const CutScenes&) = delete;

    // Once after construction, in this order.
    /// Lists the resources that the cut needs, and decides `ActivePermition`.
    void CheckExistenceOfAllRes();
    /// Requests them, if they are all installed.
    void LoadAllResource();

    /// Prepares a play: it builds the items, and starts the wait for the resources.
    void Init(std::shared_ptr<CutSceneContext> context);
    /// Starts the cut if its resources have loaded or its wait is over. `time` is the engine's clock.
    bool CheckActive(double time);
    /// Returns false when the cut has reached its end.
    bool Update(float deltaTime);
    void Pause() { SetPaused(true); }
    void Resume() { SetPaused(false); }
    /// Ends the play. The service calls the end callback before this.
    void Stop();
    /// Destroys the items. The timeline can be played again.
    void Clear();
    /// Also releases the resources. The timeline cannot be played again.
    void Destroy();

    int32_t ID() const { return mResID; }
    /// The name in the resource catalogue, which the start and end callbacks receive.
    const std::string& CutSceneName() const { return mName; }
    const std::shared_ptr<CutScenesResource>& CutResource() const { return m_res; }
    /// The record of the current play, which is a moved copy if the play has control data.
    const std::shared_ptr<CutSceneData>& Data() const { return mData; }
    const std::shared_ptr<CutSceneContext>& Context() const { return mContext; }
    bool AutoDelete() const { return mContext->mbAutoDelete; }
    float TotalTime() const { return mData->TotalTime(); }
    float CurrentTime() const { return m_CurrentTime; }
    /// Whether an item of this type is playing. An item that ends must not undo what the next one has set up.
    bool IsPlaying(eCutSceneItemsType type) const;
    /// Whether this is the service's current cut.
    bool IsCurrent() const;
    bool IsActive() const { return mbActive; }
    bool IsPause() const { return mbPause; }
    /// The node under which the panels of a cut without the game's UI are put; see `CutSceneUI::ActivateLayer`.
    runtime::Ref<runtime::Node>& UILayer() { return mCutSceneUILayer; }

    /// Whether all resources of the cut were installed when the timeline was built.
    bool ActivePermition() const { return mActivePermition; }
    /// Whether the cut can never start: it has no permission, or a resource that it relies on has failed to load.
    bool IsLost() const { return !mActivePermition || mbRelyResFailed; }
    bool IsAllResLoaded() const { return mActivePermition && mLoadedResCount == mResCount.mNeedResCount; }
    /// Whether there is no resource left to wait for: each has loaded or failed, or none was requested.
    bool HasLoadEnded() const { return !mActivePermition || mEndedResCount == mResCount.mNeedResCount; }
    bool IsAllRelyResLoaded() const { return mLoadedRelyResCount == mResCount.mRelyResCount; }

    /// In loop mode, only the section between the record's two borders is played.
    bool IsInLoop() const { return mbInLoop; }
    void SetIsInLoop(bool loop) { mbInLoop = loop; }
    float CutSceneStartBorder() const { return mData->CutSceneStartTime(); }
    float CutSceneEndBorder() const { return mData->CutSceneEndTime(); }

private:
    using Items = std::vector<std::shared_ptr<CutSceneItem>>;

    struct FogDistances {
        float start, end;
    };

    void OnResourceEnded(bool reliedOn, bool loaded);
    void CreateItemListByData();
    void Start();
    /// Moves the scene's fog out of sight, also that of a map that has loaded since the start.
    void HideFog();
    void ResetFog();
    /// Returns false if a callback has ended the play.
    bool UpdateItems(Items& items);
    void SetPaused(bool paused);

    const std::shared_ptr<CutScenesResource> m_res;
    ResourceUse mUse;
    const int32_t mResID;
    const std::string mName;
    std::shared_ptr<CutSceneData> mData;
    bool mbDestroyed = false;

    CutSceneResList mNeedResList;
    CutSceneResCount mResCount;
    bool mActivePermition = false;
    bool mbRelyResFailed = false;
    std::vector<ResourceUse> mAllRes;
    int32_t mEndedResCount = 0, mLoadedResCount = 0, mLoadedRelyResCount = 0;

    std::shared_ptr<CutSceneContext> mContext = std::make_shared<CutSceneContext>();
    Items m_listCSItem;
    Items m_elementList;  // They are updated after the others, so that they find their roles on stage.
    Items mEndingItems;   // those that `Clear` has still to end
    runtime::Ref<runtime::Node> mCutSceneUILayer;
    std::optional<FogDistances> mOriginFog;
    double mResWaitTimeStart = 0;
    float m_CurrentTime = 0;
    bool mbActive = false;
    bool mbPause = false;
    bool mbInLoop = false;
};

}  // namespace LightQz
