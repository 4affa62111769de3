#pragma once

#include <cstdint>
#include <string_view>

#include "kernel/pool/PoolBase.h"

namespace runtime {
enum class SpriteMeshType : int32_t;
enum class VideoRenderMode : int32_t;
}  // namespace runtime

namespace LightQz {

class RuvoBehaviour;

/// The property that a key-frame track animates.
enum class eAnimKeyFrameType : int32_t {
    eUnKnow = 1,
    ePos,
    eScale,
    eRotate,
    eTransform,
    eColor,
    eUV,
    eUV2,
    eVisible,
    eColorScale,
    eSprite,
    eUVSpeed,
};

/// The axis that a billboard rotates about.
enum class eBillBoardAxisType : int32_t { eAxisAny = 1, eAxisX, eAxisY, eAxisZ };

enum class eBoundType : int32_t { eBoundBase, eBoundAABB, eBoundSphere, eBound2D };

/// Type numbers of the effect behaviours and of two UI classes.
enum class eOutterBehaviour : int32_t {
    eBillBoardBehaviour = 65,
    eTrailBehaviour,
    eLinkTargetBehaviour,
    eLightingBoltBehaviour,
    eChainBehaviour,
    eSmokeTrailBehaviour,
    eUICamera,
    eUIDrawCall,
};

struct AnimKeyFrameType {
    /// Accepts values up to `eSprite`; others give `eUnKnow`.
    static eAnimKeyFrameType IntToType(int32_t val);
    static std::string_view TypeToString(eAnimKeyFrameType type);
};

struct BillBoardAxisType {
    /// Throws ApplicationError for an unknown value.
    static eBillBoardAxisType IntToType(int32_t val);
};

struct BoundType {
    static eBoundType IntToType(int32_t val);
};

struct PoolObjectType {
    /// Converts the record types that data files may name; other values give `eMaxPoolObject`.
    static ePoolObjectType Uint2Type(int32_t u);
};

/// Behaviours are created by class name, so these lookups by type number and registrations do nothing.
struct OutterBehaviour {
    static eOutterBehaviour IntToType(int32_t) { return eOutterBehaviour::eTrailBehaviour; }
    static RuvoBehaviour* GetBehaviour(int32_t) { return nullptr; }
    static void RegistTypes() {}
    static void RegistCustomTypes() {}
    static void Init() {}
};

// The stored numbers equal the values of the runtime's enumerations.
struct SpriteMeshTypeFun {
    static runtime::SpriteMeshType IntToType(int32_t i) { return static_cast<runtime::SpriteMeshType>(i); }
    static int32_t TypeToInt(runtime::SpriteMeshType type) { return static_cast<int32_t>(type); }
};
struct VideoRenderModeFun {
    static runtime::VideoRenderMode IntToType(int32_t i) { return static_cast<runtime::VideoRenderMode>(i); }
    static int32_t TypeToInt(runtime::VideoRenderMode type) { return static_cast<int32_t>(type); }
};

}  // namespace LightQz
