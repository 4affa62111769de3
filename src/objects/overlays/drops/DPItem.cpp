/*
 * Gives a slot of a group the face of an object: position and scale live in the group's buffer,
 * while the id, the sender and the state are kept here.
 */
#include "objects/overlays/drops/DPItem.h"

#include "kernel/core/LDebug.h"
#include "objects/overlays/drops/DPGrounp.h"

namespace LightQz {

void DPItem::Active(int32_t id) {
    // Set first, because `Write` reports an error for a free slot.
    m_enable = true;
    m_id = id;
    m_sender = {};
    Write({}, 1);
}

void DPItem::Release() {
    if (!m_enable) {
        return;
    }
    // The zero scale is what hides the item; it must be written while the slot still counts as in
    // use.
    Write({}, 0);
    m_sender = {};
    m_enable = false;
    m_id = -1;
    m_group.ReleaseItem(m_index);
}

runtime::Vec3 DPItem::Position() const {
    const runtime::Vec4 slot = m_group.Buffer()[m_index];
    return {slot.x, slot.y, slot.z};
}

void DPItem::SetPosition(runtime::Vec3 position) {
    Write(position, Scale());
}

float DPItem::Scale() const {
    return m_group.Buffer()[m_index].w;
}

void DPItem::SetScale(float scale) {
    Write(Position(), scale);
}

void DPItem::Write(runtime::Vec3 position, float scale) {
    if (!m_enable) {
        LDebug::Error("掉落合并物体没有构造就进行位置赋值操作");
    }
    m_group.Buffer()[m_index] = {position.x, position.y, position.z, scale};
}

}  // namespace LightQz
