/*
 * Brings a scene in from its bundle and takes it out again, in routines that give up the frame
 * while they wait. `LoadScene` first waits for the old scene's unload, then opens the bundle, the
 * scene and the optional data bundle, and calls back at the end. `_loading` and `_isDispossing`
 * span those waits and keep loads and unloads from overlapping, while `_currSceneName` stays
 * filled until an unload has ended. An update works on files alone and looks at neither flag.
 */
#include "lua_api/login/OriginLoader.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "host/config/BuildConfig.h"
#include "host/util/CLog.h"
#include "kernel/data/EnginePlatform.h"
#include "lua_api/login/OriginSceneManager.h"
#include "lua_api/login/SceneData.h"
#include "resources/download/ABFileStream.h"
#include "resources/download/EncryptResInfo.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/core/Log.h"
#include "runtime/net/WebRequest.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Scene.h"

namespace OriginLoad {

using LightQz::ABFileStream;
using runtime::Bundle;
using runtime::Files;
using runtime::Log;
using ZUroz::CLog;

static const runtime::Described<OriginLoader> describedOriginLoader;

namespace {

constexpr int32_t kHttpNotFound = 404;

std::string FlagText(bool flag) {
    return flag ? "True" : "False";
}

/// Returns an empty path for a name that would lead out of the folder.
std::string FindSceneBundle(const std::string& name) {
    using LightQz::EncryptResInfo;
    const std::string file =
        EncryptResInfo::GetEncodeStr("scenes") + "/" + EncryptResInfo::GetEncodeStr(name) + ".assetbundle";
    try {
        const std::string updated = Files::Inside(Files::PersistentFolder(), file);
        if (Files::Exists(updated)) {
            return updated;
        }
    } catch (const runtime::IoError&) {
        Log::Caught("Finding the scene " + name);
        return "";
    }
    // The path is returned whether or not the file exists, so callers must cope with a missing
    // file. `ApplyDataBundle` tests for it, and a scene load fails when no bundle opens.
    const std::string shipped = Files::StreamingFolder() + "/" + file;
    CLog::Info("KeyLog LoadScene streaming path:" + shipped + " exists:" + FlagText(Files::Exists(shipped)));
    return shipped;
}

/// Returns null if the file cannot be opened.
std::shared_ptr<ABFileStream> OpenDescrambled(const std::string& path) {
    try {
        return std::make_shared<ABFileStream>(path);
    } catch (const runtime::IoError&) {
        return nullptr;
    }
}

runtime::Wait UntilSceneIsGone(const std::string& name) {
    // The name is copied, because the test still runs in later frames, after this function has
    // returned.
    const auto isGone = [name] {
        return std::ranges::none_of(runtime::Scene::All(),
                                    [&name](const runtime::Scene* scene) { return scene->Name() == name; });
    };
    return runtime::UntilTrue(isGone);
}

void UnloadWithObjects(runtime::Ref<Bundle>& bundle) {
    if (const runtime::Ref<Bundle> open = std::exchange(bundle, nullptr)) {
        open->Unload(true);
    }
}

}  // namespace

void OriginLoader::Describe(runtime::TypeInfo<OriginLoader>& type) {
    type.Name("OriginLoad.OriginLoader").Base<runtime::Behaviour>();
}

void OriginLoader::OnNodeDestroyed() {
    OriginSceneManager::Reset();
}

runtime::Steps OriginLoader::LoadScene(std::string name, LoadSceneCallback completed) {
    // This test comes first, because a scene that is being unloaded must not be reported as loaded.
    if (_isDispossing) {
        Log::Error("正在卸载场景" + _currSceneName + "中..，无法加载场景：" + name);
        co_return;
    }
    // An empty name ends here too while no scene is loaded, since `_currSceneName` is then empty
    // as well.
    if (name == _currSceneName) {
        CLog::Info("KeyLog LoadScene _currSceneName == name :" + name);
        completed();
        co_return;
    }
    if (_loading) {
        Log::Error("已经有场景：" + _toLoadSceneName + "在加载了， 无法加载场景：" + name);
        co_return;
    }
    _toLoadSceneName = name;
    if (!_currSceneName.empty()) {
        // The unload must end first: it reads `_currSceneName` and `_sceneBundle` after its own
        // wait, and the new load overwrites both. Both flags are false at this point, so it is not
        // refused.
        const runtime::Routine unloading = StartRoutine(this, UnloadScene());
        co_yield UntilEnded(unloading);
    }

    using LightQz::EnginePlatform;
    const auto platform = EnginePlatform::GetEnginePlatformFromNative(runtime::Device::Current().platform);
    CLog::Info("KeyLog LoadScene platform" + std::string(EnginePlatform::GetPlatformName(platform)));
    if (ZUroz::BuildConfig::IsEditor()) {
        // The editor opens the scene by name, without a bundle, so no data bundle is applied
        // either.
        OpenScene(name);
        completed();
        co_return;
    }
    const std::string path = FindSceneBundle(name);
    CLog::Info("KeyLog LoadScene realPath" + path);
    const runtime::Routine loading = StartRoutine(this, LoadSceneABAsync(path, completed, name));
    co_yield UntilEnded(loading);
}

runtime::Steps OriginLoader::LoadSceneABAsync(std::string path, LoadSceneCallback completed, std::string name) {
    _loading = true;
    CLog::Info("KeyLog loadScene requst" + path + "  loadingName:" + name);
    const auto request =
        ABFileStream::IsNeeded() ? Bundle::FromStreamAsync(OpenDescrambled(path)) : Bundle::FromFileAsync(path);
    co_yield UntilDone(request);
    _sceneBundle = request->GetBundle();
    CLog::Info("KeyLog loadScene bundle:" + (_sceneBundle ? _sceneBundle->Name() : std::string("null")));

    if (_sceneBundle && OpenScene(name)) {
        ApplyDataBundle();
    } else {
        // If the bundle opened but the scene did not, this is the last chance to release it,
        // because `UnloadScene` refuses while `_currSceneName` is empty.
        UnloadWithObjects(_sceneBundle);
        Log::Error("加载场景资源失败：" + path);
    }
    // Cleared before the callback, so that a load or unload requested from there is not refused.
    _loading = false;
    completed();
}

/// Returns false, with no scene loaded, if the scene is unknown or damaged.
bool OriginLoader::OpenScene(const std::string& name) {
    _currSceneName = name;
    try {
        runtime::Scene::LoadAdditive(name);
        return true;
    } catch (...) {
        Log::Caught("Loading the scene " + name);
        _currSceneName.clear();
        return false;
    }
}

void OriginLoader::ApplyDataBundle() {
    // For the scene "login", this looks up "login_data". The bundle is optional, so a missing file
    // is no error.
    const std::string path = FindSceneBundle(_toLoadSceneName + "_data");
    if (!Files::Exists(path)) {
        return;
    }
    _dataBundle = ABFileStream::IsNeeded() ? Bundle::FromStream(OpenDescrambled(path)) : Bundle::FromFile(path);
    if (!_dataBundle || _dataBundle->Names().empty()) {
        return;
    }
    if (auto* original = _dataBundle->Load<runtime::Node>(_dataBundle->Names().front())) {
        // Clone and bundle are kept in fields, since `UnloadScene` has to release both.
        _dataObj = Clone(original);
        if (const SceneData* data = _dataObj ? _dataObj->Get<SceneData>() : nullptr) {
            data->ApplyData();
        }
    }
}

runtime::Steps OriginLoader::UnloadScene() {
    if (_currSceneName.empty()) {
        Log::Error("要卸载的场景名字为空！");
        co_return;
    }
    if (_loading || _isDispossing) {
        Log::Error("卸载场景异常！ loading:" + FlagText(_loading) + "  _isDispossing:" + FlagText(_isDispossing) +
                   " _currSceneName:" + _currSceneName + " _toLoadSceneName:" + _toLoadSceneName);
        co_return;
    }
    _isDispossing = true;
    CLog::Info("KeyLog UnloadScene:" + _currSceneName);
    // The order matters: the clone goes before the bundle that its template came from, and the
    // controller silences its animators before the scene is taken down.
    Destroy(std::exchange(_dataObj, nullptr).Get());
    UnloadWithObjects(_dataBundle);
    OriginSceneManager::GetIns().DestoryActionController();

    runtime::Scene::UnloadAsync(_currSceneName);
    co_yield UntilSceneIsGone(_currSceneName);

    CLog::Info("KeyLog UnloadScene " + _currSceneName + " succ");
    // The bundle goes together with the objects loaded from it, so it may be released only once
    // the scene that uses them is gone.
    UnloadWithObjects(_sceneBundle);
    _currSceneName.clear();
    _isDispossing = false;
}

runtime::Steps OriginLoader::UpdateScene(std::string url, std::string name, LoadSceneCallback completed) {
    const std::string file = "scenes/" + name + ".assetbundle";
    const auto request = runtime::WebRequest::Get(url + "/" + file);
    request->Send();
    co_yield UntilDone(request);
    try {
        const std::string stored = Files::Inside(Files::PersistentFolder(), file);
        // A failure with status 404 deletes the stored file, whereas one with 500 leaves it as it
        // is. In each case, and after a file error, `completed` is still called.
        if (!request->Failed()) {
            Files::Write(stored, request->Bytes());
        } else if (request->Status() == kHttpNotFound) {
            Files::Delete(stored);  // A withdrawn update gives way to the scene in the package.
        }
    } catch (const runtime::IoError&) {
        Log::Caught("Updating the scene " + name);
    }
    if (completed) {
        completed();
    }
}

std::vector<std::string> OriginLoader::FindFile(std::string_view folder) {
    std::vector<std::string> files;
    const auto append = [&files](const std::vector<std::string>& more) {
        files.insert(files.end(), more.begin(), more.end());
    };
    // With a file a and a subfolder s that holds b, the result is b and then a, since each call
    // lists its subfolders first.
    for (const std::string& subfolder : Files::ListFolders(folder)) {
        append(FindFile(subfolder));
    }
    append(Files::List(folder));
    return files;
}

}  // namespace OriginLoad
