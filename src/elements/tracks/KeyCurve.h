#pragma once

#include <span>

#include "elements/records/FrameKeys.h"

namespace LightQz {

/// Reads a key list as a curve that moves linearly from key to key. Sounds, variable-speed flights and post effects
/// take their values from it. The time must not run backwards.
class KeyCurve {
public:
    /// Moves to the first key. The list must outlive the curve. Returns false if it has no keys.
    bool Start(const FrameKeyVector_3DTypeData& list);
    /// Whether the value can still change.
    bool IsMoving() const { return m_curKeyIndex + 1 < m_keyFrames.size(); }
    /// Returns the value at this time. Before the first key and after the last one, it is that key's value.
    runtime::Vec3 Advance(float time);
    runtime::Vec3 FirstValue() const { return m_keyFrames.front()._value; }

private:
    std::span<const FrameKeyVector_3DValueData> m_keyFrames;
    std::size_t m_curKeyIndex = 0;
};

}  // namespace LightQz
