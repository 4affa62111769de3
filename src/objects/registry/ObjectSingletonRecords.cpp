/*
 * Builds the pooled records that describe an engine object, starting from a display ID or directly
 * from a resource ID. The display builders look up the display's row first, go on with the row's
 * resource ID, and then copy layers, row and virtual points into the record. The resource's type
 * is settled before a record is taken, so an unknown resource costs nothing from the pool. A
 * failed display or resource lookup ends in null, which the caller must test for.
 */
#include "components/collision/shapes/ColliderShapeParams.h"
#include "components/collision/world/PhysicsWorld.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/pool/PoolManager.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "objects/tables/VirtualPointCsv.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

bool IsBallGame() {
    return GlobalConfig::GameType() == GlobalConfig::s_GameBolobo;
}

// The ball game is tested first, so its effects become 2D effects and the 2D flag plays no part.
// Elsewhere only effects are singled out: an `eSkeletonModel2D` becomes a sprite object in a 2D
// game and a model object otherwise.
eObjectType BodyTypeOf(eResType type) {
    if (IsBallGame()) {
        return type == eResType::eSkeletonModel2D ? eObjectType::eSkeletonObject2D
               : type == eResType::eEffect        ? eObjectType::eEffectObject2D
                                                  : eObjectType::eBallObject2D;
    }
    if (type == eResType::eEffect) {
        return eObjectType::eEffectObject;
    }
    return GlobalConfig::Is2DGame() ? eObjectType::eSpriteObject2D : eObjectType::eModelObject;
}

// The height goes to z in a 2D game and to y otherwise. Ground {3, 5} at height 2 gives {3, 5, 2}
// or {3, 2, 5}.
runtime::Vec3 PointAtHeight(runtime::Vec2 ground, float height) {
    return GlobalConfig::Is2DGame() ? runtime::Vec3{ground.x, ground.y, height}
                                    : runtime::Vec3{ground.x, height, ground.y};
}

/// Takes a record and fills in what all builders have in common. Null if the resource is unknown.
Pooled<ObjectBaseInfo> TakeDynamicRecord(int32_t resID, eWorldType world, bool show, float direction) {
    const eResType type = ObjectSingleton::CheckResType(resID);
    if (type == eResType::eUnDefine) {
        return nullptr;
    }
    Pooled<ObjectBaseInfo> info = Take<ObjectBaseInfo>();
    info->m_uResID = resID;
    info->m_eResType = type;
    info->m_eObjectType = BodyTypeOf(type);
    info->m_bStatic = false;
    info->m_vRotate = {0, direction, 0};
    info->m_bNeedShow = show;
    info->m_worldType = world;
    return info;
}

std::shared_ptr<DISPLAYCONFIG> FindDisplayOrError(int32_t displayID) {
    std::shared_ptr<DISPLAYCONFIG> row = DisplayConfigCsv::FindDisplay(displayID);
    if (row == nullptr) {
        // The lookup returns null both for a missing table and for a missing row. The table is
        // asked for again only to choose the message.
        const bool hasTable = CsvWrapperManager::Inst->GetCsv<DisplayConfigCsv>(eAllCSV::eDisplay) != nullptr;
        LDebug::Error(hasTable ? "error displayid---" + std::to_string(displayID) : "无法得到displayconfig严重错误!");
    }
    return row;
}

// The row must not be null. One flag, `_bNeedShadow`, decides both layers, so they always agree.
// Virtual points are optional: without a table or a row for this display, `m_UserObject1` is left
// untouched and nothing is logged.
void DescribeDisplay(ObjectBaseInfo& info, int32_t displayID, const std::shared_ptr<DISPLAYCONFIG>& row) {
    info.m_elayer = row->_bNeedShadow ? eLayerDefine::eDefault : eLayerDefine::eTransparent;
    info.m_eCulllayer = row->_bNeedShadow ? eCullLayerDefine::eCL_Default : eCullLayerDefine::eCL_Transparent;
    info.m_uUserData = displayID;
    info.m_UserObject = runtime::Value::Pack(row);
    const auto points = CsvWrapperManager::Inst->GetCsv<VirtualPointCsv>(eAllCSV::eVirtualPoint);
    if (auto pointRow = points != nullptr ? points->GetVirtualPoint(displayID) : nullptr) {
        info.m_UserObject1 = runtime::Value::Pack(std::move(pointRow));
    }
}

}  // namespace

