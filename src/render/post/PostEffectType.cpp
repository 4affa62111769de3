#include "render/post/PostEffectType.h"

#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

ePostEffectType PostEffectType::GetPostEffectByUint(int32_t value) {
    if ((value >= 1 && value <= 10) || value == 12 || value == 14 || value == 50 || value == 51 || value == 100) {
        return static_cast<ePostEffectType>(value);
    }
    throw OutOfRanceError();
}

ePostEffectType PostEffectType::StringToType(std::string_view name) {
    if (name == s_AllTypes[0]) {
        return ePostEffectType::eSceneDistortion;
    }
    LDebug::Error("Unknown post effect type: ", name);
    throw OutOfRanceError();
}

}  // namespace LightQz
