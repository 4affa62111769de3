/*
 * Hands out items from groups. `m_withRoom` is a stack of the groups that still have a free slot.
 * A group leaves it when its last slot is taken and returns through `ReactiveOpenNode` when one is
 * released, so it is listed once at most.
 */
#include "objects/overlays/drops/DPBackground.h"

namespace LightQz {

DPBackground::DPBackground(runtime::Node& model) : m_refrence(model) {
    AddGroup();
}

void DPBackground::AddGroup() {
    m_groups.push_back(std::make_unique<DPGrounp>(static_cast<int32_t>(m_groups.size()), *this));
    m_withRoom.push_back(m_groups.back().get());
}

DPItem* DPBackground::CreateItem(int32_t id) {
    if (m_withRoom.empty()) {
        AddGroup();
    }
    DPGrounp& group = *m_withRoom.back();
    DPItem* item = group.CreateItem(id);
    if (group.Remains() == 0) {
        m_withRoom.pop_back();
    }
    return item;
}

void DPBackground::ReactiveOpenNode(DPGrounp& group) {
    // The pointer stays valid when `m_groups` grows, since each group has its own allocation.
    m_withRoom.push_back(&group);
}

void DPBackground::Update() {
    for (const auto& group : m_groups) {
        group->Update();
    }
}

void DPBackground::SetRotation(runtime::Quat rotation) {
    m_rotation = rotation;
    for (const auto& group : m_groups) {
        group->SetRotation(rotation);
    }
}

}  // namespace LightQz
