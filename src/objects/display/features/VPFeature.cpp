/*
 * Puts virtual nodes into the body's bone map in place of its bones, and moves them with the body
 * in LateUpdate. Reset builds them from the table row of the display id and remembers the bone
 * that each one replaces. Release puts those bones back and destroys the nodes.
 */
#include "objects/display/features/VPFeature.h"

#include "data/csv/CsvWrapperManager.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/tables/VirtualPointCsv.h"
#include "runtime/scene/Node.h"

namespace LightQz {

void VPFeature::LateUpdate(double /*fTime*/, float /*fDTime*/) {
    if (!_bShow || m_points.empty()) {
        return;
    }
    const runtime::Vec3 position = m_object->GetPosInWorld();
    // The angles of a rider are relative to the mount, like its position.
    const runtime::Node* node = m_object->HasParent() ? m_object->GetObject() : nullptr;
    const runtime::Quat rotation =
        node != nullptr ? node->Transform().Rotation() : runtime::FromEuler(m_object->GetVecRotate());
    for (const Point& point : m_points) {
        if (!point.node) {
            continue;
        }
        runtime::Transform& transform = point.node->Transform();
        // With the body turned by 90 degrees about y, an offset of (1, 0, 0) is turned onto the z
        // axis if the point follows; otherwise it stays on the world's x axis.
        transform.SetPosition(position + (point.followPosition ? rotation * point.offset : point.offset));
        if (point.followRotation) {
            transform.SetRotation(rotation);
        }
    }
}

void VPFeature::Destroy() {
    // Needs the body to put the bones back, so it runs before the base class drops it.
    Release();
    Feature::Destroy();
}

bool VPFeature::Reset() {
    // The old nodes must go first, or a second call would take them for the bones to be replaced.
    Release();
    const auto table = CsvWrapperManager::Inst->GetCsv<VirtualPointCsv>(eAllCSV::eVirtualPoint);
    const auto row = table != nullptr ? table->GetVirtualPoint(displayObject()->GetDisplayID()) : nullptr;
    if (row == nullptr || !m_object) {
        return true;
    }
    _bShow = m_object->IsNeedShow();
    for (int32_t i = 0; i < VIRTUALPOINT::kCount; ++i) {
        if (!row->vValild[i]) {
            continue;
        }
        const eBoneName slot = VIRTUALPOINT::Index2BoneName(i);
        // The scale is applied once, here, so a later change of it reaches the offset only through
        // another Reset.
        const runtime::Vec3 offset = runtime::Scale(row->vOffset[i], m_object->GetScale());
        // This is a reference into the map. The old bone has to be stored in m_points before the
        // last assignment of the loop overwrites it.
        runtime::Ref<runtime::Node>& bone = m_object->GetBoneMap()[static_cast<std::size_t>(slot)];
        runtime::Node* node = runtime::Node::Create(bone ? bone->Name() : BoneName::GetBoneName(slot));
        node->Transform().SetLocalPosition(offset);
        node->Transform().SetLocalEuler(row->vEuler[i]);
        m_points.push_back({slot, node, bone, offset, row->vPositionEnable[i], row->vRotationEnable[i]});
        bone = node;
    }
    return true;
}

void VPFeature::Release() {
    for (const Point& point : m_points) {
        // The body may be parked and reused by a display without virtual points.
        if (m_object && m_object->GetBone(point.slot) == point.node.Get()) {
            m_object->GetBoneMap()[static_cast<std::size_t>(point.slot)] = point.replaced;
        }
        runtime::Destroy(point.node.Get());
    }
    m_points.clear();
}

}  // namespace LightQz
