#pragma once

#include "runtime/core/Delegate.h"

namespace LightQz {

/// The walkability veto of the game logic. It receives a world position and returns false to block it.
using LogicCheck = runtime::Delegate<bool(float, float)>;

}  // namespace LightQz
