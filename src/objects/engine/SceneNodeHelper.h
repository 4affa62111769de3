#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>

#include "kernel/data/WorldType.h"
#include "objects/engine/BoneName.h"
#include "runtime/math/Shapes.h"

namespace runtime {
class Renderer;
class SkinnedRenderer;
class Transform;
}  // namespace runtime

namespace LightQz {

/// Operations on scene nodes that engine objects, displays and cut scenes share.
class SceneNodeHelper {
public:
    using BoneNames = std::span<const std::string>;
    using BoneTransforms = std::span<const runtime::Ref<runtime::Transform>>;

    /// Creates a node with an option component. `nNeedRender` is 0 for no renderer, 1 for a skinned and 2 for a plain
    /// one; `nNeedAni` is 1 for a clip player and 2 for an animator; `nBoundType` is 1 for a pick box, 2 for a pick
    /// sphere and 3 for a 2D box collider.
    static runtime::Node* CreateSceneNode(std::string_view name, uint32_t ROVMask, eWorldType world,
                                          int32_t nNeedRender, int32_t nNeedAni, bool bDefaultShow, int32_t nBoundType);
    static void InitSceneNode(runtime::Node& node, uint32_t ROVMask, eWorldType world, int32_t nNeedRender,
                              int32_t nNeedAni, bool bDefaultShow, int32_t nBoundType);
    /// Adds an option component unless the node has one.
    static void CheckTemplate(runtime::Node& node);

    // These treat the node and all its descendants.
    static void UpdateActive(runtime::Node& node, bool active);
    static void SetVisible(runtime::Node& node, bool visible);
    static void SetSceneNodeToLayer(runtime::Node& node, eCullLayerDefine layer);
    /// Passes over the inactive descendants.
    static void SetActiveNodesToLayer(runtime::Node& node, eCullLayerDefine layer);
    /// Warns and returns null unless there is exactly one renderer.
    static runtime::Renderer* GetSoloRenderer(runtime::Node& node);
    /// The longest playing time of the animators and particle systems, in seconds.
    static float GetEffectTimeLen(runtime::Node& node);

    // These search the descendants, depth first. A later node replaces an earlier one of the same name.
    /// Stores the nodes that are named after a bone slot.
    static void GetBones(SlotNodes& bones, runtime::Node& node);
    static void GetNonRendererTransform(runtime::Node& node, std::map<std::string, runtime::Transform*>& transforms);

    /// Fills the suit-part slots from the direct children whose names contain a part's name, and empties all other
    /// slots. Returns whether there was a part.
    static bool FindAllSuitPart(runtime::Node& node, SlotNodes& parts);
    /// Gives the model's part in slot `index` the mesh and the material of the suit's part, and keeps its colour.
    /// The two lists are the model's skeleton, as its option component has cached it.
    static bool ChangeSuit(const SlotNodes& suitParts, const SlotNodes& modelParts, int32_t index, runtime::Node& model,
                           BoneNames boneNames, BoneTransforms bones, bool bShow);
    /// Binds `dst` to the bones of the skeleton that are named like those of `src`. A missing bone is logged and left
    /// out.
    static void ChangeBones(runtime::SkinnedRenderer* src, runtime::SkinnedRenderer* dst, BoneNames boneNames,
                            BoneTransforms bones);

    static void AddChild(runtime::Node* parent, runtime::Node& child, bool worldPositionStays);
    // These also keep the parent's list of attached option components.
    static void AddUIChild(runtime::Node& parent, runtime::Node& child, bool worldPositionStays);
    static void RemoveUIChild(runtime::Node& parent, runtime::Node& child);
    static runtime::Vec3 GetScenePosition(const runtime::Node& node);
    /// Makes the transform count as changed.
    static void InvalidateTransform(runtime::Transform& transform);
    static void SetCastDistortion(runtime::Node& node, bool distortion);

    // Debug boxes, which are children of the node.
    static runtime::Node* ShowBound(runtime::Node& node, const runtime::Bounds& bounds);
    static void ShowVisibleBound(runtime::Node& node);
    static void ShowPhysicalBound(runtime::Node& node);
    /// Sets the node's box collider, or its circle collider in the ball game.
    static void SetColliderSize(runtime::Node& node, runtime::Vec3 center, runtime::Vec3 size);
    /// The ray of the world's camera through a screen point. Throws NullReferenceError if the world has no camera.
    static runtime::Ray CameraRayDirty(runtime::Vec3 screenPoint, eWorldType world);

    /// -1 for a name that is not that of a texture slot.
    static int32_t TextureName2ID(std::string_view name);
    /// "_MainTex" for a number outside the slots.
    static std::string_view TextureID2Name(int32_t textureId);
    /// The resource of an animation of a model, or 0.
    static int32_t GetAnimationResId(int32_t displayResId, int32_t aniId);
};

}  // namespace LightQz
