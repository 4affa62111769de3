#pragma once

#include "data/anim/AnimTransformKeyFrame.h"
#include "runtime/core/Object.h"

namespace LightQz {

class FrameKeyElementData;
class ObjectWrapper;

/// Plays the offset, rotation and scale keys of a position track on the node of its effect object.
class FrameKeyLerpManager {
public:
    /// Builds the animation relative to the object's rotation and to the given position and scale. It does nothing if
    /// there are no keys or the animation has been built.
    void InitLerp(ObjectWrapper& object, const FrameKeyElementData& data, runtime::Vec3 srcMapPos, runtime::Vec3 scale);
    bool LerpEnable() const { return !m_animKeys.empty(); }
    /// Starts the animation once the object is ready. Key times count from here.
    void ObjectInit();
    void Update(float fDTime) { m_animAct.Update(fDTime); }
    void Restart(float offset) { m_animAct.Restart(offset); }
    /// Drops the animation. `InitLerp` can then build another one.
    void Destroy();

private:
    runtime::Ref<ObjectWrapper> m_Obj;
    AnimKeyTracks m_animKeys;
    AnimTransformKeyFrame m_animAct;
};

}  // namespace LightQz
