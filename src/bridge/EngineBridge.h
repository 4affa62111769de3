#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "cutscenes/player/CutSceneContext.h"
#include "kernel/containers/BetterList.h"
#include "kernel/data/EngineState.h"
#include "objects/display/DisplayObjectInfo.h"
#include "resources/update/UpdateCallbacks.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"
#include "runtime/math/Shapes.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Camera;
class Node;
class RenderTexture;
}  // namespace runtime

namespace LightQz {

class DisplayObjectQz;
class DPBackground;
class EngineObject;
class ELEMENTCOMBINE_SUB_DATA;
class ElementCombineLocation;
class EngineQualitySet;
class LoadProcess;
class Resource;
class RuvoStream;
class ServiceSet;
class Singleton;
class SingletonManager;
class SoundParam;
class Stage3DProxy;
class UIDrawCall;
class View3D;
struct ELEMENT_ANIMATION_INFO_DATA;
struct ELEMENT_PLAY_INFO;
enum class eEngineQuality : int32_t;
enum class ePostEffectType : int32_t;
enum class eSoundGroup : int32_t;
enum class eWorkerThreadType : int32_t;
enum class eWorldType : int32_t;
enum class ThreadPriority : int32_t;

using VideoPlayEndCall = runtime::Delegate<void(EngineObject*)>;
using OnEngineInited = runtime::Delegate<void()>;
/// Receives true if the csv pack has just been loaded, and false if it is not loaded lazily.
using OnLazyCsvLoaded = runtime::Delegate<void(bool)>;
using OnResLoaded = runtime::Delegate<void(const runtime::Value& userData)>;

/// The engine facade. It creates and owns the engine's services, takes them through start-up, drives them every frame
/// and forwards the operations of the application shell and the Lua bridges to them. The engine start step creates the
/// only instance, and everybody else reaches it through `Global::m_Engine`. Main thread only.
///
///     auto engine = EngineBridge::Make<EngineBridge_mobile>(true, true, startLoads, mapLoads, onReady);
///     engine->BeginAddSingleton();
///     engine->AddSingleton(&serviceOfTheApplication);
///     engine->EndAddSingleton();  // `onReady` is called from a later `OnFrame`.
///
/// Each section below names the source file that implements it.
class EngineBridge {
public:
    // Creation and wiring: EngineBridge.cpp.
    /// Creates the facade with all engine services. They are registered, but not initialised before `Start`.
    template <class Facade, class... Arguments>
    static std::unique_ptr<Facade> Make(Arguments&&... arguments) {
        auto facade = std::make_unique<Facade>(std::forward<Arguments>(arguments)...);
        static_cast<EngineBridge&>(*facade).Init();
        return facade;
    }
    /// Without `bNeedRuntime`, nothing is loaded at start-up and the engine is initialised when `Start` returns.
    EngineBridge(bool bNeedRuntime, bool bResParallelDownLoad, std::shared_ptr<LoadProcess> engineStartLoadProcess,
                 std::shared_ptr<LoadProcess> mapLoad, LightQz::OnEngineInited engineOK);
    /// Shuts the services down unless `OnExit` has done so, and destroys them.
    virtual ~EngineBridge();
    EngineBridge(const EngineBridge&) = delete;
    EngineBridge& operator=(const EngineBridge&) = delete;

    void BeginAddSingleton();
    /// Registers a service that the caller owns. It must live until it is removed or the engine is shut down. Returns
    /// false for null and for an identity that is taken.
    bool AddSingleton(Singleton* service);
    /// Uninitialises and unregisters the service. Always returns true.
    bool RemoveSingleton(Singleton* service);
    void EndAddSingleton() { OnAddStage(); }
    void AddToStage() { OnAddStage(); }
    /// Chooses the first configured resource server and starts the engine.
    void OnAddStage();

    void SetFileServerIP(std::string address);
    void SetPhoneSafeArea(float x, float y, float width, float height);

