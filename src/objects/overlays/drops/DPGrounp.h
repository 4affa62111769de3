#pragma once

#include <array>
#include <deque>
#include <string>
#include <string_view>

#include "objects/overlays/drops/DPItem.h"
#include "objects/overlays/drops/DPRefrence.h"

namespace LightQz {

class DPBackground;

/// 100 slots for dropped items, which one node draws in one call.
class DPGrounp {
public:
    static constexpr int32_t s_max = 100;
    static constexpr std::string_view s_rotationName = "_Rotation", s_transformsName = "_Transforms";
    /// For each slot, the position in xyz and the scale in w. A free slot holds zeros.
    using Slots = std::array<runtime::Vec4, s_max>;

    DPGrounp(int32_t instanceID, DPBackground& parent);
    ~DPGrounp();
    DPGrounp(const DPGrounp&) = delete;
    DPGrounp& operator=(const DPGrounp&) = delete;

    /// Takes the slot that has been free longest. Logs an error and returns null if there is none.
    DPItem* CreateItem(int32_t id);
    /// Passes the slots, and the rotation if it has changed, to the material.
    void Update();
    void SetRotation(runtime::Quat rotation);

    /// The number of free slots.
    int32_t Remains() const { return static_cast<int32_t>(m_free.size()); }
    const std::string& Name() const { return m_inner.m_object->Name(); }
    int32_t InstanceID() const { return m_instanceID; }
    runtime::Vec3 UnitCenter() const;
    runtime::Vec3 UnitSize() const;
    Slots& Buffer() { return m_buffer; }
    DPBackground& refrence() const { return m_parent; }

private:
    friend class DPItem;
    void ReleaseItem(int32_t index);

    int32_t m_instanceID;
    DPBackground& m_parent;
    DPObject m_inner;
    Slots m_buffer;
    std::array<runtime::Ref<DPItem>, s_max> m_items;
    std::deque<int32_t> m_free;
    runtime::Quat m_rotation;
    bool m_rotationChanged = true;
};

}  // namespace LightQz
