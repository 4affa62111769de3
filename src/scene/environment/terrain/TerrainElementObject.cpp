/*
 * Wraps one object of `ObjectSingleton` as a terrain element with an optional collider. The
 * constructor fills a base info from the definition and the runtime configuration, gives it away
 * and keeps the handle of the object. Other methods look the object up by that handle on each call
 * and have to cope with a missing one. The collider parameters are in the object's record, while
 * `m_ColliderShape` is the geometry built from them for `IsCoverd`.
 */
#include "scene/environment/terrain/TerrainElementObject.h"

#include <algorithm>
#include <utility>

#include "components/collision/shapes/ColliderShapes.h"
#include "components/option/SceneNodeOption.h"
#include "objects/engine/AnimationObject.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/physics/Collider2D.h"

namespace LightQz {
namespace {

constexpr int32_t kViewMaskSlot = 2;

/// The record of the object's collider, or null. A pooled record without a collider may still have an old one.
const ColliderShapeParamsBase* ShapeOfElement(const ObjectWrapper& object) {
    const ObjectBaseInfo& info = *object.GetObjectBaseInfo();
    return info.m_bNeedCollider ? info.m_ColliderParams.get() : nullptr;
}

/// Returns 0 for a shape that has no height.
float HeightOfShape(const ColliderShapeParamsBase& shape) {
    if (const auto* triangle = shape.As<ColliderShapeTriangleParams>()) {
        return triangle->height();
    }
    if (const auto* quad = shape.As<ColliderShapeQuadParams>()) {
        return quad->size().y;
    }
    // A circle with a radius of 1.5 has a height of 3.
    const auto* circle = shape.As<ColliderShapeCircleParams>();
    return circle != nullptr ? 2 * circle->Radius() : 0;
}

}  // namespace

TerrainElementObject::TerrainElementObject(uint32_t handle, const TerrainElementData& definition,
                                           const TerrainElementRuntimeConfig& config)
    : m_Handle(handle), m_Type(definition.mType) {
    Pooled<ObjectBaseInfo> info = ObjectSingleton::_CreateCommonBaseInfo(
        definition._uResID, config.m_eWorldType, config.m_bInitShow, config.m_vPosition, config.m_fDir);
    // No object is requested in this case, and no collider shape is built.
    if (info == nullptr) {
        return;
    }
    info->m_nSortingOrder = config.m_iSortOrder;
    info->m_bActive = config.m_bActive;
    info->m_eCulllayer = config.m_CullLayer;
    if (definition.b_HasCollider) {
        // The definition belongs to the table, so the flags and callbacks of this element go into
        // a clone.
        std::unique_ptr<ColliderShapeParamsBase> params = definition.m_ColliderParam->Clone();
        params->isTrigger = params->hasRigidBody = true;
        params->m_OnColliderEnter = config.m_OnColliderEnter;
        params->m_OnColliderStay = config.m_OnColliderStay;
        params->m_OnColliderExit = config.m_OnColliderExit;
        m_ColliderShape = ColliderShapeBase::CreateColliderShape(*params);
        info->m_bNeedCollider = true;
        info->m_ColliderParams = std::move(params);
    }
    // The info is given away here, so every setting has to be made above.
    m_objectHandle = ObjectSingleton::Inst->_CreateBaseObject(config.m_OnCreatedCallback, std::move(info));
}

void TerrainElementObject::Destroy() {
    if (InnerObject() != nullptr) {
        // The stored handle is already 0 when the deletion starts.
        ObjectSingleton::Inst->_DeleteObject(std::exchange(m_objectHandle, 0), false, true);
    }
}

ObjectWrapper* TerrainElementObject::InnerObject() const {
    // A missing `ObjectSingleton` counts as a missing object, so an element can still be destroyed
    // after it.
    return ObjectSingleton::Inst != nullptr ? ObjectSingleton::Inst->_GetObject(m_objectHandle, false) : nullptr;
}

bool TerrainElementObject::HasInited() const {
    const ObjectWrapper* object = InnerObject();
    return object != nullptr && object->IsInited();
}

void TerrainElementObject::SetPosition(float x, float y) const {
    if (ObjectWrapper* object = InnerObject()) {
        object->SetPosXY(x, y);
    }
}

void TerrainElementObject::SetActive(bool active) const {
    if (ObjectWrapper* object = InnerObject()) {
        object->SetActive(active);
    }
}

void TerrainElementObject::SetSortingOrder(int32_t order) const {
    if (ObjectWrapper* object = InnerObject()) {
        object->SetSortingOrder(order);
    }
}

void TerrainElementObject::SetColliderParameter(const std::shared_ptr<ColliderShapeParamsBase>& params) {
    // The flag is set on the caller's own parameters. The record below shares them instead of
    // cloning them, so later changes to them also show there.
    runtime::Required(params.get()).hasRigidBody = true;
    if (ObjectWrapper* object = InnerObject()) {
        m_ColliderShape = ColliderShapeBase::CreateColliderShape(*params);
        object->GetObjectBaseInfo()->m_ColliderParams = params;
        object->UpdateCollider();
    }
}

void TerrainElementObject::SetAbsoluteSize(float size) const {
    if (ObjectWrapper* object = InnerObject()) {
        const ColliderShapeParamsBase* shape = ShapeOfElement(*object);
        const float height = shape != nullptr ? HeightOfShape(*shape) : 0;
        // A quad with a height of 3 and a size of 6 give a scale of 2. Without a collider or a
        // height the scale is 1, which also avoids a division by zero.
        const float scale = height != 0 ? size / height : 1;
        object->SetLogicSizeXYZ(scale, scale, scale);
    }
}

void TerrainElementObject::PlayAnim(int32_t animID, float fadeTime, bool force, float offset) const {
    // The cast gives null both for a missing object and for one of another type, so both are
    // logged.
    if (auto* object = dynamic_cast<AnimationObject*>(InnerObject())) {
        object->PlayAnimationFade(animID, fadeTime, force, offset);
    } else {
        runtime::Log::Error("effect System.Object can not use the interface!");
    }
}

void TerrainElementObject::setViewMaskTexture(runtime::Texture* texture) const {
    const ObjectWrapper* object = InnerObject();
    // An object that is not ready is skipped, and gets the texture when the manager passes it on
    // in a later frame.
    if (object != nullptr && object->IsInited() && object->m_voz) {
        object->m_voz->SetAllTexture(kViewMaskSlot, texture);
    }
}

bool TerrainElementObject::IsCoverd(const runtime::Collider2D* collider) const {
    const ObjectWrapper* object = InnerObject();
    const auto* circle = dynamic_cast<const runtime::CircleCollider2D*>(collider);
    // Only a circle can count as covered, and an element without an object or a collider covers
    // nothing.
    if (object == nullptr || object->GetObject() == nullptr || ShapeOfElement(*object) == nullptr ||
        m_ColliderShape == nullptr || circle == nullptr) {
        return false;
    }
    // The stored shape is brought up to date first, since the object may have moved since the last
    // test.
    m_ColliderShape->UpdateParmeters(ShapeOfElement(*object), object->GetObject()->Transform());
    const runtime::Vec3 scale = circle->Transform().Scale();
    const runtime::Vec3 center = circle->Transform().ToWorld({circle->offset.x, circle->offset.y, 0});
    // The largest axis of the scale sets the radius: 0.5 with a scale of 2, 3 and 1 gives 1.5.
    return m_ColliderShape->CoverOnCircle(
        ColliderShapeCircle({center.x, center.y}, circle->radius * std::max({scale.x, scale.y, scale.z})));
}

}  // namespace LightQz