    // Start-up: EngineBridgeStartUp.cpp.
    /// Initialises the services. A second call keeps them as they are, and loads nothing once the engine is up, so test
    /// `GlobalConfig::s_EngineInited` rather than the state.
    void Start(std::string address);
    void InitEngine();
    void InitLoadResinfo();
    void InitPreLoadResource();
    void OnEngineInited();
    void InitListeners() { m_gameState = eGameState::eListenAdded; }
    eGameState GameState() const { return m_gameState; }
    void SetGameState(eGameState state) { m_gameState = state; }
    /// Describes the catalogue or preload whose load has failed, if there is one. Start-up then never completes.
    std::optional<std::string> FindStartUpFailure() const;
    /// After such a failure, deletes the stored versions, the downloaded catalogue and the cached file that failed. A
    /// new engine then starts on the package's catalogue. Returns false if none of them existed.
    bool DiscardUpdatedResources();

    // The frame and the life cycle: EngineBridgeFrame.cpp. After `OnExit`, `OnFrame` and `OnLateFrame` throw
    // NullReferenceError and the notifications do nothing.
    void OnFrame();
    void OnLateFrame();
    /// Gives the rest of the frame's time to the services.
    void EndFrameCall();
    void OnPause(bool paused);
    void OnFocus(bool hasFocus);
    void OnDeviceReCreate(Stage3DProxy* stage3d);
    void OnLowMemoryCallback();
    /// Calls the scripts' `End` and shuts all services down. A Lua error is rethrown after the shutdown.
    void OnExit();

    /// The number of `OnFrame` calls so far.
    static inline int32_t frame = 0;

    // Quality, device and threads: EngineBridgeQuality.cpp.
    /// Stores the player's choice and applies it.
    void SetGameQuality(eEngineQuality quality);
    /// Clamps the level to 0..2, sets the limits and the shadow type, and notifies the services.
    void SetEnegineQuality(int32_t level);
    /// Only notifies the services.
    void OnQLevelChange(int32_t level);
    int32_t GetDeviceLevel() const;
    void SetThreadPoolPriority(eWorkerThreadType pool, ThreadPriority priority);

    // Element combines: EngineBridgeElements.cpp. ElementCombineSingleton.h describes the operations.
    uint32_t CreateElementCombine(Pooled<ElementCombineLocation> location, bool autoDestroy);
    void DeleteElementCombine(uint32_t handle, bool toTargetState);
    void ClearAllElementCombine(bool includeUnAutoDestroy, bool toTargetState);
    uint64_t GetElementCombineSerial(uint32_t handle) const;
    void SetElementGroupLimit(int32_t group, int32_t limit);
    void ClearElementGroupLimit(int32_t group);
    void SetElementItemLimit(int32_t elementId, int32_t limit);
    bool GetElementPlayInfo(ELEMENT_PLAY_INFO& info, bool detail) const;
    bool GetElementResIsSafe(int32_t elementId, const ElementCombineLocation& location) const;
    bool GetElementAnimationInfo(int32_t elementId, ELEMENT_ANIMATION_INFO_DATA& info) const;
    const ELEMENTCOMBINE_SUB_DATA* GetElementRefHandleInfo(int32_t elementId) const;

    // Post effects: EngineBridgePostEffects.cpp. Opening distortion at the highest quality level sets
    // `EngineQualitySet::s_OpenRunTimerDistortion`, and closing it in any world clears that flag.
    void OpenPostEffect(ePostEffectType type, eWorldType world);
    void ClosePostEffect(ePostEffectType type, eWorldType world);
    void DeletePostEffect(ePostEffectType type, eWorldType world) { ClosePostEffect(type, world); }

