/*
 * Links a flat list of bones into a tree and builds scene nodes from it. `SetBones` has to succeed
 * first. The depth check and the building both start at the root and follow the child lists, so
 * bones outside that tree take part in neither.
 */
#include "resources/loaders/templates/JointConstructor.h"

#include <algorithm>
#include <utility>

#include "runtime/scene/Node.h"

namespace LightQz {
namespace {

// The count includes the bone itself: with a limit of 512, a chain of 512 bones passes and one of
// 513 fails. The limit also bounds this recursion.
bool SkeletonFitsDepth(const std::vector<BoneNodeData>& bones, int32_t index, int32_t levelsLeft) {
    return levelsLeft > 0 && std::ranges::all_of(bones[index].children, [&](int32_t child) {
               return SkeletonFitsDepth(bones, child, levelsLeft - 1);
           });
}

}  // namespace

bool JointConstructor::SetBones(std::vector<BoneNodeData> bones) {
    *this = {};
    const auto count = static_cast<int32_t>(bones.size());
    int32_t root = -1;
    for (int32_t index = 0; index < count; ++index) {
        const int32_t parent = bones[index].parentIndex;
        if (parent == -1) {
            root = index;
        } else if (parent >= 0 && parent < count) {
            bones[parent].children.push_back(index);
        } else {
            return false;
        }
    }
    // Bones that form a cycle cannot be reached from the root, so no walk meets them.
    if (root >= 0 && !SkeletonFitsDepth(bones, root, kMaxDepth)) {
        return false;
    }
    m_bones = std::move(bones);
    m_rootIndex = root;
    return true;
}

JointInstanceBundle JointConstructor::Instantiate(runtime::Node& root) const {
    JointInstanceBundle joints;
    // Each bone gets a slot, reached or not, so bone indices stay valid in both lists.
    joints.vBone.resize(m_bones.size());
    joints.vPaths.resize(m_bones.size());
    if (m_rootIndex >= 0) {
        FillJoint(root, m_rootIndex, "", joints);
    }
    return joints;
}

void JointConstructor::FillJoint(runtime::Node& node, int32_t index, const std::string& path,
                                 JointInstanceBundle& joints) const {
    const BoneNodeData& bone = m_bones[index];
    runtime::Transform& transform = node.Transform();
    transform.SetLocalPosition(bone.position);
    transform.SetLocalRotation(bone.rotation);
    transform.SetLocalScale(bone.scale);
    joints.vBone[index] = &transform;
    joints.vPaths[index] = path;
    for (const int32_t child : bone.children) {
        // The root's name never enters a path: a bone Leg below Hip below the root gets
        // "|Hip|Leg".
        const std::string& name = m_bones[child].name;
        FillJoint(*runtime::Node::Create(name, &node), child, path + "|" + name, joints);
    }
}

}  // namespace LightQz
