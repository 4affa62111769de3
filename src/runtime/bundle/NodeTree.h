#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Object.h"

// The JSON form of a node tree. The text is the root node. Every member is optional, except "type" of a component.
//
//     {
//       "name": "login", "active": true, "layer": 5, "tag": "",
//       "position": [0, 0, 0], "rotation": [0, 0, 0], "scale": [1, 1, 1],
//       "components": [{"type": "NativeEngine.MeshRenderer", "fields": {"sharedMaterial": {"material": "skin"}}}],
//       "children": [{"name": "button"}],
//       "materials": {
//         "skin": {
//           "shader": "Unlit/Transparent", "queue": 3000, "keywords": ["SOFT"],
//           "floats": {"_Cutoff": 0.5}, "vectors": {"_Color": [1, 1, 1, 1], "_MainTex_ST": [1, 1, 0, 0]},
//           "textures": {"_MainTex": {"asset": "skin.png"}}
//         }
//       }
//     }
//
// Nodes: the placement is local and "rotation" is in Euler degrees. A node without "layer" is on the layer of its
// parent. The root is named after the asset unless it has a "name". Only the root has "materials".
//
// Components: "type" is the full name and "fields" are the fields that the class registers in `Describe`. Fields are
// set in the order of that description, after all nodes and components of the tree exist and before any hook runs.
//
// Field values:
//     numbers, booleans, strings   as themselves
//     enumerations                 by name or by number
//     lists                        as arrays; {} is an empty list, too
//     records                      as objects, or as arrays of the first fields in order: {"x": 1, "y": 2} or [1, 2]
//     references                   "a/b"                             a node of this tree by its path; "" is the root
//                                  {"asset": "atlas"}                an asset of this bundle, else of another open one
//                                  {"asset": "atlas", "path": "a/b"} a node of that asset's tree
//                                  {"material": "skin"}              a material of this tree
//                                  {"primitive": 3}                  a shared mesh, see `Mesh::Primitive`
// Where a reference names a node and the field needs a component, it is the node's first component of that type. Add
// "type" to choose a derived type: {"path": "a/b", "type": "NativeEngine.Camera"}.
//
// An asset that no open bundle has is logged and leaves the reference null. Any other fault, such as an unknown type,
// field or node path, fails the whole tree. A tree can be about 45 nodes deep.

namespace runtime {

class Node;

/// Returns the asset of that name, or null.
using AssetFinder = std::function<Object*(const std::string& name)>;

/// Builds the tree on `root`, which must not be active in the scene, and returns the value of the root's "active".
/// `Bundle` calls it. The materials of the tree are appended to `materials`. A fault throws, usually ParseError
/// with its position; the caller must then destroy the root.
bool BuildNodeTree(std::string_view text, Node& root, const AssetFinder& findAsset,
                   std::vector<Ref<Object>>& materials);

}  // namespace runtime
