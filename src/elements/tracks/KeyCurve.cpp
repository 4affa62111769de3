#include "elements/tracks/KeyCurve.h"

#include "kernel/math/MathEx.h"

namespace LightQz {

bool KeyCurve::Start(const FrameKeyVector_3DTypeData& list) {
    m_keyFrames = list._keyFrames;
    m_curKeyIndex = 0;
    return !m_keyFrames.empty();
}

runtime::Vec3 KeyCurve::Advance(float time) {
    while (IsMoving() && time >= m_keyFrames[m_curKeyIndex]._frame && time >= m_keyFrames[m_curKeyIndex + 1]._frame) {
        ++m_curKeyIndex;
    }
    const FrameKeyVector_3DValueData& key = m_keyFrames[m_curKeyIndex];
    if (!IsMoving() || time <= key._frame) {
        return key._value;
    }
    const FrameKeyVector_3DValueData& next = m_keyFrames[m_curKeyIndex + 1];
    return MathEx::LerpVector3D(key._value, next._value, (time - key._frame) / (next._frame - key._frame));
}

}  // namespace LightQz
