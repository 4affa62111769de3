#pragma once

#include <cstdint>

#include "runtime/animation/ClipPlayer.h"

namespace LightQz {

// The enumerations of stored animations. Stored numbers are the values themselves.

using AnimationCullingType = runtime::ClipPlayer::CullingType;
using AnimationBlendMode = runtime::ClipPlayer::BlendMode;

/// The sides of a key that have a weight of their own.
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

/// The kind of the object that a curve moves.
enum class eAnimMainType : int32_t { eNone, eTransform, eMaterial };

struct AnimMainType {
    static eAnimMainType IntToType(int32_t value);
    static int32_t TypeToInt(eAnimMainType type) { return static_cast<int32_t>(type); }
    static eAnimMainType TransToEnumType(const runtime::Type& type);
};

/// The part of a property that a curve moves. Stored curves name it within the text of their property
/// and not by number, so the conversions from data always give `eNone`.
enum class eAnimPropertyType : int32_t { eNone, eX, eY, eZ };

struct AnimPropertyType {
    static eAnimPropertyType IntToResType(int32_t) { return eAnimPropertyType::eNone; }
    static int32_t TypeToInt(eAnimPropertyType type) { return static_cast<int32_t>(type); }
    static eAnimPropertyType StrToResType(std::string_view) { return eAnimPropertyType::eNone; }
    static std::string_view ResTypeToStr(std::string_view) { return ""; }
};

}  // namespace LightQz
