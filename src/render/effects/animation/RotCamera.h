#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

/// Rolls its node about the forward axis so that the up axis points away from the camera, which shows a flat beam from
/// its broad side. It follows the camera that was the main one when it woke.
class RotCamera final : public runtime::Behaviour {
public:
    void Update() override;
    static void Describe(runtime::TypeInfo<RotCamera>& type);

private:
    void Wake() override;

    runtime::Ref<runtime::Transform> m_CameraTrans;
};

}  // namespace LightQz
