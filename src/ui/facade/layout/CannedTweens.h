#pragma once

#include <cstdint>
#include <span>

#include "runtime/math/Vectors.h"

namespace runtime {
class Node;
}

/// Ready-made animations of UI nodes, which the scripts start through `UIUtilBridge`. Flying nodes are children of the
/// drag-and-drop root, so that they are drawn above all views. Without that root they throw NullReferenceError.
namespace luaBridge::CannedTweens {

/// Flies the node from the centre of the screen to a world position, and then destroys the UI instance `findId`.
void FlyToPosTween(runtime::Node& node, int32_t findId, runtime::Vec3 to);
/// Flies a copy of the node to the target, and then destroys the copy.
void FlyToPosTweenClone(runtime::Node& node, const runtime::Node& target);
/// Gathers copies of the nodes at the centre of the screen. From there they fly to the target, fading and shrinking.
void FlyToPosTweenArrClone(std::span<runtime::Node* const> nodes, runtime::Node& target);
/// Enlarges the node and lets it bounce back to the scale 1, in `time` seconds altogether.
void ShakeGo(runtime::Node& node, float time);

}  // namespace luaBridge::CannedTweens
