#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace runtime {
class Material;
class Node;
}  // namespace runtime

namespace LightQz {

/// Helpers that the effect components share.
struct EffectCommon {
    /// The names from the root down to the node, joined by "/".
    static std::string F_GetPath(const runtime::Node& node);
    /// The own material of the node's mesh renderer, or else of its skinned renderer, or null.
    static runtime::Material* FindOwnMaterial(runtime::Node& node);
    /// The sorted paths of the files with this extension below a folder of the shipped content. A relative path starts
    /// with the name of the content folder. Throws IoError if `folder` leads out of the content.
    static std::vector<std::string> GetFileList(std::string_view folder, std::string_view extension, bool relative);
};

}  // namespace LightQz
