#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// The type name with which some log lines about objects begin.
inline constexpr std::string_view kGenericObjectTypeName = "Object";

/// The kind of an engine object, which is also the index of its factory in the object registry.
enum class eObjectType : int32_t {
    eSceneObject = 1,
    eMultilayerMapObject,
    eTerrainObject,
    eSoundObject,
    eEffectObject,
    eModelObject,
    eSceneObject3D,
    eSceneEffect3D,
    eSpriteObject2D,
    eTerrainObject2D,
    eSceneObject2D,
    eSceneBackground2D,
    eBallObject2D,
    eBoloboBackground,
    eSkeletonObject2D,
    eEffectObject2D,
    eMinDynamicObject2D,
    eVideoObject,
    eMaxObjectTypeNums,
};

struct ObjectType {
    /// Converts a stored kind. Only 1 and 4 to 15 can be stored; every other value gives `eModelObject`.
    static constexpr eObjectType IntToObjectType(int32_t val) {
        return val == 1 || (val >= 4 && val <= 15) ? static_cast<eObjectType>(val) : eObjectType::eModelObject;
    }
};

/// The kinds of combined drawing. The world overlays encode the kind in their object ids.
enum class eCombineType : int32_t { eCT_Shadow = 1, eCT_ImageTrans, eCT_ImageUnTrans, eCT_Object, eCT_Error };

struct CombineType {
    static constexpr eCombineType Value2eCombineType(int32_t val) {
        return val >= 1 && val <= 4 ? static_cast<eCombineType>(val) : eCombineType::eCT_Error;
    }
    /// Returns 0 for `eCT_Error` and for values outside the enumeration.
    static constexpr int32_t eCombineTypeToValue(eCombineType type) {
        const auto value = static_cast<int32_t>(type);
        return value >= 1 && value <= 4 ? value : 0;
    }
};

/// The sorting layers of 2D scene objects, from back to front.
enum class eSortingLayer : int32_t { eFarEntity, eTerrain, eSceneEntity, eDefault, eTopMost };

struct SortingLayerConvert {
    static constexpr eSortingLayer IntToType(int32_t val) {
        return val >= 0 && val <= 4 ? static_cast<eSortingLayer>(val) : eSortingLayer::eDefault;
    }
};

}  // namespace LightQz
