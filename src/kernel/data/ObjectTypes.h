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

/// What a track of a key-frame animation changes.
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

/// The axis that a billboard turns about.
enum class eBillBoardAxisType : int32_t { eAxisAny = 1, eAxisX, eAxisY, eAxisZ };

enum class eBoundType : int32_t { eBoundBase, eBoundAABB, eBoundSphere, eBound2D };

/// The type numbers of the behaviours of effects, and of two classes of the UI.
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
    /// Up to `eSprite`; others give `eUnKnow`.
    static eAnimKeyFrameType IntToType(int32_t val);
    static std::string_view TypeToString(eAnimKeyFrameType type);
};

struct BillBoardAxisType {
    /// Throws ApplicationError for what is no axis.
    static eBillBoardAxisType IntToType(int32_t val);
};

struct BoundType {
    static eBoundType IntToType(int32_t val);
};

struct PoolObjectType {
    /// The record types that data may name; `eMaxPoolObject` for others.
    static ePoolObjectType Uint2Type(int32_t u);
};

/// Behaviours are made by their classes' names, so there is nothing to register or to find by number.
struct OutterBehaviour {
    static eOutterBehaviour IntToType(int32_t) { return eOutterBehaviour::eTrailBehaviour; }
    static RuvoBehaviour* GetBehaviour(int32_t) { return nullptr; }
    static void RegistTypes() {}
    static void RegistCustomTypes() {}
    static void Init() {}
};

// Stored numbers are the runtime's own.
struct SpriteMeshTypeFun {
    static runtime::SpriteMeshType IntToType(int32_t i) { return static_cast<runtime::SpriteMeshType>(i); }
    static int32_t TypeToInt(runtime::SpriteMeshType type) { return static_cast<int32_t>(type); }
};
struct VideoRenderModeFun {
    static runtime::VideoRenderMode IntToType(int32_t i) { return static_cast<runtime::VideoRenderMode>(i); }
    static int32_t TypeToInt(runtime::VideoRenderMode type) { return static_cast<int32_t>(type); }
};

}  // namespace LightQz