    // Photo stages: EngineBridgePhotos.cpp. PhotoSingleton.h describes the operations.
    void ActivePhotoStage(int32_t id);
    void DeactivePhotoStage(int32_t id);
    void PhotoUseBackground(int32_t id, int32_t background);
    void PhotoSetObjectDirection(int32_t id, int32_t place, float deltaRadians);
    void PhotoSetDisplayObject(int32_t id, DisplayObjectQz* display, int32_t place);
    void PhotoResetDisplay(int32_t id, int32_t place);
    void PhotoSetLayer(int32_t id, int32_t layer);
    void PhotoSetStagePosition(int32_t id, float right, float bottom);
    void SetPhotoStageCameraTransform(int32_t id, runtime::Vec3 position, runtime::Vec3 euler);
    void GetPhotoStageCameraTransform(int32_t id, runtime::Vec3& position, runtime::Vec3& euler);
    eWorldType GetPhotoStageWorldType(int32_t id);
    runtime::RenderTexture* GetPhotoTarget(int32_t id);
    int32_t GetPhotoHeight(int32_t id);
    int32_t GetPhotoWidth(int32_t id);

    // Dropped items: EngineBridgeDrops.cpp.
    /// Null until the drop model has loaded.
    DPBackground* GetDropItemManager() const;

    // Tables: EngineBridgeCsv.cpp.
    /// Loads the csv pack, unless start-up loads it (the callback receives false at once) or Lua is in use (it is never
    /// called). The callback replaces one that is still pending.
    void LazyLoadCsv(OnLazyCsvLoaded callback);
    /// Loads all tables of the pack that are still waiting.
    void LazyInitCsv();
    /// Returns false if there is no pack. No list means all waiting tables.
    bool LoadCsvByNames(const std::optional<std::vector<std::string>>& names);

