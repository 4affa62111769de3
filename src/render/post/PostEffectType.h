#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

enum class ePostEffectType : int32_t {
    eBloom = 1,
    eMotionBlur,
    eDistortion,
    eSprite,
    eGray,
    eColorMul,
    eDepthOfField,
    eBit,
    eBloomPlus,
    eSceneDistortion,
    eGlow,
    eDepthDistortionEffect,
    eGaussianBlur,
    eMotionBlurPlus,
    eTest = 50,
    eTestGray,
    eScreenTest = 100,
};

/// The kinds of parameters in the post-effect table.
enum class ePostEffectDataType : int32_t { eFloat, eVector, eTexture, eOutRange };

/// Converts values from data. The two conversions throw OutOfRanceError for what they do not accept.
struct PostEffectType {
    /// Data may name every type except `eGlow` and `eGaussianBlur`.
    static bool IsAccepted(int32_t value);
    static ePostEffectType GetPostEffectByUint(int32_t value);
    static ePostEffectType StringToType(std::string_view name);

    /// The names that `StringToType` accepts.
    static constexpr std::string_view s_AllTypes[] = {"SceneDistortion"};
};

}  // namespace LightQz
