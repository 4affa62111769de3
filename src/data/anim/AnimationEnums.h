#pragma once

#include <cstdint>

#include "runtime/animation/ClipPlayer.h"

namespace LightQz {

// The enumerations of stored animations. The stored numbers equal the enumeration values.

using AnimationCullingType = runtime::ClipPlayer::CullingType;
using AnimationBlendMode = runtime::ClipPlayer::BlendMode;

/// Which sides of a key use their own tangent weight.
enum class WeightedMode : int32_t { None = 0, In = 1, Out = 2, Both = 3 };

template <class Enum>
struct IdentityConverter {
    static Enum IntToType(int32_t value) { return static_cast<Enum>(value); }
    static int32_t TypeToInt(Enum type) { return static_cast<int32_t>(type); }
};
using AnimationCullingTypeFunc = IdentityConverter<AnimationCullingType>;
using WrapModeFunc = IdentityConverter<runtime::WrapMode>;
using AnimationBlendModeFunc = IdentityConverter<AnimationBlendMode>;
using WeightedModeFun = IdentityConverter<WeightedMode>;

/// The kind of object that a curve animates.
enum class eAnimMainType : int32_t { eNone, eTransform, eMaterial };

struct AnimMainType {
    static eAnimMainType IntToType(int32_t value);
    static int32_t TypeToInt(eAnimMainType type) { return static_cast<int32_t>(type); }
    static eAnimMainType TransToEnumType(const runtime::Type& type);
};

/// The component of a property that a curve animates. Stored curves give it in the property name instead, so the
/// conversions from data always return `eNone`.
enum class eAnimPropertyType : int32_t { eNone, eX, eY, eZ };

struct AnimPropertyType {
    static eAnimPropertyType IntToResType(int32_t) { return eAnimPropertyType::eNone; }
    static int32_t TypeToInt(eAnimPropertyType type) { return static_cast<int32_t>(type); }
    static eAnimPropertyType StrToResType(std::string_view) { return eAnimPropertyType::eNone; }
    static std::string_view ResTypeToStr(std::string_view) { return ""; }
};

}  // namespace LightQz