    // Resource updates: EngineBridgeUpdate.cpp. VersionManager.h describes the operations.
    void CheckAppUpdate(const OnCheckAppUpdate& callback);
    void CheckResUpdate(OnCheckResUpdate callback, const std::vector<std::string>& vResIDAndVersion,
                        int32_t cdnTopVersion, bool forceDownLoadResA, OnResUpdateError onCheckError);
    void CheckMultiLanguageResUpdate(OnCheckResUpdate callback, const std::vector<std::string>& vResIDAndVersion,
                                     int32_t cdnTopVersion, OnResUpdateError onCheckError,
                                     const std::string& multiLanguage, int32_t curMultiLanguageVersion);
    void CheckExtraUpdate(int32_t v, OnCheckExtraResUpdate callback, int32_t cdnTopVersion);
    void StartResUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress, OnResUpdateError onError);
    void StartMultiLanguageResUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress,
                                     OnResUpdateError onError);
    void StartExtraUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress, OnResUpdateError onError);
    bool PauseExtraUpdate(std::string& errorStr);
    bool RestartExtraUpdate(std::string& errorStr);

    // Downloads and preloads: EngineBridgeResources.cpp.
    void SetStopUseHttpDownLoad(bool stop);
    /// Downloads a file from the first of the addresses that has it, and stores it at `localPath`.
    bool DownDynamicResource(const std::string& localPath, const std::vector<std::string>& urls, bool canStop,
                             runtime::Delegate<void(std::shared_ptr<RuvoStream>)> onLoaded);

    // Displays, picking and animation timing: EngineBridgeDisplays.cpp. ObjectSingleton.h describes the operations.
    uint32_t CreateDisplayObject(Pooled<DisplayObjectInfo> request, int32_t useID, runtime::Value userData,
                                 OnInitedDisplayObject created, OnDestroyDisplayObject destroyed,
                                 runtime::Delegate<void(runtime::Vec3, int32_t, const runtime::Value&)> moveEnd);
    DisplayObjectQz* GetDisplayObject(uint32_t handle) const;
    void DeleteDisplayObject(uint32_t handle);
    /// Indexed by handle; free slots are null.
    std::span<DisplayObjectQz* const> GetAllDisplayObjectQz() const;
    /// Makes the display the player's own character, which the camera follows.
    void SetVIPObject(uint32_t handle);
    void CameraIsFollow(bool follow);
    void CameraLookAt(runtime::Vec3 position);
    /// Sets the screen point of the automatic pick, whose last result `GetPickResult` returns.
    void SetMousePos(runtime::Vec3 position);
    runtime::Value GetPickResult() const;
    runtime::Value RayCastPick(runtime::Vec3 screenPoint, eWorldType world);
    /// Returns where the ray through the screen point meets the horizontal plane at that height.
    runtime::Vec3 RayCastGround(float height, runtime::Vec3 screenPoint, eWorldType world) const;
    /// Shows the display, even if it exceeds the visible quota.
    void ForceShowDisplay(uint32_t handle);
    bool IsDisplayReallyShow(uint32_t handle, bool ignoreVisible) const;
    int32_t MaxShowComplexObjectNums() const;
    // The masks are made of the constants of `SceneNodeViviableMask`.
    void OpenOrCloseObjectMask(bool hide, uint32_t bits);
    void SetROVCount(uint32_t mask, uint32_t count);
    void DelROVCount(uint32_t mask);
    void SetMinAnimationTime(int32_t animID, float seconds);
    /// Sets the minimum time of every animation that the event plays. An unknown event is ignored.
    void SetMinAnimationTimeByEvent(int32_t eventID, float seconds);
    void SetStartAnimationPercentage(int32_t animID, float startTime);
    void SetAnimationEndFadeRatio(float ratio);

    // Preloads and availability: EngineBridgePreLoad.cpp. A resource is available unless it belongs to an extra pack
    // that is not installed; the others are passed over with a warning. An unlock releases only what a preload holds.
    /// Adds what the next map needs to the preload whose progress `GetPreLoadProgress` reports.
    void PreLoadResource(std::span<const int32_t> displayIds, std::span<const int32_t> elementIds, bool lock,
                         std::span<const std::string> soundNames);
    float GetPreLoadProgress();
    /// Releases the resources of these displays and element combines, and empties that preload.
    void UnLockResource(std::span<const uint32_t> roleHandles, std::span<const int32_t> displayIds,
                        std::span<const int32_t> elementIds);
    /// Calls back in a later frame, when the resources have loaded or failed. It replaces the previous such request,
    /// whose callback is dropped. An empty list calls back at once and replaces nothing.
    void PreLoadResources(std::span<const int32_t> ids, bool lock, OnResLoaded loaded, runtime::Value userData);
    void PreLoadElementsResource(std::span<const int32_t> elementIds, bool lock, OnResLoaded loaded,
                                 runtime::Value userData);
    void UnPreLoadResources(std::span<const int32_t> ids);
    void UnLockPreLoadElementsResource(std::span<const int32_t> elementIds);
    bool HasResource(int32_t id) const;
    /// Tests the model and the default attachments.
    bool HasResourceByDisplayId(int32_t displayId) const;
    /// Tests only the scene configuration.
    bool HasResourceBySceneId(int32_t mapId) const;
    int32_t GetResIDByAttachName(const std::string& name) const;
    bool IsUIDataLoaded() const;
    float GetUIDataLoadProgress() const;

    // Maps, paths and the camera's placement: EngineBridgeScenes.cpp. SceneSingleton.h and RenderSingleton.h describe
    // the operations.
    /// Requests the map, and turns the camera to the position even if that map is the current one.
    const std::shared_ptr<LoadProcess>& GoToMap(int32_t mapId, runtime::Vec3 position);
    bool Go(int32_t mapId);
    bool UnloadCurrentScene();
    bool IsLoaded(int32_t mapId) const;
    float GetLoadProgress(bool withEntities);
    float GetMapResourcePercent();
    void AddOnSceneInitCallback(runtime::Delegate<void()> callback);
    void RemoveOnSceneInitCallback(const runtime::Delegate<void()>& callback);
    float GetTerrainHeight(eWorldType world, float x, float z) const;
    bool RayMap(float x, float y, runtime::Vec3& worldPos, runtime::Rect& worldRect) const;
    void SetHeadLight(uint32_t handle, bool on);
    const BetterList<runtime::Vec3>& GetPath(float x0, float y0, float x1, float y1);
    const BetterList<runtime::Vec3>& GetLimitedAStarPath(float x0, float y0, float x1, float y1, int32_t stepLimit);
    void UseLogicCheck(bool on);
    void UseDynamicBlock(int32_t blockId);
    void ClearDynamicBlock();
    /// Longer walks use the road network.
    void SetMaxAStarDis(float squaredDistance);
    void SetCameraRotateAngle(float degrees);
    float GetCameraLookAtAngle() const;
    void SetCameraLookAtAngle(float degrees);
    float GetCameraLookAtDistance() const;
    void SetCameraLookAtDistance(float distance);
    void SetCameraDistance(float distance, float seconds);
    runtime::Vec3 GetCameraBias() const;
    void SetCameraBias(runtime::Vec3 bias);
    void RestoreCamera();
    /// 20 for a world without a camera.
    float GetCameraFar(eWorldType world) const;
    void SetCameraFar(eWorldType world, float distance);
    runtime::Vec3 GetCameraRotation(eWorldType world) const;
    runtime::Mat4 GetCameraWorldMatByWorldType(eWorldType world) const;

    // The main camera: EngineBridgeRender.cpp.
    /// Null before `Start` and after `OnExit`.
    runtime::Camera* GetMainCamera() const;
    /// Applies the render configuration to the main camera again, if that is orthographic.
    void ScaleViewPort(float mapScale, float objectScale);
    /// Draws the scene without characters and effects. The UI facade asks for this while a view covers the world.
    void DisableMonsterRendering();
    void EnableMonsterRendering();
    /// Stops drawing the true world until `OpenRender`.
    void CloseRender();
    void OpenRender();
    /// Renders the world once into a new texture, which the caller must destroy. Null for a world without a camera.
    runtime::RenderTexture* GetRenderTexture(eWorldType world);
    void BlurTexture(runtime::RenderTexture& texture, int32_t times);
    /// Shows a node of the UI in the true world.
    void Add3DUIObject(runtime::Node* node);
    void SetTrueWorldUIRoot(runtime::Node* node);
    void SetDefaultShadowHeight(float height);
    /// Run-time shadows stay off unless the quality level allows them.
    void SetShadow(bool on, uint32_t color, float angle);
    void Set2DShadowSize(float size);

    // Cut scenes: EngineBridgeCutScenes.cpp. CutScenesSingleton.h describes the operations.
    void ActiveCutScenes(const std::string& cutName, std::shared_ptr<CutSceneContext> context);
    /// An `eCutSceneResInspectionResult`.
    int32_t ActiveCutSceneResult() const;
    void JumpToCut(const std::string& cutName, std::shared_ptr<CutSceneContext> context);
    void StopCutScene(bool stopSucceedingCut);
    void SetSucceedingCut(const std::string& cutName, std::shared_ptr<CutSceneContext> context);
    void PauseCutScene();
    void ResumeCutScene();
    bool IsInCutSceneMode() const;
    void LoadCutSceneResource(const std::string& cutName, luaBridge::CallbackId callbackID,
                              OnCutSceneResLoaded callback);
    void LoadCutSceneListResource(const std::vector<std::string>& cutNames, luaBridge::CallbackId callbackID,
                                  OnCutSceneResLoaded callback);
    void DestoryCutSceneResource(const std::string& cutName);
    void DestoryCutSceneListResource(const std::vector<std::string>& cutNames);

    // Sound, voice messages and video: EngineBridgeSound.cpp. SoundSingleton.h and VideoSingleton.h describe them.
    int32_t SoundPlay2DNew(SoundParam& param);
    void SoundStop(int32_t handle, float fadeOut, bool endDestroy);
    void SoundSetGroupMute(eSoundGroup group, bool mute);
    void SoundSetGroupVolume(eSoundGroup group, float volume);
    float SoundGetGroupVolume(eSoundGroup group) const;
    void SetSoundGroupVCAPath(int32_t group, const std::string& path);
    void ActiveSnapshot(const std::string& name);
    void DeactiveSnapshot(const std::string& name);
    void PreloadSounds(std::span<const std::string> names);
    void UnloadSounds(std::span<const std::string> names);
    /// Whether the event exists and the resource with its data is installed.
    bool CheckSound(const std::string& name) const;
    void RecordVoice(int32_t seconds, int32_t channels, int32_t rate);
    float GetVoiceVolume() const;
    std::optional<std::vector<float>> StopRecordVoice();
    bool PlayVoice(std::span<const float> samples, int32_t channels, int32_t rate, float volume,
                   runtime::Delegate<void()> onStop);
    void StopVoice();
    /// The video starts as soon as its resource has loaded.
    uint32_t VideoPlay(int32_t resId, VideoPlayEndCall onEnd, bool loop);
    void VidePause(uint32_t handle);
    void VideResume(uint32_t handle);
    void VideStop(uint32_t handle);
    bool VideoGetMute(uint32_t handle) const;
    void VideoSetMute(bool mute, uint32_t handle);
    float VideoGetVolume(uint32_t handle) const;
    void VideoSetVolume(float volume, uint32_t handle);

    // The runtime does the work of these operations, so they have no effect.
    void SwitchGameInput(bool /*enabled*/) {}
    void SetListenerView() {}
    void SetListenerFrameEnd() {}
    View3D* GetEngineView() const { return nullptr; }
    void OnResize() {}
    void SwitchSceneGroup(int32_t /*groupId*/) {}
    void ClearSceneGroup() {}
    void UseCustomCamera() {}
    void SetToughLoadUI(bool /*tough*/) {}
    void OnCreateRenderObject() {}
    void OnDestroyRenderObject() {}
    void OnAttachRenderObject() {}
    void OnDetachRenderObject() {}
    void OnUIDrawCallCreated(UIDrawCall* /*drawCall*/) {}
    void OnUIDrawCallRemoved(UIDrawCall* /*drawCall*/) {}
    void _PerformanceInfo() {}

