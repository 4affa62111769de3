/*
 * Takes the engine from its first call to the point where it is ready, and explains or repairs a
 * start that fails. Start sets up the services; after that _UpdateGameState is polled and moves
 * m_gameState on, from the catalogue download through the preloads to OnEngineInited. Both loading
 * stages share m_InitLoadProcess, which is reset in between. FindStartUpFailure reads the same
 * process and state to name a problem, and DiscardUpdatedResources deletes the downloaded files
 * that may have caused it.
 */
#include <algorithm>
#include <array>
#include <utility>

#include "bridge/EngineBridge.h"
#include "components/effects/Stage3DProxy.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/GlobalConfigIP.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonManager.h"
#include "kernel/data/GF.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/LoadProcess.h"
#include "resources/core/ResInfoResourceManager.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/update/VersionManager.h"
#include "runtime/core/Numbers.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/language/LanaguageLoadProcessSub.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/resources/FontConfigResource.h"
#include "ui/resources/FontResource.h"

namespace LightQz {
namespace {

// The names are looked up by the state's numeric value, so their order has to follow the
// enumeration.
std::string NameOf(eGameState state) {
    static constexpr std::array kNames = {"eUnInit",
                                          "eInitEngine",
                                          "eInitLogic",
                                          "eNetConnected",
                                          "eListenAdded",
                                          "eQuestDownLoadResinfo",
                                          "eQuestUpdateResVersion",
                                          "eQuestProLoadResource",
                                          "eInited"};
    // A negative state turns into a huge index here and so fails the range check too. State 3
    // gives "eNetConnected", whereas 9 is past the nine names and gives "9".
    const auto index = static_cast<std::size_t>(state);
    return index < kNames.size() ? kNames[index] : std::to_string(static_cast<int32_t>(state));
}

void LogStartUpTime(std::string_view text) {
    LDebug::Log(text, static_cast<float>(GF::RealTimer()), {}, 1);
}

/// The root of the paths of remote resources.
std::string RemoteResourceRoot() {
    if (GlobalConfig::UseDevelop() && runtime::Device::Current().platform == runtime::RunningPlatform::Editor) {
        return "Assets";
    }
    const std::string& address = GlobalConfigIP::s_IPAddress;
    // A numeric address is always reached over http; the configured scheme applies to host names
    // only.
    const std::string scheme = GlobalConfigIP::IsIP(address) ? "http" : GlobalConfigIP::s_IPScheme;
    const std::string server = scheme + "://" + address + ":" + GlobalConfigIP::s_IPPort;
    // The catalogue folder is added only if there is one, so the root never gains a trailing slash
    // from an empty setting.
    return GlobalConfigIP::s_ResCatalog.empty() ? server : server + "/" + GlobalConfigIP::s_ResCatalog;
}

/// Where a downloaded copy of the catalogue that start-up has requested would be, or "" if it has requested none.
std::string CachedCataloguePath() {
    const auto catalogue = ResourceSingleton::Inst->GetResInfoManager()->GetBaseResource();
    return catalogue != nullptr ? catalogue->GetResInfo()->GetWritablePath() : "";
}

/// A load process without resources never sets its done flag, so its steps alone decide.
bool ArePreloadsDone(const LoadProcess& process) {
    if (process.m_TotleDownLoadResNumber > 0) {
        return process.m_bDone;
    }
    // With no steps at all this is true, so an empty process does not hold up the start.
    return std::ranges::all_of(process.m_lstSubProcess, [](const auto& step) { return step->IsDone(); });
}

/// Renders the characters that a font's configuration lists. Returns false if the font or its configuration is missing.
bool WarmUpFont(int32_t id) {
    ResourceUse fontFile, configFile;
    fontFile.TakeExisting(id);
    // Fonts and configurations are paired by their distance from the start of their ranges. If
    // fonts began at 100 and configurations at 200, font 103 would use configuration 203.
    configFile.TakeExisting(id + DataConfig::s_FontTexStart - DataConfig::s_FontStart);
    const auto* config = dynamic_cast<const FontConfigResource*>(configFile.Get().get());
    // The cast of a null pointer is null as well, so a missing resource and one of another type
    // are both caught here.
    if (config == nullptr || dynamic_cast<const FontResource*>(fontFile.Get().get()) == nullptr) {
        return false;
    }
    // A font resource that has no runtime font still counts as present, so WarmUpFonts goes on to
    // the next id.
    if (auto* font = fontFile.Content<runtime::Font>()) {
        for (const FontConfigData& entry : config->Entries()) {
            entry.CacheFont(*font);
        }
    }
    return true;
}

void WarmUpFonts() {
    if (DataConfig::s_bStopPreLoadFontConfig || GlobalConfig::UseDevelop()) {
        return;
    }
    for (int32_t id = DataConfig::s_FontStart; id <= DataConfig::s_FontEnd; ++id) {
        // The ids are taken to be used without gaps, so the first one that is missing ends the
        // pass.
        if (!WarmUpFont(id)) {
            return;
        }
    }
}

}  // namespace

void EngineBridge::Start(std::string address) {
    LogStartUpTime("begin start time");
    GlobalConfig::SetTargetFPS(GlobalConfig::TargetFPS());
    // The server settings have to be in place before InitEngine, which builds Resource::s_FilePath
    // from them.
    SetFileServerIP(std::move(address));
    InitEngine();
    InitListeners();
    // Without a runtime there is nothing to download or preload, so the engine counts as ready at
    // once and the polled stages are skipped.
    if (!m_bNeedRuntime) {
        OnEngineInited();
    }
}

void EngineBridge::InitEngine() {
    GlobalConfig::s_EngineIsRuning = true;
    GlobalConfig::s_UseCombineEquipment = false;
    // The folders are registered only when InitSingleton reports true, since they use services
    // that must exist by then.
    if (Systems().InitSingleton()) {
        RegisterFolders();
    }
    // The handler captures this bridge and is stored in a static member, so it must not be called
    // once the bridge is gone.
    luaBridge::UIShowFacade::onWorldCovered = [this](bool isCovered) {
        isCovered ? DisableMonsterRendering() : EnableMonsterRendering();
    };
    Resource::s_FilePath = RemoteResourceRoot();
    Stage3DProxy::s_GlobleStage3D->SetDeviceReCreate(runtime::Bind<&EngineBridge::OnDeviceReCreate>(this));
}

// Makes at most one transition per call, because the branches exclude each other. From
// eListenAdded it therefore takes at least three calls to reach eInited. Once the engine is ready
// the method returns at once.
void EngineBridge::_UpdateGameState() {
    if (GlobalConfig::s_EngineInited) {
        return;
    }
    // m_LoggameState remembers the last state written, so each change is logged once and not on
    // every poll.
    if (m_gameState != m_LoggameState) {
        LDebug::Log("Engine Initing ", NameOf(m_gameState) + " " + runtime::ToText(static_cast<float>(GF::RealTimer())),
                    {}, 2);
        m_LoggameState = m_gameState;
    }
    m_InitLoadProcess->GetPercent();  // This call updates the done flag.

    if (m_gameState == eGameState::eListenAdded) {
        LogStartUpTime("begin InitLoadResinfo time");
        InitLoadResinfo();
    } else if (m_gameState == eGameState::eQuestDownLoadResinfo && m_InitLoadProcess->m_bDone) {
        LogStartUpTime("begin InitPreLoadResource time");
        // This waits for the finished catalogue, since the font ranges are looked up in it.
        InitPreLoadResource();
    } else if (m_gameState == eGameState::eQuestProLoadResource && ArePreloadsDone(*m_InitLoadProcess)) {
        LogStartUpTime("begin OnEngineInited time");
        OnEngineInited();
    }
}

void EngineBridge::InitLoadResinfo() {
    m_InitLoadProcess->QuestResFileDown("LoadResInfo");
    m_gameState = eGameState::eQuestDownLoadResinfo;
    LDebug::Log("Begin InitLoadResinfo");
}

void EngineBridge::InitPreLoadResource() {
    LDebug::Log("Begin InitLoadResinfo");
    // The process has just finished the catalogue and is used again, so it is reset before the
    // first preload is added.
    m_InitLoadProcess->ResetLoadProcess();

    // The version service loads these again after a resource update.
    const auto preload = [this](bool wanted, int32_t id, int32_t weight, const char* description) {
        if (wanted) {
            m_InitLoadProcess->AddNeedDownLoadResources(id, weight, false, {}, description);
            VersionManager::Inst->AddPreLoadResId(id);
        }
    };
    // The CSV data is preloaded only when Lua scripts are off and loading it at the start is
    // enabled.
    preload(!GlobalConfig::s_UseLuaScript && GlobalConfig::s_CsvDataLoadAndInit, DataConfig::s_CsvDataID, 0, "LoadCsv");
    PreLoadFonts();
    preload(!DataConfig::s_bStopPreLoadAnimEvent, DataConfig::s_AnimEventID, 1, "LoadAnimationEvent");
    preload(!DataConfig::s_bStopPreLoadElementCombineRes, DataConfig::s_ElementCombineResID, 1, "LoadElement");
    preload(!DataConfig::s_bStopPreLoadTerrainElementRes, DataConfig::s_TerrainElementID, 1, "loadTerrainElement");
    preload(!DataConfig::s_bStopPreLoadCCEventRes, DataConfig::s_ConcomiID, 1, "LoadConcomitant");
    preload(!DataConfig::s_bStopPreLoadSoundConfigRes && !GlobalConfig::UseDevelop(), DataConfig::s_SoundConfigID, 1,
            "LoadSoundConfig");
    preload(!DataConfig::s_bStopPreLoadEnv, DataConfig::s_EnvID, 1, "LoadEnvironment");
    preload(true, DataConfig::s_FloatString, 2, "LoadFloatString");

    m_gameState = eGameState::eQuestProLoadResource;
}

// Chooses between two sources of fonts. With a current language, one shared step goes to both the
// load process and the version service. Without one, the fixed id ranges are queued, though not in
// development mode, where no font is preloaded.
void EngineBridge::PreLoadFonts() {
    if (DataConfig::s_bStopPreLoadFontConfig) {
        return;
    }
    if (const std::string& language = LanguageSingleton::Inst->GetCurLanguage(); !language.empty()) {
        const auto step = std::make_shared<LanaguageLoadProcessSub>(language);
        m_InitLoadProcess->AddSubProcess(step);
        VersionManager::Inst->AddPreLoadProcess(step);
    } else if (!GlobalConfig::UseDevelop()) {
        PreLoadIdRange(DataConfig::s_FontStart, DataConfig::s_FontEnd, "LoadFont");
        PreLoadIdRange(DataConfig::s_FontTexStart, DataConfig::s_FontTexEnd, "LoadFontConfig");
    }
}

void EngineBridge::PreLoadIdRange(int32_t first, int32_t last, const char* description) {
    const auto catalogue = CsvWrapperManager::Inst->GetCsv<AllResinfo_Csv>(eAllCSV::eResinfo);
    // The range ends early at the first id without a catalogue row: for 10 to 14 with no row for
    // 12, only 10 and 11 are queued. Without a catalogue nothing is.
    for (int32_t id = first; id <= last && catalogue != nullptr && catalogue->GetResInfo(id) != nullptr; ++id) {
        m_InitLoadProcess->AddNeedDownLoadResources(id, 0, false, {}, description);
    }
}

void EngineBridge::OnEngineInited() {
    // This flag comes first: it stops _UpdateGameState from making further transitions and makes
    // FindStartUpFailure report nothing from here on.
    GlobalConfig::s_EngineInited = true;
    m_gameState = eGameState::eInited;
    Systems().OnEngineInitedAndProLoadResLoaded();
    RenderConfig::OnSize(static_cast<float>(runtime::Screen::Width()), static_cast<float>(runtime::Screen::Height()));
    // The services receive the size held by RenderConfig, not the raw screen size, so OnSize has
    // to run before this call.
    Systems().OnReSize(static_cast<float>(RenderConfig::Width), static_cast<float>(RenderConfig::Height));
    LDebug::Log("Engine Started!", {}, {}, 3);
    SetEnegineQuality(GlobalConfig::s_DefaultEngineQuality);
    // The member is emptied before the callback runs, so the callback fires once per start and may
    // itself store a new one.
    if (const auto started = std::exchange(m_EngineStarted, nullptr)) {
        started();
    }

    // Removing the handler first keeps a second start from adding it twice.
    runtime::FrameLoop::LowMemory().Remove(runtime::Bind<&EngineBridge::OnLowMemoryCallback>(this));
    runtime::FrameLoop::LowMemory().Add(runtime::Bind<&EngineBridge::OnLowMemoryCallback>(this));
    WarmUpFonts();
}

// Checks from the general to the particular: an error of the whole process, then a single failed
// resource, then a catalogue that does not list itself. The first match supplies the message; no
// value means that no failure is known, which is also the answer while loading goes on.
std::optional<std::string> EngineBridge::FindStartUpFailure() const {
    if (GlobalConfig::s_EngineInited) {
        return std::nullopt;
    }
    if (!m_InitLoadProcess->Error().empty()) {
        return "The engine cannot start: " + m_InitLoadProcess->Error();
    }
    if (const NeedLoadResource* failed = m_InitLoadProcess->FindFailed()) {
        return "The engine cannot start: resource " + std::to_string(failed->uID) + " (" + failed->strInfo +
               ") is missing or damaged.";
    }
    // The catalogue is examined only in the preload state, because before that its rows may simply
    // not have been loaded yet. The file test limits the message to a downloaded copy.
    if (m_gameState == eGameState::eQuestProLoadResource && !GlobalConfig::UseDevelop() &&
        ResourceSingleton::Inst->CheckResInfo(DataConfig::s_Resinfo) == nullptr &&
        runtime::Files::Exists(CachedCataloguePath())) {
        return "The engine cannot start: the downloaded catalogue has no row for itself.";
    }
    return std::nullopt;
}

bool EngineBridge::DiscardUpdatedResources() {
    // The versions go first: without them, a start never looks for the other files.
    bool discarded = VersionManager::Inst->DeleteVersion();
    // The operator |= always evaluates its right side, so every deletion is tried even after one
    // has succeeded; || would skip the rest. The result is true if at least one of them reported
    // success.
    discarded |= runtime::Files::Delete(CachedCataloguePath());
    if (const NeedLoadResource* failed = m_InitLoadProcess->FindFailed()) {
        discarded |= runtime::Files::Delete(failed->res->GetResInfo()->GetWritablePath());
    }
    return discarded;
}

}  // namespace LightQz
