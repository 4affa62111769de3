/*
 * Checks numbers and names before they become effect types. The cast comes only after the check,
 * so a number without an enumerator never gets through.
 */
#include "render/post/PostEffectType.h"

#include <string>

#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

bool PostEffectType::IsAccepted(int32_t value) {
    // The gaps at 11 and 13 are `eGlow` and `eGaussianBlur`.
    return (value >= 1 && value <= 10) || value == 12 || value == 14 || value == 50 || value == 51 || value == 100;
}

ePostEffectType PostEffectType::GetPostEffectByUint(int32_t value) {
    if (!IsAccepted(value)) {
        throw OutOfRanceError("The post effect type " + std::to_string(value) + " ");
    }
    return static_cast<ePostEffectType>(value);
}

ePostEffectType PostEffectType::StringToType(std::string_view name) {
    if (name == s_AllTypes[0]) {
        return ePostEffectType::eSceneDistortion;
    }
    LDebug::Error("Unknown post effect type: ", name);
    throw OutOfRanceError();
}

}  // namespace LightQz
