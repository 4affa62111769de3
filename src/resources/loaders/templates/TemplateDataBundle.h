#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "resources/loaders/templates/IEngineObjectConstructor.h"
#include "resources/loaders/templates/JointConstructor.h"

namespace LightQz {

class Resource;

/// The stored data of one node of a template.
struct SceneNodeConstructor {
    /// Names and places the node, and returns its transform. The node gets `layer`, not the stored one.
    runtime::Transform& Instantiate(runtime::Node& node, eCullLayerDefine layer) const;
    /// Moves the node below its parent, if the master copy has that.
    void CombineInstantiates(const InstantiatedObjects& master) const;

    int32_t nObjectId = -1;   // The object id of the transform, by which everything else names the node.
    int32_t nParentId = -1;   // -1 for the root.
    int32_t nGameObjId = -1;  // The object id of the node itself.
    int32_t nNativeLayer = -1;
    std::string sName;
    runtime::Vec3 vPosition, vRotation, vScale;  // The rotation is in Euler degrees.
    bool bIsActive = true;
};

/// Another template, of which every instance gets an instance below one of its nodes.
struct SplitReferenceConstructor {
    /// Returns the root of the new instance. Logs and returns null if the parent is missing.
    runtime::Node* HangObject(const InstantiatedObjects& instance, eCullLayerDefine layer) const;

    int32_t nObjectId = -1;
    int32_t nParentId = -1;
    std::weak_ptr<Resource> rTemplateRes;
};

/// Another template, of which every instance gets an instance below one of its bones.
struct SplitReferInJointConstructor {
    /// Returns the root of the new instance. It stays at the top level if the path is empty or names no bone.
    runtime::Node* HangObject(const InstantiatedObjects& instance, eCullLayerDefine layer) const;

    std::string sPath;  // As in `JointInstanceBundle::vPaths`.
    std::weak_ptr<Resource> rTemplateRes;
};

/// A parsed template. A `TemplateLoader` fills and owns it, and `TemplateMaster` builds nodes from it.
struct TemplateDataBundle {
    /// The runtime walks node trees recursively, so the depth of a stored tree is limited.
    static constexpr int32_t kMaxDepth = 512;

    /// The node whose transform has this object id, or null.
    const SceneNodeConstructor* FindNode(int32_t objectId) const;
    /// Whether a master copy can be built: the root exists, and no chain of parents is circular or too long.
    bool IsTree() const;
    /// Resolves the resource ids of all components, for a template that was read without its related resources. Returns
    /// false at the first one that is missing.
    bool LoadRelativeResource(const RelatedResources& resources);
    /// Releases what the component constructors own, and removes them.
    void DestroyComponents();

    int32_t nTemplateRootId = -1;
    int32_t nBoneRootId = -1;  // The node named "bip001", or -1.
    bool bIsNativeCombined = false;

    std::vector<SceneNodeConstructor> vTansformsData;         // In stream order.
    std::unordered_map<int32_t, std::size_t> dTansformsData;  // The index in that list, by object id.

    std::vector<std::unique_ptr<IEngineObjectConstructor>> vComponentsData;              // In stream order.
    std::unordered_map<int32_t, std::vector<IEngineObjectConstructor*>> dComponentData;  // By the node's object id.

    JointConstructor jointData;  // It has no bones if the template has no joint section.
    std::vector<SplitReferenceConstructor> vReferenceConstructor;
    std::vector<SplitReferInJointConstructor> vReferInJointConstructor;
};

}  // namespace LightQz
