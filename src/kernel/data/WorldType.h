#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// The rendering worlds; each has a camera of its own.
enum class eWorldType : int32_t {
    eTrueWorld,
    eUIWorld,
    eUIWorld3D,
    eCutSceneWorld,
    eSmallPhotoWorld,
    eNormalPhotoWorld,
    eBigPhotoWorld,
    eTipsPhotoWorld,
    eCustomWorld0,
    eCustomWorld1,
    eCustomWorld2,
    eCustomWorld3,
    ePosteffectWorld,
    ePreCameraWorld,
    eUICutSceneWorld,
    eOnlyCutScene,
    eMaxWorld = 33,  // the size of tables indexed by world
};

/// The layers of scene nodes. A camera's culling mask selects the layers it draws.
enum class eCullLayerDefine : int32_t {
    eCL_Default,
    eCL_Transparent,
    eCL_IgnoreRaycast,
    eCL_Undefine1,
    eCL_Water,
    eCL_UI,
    eCL_Undefine2,
    eCL_Undefine3,
    eCL_SceneModel,
    eCL_SmallPhotoWorld,
    eCL_NormalPhotoWorld,
    eCL_BigPhotoWorld,
    eCL_TipsPhotoWorld,
    eCL_CustomWorld0,
    eCL_CustomWorld1,
    eCL_CustomWorld2,
    eCL_CustomWorld3,
    eCL_CutSceneWorld,
    eCL_Posteffect,
    eCL_PreCameraWorld,
    eCL_UICutScene,
    eCL_UIExtend,
};

/// The same layers as bits of a camera's mask.
namespace eWorldMask {
enum : int32_t {
    eDefault = 1 << 0,
    eTransparentFX = 1 << 1,
    eIgonreRayCast = 1 << 2,
    eNativeUse1 = 1 << 3,
    eWater = 1 << 4,
    eUI = 1 << 5,
    eNativeUes2 = 1 << 6,
    eNativeUes3 = 1 << 7,
    eSceneModel = 1 << 8,
    eSmallPhotoWorld = 1 << 9,
    eNormalPhotoWorld = 1 << 10,
    eBigPhotoWorld = 1 << 11,
    eTipsPhotoWorld = 1 << 12,
    eCustomWorld0 = 1 << 13,
    eCustomWorld1 = 1 << 14,
    eCustomWorld2 = 1 << 15,
    eCustomWorld3 = 1 << 16,
    eCutSceneWorld = 1 << 17,
    ePostEffect = 1 << 18,
    ePreCameraWorld = 1 << 19,
    eUICutScene = 1 << 20,
};
}  // namespace eWorldMask

/// The render list of its world that an object is added to.
enum class eLayerDefine : int32_t {
    eSceneLayer,
    eSceneEffectLayer,
    eDefaultShadow,
    eDefault,
    eTransparent,
    ePostImage,
    ePhotoLayer,
    eUI,
    eSceneEditor,
    eEditorHandles,
    eBackRender,
    ePreEffectLayer,
    eMax,
};

struct WorldType {
    /// Converts a world number from data or scripts. An unknown number is logged and gives the normal photo world.
    static eWorldType IntToType(int32_t val);
    /// Like `IntToType`, but accepts only the four custom worlds.
    static eWorldType _IntToType(int32_t val);
    /// The name of the world's camera node.
    static std::string_view TypeToString(eWorldType val);
    static eLayerDefine WorldTypeToLayerIndex(eWorldType val);
};

struct CullLayerDefine {
    static eCullLayerDefine IntToType(int32_t val);
    /// A world without its own layer maps to the default layer; a layer without its own world maps to `eTrueWorld`.
    static eCullLayerDefine World2Layer(eWorldType worldType);
    static eWorldType Layer2World(eCullLayerDefine layer);
    static eWorldType LayerID2World(int32_t val) { return Layer2World(static_cast<eCullLayerDefine>(val)); }
};

struct LayerDefine {
    static eLayerDefine IntToType(int32_t val);
    static eLayerDefine World2Layer(eWorldType layer);
    static eWorldType Layer2World(eLayerDefine layer);
};

struct WorldMask {
    /// Returns the culling mask of the world's camera. Throws OutOfRanceError for a world that has none.
    static int32_t GetWorldCullMask(eWorldType e);
};

}  // namespace LightQz
