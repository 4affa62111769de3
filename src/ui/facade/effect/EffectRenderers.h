#pragma once

#include <vector>

namespace runtime {
class Node;
class Renderer;
}  // namespace runtime

namespace LightQz {

/// Returns the renderers of an effect, which are those at and below the node, including inactive ones. From now on they
/// fade with their panel. A transparent widget above them, such as a click area, does not hide them.
std::vector<runtime::Renderer*> EffectRenderers(const runtime::Node& node);

}  // namespace LightQz
