/*
 * Pools the slots of one draw call. Items write their position and scale straight into `m_buffer`,
 * and `Update` uploads the whole array, so a change reaches the material only with the next
 * `Update`. `m_free` queues the free indices, and the node is active only while a slot is in use.
 */
#include "objects/overlays/drops/DPGrounp.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "objects/overlays/drops/DPBackground.h"

namespace LightQz {

DPGrounp::DPGrounp(int32_t instanceID, DPBackground& parent)
    : m_instanceID(instanceID), m_parent(parent), m_inner(parent.refrence().Create()), m_rotation(parent.Rotation()) {
    for (int32_t i = 0; i < s_max; ++i) {
        m_items[i] = runtime::Make<DPItem>(*this, i);
        m_free.push_back(i);
    }
    Update();                            // Without the array, the node would show the model at the origin.
    m_inner.m_object->SetActive(false);  // An empty group would still cost a draw call.
}

DPGrounp::~DPGrounp() {
    for (const runtime::Ref<DPItem>& item : m_items) {
        runtime::Destroy(item.Get());
    }
    // The node is a child of the root of `DPRefrence` and goes with it; the material is a copy for
    // this group alone.
    runtime::Destroy(m_inner.m_material.Get());
}

DPItem* DPGrounp::CreateItem(int32_t id) {
    if (m_free.empty()) {
        LDebug::Error("掉落合并物的对象池已空 本条为引擎错误 请联系引擎部");
        return nullptr;
    }
    DPItem& item = *m_items[m_free.front()];
    m_free.pop_front();
    item.Active(id);
    m_inner.m_object->SetActive(true);
    return &item;
}

void DPGrounp::ReleaseItem(int32_t index) {
    m_free.push_back(index);
    m_inner.m_object->SetActive(Remains() < s_max);
    // Exactly one free slot means that the group was full until now and is not in the parent's
    // list; with more it is listed already.
    if (m_free.size() == 1) {
        m_parent.ReactiveOpenNode(*this);
    }
}

void DPGrounp::Update() {
    static const int32_t rotationId = runtime::Shader::Id(s_rotationName);
    static const int32_t transformsId = runtime::Shader::Id(s_transformsName);
    runtime::PropertyBlock& values = m_inner.m_material->Values();
    // The flag starts as true, so the call in the constructor passes the first rotation.
    if (std::exchange(m_rotationChanged, false)) {
        values.SetMatrix(rotationId, runtime::Trs({}, m_rotation, {1, 1, 1}));
    }
    values.SetVectors(transformsId, m_buffer);
}

void DPGrounp::SetRotation(runtime::Quat rotation) {
    m_rotation = rotation;
    m_rotationChanged = true;
}

runtime::Vec3 DPGrounp::UnitCenter() const {
    return m_parent.refrence().UnitBounds().center;
}

runtime::Vec3 DPGrounp::UnitSize() const {
    return m_parent.refrence().UnitBounds().Size();
}

}  // namespace LightQz
