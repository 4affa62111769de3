#pragma once

#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>

#include "cutscenes/data/CutSceneEnums.h"
#include "cutscenes/player/CutSceneContext.h"
#include "kernel/core/Singleton.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/core/Value.h"

namespace runtime {
class Camera;
}

namespace LightQz {

class CameraWorld;
class CutScenePreview;
class CutScenes;
class CutScenesResource;

/// The service that plays cut scenes. It finds a cut by its name in the table "cutsceneinfo", builds one timeline
/// (`CutScenes`) for each cut and caches it, and plays one chain of cuts at a time. Around a chain it backs up and
/// restores the state of the game. Main thread only.
///
///     auto context = std::make_shared<CutSceneContext>();
///     context->funOnCutSceneEnd = Bind<&Quest::OnIntroEnd>(this);
///     CutScenesSingleton::Inst->ActiveCutScenes("intro", context);
///
/// While a cut is being stopped, its callbacks cannot play, stop or change a chain.
class CutScenesSingleton : public Singleton {
public:
    using Context = std::shared_ptr<CutSceneContext>;

    static inline CutScenesSingleton* Inst = nullptr;

    CutScenesSingleton();
    ~CutScenesSingleton() override;

    /// Registers the manager of the cut-scene files.
    void InitSingleton() override;
    /// Destroys all timelines without calling an end callback.
    void UnInitSingleton() override;
    void SingletonUpdate(double fTime, float fDTime) override;

    // Playing: CutScenesSingleton.cpp.

    /// Plays the chain that starts with this cut. It is refused, without a callback, while a cut is current or if the
    /// name is unknown. It replaces a chain that is waiting for a file. If a cut of the chain proves to be missing or
    /// damaged, the chain's last end callback is called once; a cut that is current then stays so until it is stopped.
    void ActiveCutScenes(const std::string& cutName, Context context);
    /// Ends the current cut, or the one whose file is loading, and goes on with the chain unless told not to.
    void Stop(bool bStopSucceedingCut);
    /// Replaces the rest of the chain. An empty name ends the chain with the current cut.
    void SetSucceedingCut(const std::string& cutName, Context context);
    /// Replaces the rest of the chain and goes on with it at once.
    void JumpToCut(const std::string& cutName, Context context);
    void Pause();
    void Resume();

    /// Whether a cut is current. That includes its wait for resources, but not the loading of its own file.
    bool IsInCutSceneMode() const { return m_curCutScene != nullptr; }
    /// Whether a chain has been accepted and has not been stopped.
    bool HasChain() const { return mPlay.has_value(); }
    /// Whether the chain has been reported as lost and only waits to be stopped.
    bool IsChainLost() const { return HasChain() && mbLostReported; }
    bool IsPaused() const;
    /// Whether the chain has gone on from its first cut.
    bool IsCutting() const { return mIsCutting; }
    bool bHaveSucceedingCut() const { return mSucceeding.resID != 0; }
    /// An `eCutSceneResInspectionResult`. It keeps its value after the chain has ended.
    int32_t GetCheckResult() const { return static_cast<int32_t>(mCheckResult); }
    CutScenes* CurrentCutScene() const { return m_curCutScene.get(); }
    std::string CurrentCutSceneName() const;
    /// The camera world of the current cut, or null.
    CameraWorld* GetCameraWorld() const;

    // For the timelines.
    bool bHaveUIRoot() const { return mbHaveUIRoot; }
    runtime::Camera* UICamera() const;

    /// Set by the camera's keys when they have applied the shake to the view, and cleared by the shake item.
    bool isShake = false;

    // Preloading and releasing: CutScenesSingletonLoading.cpp.

