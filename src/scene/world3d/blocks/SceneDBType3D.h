/*
 * Registers the names of the block types of a 3D map and keeps the resulting types as constants.
 * The members are initialised in the order of their declaration, so this order is also the order
 * of the `AddType` calls. The blocks take their types from the one instance that `Inst` returns.
 */
#pragma once

#include "data/files/DataBlockFactory.h"

namespace LightQz {

/// The block types of a 3D scene configuration. The ids are the slots of the stored files, so they never change. Some
/// types only reserve their slot.
class SceneDBType3D final : public DataBlockFactory {
public:
    static SceneDBType3D& Inst();

    // `AddType` receives no id, only a name, so a type's position in this list matters. Moving or
    // removing a line would shift the types after it: without `DLight2`, for example,
    // `DLight_Scene` would be registered second instead of third.
    const DBType s_DLight = AddType("DLight");
    const DBType s_DLight2 = AddType("DLight2");
    const DBType s_DLight_Scene = AddType("DLight_Scene");
    const DBType s_Shadow = AddType("Shadow");
    const DBType s_CameraData = AddType("CameraData");
    const DBType s_EntityList = AddType("EntityList");
    const DBType s_LittleEntityList = AddType("LittleEntityList");
    const DBType s_RenderSetting = AddType("RenderSetting");
    const DBType s_Heights = AddType("Heights");
    const DBType s_Block = AddType("Block");
    // The registered name is the string, which can differ from the member's name, as here.
    const DBType s_TType = AddType("TerrainType");
    const DBType s_HeightMesh = AddType("HeightMesh");
    const DBType s_FarEntity = AddType("FarEntityList");
    const DBType s_QuadTree = AddType("Quaddtree");
    const DBType s_StaticArea = AddType("StaticArea");
    const DBType s_SimpleTerrainMesh = AddType("SimpleTerrainMesh");
    const DBType s_AutoMove = AddType("AutoMove");
    const DBType s_RoadPoint = AddType("RoadPoint");
    const DBType s_Plant = AddType("Plant");
    const DBType s_PointLight = AddType("PointLight");
    const DBType s_PointLightSet = AddType("PointLightSet");
    const DBType s_LightMap = AddType("LightMap");
    const DBType s_EventTrigger = AddType("EventTrigger");
    const DBType s_Skybox = AddType("SkyBox");
    const DBType s_InteractiveData = AddType("InteractiveData");
    const DBType s_StaticInfo = AddType("EntityStaticInfo");
    const DBType s_PathPointMap = AddType("PathPointMap");
    const DBType s_DynamicBlock = AddType("DynamicBlock");
    const DBType s_ShadowSetting = AddType("ShadowSetting");
    const DBType s_PostEffect = AddType("PostEffect");
    const DBType s_SceneLight = AddType("SceneLight");
    const DBType s_HeightMap = AddType("HeightMap");
    const DBType s_SceneGroupData = AddType("SceneGroupData");
    // A new type belongs after this one, where it leaves the order of the others unchanged.
    const DBType s_SceneMergeData = AddType("SceneMergeData");

private:
    SceneDBType3D() = default;
};

}  // namespace LightQz