// ID 0 stands for no resource and is turned down silently; an unknown ID other than 0 is logged.
eResType ObjectSingleton::CheckResType(int32_t resID) {
    if (resID == 0) {
        return eResType::eUnDefine;
    }
    const eResType type = ResourceSingleton::Inst->GetResourceType(resID);
    if (type == eResType::eUnDefine) {
        // A skill tries again in every frame.
        runtime::Log::ErrorOnce("无法创建资源因为无法查找到---ID--" + std::to_string(resID));
    }
    return type;
}

// Unlike `BodyTypeOf`, this ignores the kind of game. Whatever is not listed, `eUnDefine`
// included, becomes an effect object, so callers must rule out unknown resources beforehand.
eObjectType ObjectSingleton::TransResTypeToObjectType(eResType type) {
    switch (type) {
        case eResType::eModel: return eObjectType::eModelObject;
        case eResType::eSound: return eObjectType::eSoundObject;
        case eResType::eSkeletonModel2D: return eObjectType::eSkeletonObject2D;
        default: return eObjectType::eEffectObject;
    }
}

Pooled<ObjectBaseInfo> ObjectSingleton::_CreateBaseInfoByResID(int32_t resID, eWorldType world, bool show,
                                                               runtime::Vec2 position, float direction, float size) {
    Pooled<ObjectBaseInfo> info = TakeDynamicRecord(resID, world, show, direction);
    if (info == nullptr) {
        return nullptr;
    }
    // Only the true world is asked for its terrain height; in other worlds the object stands at 0.
    const float height =
        world == eWorldType::eTrueWorld ? PhysicsWorld::TryGetHeight(world, position.x, position.y) : 0;
    info->m_vPos = PointAtHeight(position, height);
    info->m_vScale = {size, size, size};
    info->m_bCanPick = true;
    return info;
}

Pooled<ObjectBaseInfo> ObjectSingleton::_CreateBaseInfo(int32_t displayID, eWorldType world, bool show,
                                                        runtime::Vec2 position, float direction, float size) {
    const std::shared_ptr<DISPLAYCONFIG> row = FindDisplayOrError(displayID);
    if (row == nullptr) {
        return nullptr;
    }
    Pooled<ObjectBaseInfo> info = _CreateBaseInfoByResID(row->_uResID, world, show, position, direction, size);
    if (info == nullptr) {
        // `CheckResType` names the resource, this message the display. For resource ID 0 this is
        // the only message, since that check stays silent.
        LDebug::Error("生成形象失败，请检查资源是否存在，displayobjectId--" + std::to_string(displayID));
        return nullptr;
    }
    DescribeDisplay(*info, displayID, row);
    info->m_bReceShadow = info->m_bCastShadow = row->_bNeedShadow;
    // Only the ball game gives the record a collider here, a circle with the radius from the
    // display's row.
    if (IsBallGame()) {
        auto circle = std::make_shared<ColliderShapeCircleParams>();
        circle->SetRadius(row->_fPhysicBoundRadius);
        info->m_ColliderParams = std::move(circle);
    }
    return info;
}

// Differs from `_CreateBaseInfo` in that the height is 0 in every world, and scale, picking,
// shadow flags and collider are not set, so those keep the values with which the record left the
// pool.
Pooled<ObjectBaseInfo> ObjectSingleton::_CreateEquipBaseInfo(int32_t displayID, eWorldType world, bool show,
                                                             runtime::Vec2 position, float direction) {
    const std::shared_ptr<DISPLAYCONFIG> row = FindDisplayOrError(displayID);
    Pooled<ObjectBaseInfo> info = row != nullptr ? TakeDynamicRecord(row->_uResID, world, show, direction) : nullptr;
    if (info != nullptr) {
        DescribeDisplay(*info, displayID, row);
        info->m_vPos = PointAtHeight(position, 0);
    }
    return info;
}

Pooled<ObjectBaseInfo> ObjectSingleton::_CreateCommonBaseInfo(int32_t resID, eWorldType world, bool show,
                                                              runtime::Vec3 position, float direction) {
    Pooled<ObjectBaseInfo> info = TakeDynamicRecord(resID, world, show, direction);
    if (info == nullptr) {
        return nullptr;
    }
    const bool trueWorld = world == eWorldType::eTrueWorld;
    // Replaces the type that `TakeDynamicRecord` chose by the kind of game. A sound in the ball
    // game arrives here as `eBallObject2D` and leaves as `eSoundObject`.
    info->m_eObjectType = TransResTypeToObjectType(info->m_eResType);
    info->m_vPos = position;
    info->m_elayer = trueWorld ? eLayerDefine::eTransparent : LayerDefine::World2Layer(world);
    info->m_eCulllayer = trueWorld ? eCullLayerDefine::eCL_Transparent : CullLayerDefine::World2Layer(world);
    return info;
}

}  // namespace LightQz
