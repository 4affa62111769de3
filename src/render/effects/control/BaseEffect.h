#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

class EffectControl;

/// Base of the effect components that an `EffectControl` plays at a common speed.
class BaseEffect : public runtime::Behaviour {
public:
    /// A factor of 0 or below is stored as 0.0001.
    virtual void F_SetSpeedZoom(float fZoom);
    virtual void F_Play() {}
    /// Called every frame, even while the node is inactive, with the seconds since the controller last played.
    virtual void F_Update(float /*fTime*/) {}

    static void Describe(runtime::TypeInfo<BaseEffect>& type);

protected:
    float m_fSpeedZoom = 1;
};

}  // namespace LightQz