    /// Loads the cut and its resources. Then it calls the callback and counts the cut in the group; both may be null.
    /// It does so too for a cut that cannot be loaded, which reports that when it is played.
    void LoadCutSceneResource(const std::string& cutName, luaBridge::CallbackId callbackID,
                              OnCutSceneResLoaded callback, std::shared_ptr<CutListLoadResInfo> group = nullptr);
    /// Calls the callback once, with an empty name, when all cuts are ready.
    void LoadCutSceneListResource(std::span<const std::string> cutNames, luaBridge::CallbackId callbackID,
                                  OnCutSceneResLoaded callback);
    /// Whether a preload of the cut has still to be answered.
    bool IsPreloading(const std::string& cutName) const;
    /// Cancels the cut's preloads and destroys its timeline. The current cut is only stopped, with its whole chain.
    void DestoryCutSceneResource(const std::string& cutName);
    void DestoryCutSceneListResource(std::span<const std::string> cutNames);

    // Hooks for an authoring tool.

    bool IsInPreviewMode() const { return mCutScenePreview != nullptr; }
    void SetPreviewActive(bool active);
    void SetPreviewPause(bool paused);
    /// Gives the tool's clock, which drives the cut while `mEditorPlaying` is set.
    void UpdateTime(float editorTime);

    /// The tool owns the preview and clears this pointer before destroying it.
    CutScenePreview* mCutScenePreview = nullptr;
    bool mEditorPlaying = false;

private:
    /// One cut of a chain.
    struct Play {
        std::string name{};
        int32_t resID = 0;
        Context context{};
    };
    /// A cut-scene file that is loading.
    struct FileLoad {
        ResourceUse file{};
        bool isPreload = false;
    };

    bool RefusedInEndCallback(const char* operation) const;
    /// Reports a chain with a cut that is not installed, and returns false for it.
    bool CheckCutSceneData(const std::string& cutName, const Context& context) const;
    void CheckExistenceOfAllGroupRes(int32_t headResID, const CutSceneContext& headContext);
    void InnerPlayCut(Play play);
    void InnerSetSucceedingCut(const std::string& cutName, Context context);
    void StopCurrentCut(bool bStopSucceedingCut);
    void EndChain();
    /// Switches picking off and borrows the main camera before the first cut of a chain, unless that has been done.
    void BackupGameState();
    /// Gives the game back what the chain has changed.
    void ResetGameState();
    void ReportLostChain();
    void OnUIResourceLoaded(runtime::Object* root, int32_t useID, const runtime::Value& userData);

    static int32_t ResIDOf(const std::string& cutName);
    std::shared_ptr<CutScenes> FindTimeline(int32_t resID) const;
    /// Starts loading the file, unless it is loading. `OnCutFileEnded` may run before this returns.
    void RequestCutFile(int32_t resID, bool isPreload);
    /// Builds the timeline from a loaded file.
    void OnCutFileEnded(int32_t resID, bool loaded);
    /// The resource that keeps the callbacks of preloads, or null if the cut has nothing left to load.
    std::shared_ptr<CutScenesResource> FindLoadingCut(int32_t resID) const;
    /// Tells the chain that a file for which it may be waiting has loaded or failed.
    void OnCutInspected(int32_t resID, bool playable);
    bool IsAwaited(int32_t resID) const;
    /// Releases the files for which neither the chain nor a preload waits any more.
    void DropFileLoads();
    void DestroyTimeline(const std::shared_ptr<CutScenes>& timeline);

    runtime::OrderedMap<int32_t, std::shared_ptr<CutScenes>> m_mapCS;  // by resource id
    runtime::OrderedMap<int32_t, FileLoad> m_mapLoadingCutRes;

    std::optional<Play> mPlay;                 // The cut that the chain has reached.
    std::shared_ptr<CutScenes> m_curCutScene;  // Its timeline, once its file has loaded.
    Play mSucceeding;
    bool mIsCutting = false;
    bool mbInEndCallback = false;
    eCutSceneResInspectionResult mCheckResult = eCutSceneResInspectionResult::eInit;
    std::set<int32_t> mResInspectionGroup;  // The files that must load before the chain starts.
    bool mbLostReported = false;

    bool mHasGameState = false;  // Between `BackupGameState` and `ResetGameState`.
    bool mbHaveUIRoot = false;
    runtime::Ref<runtime::Camera> mUICamera;
    float mEditorTime = 0, mDelta = 0;
};

}  // namespace LightQz
