#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

/// Has no fields and no behaviour. It exists so that templates which carry it can be loaded.
class CurveFadeAni final : public runtime::Behaviour {
public:
    static void Describe(runtime::TypeInfo<CurveFadeAni>& type);
};

}  // namespace LightQz
