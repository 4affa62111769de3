/*
 * Holds an object's position, scale, rotation and layer as data and mirrors them onto its scene
 * node. The position, scale and rotation setters store the value first and then call an __Inner
 * method, which writes it through ReadyNode() and does nothing while that returns null. The data
 * therefore stays current without a node, and an __Inner method can be called again to apply it.
 * The bone methods share m_arrBone and m_arrBoneOpt, two arrays indexed by slot that must change
 * together.
 */
#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/math/MathConsts.h"
#include "kernel/math/MathEx.h"
#include "objects/engine/ObjectWrapper.h"
#include "objects/engine/SceneNodeHelper.h"
#include "render/effects/billboard/IgnoreRotation.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

using runtime::Node;
using runtime::Vec3;

void ObjectWrapper::__InnerSetPos() {
    if (Node* node = ReadyNode()) {
        // The offset is added on the way to the node and not stored: with GetPos().y at 2 and an
        // offset of 0.5 the node gets local y 2.5.
        node->Transform().SetLocalPosition(GetPos() + Vec3{0, m_fHeightOffset, 0});
    }
}

bool ObjectWrapper::UpdateHeight(float y) {
    m_ObjectInfo->m_vPos.y = y;
    __InnerSetPos();
    return true;
}

Vec3 ObjectWrapper::GetWorldPosValue() {
    if (const Node* node = ReadyNode()) {
        // Refreshes the cached position whenever there is a node; without one the cache is
        // returned as it stands.
        m_ObjectInfo->m_vWorldPos = node->Transform().Position();
    }
    return m_ObjectInfo->m_vWorldPos;
}

void ObjectWrapper::SetScale(Vec3 scale) {
    m_ObjectInfo->m_vScale = scale;
    __InnerSetScale();
}

void ObjectWrapper::SetLogicSize(Vec3 size) {
    m_use.logicSize = size;
    __InnerSetScale();
}

void ObjectWrapper::__InnerSetScale() {
    if (Node* node = ReadyNode()) {
        node->Transform().SetLocalScale(runtime::Scale(GetScale(), GetLogicSize()));
    }
}

void ObjectWrapper::SetRot(float facing) {
    m_ObjectInfo->m_vRotate.y = facing;
    __InnerSetRot();
}

void ObjectWrapper::__InnerSetRot() {
    if (Node* node = ReadyNode()) {
        // Reads the current angles first so that the other two axes survive. The facing goes to z
        // in a 2D game and to y otherwise.
        Vec3 euler = node->Transform().LocalEuler();
        (GlobalConfig::Is2DGame() ? euler.z : euler.y) = GetRotate();
        node->Transform().SetLocalEuler(euler);
    }
}

void ObjectWrapper::SetEuler(Vec3 euler) {
    m_ObjectInfo->m_vRotate = euler;
    __InnerSetEuler();
}

void ObjectWrapper::__InnerSetEuler() {
    if (Node* node = ReadyNode()) {
        node->Transform().SetLocalEuler(GetVecRotate());
    }
}

void ObjectWrapper::SetDirection(Vec3 destination) {
    // The parameter is a copy, so converting it in place leaves the caller's vector alone.
    RenderConfig::Pos2TrueWorld(destination);
    const Vec3 position = GetWorldPosValue();
    const float radians = GlobalConfig::Is2DGame() ? MathEx::CalZRotateDirectionByVector3DXY(destination, position)
                                                   : MathEx::CalYRotateDirectionByVector3DXZ(destination, position);
    SetRot(radians * MathConsts::RADIANS_TO_DEGREES);
}

float ObjectWrapper::UpdateAngle(float facing) {
    Vec3 direction = MathEx::CalVector3DXYZByYRotate(facing);
    RenderConfig::Pos2MapWorld(direction);
    return MathEx::CalYRotateByVectorXZ(direction) * MathConsts::RADIANS_TO_DEGREES;
}

Vec3 ObjectWrapper::GetDirectionXYZ() const {
    return MathEx::CalVector3DXYZByYRotate(GetRotate());
}

void ObjectWrapper::_ForceUpdateTransfrom() {
    if (Node* node = ReadyNode()) {
        SceneNodeHelper::InvalidateTransform(node->Transform());
    }
}

void ObjectWrapper::SetCullLayer(eCullLayerDefine layer) {
    m_ObjectInfo->m_eCulllayer = layer;
    // Only the root's layer is compared, which spares the subtree update when it already matches.
    if (m_Object && m_Object->Layer() != static_cast<int32_t>(layer)) {
        SceneNodeHelper::SetSceneNodeToLayer(*m_Object, layer);
    }
}

void ObjectWrapper::SetWorldType(eWorldType world) {
    // Both copies are set together, since AddBone() creates its nodes with m_world.
    m_world = m_ObjectInfo->m_worldType = world;
    if (Node* node = ReadyNode()) {
        SceneNodeHelper::SetSceneNodeToLayer(*node, CullLayerDefine::World2Layer(world));
    }
}

Node* ObjectWrapper::GetBone(eBoneName bone) const {
    return BoneName::IsSlot(bone) ? m_arrBone[static_cast<std::size_t>(bone)].Get() : nullptr;
}

Node* ObjectWrapper::AddBone(eBoneName bone, Node* parent, const BoneOffsets& offsets) {
    if (!m_voz || !BoneName::IsSlot(bone)) {
        return nullptr;
    }
    // A filled slot wins: the existing node comes back with its parent and offsets untouched, so
    // repeated calls do not stack up nodes.
    if (Node* existing = GetBone(bone)) {
        return existing;
    }
    Node* node =
        SceneNodeHelper::CreateSceneNode(BoneName::GetBoneName(bone), m_ObjectInfo->m_uROV, m_world, 0, 0, true, 0);
    m_arrBone[static_cast<std::size_t>(bone)] = node;
    m_arrBoneOpt[static_cast<std::size_t>(bone)] = node->Get<SceneNodeOption>();
    node->SetParent(parent, runtime::Keep::Local);
    node->Transform().SetLocalPosition(offsets.position);
    node->Transform().SetLocalScale(offsets.scale);
    node->Transform().SetLocalEuler(offsets.euler);
    if (bone == eBoneName::eEffect3) {
        node->GetOrAdd<IgnoreRotation>();
    }
    return node;
}

// Forgets the node without destroying it. The slot then counts as free, and AddBone() fills it
// with a new node.
void ObjectWrapper::RemoveBone(eBoneName bone) {
    if (BoneName::IsSlot(bone)) {
        m_arrBone[static_cast<std::size_t>(bone)] = nullptr;
        m_arrBoneOpt[static_cast<std::size_t>(bone)] = nullptr;
    }
}

// When the slot is empty, `position` keeps the value that the caller gave it.
bool ObjectWrapper::GetBonePos(eBoneName bone, bool world, Vec3& position) const {
    const Node* node = GetBone(bone);
    if (node != nullptr) {
        position = world ? node->Transform().Position() : node->Transform().LocalPosition();
    }
    return node != nullptr;
}

bool ObjectWrapper::GetModelWorldBonePos(eBoneName bone, bool world, Vec3& position) {
    // Asking for a position can create the bone: an empty slot is filled under the root with the
    // default offsets.
    if (Node* root = ReadyNode()) {
        AddBone(bone, root);
    }
    const bool found = GetBonePos(bone, world, position);
    position.x /= RenderConfig::ValildVisibleWidthtScale;
    position.z /= RenderConfig::ValildVisibleHeightScale;
    return found;
}

}  // namespace LightQz
