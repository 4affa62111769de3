/*
 * Converts between world types, their names, layers, culling layers and culling masks. Numbers
 * from outside are turned into enum values by the IntToType functions, and the other functions map
 * those values onward. One table, kWorldLayers, serves culling layers in both directions. Input
 * that does not fit is treated in three ways: world numbers are logged and replaced, layer lookups
 * silently use a default, and the mask lookup throws.
 */
#include "kernel/data/WorldType.h"

#include <utility>

#include "kernel/core/EngineErrors.h"
#include "kernel/data/EnumTools.h"
#include "runtime/core/Log.h"

namespace LightQz {

namespace {

/// The worlds that have their own culling layer.
constexpr std::pair<eWorldType, eCullLayerDefine> kWorldLayers[] = {
    {eWorldType::eCutSceneWorld, eCullLayerDefine::eCL_CutSceneWorld},
    {eWorldType::eSmallPhotoWorld, eCullLayerDefine::eCL_SmallPhotoWorld},
    {eWorldType::eNormalPhotoWorld, eCullLayerDefine::eCL_NormalPhotoWorld},
    {eWorldType::eBigPhotoWorld, eCullLayerDefine::eCL_BigPhotoWorld},
    {eWorldType::eTipsPhotoWorld, eCullLayerDefine::eCL_TipsPhotoWorld},
    {eWorldType::eCustomWorld0, eCullLayerDefine::eCL_CustomWorld0},
    {eWorldType::eCustomWorld1, eCullLayerDefine::eCL_CustomWorld1},
    {eWorldType::eCustomWorld2, eCullLayerDefine::eCL_CustomWorld2},
    {eWorldType::eCustomWorld3, eCullLayerDefine::eCL_CustomWorld3},
    {eWorldType::ePosteffectWorld, eCullLayerDefine::eCL_Posteffect},
    {eWorldType::ePreCameraWorld, eCullLayerDefine::eCL_PreCameraWorld},
    {eWorldType::eUICutSceneWorld, eCullLayerDefine::eCL_UICutScene},
};

// A world's number is its index here, so the order has to follow the enum.
constexpr std::string_view kWorldNames[] = {
    "trueworld",    "UIworld",      "UIworld3D",   "cutsceneworld",   "smallworld",
    "normalworld",  "bigworld",     "tipworld",    "customworld0",    "customworld1",
    "customworld2", "customworld3", "Customworld", "ePreCameraWorld", "uicutsceneworld",
};

// Logs the reason and supplies a usable world instead of throwing. The caller cannot tell this
// result from a genuine eNormalPhotoWorld.
eWorldType Refuse(std::string_view reason) {
    runtime::Log::Error(reason);
    return eWorldType::eNormalPhotoWorld;
}

constexpr std::string_view kWrongWorld = "世界类型错误请检查";

}  // namespace

eWorldType WorldType::IntToType(int32_t val) {
    const auto world = static_cast<eWorldType>(val);
    // Accepts everything from 0 up to eCustomWorld3 plus two single worlds beyond that run. The
    // test on val keeps negative numbers out, which would otherwise pass the upper bound.
    if ((val >= 0 && world <= eWorldType::eCustomWorld3) || world == eWorldType::ePreCameraWorld ||
        world == eWorldType::eUICutSceneWorld) {
        return world;
    }
    return Refuse(world == eWorldType::eMaxWorld ? kWrongWorld : "不支持的世界类型");
}

// Stricter than IntToType: only the four custom worlds come back unchanged, and even other valid
// worlds are replaced by eNormalPhotoWorld.
eWorldType WorldType::_IntToType(int32_t val) {
    const auto world = static_cast<eWorldType>(val);
    if (world >= eWorldType::eCustomWorld0 && world <= eWorldType::eCustomWorld3) {
        return world;
    }
    // Decides only which message is logged; the returned world is the same either way.
    const bool known = (val >= 0 && world < eWorldType::eCustomWorld0) || world == eWorldType::eUICutSceneWorld ||
                       world == eWorldType::eMaxWorld;
    return Refuse(known ? "这个函数不对外开放使用。请使用其他接口。" : kWrongWorld);
}

std::string_view WorldType::TypeToString(eWorldType val) {
    // The unsigned cast sends negative numbers past the end of the table, so they get the general
    // name like any number that is too large.
    const auto index = static_cast<uint32_t>(val);
    return index < std::size(kWorldNames) ? kWorldNames[index] : "Customworld";
}

eLayerDefine WorldType::WorldTypeToLayerIndex(eWorldType val) {
    // Relies on the photo worlds lying next to each other in the enum, from eSmallPhotoWorld to
    // eTipsPhotoWorld; a value inserted between them would count as a photo world.
    if (val >= eWorldType::eSmallPhotoWorld && val <= eWorldType::eTipsPhotoWorld) {
        return eLayerDefine::ePhotoLayer;
    }
    return val == eWorldType::eTrueWorld ? eLayerDefine::eDefault : eLayerDefine::eSceneLayer;
}

eCullLayerDefine CullLayerDefine::IntToType(int32_t val) {
    return EnumInRange(val, eCullLayerDefine::eCL_Transparent, eCullLayerDefine::eCL_UIExtend,
                       eCullLayerDefine::eCL_Default);
}

// Worlds missing from the table, such as eTrueWorld and eUIWorld, share eCL_Default.
eCullLayerDefine CullLayerDefine::World2Layer(eWorldType worldType) {
    for (const auto& [world, layer] : kWorldLayers) {
        if (world == worldType) {
            return layer;
        }
    }
    return eCullLayerDefine::eCL_Default;
}

// Searches the same table the other way round. Listed worlds survive a round trip, but eUIWorld
// goes to eCL_Default and comes back as eTrueWorld. The first match wins, so each layer should be
// listed only once.
eWorldType CullLayerDefine::Layer2World(eCullLayerDefine wanted) {
    for (const auto& [world, layer] : kWorldLayers) {
        if (layer == wanted) {
            return world;
        }
    }
    return eWorldType::eTrueWorld;
}

eLayerDefine LayerDefine::IntToType(int32_t val) {
    // A number is accepted only if its layer has a case here; a newly added layer without one
    // would turn into ePhotoLayer.
    switch (const auto layer = static_cast<eLayerDefine>(val)) {
        case eLayerDefine::eSceneLayer:
        case eLayerDefine::eSceneEffectLayer:
        case eLayerDefine::eDefault:
        case eLayerDefine::eTransparent:
        case eLayerDefine::ePostImage:
        case eLayerDefine::ePhotoLayer:
        case eLayerDefine::eUI:
        case eLayerDefine::eEditorHandles:
        case eLayerDefine::ePreEffectLayer: return layer;
        default: return eLayerDefine::ePhotoLayer;
    }
}

// Narrower than WorldTypeToLayerIndex: only eSmallPhotoWorld gives ePhotoLayer, and the other
// photo worlds give eTransparent.
eLayerDefine LayerDefine::World2Layer(eWorldType layer) {
    return layer == eWorldType::eSmallPhotoWorld ? eLayerDefine::ePhotoLayer : eLayerDefine::eTransparent;
}

// Not the inverse of World2Layer: eSmallPhotoWorld becomes ePhotoLayer there, and ePhotoLayer
// becomes eNormalPhotoWorld here.
eWorldType LayerDefine::Layer2World(eLayerDefine layer) {
    return layer == eLayerDefine::ePhotoLayer ? eWorldType::eNormalPhotoWorld : eWorldType::eTrueWorld;
}

int32_t WorldMask::GetWorldCullMask(eWorldType e) {
    using namespace eWorldMask;
    // Several names exist both as worlds and as masks: the qualified case labels are worlds, the
    // plain names returned are mask bits. The true world and the cutscene world share eWater and
    // eSceneModel, so both include those bits, while eOnlyCutScene keeps just the cutscene bit.
    switch (e) {
        case eWorldType::eTrueWorld: return eDefault | eTransparentFX | eWater | eSceneModel;
        case eWorldType::eUIWorld: return eUI;
        case eWorldType::eCutSceneWorld: return eWater | eSceneModel | eCutSceneWorld;
        case eWorldType::eSmallPhotoWorld: return eSmallPhotoWorld;
        case eWorldType::eNormalPhotoWorld: return eNormalPhotoWorld;
        case eWorldType::eBigPhotoWorld: return eBigPhotoWorld;
        case eWorldType::eTipsPhotoWorld: return eTipsPhotoWorld;
        case eWorldType::eCustomWorld0: return eCustomWorld0;
        case eWorldType::eCustomWorld1: return eCustomWorld1;
        case eWorldType::eCustomWorld2: return eCustomWorld2;
        case eWorldType::eCustomWorld3: return eCustomWorld3;
        case eWorldType::ePreCameraWorld: return ePreCameraWorld;
        case eWorldType::eUICutSceneWorld: return eUICutScene;
        case eWorldType::eOnlyCutScene: return eCutSceneWorld;
        // Worlds without a mask, such as ePosteffectWorld, end here, so a new world needs its own
        // case before its mask is requested.
        default: throw OutOfRanceError();
    }
}

}  // namespace LightQz
