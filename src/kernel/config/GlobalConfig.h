#pragma once

#include <atomic>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/OrderedMap.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

/// The engine's clock, and the switches and limits that every subsystem reads. The values are defaults that start-up
/// and the build configuration change; nothing here is read from a file. Only the main thread writes them.
class GlobalConfig {
public:
    // The clock. The frame driver calls `_UpdateTime` at the start of every frame, so the time is constant within a
    // frame.
    static void _UpdateTime();
    /// Game time: real time scaled by `TimeScale`. It starts at the real time of the first frame and drifts from real
    /// time whenever the scale is not 1.
    static double Time() { return s_tTime; }
    static float DTime() { return s_dTime; }
    static double Time_Ms() { return s_tTime_ms; }
    static float DTime_Ms() { return s_dTime_ms; }
    static double unscaledTime() { return s_unscaledTime; }
    static float unscaledDeltaTime() { return s_unscaledDeltaTime; }
    static float FrameCount() { return static_cast<float>(s_frameCount); }
    static float TimeScale() { return s_EngineUpdateSpeed; }
    static void SetTimeScale(float value) { s_EngineUpdateSpeed = value; }
    /// Resets the clock to its state before the first frame. For tests.
    static void ResetClock();

    // Sine and cosine of the game time and of the frame's delta time, in seconds and in milliseconds.
    static float SinTime() { return s_tSinTime; }
    static float CosTime() { return s_tCosTime; }
    static float DSinTime() { return s_dSinTime; }
    static float DCosTime() { return s_dCosTime; }
    static float SinTime_ms() { return s_tSinTime_ms; }
    static float CosTime_ms() { return s_tCosTime_ms; }
    static float DSinTime_ms() { return s_dSinTime_ms; }
    static float DCosTime_ms() { return s_dCosTime_ms; }
    static void SetSinTime(float value) { s_tSinTime = value; }
    static void SetCosTime(float value) { s_tCosTime = value; }
    static void SetDSinTime(float value) { s_dSinTime = value; }
    static void SetDCosTime(float value) { s_dCosTime = value; }
    static void SetSinTime_ms(float value) { s_tSinTime_ms = value; }
    static void SetCosTime_ms(float value) { s_tCosTime_ms = value; }
    static void SetDSinTime_ms(float value) { s_dSinTime_ms = value; }
    static void SetDCosTime_ms(float value) { s_dCosTime_ms = value; }

    // The frame rate.
    static int32_t TargetFPS() { return m_TargetFPS; }
    /// Sets the target frame rate, at least 30, and passes it to the platform.
    static void SetTargetFPS(int32_t value);
    /// Returns the remaining time budget of this frame, in seconds; negative if the frame is over budget.
    static float OneFrameRestTime();
    static float GetFps() { return m_FPS; }
    static float GetAvgFps() { return m_avgFPS; }
    static float GetMinFPS() { return m_MinFPS; }
    static float GetMaxFPS() { return m_MaxFPS; }

    // The type of game and client.
    static int32_t GameType() { return s_GameType; }
    static bool Is2DGame() { return s_GameType == 0 || s_GameType == s_GameBolobo; }
    static bool Is25DGame() { return s_GameType == 1; }
    static bool Is3DGame() { return s_GameType == 2 || s_GameType == 3; }
    static bool Is2DTerrain() { return Is2DGame() || Is25DGame(); }
    static bool IsBranch() { return !s_branchTag.empty(); }
    static bool UseDevelop() { return s_UseDevelop; }
    static void SetUseDevelop(bool value) { s_UseDevelop = value; }
    static bool UseDebug() { return s_UseDebug; }
    /// Also sets the pass level of the engine log.
    static void SetUseDebug(bool value);
    static void OpenDebug() { SetUseDebug(true); }
    /// Selects the mini client, which downloads its resources from a file server on demand.
    static void SetUseRemoteFileServer(bool value);

    /// The part of the screen that no notch or corner covers, in pixels.
    static const runtime::Rect& PhoneSafeArea() { return s_PhoneSafeArea; }
    static void SetPhoneSafeArea(const runtime::Rect& value);

    /// Returns 0 for a low-end device, 1 for mid-range, 2 for high-end.
    static int32_t GetDeviceLevel();
    /// Returns the device model and GPU, for the log.
    static const std::string& GetSystemInfo();
    static const std::string& GetFlashPlayerVersion();
    /// Asks the runtime to unload unused assets.
    static void AutoGC();

