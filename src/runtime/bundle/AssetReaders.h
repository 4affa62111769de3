#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "runtime/bundle/NodeTree.h"

// The stored forms of sprites, clips, animator controllers and meshes. `Bundle` calls these readers. A fault throws,
// usually ParseError.
//
// All but meshes are JSON. Their values follow the rules of NodeTree.h, but a reference can only be
// {"asset": NAME}. AnimationClip.h lists the properties that a curve can animate.
//
//     {
//       "wrapMode": "Loop", "frameRate": 30,
//       "curves": [
//         {"path": "arm", "type": "NativeEngine.Transform", "property": "m_LocalPosition.x",
//          "keys": [[TIME, VALUE, IN_TANGENT, OUT_TANGENT]]},
//         {"type": "NativeEngine.SpriteRenderer", "property": "m_Sprite", "objects": [[TIME, {"asset": "step"}]]}
//       ]
//     }
//
// A layer of a controller starts in its first state. Transitions name states and parameters by their indexes, and a
// behaviour is the full name of a type derived from `StateBehaviour`.
//
//     {
//       "parameters": [["mood", 0]],
//       "layers": [{"weight": 1, "states": [
//         {"name": "idle", "clip": {"asset": "idle"}, "transitions": [{"to": 1, "parameter": 0, "value": 2}]},
//         {"name": "wave", "speed": 2, "transitions": [{"to": 0, "atEnd": true}], "behaviours": ["Game.WaveAct"]}
//       ]}]
//     }
//
// An override controller copies its base and replaces the clips that it names.
//
//     {"base": {"asset": "directions"}, "clips": [["idle", {"asset": "idle_armed"}]]}
//
// A timeline starts its clips at their times, in seconds. "type" is the full name of a type derived from
// `TimelineClip`.
//
//     {"clips": [{"start": 0.5, "length": 1, "clip": {"type": "ZUroz.UI.TweenPosAsset", "fields": {"tp": "slide"}}}]}
//
// The rectangle of a sprite is in pixels from the bottom left, and by default the whole texture.
//
//     {"texture": {"asset": "hero"}, "rect": [0, 0, 64, 96], "pivot": [0.5, 0], "pixelsPerUnit": 64}
//
// A mesh is ten arrays. Each is a 32-bit count followed by its elements, which consist of 32-bit little-endian floats
// and integers. A channel that the mesh lacks has the count 0.
//
//     positions, normals     3 floats each
//     tangents, colours      4 floats each
//     uv sets 0, 1 and 2     2 floats each
//     bone weights           4 bone indexes, then 4 weights
//     bind poses             16 floats each, column by column
//     triangles              one vertex index each

namespace runtime {

class AnimationClip;
class AnimatorController;
class AnimatorOverrideController;
class Mesh;
class Sprite;
class Timeline;

void ReadClip(std::string_view text, AnimationClip& clip, const AssetFinder& findAsset);
/// The behaviours of the states are appended to `created`.
void ReadController(std::string_view text, AnimatorController& controller, const AssetFinder& findAsset,
                    std::vector<Ref<Object>>& created);
void ReadOverrideController(std::string_view text, AnimatorOverrideController& controller,
                            const AssetFinder& findAsset);
/// The clips of the timeline are appended to `created`.
void ReadTimeline(std::string_view text, Timeline& timeline, const AssetFinder& findAsset,
                  std::vector<Ref<Object>>& created);
void ReadSprite(std::string_view text, Sprite& sprite, const AssetFinder& findAsset);
void ReadMesh(std::span<const uint8_t> bytes, Mesh& mesh);

}  // namespace runtime
