/*
 * Resets the entries of the pool and drops what they refer to.
 */
#include "data/render/RenderObjectState.h"

namespace LightQz {

void RenderObjectState::Initialize() {
    _cur = nullptr;
    _RD = 0;
    _PassIndex = 0;
    _depth = 0;
    _camera = nullptr;
    _Shader = nullptr;
    _RenderQueue = 0;
    _SortingOrder = 0;
    _go = nullptr;
}

// Lets go of the owner and the camera before the base class takes over; `_cur` and `_Shader` are
// left to `Initialize`.
void RenderObjectState::Destroy() {
    _go = nullptr;
    _camera = nullptr;
    PoolObject::Destroy();
}

}  // namespace LightQz
