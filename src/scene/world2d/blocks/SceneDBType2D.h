#pragma once

#include "data/files/DataBlockFactory.h"

namespace LightQz {

/// The block types of a 2D scene configuration. The ids are the slots of the stored files, so they never change. Some
/// types only reserve their slot.
class SceneDBType2D final : public DataBlockFactory {
public:
    static SceneDBType2D& Inst();

    const DBType s_Block = AddType("Block");
    const DBType s_EntityList = AddType("EntityList");
    const DBType s_FarEntity = AddType("FarEntityList");
    const DBType s_LittleEntityList = AddType("LittleEntityList");
    const DBType s_StaticInfo = AddType("EntityStaticInfo");
    const DBType s_TType = AddType("TerrainType");
    const DBType s_QuadTree = AddType("Quaddtree");
    const DBType s_RoadPoint = AddType("RoadPoint");
    const DBType s_EventTrigger = AddType("EventTrigger");
    const DBType s_InteractiveData = AddType("InteractiveData");
    const DBType s_TransparentLayer = AddType("TransparentLayerData");
    const DBType s_SceneCutData = AddType("SceneCutData");
    const DBType s_CameraSetting = AddType("CameraSetting");
    const DBType s_PathPointMap = AddType("PathPointMap");
    const DBType s_DynamicBlock = AddType("DynamicBlock");
    const DBType s_Background = AddType("BackgoundImage");
    const DBType s_BoloboBackground = AddType("BoloboBackground");
    const DBType s_BoloboBounds = AddType("BoloboBounds");

private:
    SceneDBType2D() = default;
};

}  // namespace LightQz
