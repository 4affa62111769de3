#pragma once

#include <memory>

#include "data/anim/AnimKeyFrameData.h"
#include "runtime/scene/Node.h"

namespace LightQz {

/// Plays one track on a node: waits for the track's delay, runs its passes, and stops at the last key. Each update
/// moves the current value towards the next key by the fraction of the remaining time that has elapsed.
class AnimKeyFrameActBase {
public:
    virtual ~AnimKeyFrameActBase() = default;

    void InitData(runtime::Node* bindObj, std::shared_ptr<AnimRenderNodeKeyData> data);
    /// Applies the first key to the node. A track with a single key does nothing more.
    void UpdateStartState();
    void Update(float dTime);
    /// Restarts the track as if `offset` had already elapsed, counting the delay.
    void Restart(float offset);
    void Stop() { m_isPlaying = false; }
    void Start() { m_isPlaying = true; }

    const std::shared_ptr<AnimRenderNodeKeyData>& Data() const { return m_data; }
    int32_t needLoopTime() const { return m_needLoopTime; }

protected:
    /// Moves the current value towards the next key by this fraction and writes it to the node.
    virtual void UpdateKeyframe(float precent);
    /// Writes the value of a key to the node.
    virtual void SetTragetKeyTransform(int32_t /*keyIndex*/) {}
    /// Makes a key's value the current value without writing it to the node.
    virtual void LogPreFrameData(int32_t /*index*/) {}

    template <class Key>
    const Key& KeyAt(int32_t index) const {
        return static_cast<const Key&>(BaseAt(index));
    }
    template <class Key>
    const Key& NextKey() const {
        return KeyAt<Key>(m_nFrameIndex);
    }
    runtime::Transform& Target() const { return m_bindRendObject->Transform(); }

private:
    const AnimKeyFrameBaseData& BaseAt(int32_t index) const;
    int32_t LastKey() const { return static_cast<int32_t>(m_data->_keys.size()) - 1; }
    void ReSetInitData();
    void UpdateKey(float dTime);

    std::shared_ptr<AnimRenderNodeKeyData> m_data;
    runtime::Ref<runtime::Node> m_bindRendObject;
    bool m_needTransAnim = false;  // more than one key
    bool m_isPlaying = true;
    bool m_isFinished = false;
    int32_t m_needLoopTime = 0;
    int32_t m_hasLoopTime = 0;  // passes completed
    int32_t m_nFrameIndex = 0;  // index of the next key
    float m_absoluteTime = 0;   // within the pass
    float m_maxNodeTime = 0;    // the length of a pass
    float m_waitTime = 0;
    float m_delayTime = 0;
};

/// Plays a position track.
class AnimKeyFrameActPostion final : public AnimKeyFrameActBase {
protected:
    void UpdateKeyframe(float precent) override;
    void SetTragetKeyTransform(int32_t keyIndex) override;
    void LogPreFrameData(int32_t index) override;

private:
    void UpdateValue(runtime::Vec3 position) { Target().SetLocalPosition(position); }

    runtime::Vec3 m_cPostion;
};

/// Plays a scale track.
class AnimKeyFrameActScale final : public AnimKeyFrameActBase {
protected:
    void UpdateKeyframe(float precent) override;
    void SetTragetKeyTransform(int32_t keyIndex) override;
    void LogPreFrameData(int32_t index) override;

private:
    void UpdateValue(runtime::Vec3 scale) { Target().SetLocalScale(scale); }

    runtime::Vec3 m_cScale;
};

/// Plays a rotation track.
class AnimKeyFrameActRotateQuaternion final : public AnimKeyFrameActBase {
protected:
    void UpdateKeyframe(float precent) override;
    void SetTragetKeyTransform(int32_t keyIndex) override;
    void LogPreFrameData(int32_t index) override;

private:
    void UpdateValue(runtime::Vec3 degrees) { Target().SetLocalEuler(degrees); }
    void WriteRotation();

    runtime::Quat m_cRotation;
};

}  // namespace LightQz
