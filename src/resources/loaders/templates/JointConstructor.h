#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "runtime/core/Object.h"
#include "runtime/math/Rotation.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Node;
class Transform;
}  // namespace runtime

namespace LightQz {

/// One bone as the joint section stores it, with its placement relative to its parent.
struct BoneNodeData {
    std::string name;
    int32_t parentIndex = -1;  // -1 for a root
    runtime::Vec3 position;
    runtime::Quat rotation = runtime::kNoRotation;
    runtime::Vec3 scale{1, 1, 1};
    std::vector<int32_t> children;  // Bone indices, filled by `JointConstructor::SetBones`.
};

/// The nodes of a skeleton, by bone index. A bone that is not connected to the root has no transform.
struct JointInstanceBundle {
    std::vector<runtime::Ref<runtime::Transform>> vBone;
    /// The root has the empty path. Every other bone has its parent's path, then "|", then its own name.
    std::vector<std::string> vPaths;
};

/// A skeleton. The joint loader fills it, and a template's master copy builds its bone nodes from it.
class JointConstructor {
public:
    /// The runtime walks node trees recursively, so the depth of a stored skeleton is limited.
    static constexpr int32_t kMaxDepth = 512;

    /// Takes the bones in index order and links them. The last bone without a parent becomes the root. Returns false
    /// and keeps no bones if a parent index is out of range or the skeleton is deeper than `kMaxDepth`. Any thread.
    bool SetBones(std::vector<BoneNodeData> bones);
    const std::vector<BoneNodeData>& Bones() const { return m_bones; }
    int32_t nBoneNum() const { return static_cast<int32_t>(m_bones.size()); }
    /// Null if there is no root.
    const BoneNodeData* nRootBoneNode() const { return m_rootIndex >= 0 ? &m_bones[m_rootIndex] : nullptr; }

    /// Places `root` as the root bone, without renaming it, and creates the other bones below it.
    JointInstanceBundle Instantiate(runtime::Node& root) const;

private:
    void FillJoint(runtime::Node& node, int32_t index, const std::string& path, JointInstanceBundle& joints) const;

    std::vector<BoneNodeData> m_bones;
    int32_t m_rootIndex = -1;
};

}  // namespace LightQz
