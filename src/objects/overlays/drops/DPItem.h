#pragma once

#include <cstdint>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class DPGrounp;

/// One slot of a group of dropped items. Its group owns it and hands it out again after `Release`.
class DPItem final : public runtime::Object {
public:
    DPItem(DPGrounp& group, int32_t index) : m_group(group), m_index(index) {}

    /// Takes the slot into use, at the origin with the scale 1.
    void Active(int32_t id);
    /// Hides the item and frees its slot. It does nothing if the slot is free.
    void Release();

    // Writing to a free slot logs an error.
    runtime::Vec3 Position() const;
    void SetPosition(runtime::Vec3 position);
    float Scale() const;
    void SetScale(float scale);

    int32_t Index() const { return m_index; }
    /// The caller's id, or -1 while the slot is free.
    int32_t ID() const { return m_id; }
    bool Enable() const { return m_enable; }
    /// Anything that the caller wants to keep with the item.
    const runtime::Value& Sender() const { return m_sender; }
    void SetSender(runtime::Value sender) { m_sender = std::move(sender); }

private:
    void Write(runtime::Vec3 position, float scale);

    DPGrounp& m_group;
    int32_t m_index;
    int32_t m_id = -1;
    bool m_enable = false;
    runtime::Value m_sender;
};

}  // namespace LightQz
