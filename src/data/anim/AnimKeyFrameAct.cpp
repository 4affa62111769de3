/*
 * Turns elapsed time into interpolated key values on a node. The base class handles delay, passes
 * and the index of the next key, and calls the subclass hooks to load, blend or write a value.
 * UpdateStartState must follow InitData, because it sets the pass length on which UpdateKey
 * relies. Blending is incremental: the subclass holds the current value, and each step covers a
 * share of what remains.
 */
#include "data/anim/AnimKeyFrameAct.h"

#include <cmath>

#include "kernel/math/QuaternionProxy.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

void AnimKeyFrameActBase::InitData(runtime::Node* bindObj, std::shared_ptr<AnimRenderNodeKeyData> data) {
    m_bindRendObject = bindObj;
    m_needTransAnim = data->_keys.size() > 1;
    m_needLoopTime = data->_loopTime;
    m_delayTime = static_cast<float>(data->_delayTime);
    // Moved last, because the lines above still read the track.
    m_data = std::move(data);
}

void AnimKeyFrameActBase::UpdateStartState() {
    SetTragetKeyTransform(0);
    if (m_needTransAnim) {
        ReSetInitData();
        m_maxNodeTime = BaseAt(LastKey())._time;
    }
}

void AnimKeyFrameActBase::Update(float dTime) {
    if (!m_needTransAnim || m_isFinished || !m_isPlaying) {
        return;
    }
    if (m_waitTime < m_delayTime) {
        // Shows the start of the pass while the delay runs.
        if (m_waitTime == 0) {
            UpdateKey(0);
        }
        m_waitTime += dTime;
        if (m_waitTime <= m_delayTime) {
            return;
        }
        // Only the time beyond the delay plays: with a delay of 2, 1.5 already waited and a step
        // of 1, the track advances by 0.5.
        dTime = m_waitTime - m_delayTime;
    }
    UpdateKey(dTime);
}

void AnimKeyFrameActBase::Restart(float offset) {
    if (!m_needTransAnim) {
        return;
    }
    m_isPlaying = true;
    m_isFinished = false;
    // UpdateKey adds one pass when it wraps, so this count is one short. Without a delay, a pass
    // length of 2 and an offset of 6 give 2 here and 3 after the wrap.
    m_hasLoopTime = offset > m_maxNodeTime ? runtime::ToInt(offset / m_maxNodeTime - 1) : 0;
    m_waitTime = 0;
    ReSetInitData();
    Update(offset);
}

void AnimKeyFrameActBase::UpdateKeyframe(float) {
    runtime::Log::Error("子类如果需要使用K帧，必须重写");
}

/// Bounds-checked, because the track is shared and its owner may remove keys.
const AnimKeyFrameBaseData& AnimKeyFrameActBase::BaseAt(int32_t index) const {
    if (index > LastKey()) {
        throw runtime::IndexError("The track has no key " + std::to_string(index));
    }
    return *m_data->_keys[index];
}

void AnimKeyFrameActBase::ReSetInitData() {
    m_absoluteTime = 0;
    // If the first key lies after 0, it is itself the next key, and its value holds until its
    // time.
    m_nFrameIndex = BaseAt(0)._time > 0 ? 0 : 1;
    LogPreFrameData(0);
}

void AnimKeyFrameActBase::UpdateKey(float dTime) {
    float from = m_absoluteTime;
    m_absoluteTime += dTime;
    if (m_absoluteTime >= m_maxNodeTime) {
        // The count excludes the first pass, so a value of 1 plays the track twice.
        if (m_hasLoopTime >= m_needLoopTime || !(m_maxNodeTime > 0)) {  // a track of length 0 cannot be repeated
            m_isFinished = true;
            SetTragetKeyTransform(LastKey());
            return;
        }
        ++m_hasLoopTime;
        // Kept in a local because ReSetInitData sets the clock to 0. With a pass length of 2, a
        // clock of 2.5 continues at 0.5.
        const float time = std::fmod(m_absoluteTime, m_maxNodeTime);
        ReSetInitData();
        m_absoluteTime = time;
        dTime = time;
        from = 0;
    }
    // Ends at the last key at the latest, since the clock is now below that key's time. This also
    // keeps the divisor below positive.
    while (BaseAt(m_nFrameIndex)._time <= m_absoluteTime) {
        LogPreFrameData(m_nFrameIndex);
        from = BaseAt(m_nFrameIndex)._time;
        dTime = m_absoluteTime - from;
        ++m_nFrameIndex;
    }
    // For keys at 0 and 10 with values 0 and 100, a step of 4 gives 4/10 and value 40; a further
    // step of 3 gives 3/(10-4), half of the remaining 60, and value 70.
    UpdateKeyframe(dTime / (BaseAt(m_nFrameIndex)._time - from));
}

void AnimKeyFrameActPostion::UpdateKeyframe(float precent) {
    m_cPostion += (NextKey<AnimKeyFramePostionData>()._postion - m_cPostion) * precent;
    UpdateValue(m_cPostion);
}

void AnimKeyFrameActPostion::SetTragetKeyTransform(int32_t keyIndex) {
    UpdateValue(KeyAt<AnimKeyFramePostionData>(keyIndex)._postion);
}

void AnimKeyFrameActPostion::LogPreFrameData(int32_t index) {
    m_cPostion = KeyAt<AnimKeyFramePostionData>(index)._postion;
}

void AnimKeyFrameActScale::UpdateKeyframe(float precent) {
    m_cScale += (NextKey<AnimKeyFrameScaleData>()._scale - m_cScale) * precent;
    UpdateValue(m_cScale);
}

void AnimKeyFrameActScale::SetTragetKeyTransform(int32_t keyIndex) {
    UpdateValue(KeyAt<AnimKeyFrameScaleData>(keyIndex)._scale);
}

void AnimKeyFrameActScale::LogPreFrameData(int32_t index) {
    m_cScale = KeyAt<AnimKeyFrameScaleData>(index)._scale;
}

void AnimKeyFrameActRotateQuaternion::UpdateKeyframe(float precent) {
    m_cRotation = runtime::Lerp(m_cRotation, NextKey<AnimKeyFrameRotateQuaternionData>()._rotaion, precent);
    WriteRotation();
}

void AnimKeyFrameActRotateQuaternion::SetTragetKeyTransform(int32_t keyIndex) {
    LogPreFrameData(keyIndex);
    WriteRotation();
}

void AnimKeyFrameActRotateQuaternion::LogPreFrameData(int32_t index) {
    m_cRotation = KeyAt<AnimKeyFrameRotateQuaternionData>(index)._rotaion;
}

void AnimKeyFrameActRotateQuaternion::WriteRotation() {
    runtime::Vec3 radians;
    QuaternionProxy::ToEulerAnglesExt(m_cRotation, radians);
    // Blending stays in quaternions; only the result becomes Euler angles, converted from radians
    // because the node takes degrees.
    UpdateValue(radians * runtime::kRadToDeg);
}

}  // namespace LightQz