    // Game type and state of the engine.
    static constexpr int32_t s_GameBolobo = 4;
    static inline int32_t s_GameType = 2;    // 0 and 4: 2D, 1: 2.5D, 2 and 3: 3D
    static inline int32_t s_EngineMode = 0;  // 0: the game; others are for tools
    static inline bool s_EngineIsRuning = false, s_EngineInited = false;
    static inline bool s_UseLuaScript = false;
    static inline bool s_UseDevelop = true, s_UseDebug = true;
    static inline bool s_IsDisplayEditor = false;
    static inline bool s_PlatformFlash = false, s_PlatformWebGL = false;
    static inline bool s_IsMiniClient = false;
    static inline int32_t s_MainThreadID = 0;  // 0 until the application sets it
    static inline std::string s_branchTag;

    // Frame and clock. Accumulated times are doubles, because a float of seconds has only 2 ms precision after a few
    // hours.
    static inline int32_t m_TargetFPS = 60;
    static inline float m_OneFrameTime = 0;  // seconds; 0 until the target rate was set
    static inline bool s_bUseHalfLogicFrame = true;
    static inline float s_fMinFrameTime = 0.066f;  // between logic frames
    static inline float s_EngineUpdateSpeed = 1;
    static inline double s_tTime = 0, s_tTime_ms = 0, s_unscaledTime = 0;
    static inline float s_dTime = 0, s_dTime_ms = 0, s_unscaledDeltaTime = 0;
    static inline float s_tSinTime = 0, s_tCosTime = 0, s_dSinTime = 0, s_dCosTime = 0;
    static inline float s_tSinTime_ms = 0, s_tCosTime_ms = 0, s_dSinTime_ms = 0, s_dCosTime_ms = 0;
    static inline int32_t s_frameCount = 0;
    static inline float m_FPS = 0, m_avgFPS = 0;
    static inline float m_MinFPS = std::numeric_limits<float>::max(), m_MaxFPS = std::numeric_limits<float>::lowest();
    static inline float s_fInstSceneNodeElsp = 0;  // seconds spent instantiating node trees in this frame
    static inline float s_fAnimFPS = 1.0f / 30;    // seconds of one animation frame

    // Resources, caches and loading.
    static inline bool s_UseCache = true;  // keep downloads on disk
    static inline bool s_UseErrorResource = true, s_bErrorResourceCompatibility = false, s_bDelayLoadErrorTex = false;
    static inline bool s_ResParallelDownLoad = true;
    static inline bool s_CacheEffect = true, s_CacheModel = true, s_CacheTexture = true;
    static inline bool s_CacheAnimation = true, s_CacheMaterial = true, s_CacheMerger = true;
    /// Megabytes; devices with at least this much cache twice as many objects.
    static inline int32_t s_MemorySizeThreshold = 2048;
    static inline float s_TimeOutLevel = 2;
    static inline int32_t s_MaxLockResSize = 0;  // bytes; set by the first `GetDeviceLevel`
    static inline int32_t s_nModelCacheMax = 128, s_nEffectCacheMax = 64;
    static inline bool s_bDelayLoadShader = true;
    static inline bool s_FontLoadABForWebGl = true;
    static inline int32_t s_RenderObjectNums = 0;
    static inline int32_t CurrentCreateObjType = -1;
    static inline std::atomic<int32_t> s_nDownloadSpeed = 0;  // bytes per second; 0 means no limit

    // Versions, the extra pack and the mini client.
    static inline int32_t s_nEngineVersion = 2;
    static inline bool s_bSplitABRes = true;
    static inline int32_t s_nResVersion = 1, s_nResVersionB = 1;
    /// Versions of individually updated resources, by id. The version file distinguishes no map from an empty map.
    static inline std::optional<runtime::OrderedMap<int32_t, int32_t>> s_mapResID2Version;
    static inline bool s_bHasExtraPack = false, s_bNeedDiffExtraPackDownloaded = false, s_bExtraPackDownloaded = false;
    static inline int32_t s_nExtraPackSize = 0;  // kilobytes
    static inline int32_t s_nExtraZipCount = 0;
    static inline std::vector<std::string> s_vExtraZipMD5;
    static inline std::vector<int32_t> s_vExtraZipSize;
    static inline bool s_NeedUnpackRes = true;
    static inline int32_t s_MiniMaxDiskSize = 1 << 30;
    static inline int32_t s_MiniCoexistVersionNum = 1;
    static inline bool s_ClearMiniCache = false;
    static inline bool s_bOpenMD5VerifyB = true;
    /// Files verified between two short sleeps while the extra pack is checked.
    static inline int32_t s_nSleepVerifyB = 8;

