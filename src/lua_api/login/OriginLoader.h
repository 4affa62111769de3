#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/scene/Component.h"
#include "runtime/scene/Routine.h"

namespace runtime {
class Bundle;
}

namespace OriginLoad {

using LoadSceneCallback = std::function<void()>;

/// Loads, unloads and updates the login scene over several frames. `OriginSceneManager` puts it on the application's
/// root node and starts its routines. A request that arrives while a load or an unload is running is refused.
///
/// A scene consists of "scenes/NAME.assetbundle" and the optional "scenes/NAME_data.assetbundle", whose first asset is
/// a template with `SceneData`. A file in the writable folder takes precedence over the one in the package.
class OriginLoader final : public runtime::Behaviour {
public:
    /// Replaces the loaded scene. `completed` is called whether or not the scene could be loaded, but not for a
    /// request that is refused.
    runtime::Steps LoadScene(std::string name, LoadSceneCallback completed);
    runtime::Steps UnloadScene();
    /// Downloads the scene bundle into the writable folder. A failed download keeps the stored one, unless the server
    /// no longer has the file.
    runtime::Steps UpdateScene(std::string url, std::string name, LoadSceneCallback completed);

    /// The full paths of all files below a folder. Those of the subfolders come first.
    static std::vector<std::string> FindFile(std::string_view folder);

    static void Describe(runtime::TypeInfo<OriginLoader>& type);

protected:
    void OnNodeDestroyed() override;

private:
    runtime::Steps LoadSceneABAsync(std::string path, LoadSceneCallback completed, std::string name);
    bool OpenScene(const std::string& name);
    void ApplyDataBundle();

    bool _loading = false;
    bool _isDispossing = false;
    // A bundle that was opened through a descrambling stream owns that stream.
    runtime::Ref<runtime::Bundle> _sceneBundle, _dataBundle;
    runtime::Ref<runtime::Node> _dataObj;
    std::string _currSceneName, _toLoadSceneName;
};

}  // namespace OriginLoad
