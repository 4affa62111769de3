#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace LightQz {

/// The kind of a track. The number stored before a track record selects its record class and its track class.
enum class eElementType : int32_t {
    eNone,
    eAttachBone,
    eAttachPos,
    eSound,
    eFly,
    eLinkObject,
    eKnockBack,
    eAniamtion,
    eSlowMotion,
    eColorEx,
    eAfterImage,
    eHide,
    eCameraEffect,
    eSplineFly,
    eMove,
    eSpiral,
    eBlur,
    eDistortion,
    eFootPrint,
    ePostSprite,
    eSceneLight,
    eHeadTitle,
    eLinerFly3D,
    eInverseVisible,
    eObjectRotate,
    eRandomFly,
    eCharge,
    eTeleport,
    eLightingBolt,
    eDisplayDead,
    eDropFly,
    eWeaponRot,
    eSpecialFly,
    eAttackedShake,
    eDropItem,
    eObjectScale,
    eThroughFly,
    eKnockBack2D,
    eRandomFly2D,
    ePostEffect,
    eFollowObject,
    eFlyVarySpeed,
    eDissolveAttachBone,
    eDissolveAttachPostion,
    eSplineFly3D,
};

/// Converts element types from data, and holds the names and lists that editing tools show.
struct ElementType {
    static constexpr int32_t kCount = 45;
    using Names = std::array<std::string_view, kCount>;

    /// Unknown numbers give `eNone`.
    static eElementType IntToType(int32_t val);
    static std::string_view Type2String(eElementType val);
    /// Returns -1 for an unknown name. Four types are parsed by another name than the one `Type2String` gives.
    static int32_t StringToInt(std::string_view str);
    /// Returns all type names, each followed by a comma.
    static std::string GetAllTypeString();

    // Whether a type is offered for 3D games, for 2D games, or is still in development and offered for neither.
    static bool Action3DContains(eElementType typeId);
    static bool Action2DContains(eElementType typeId);
    static bool DevelopActionContains(eElementType typeId);

    /// The type names, display names and descriptions, indexed by type.
    static const Names VALUE_STRING_ARR, VALUE_CN_STRING_ARR, VALUE_DESC_STRING_ARR;
    // Type numbers in the order in which tools list them.
    static constexpr int32_t DEVELOP_ACTION[] = {8, 17, 16, 18, 21, 15, 20, 36, 30, 33};
    static constexpr int32_t ACTION3D[] = {10, 1,  2,  3,  4,  5,  6,  7,  8,  9,  11, 12, 13, 44,
                                           14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27,
                                           28, 29, 30, 31, 32, 33, 34, 35, 36, 39, 40, 41, 42, 43};
    static constexpr int32_t ACTION2D[] = {1, 2, 37, 7, 9, 11, 12, 14, 19, 24, 38, 4, 5, 41};
};

/// When a track with a parent starts.
enum class eEleDataLinkType : int32_t {
    eNone = -1,  // never
    eLinkStart,  // when its parent has ended
    eLinkEnd,    // when its parent has started
};

/// What a track reports to its combine: that it reached its target, or that its configured hit time has come.
enum class eTrackCollideType : int32_t { eCollideTarObj, eCollideConfigTime };

/// The two ends of a flight: a position of the request, the source object or the destination object.
enum class eFlightType : int32_t { ePos2Pos, ePos2Dest, eSrc2Pos, eSrc2Dest, eDest2Src, eSrc2Src, eDest2Dest };

enum class eLinkTargetType : int32_t { eLink2Pos, eLink2Obj };
enum class eLinkExtType : int32_t { eOneScale, eNumScale, eGridRepeat };
/// The order of the circling phase and the straight phase of a special flight.
enum class eSpecialFlyType : int32_t { eSinToLiner, eLinerToSin };
enum class eElementKeyType : int32_t { eNone, eRotation, eScale, eOffset };
enum class eElementKeyValueType : int32_t { eFloat, eVector2, eVector3, eVector4 };

// Converters for stored numbers. Each has its own result for a number outside the enumeration.
struct EleDataLinkType {
    static eEleDataLinkType IntToType(int32_t val);
};
struct FlightType {
    static eFlightType IntToType(int32_t val);
};
struct LinkTargetType {
    static eLinkTargetType IntToType(int32_t val);
};
struct LinkExtType {
    static eLinkExtType IntToType(int32_t val);
};
struct SpecialFlyType {
    static eSpecialFlyType IntToType(int32_t val);
};
struct ElementKeyType {
    static eElementKeyType IntToType(int32_t val);
};
struct ElementKeyValueType {
    static eElementKeyValueType IntToType(int32_t val);
};

}  // namespace LightQz