    // Tables.
    static inline bool s_CsvDataLoadByMainThread = false, s_CsvDataLoadAndInit = true, s_bOpenFastCsvRead = false;

    // Rendering, objects and UI.
    static inline int32_t s_DefaultEngineQuality = 2;
    static inline bool s_AutoUpdateQuality = true;
    static inline bool s_PhotoStageUseRenderTarget = true;
    static inline int32_t s_RenderOrder = 0;
    static inline int32_t s_SuitModelNum = 20;
    static inline bool s_UseCombineEquipment = false;
    static inline int32_t s_FloatStringMaxRenderCount = 120;
    static inline float s_DefaultShadowHeight = 0;
    static inline bool s_bAutoPick = false;
    static inline bool s_OpenFollowerScene = false;  // paths go straight to the target
    static inline bool s_OptimizePath = true;
    static inline bool s_bUIUseSelfBoxCollider = true, s_bUILabelBoldNotUseSystem = true, s_bUIDrawCallUseT2 = true;
    static inline bool s_bOpenSpeCamreaRay = true, s_bHDUILable = true;
    static inline bool s_bMergerUIDrawCall = false;
    static inline runtime::Vec3 v_gravity{0, -9.8f, 0};

    // Element combines.
    static inline int32_t s_MaxElementAllocate = 256;
    static inline bool s_bElementOpenGroupLimit = true, s_bElementCheckResIsExits = true;
    static inline bool s_bElementCheckResLogError = true;

    // Touch: distances in squared pixels, times in seconds.
    static inline float s_touchMoveThreshold = 400, s_touchLogMoveDistance = 4;
    static inline float s_touchClickThreshold = 0.3f, s_touchStationaryThreshold = 0.5f;

    // Settings of the sound middleware.
    static constexpr int32_t kAutoDetectOutput = 0;
    static inline bool s_UseMiddleware = true;
    static inline int32_t s_MiddlewareSampleRate = 48000;
    static inline int32_t s_MiddlewareRealChannel = 64;
    static inline int32_t s_MiddlewareOutputMode = kAutoDetectOutput;

    static inline runtime::Rect s_PhoneSafeArea{0, 0, 512, 512};
    static inline bool s_bHasPhoneSafeArea = false, s_bPhoneSafeAreaChange = false;

    // The first resource id of each resource type.
    static constexpr int32_t s_FontResBeing = 61, s_CustomResBeing = 261, s_GameResBeing = 1000;
    static constexpr int32_t s_VideoResBeing = 10000000, s_ModelResBeing = 20000000;
    static constexpr int32_t s_EffectResBeing = 30000000;
    static constexpr int32_t s_TexResBeing = 40000000, s_AnimResBeing = 50000000, s_MaterialResBeing = 60000000;
    static constexpr int32_t s_SceneCfgResBeing = 70000000, s_EnvironmentResBeing = 72500000;
    static constexpr int32_t s_BoneResBeing = 75000000, s_UVAnimResBeing = 89000000;
    static constexpr int32_t s_SoundResBeing = 90000000, s_Sprite2DBeing = 95000000;
    static constexpr int32_t s_UIAtlasResBeing = 100000000, s_UIFontResBeing = 105000000;
    static constexpr int32_t s_WgtResBeing = 115000000;
    static constexpr int32_t s_MeshBeing = 120000000, s_MergerBeing = 130000000;
    static constexpr int32_t s_TerrainResBeing = 135000000, s_SpriteResBeing = 140000000;
    static constexpr int32_t s_Skeleton2DResBeing = 141000000, s_CutSceneResBeing = 145000000;

    static constexpr std::string_view s_ResInfoName = "resinfo", s_ResInfoPath = "bytes/";
    static constexpr std::string_view s_CompressFunctionName = "zlib";
    static constexpr std::string_view s_PINKERROR = "pink", s_DEFAULTWHITE = "white";
    static constexpr std::string_view s_BLOCKTEX = "block", s_TRANSPARENTERROR = "transparent";
    // Shader property names.
    static constexpr std::string_view s_FlashLevel = "_FlashCol", s_MAINTEX = "_MainTex";
};

}  // namespace LightQz