protected:
    // The hooks that create the services: EngineBridgeServices.cpp.
    virtual void _OnAddEngineSingleton();
    virtual void _AddCommonSingleton();
    virtual void _AddInputSingleton();   // Throws AbstractMethodError.
    virtual void _AddExtendSingleton();  // Throws AbstractMethodError.
    /// Lets each folder register its resource managers, pools and tables. It runs once, after the services and the
    /// pool manager have been initialised.
    static void RegisterFolders();

    /// Throws NullReferenceError after `OnExit`.
    SingletonManager& Systems() const;

    std::unique_ptr<SingletonManager> m_EngineSystems;
    std::unique_ptr<ServiceSet> m_services;

private:
    void Init();
    void ShutDown();
    void _UpdateGameState();
    void PreLoadFonts();
    void PreLoadIdRange(int32_t first, int32_t last, const char* description);
    void _UpdateTryLoadResourcesState();

    const bool m_bNeedRuntime;
    const bool m_bResParallelDownLoad;
    LightQz::OnEngineInited m_EngineStarted;
    std::shared_ptr<LoadProcess> m_InitLoadProcess;
    std::shared_ptr<LoadProcess> m_mapLoadProcess;
    std::shared_ptr<LoadProcess> m_newPreLoadProcess;  // Null until the first `PreLoadResource`.

    // The preload whose completion `OnFrame` reports.
    std::shared_ptr<LoadProcess> m_tryPreLoadProcess;
    OnResLoaded m_PreLoadProcessDownLoad;
    runtime::Value m_preLoadUserData;
    bool m_PreLoadProcessLoading = false;

    std::unique_ptr<EngineQualitySet> m_engineLimit;
    bool m_bShutDown = false;
    eGameState m_gameState = eGameState::eUnInit;
    eGameState m_LoggameState = eGameState::eUnInit;  // The state that was last logged.
};

/// The facade with the services of the phone client. The engine start step creates it with `Make`.
class EngineBridge_mobile : public EngineBridge {
public:
    using EngineBridge::EngineBridge;

protected:
    void _AddCommonSingleton() override;
    void _AddInputSingleton() override;
    void _AddExtendSingleton() override;
};

}  // namespace LightQz
