#include "render/effects/control/EffectCommon.h"

#include "runtime/core/Text.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/platform/Files.h"

namespace LightQz {

std::string EffectCommon::F_GetPath(const runtime::Node& node) {
    return node.Path();
}

runtime::Material* EffectCommon::FindOwnMaterial(runtime::Node& node) {
    runtime::Renderer* renderer = node.Get<runtime::MeshRenderer>();
    if (renderer == nullptr) {
        renderer = node.Get<runtime::SkinnedRenderer>();
    }
    return renderer != nullptr ? renderer->OwnMaterial() : nullptr;
}

std::vector<std::string> EffectCommon::GetFileList(std::string_view folder, std::string_view extension, bool relative) {
    const std::string& dataFolder = runtime::Files::StreamingFolder();
    const std::size_t start = relative ? dataFolder.rfind('/') + 1 : 0;
    std::vector<std::string> paths;
    for (const std::string& path : runtime::Files::List(runtime::Files::Inside(dataFolder, folder), true)) {
        if (path.ends_with(extension)) {
            paths.push_back(runtime::text::Replace(path.substr(start), "\\", "/"));
        }
    }
    return paths;
}

}  // namespace LightQz
