#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

/// Keeps its node upright and turns its z axis towards the camera. All instances follow the camera that was the main
/// one when the first of them looked, for as long as that exists.
class PlatCamera final : public runtime::Behaviour {
public:
    void Update() override;
    static void Describe(runtime::TypeInfo<PlatCamera>& type);

private:
    void Wake() override { Update(); }
};

}  // namespace LightQz
