#pragma once

#include "bridge/EngineBridge.h"
#include "host/util/Global.h"
#include "runtime/core/Required.h"

namespace luaBridge {

/// The engine facade, to which the bridges forward. Throws NullReferenceError while there is none.
inline LightQz::EngineBridge& Engine() {
    return runtime::Required(ZUroz::Global::m_Engine);
}

}  // namespace luaBridge
