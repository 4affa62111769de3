/*
 * Derives the height in each update from the stored start height and the elapsed time, not from
 * the previous height, so rounding errors do not build up.
 */
#include "lua_api/engine/model/ModelSinMotion.h"

#include <cmath>

#include "runtime/core/Clock.h"
#include "runtime/scene/Node.h"

namespace luaBridge {

static const runtime::Described<ModelSinMotion> describedModelSinMotion;

void ModelSinMotion::Describe(runtime::TypeInfo<ModelSinMotion>& type) {
    type.Name("luaBridge.ModelMotion.ModelSinMotion")
        .Base<Behaviour>()
        .Field("amplitude", &ModelSinMotion::amplitude)
        .Field("period", &ModelSinMotion::period);
}

void ModelSinMotion::Start() {
    initVec = Transform().LocalPosition();
}

void ModelSinMotion::Update() {
    time += runtime::Time::Delta();
    runtime::Vec3 position = Transform().LocalPosition();
    // The remainder is taken in double, so a long run keeps its precision. With amplitude 2,
    // period 4 and time 5, it is 1, a quarter wave, and the node stands 2 above its start.
    const auto passed = static_cast<float>(std::fmod(time, period));
    position.y = period != 0 ? initVec.y + amplitude * std::sin(passed * 2 * runtime::kPi / period) : 0;
    Transform().SetLocalPosition(position);
}

}  // namespace luaBridge
