#include "elements/tracks/characters/DropTracks.h"

#include <algorithm>
#include <cmath>

#include "elements/tracks/TrackMotion.h"
#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/scene/Node.h"
#include "scene/core/SceneSingleton.h"

namespace LightQz {
namespace {

constexpr const char* kNoItemHandle = "elementlocation uninput dropDisplayObjectHandle，can not play drop";
constexpr float kMinDropTime = 0.01f, kMinRotateUnit = 0.01f;
constexpr float kLandedFraction = 0.99f;
constexpr runtime::Vec3 kLandedEuler{0, -135, 0};

}  // namespace

bool DropItemElementTrack::PreLoadData() {
    return GetObjPostion(m_bound, m_dropData._bPosBindSource, m_origPos, m_dropData._object1Bone);
}

bool DropItemElementTrack::TryEffectLocation() {
    if (!m_item.WasSet()) {
        LDebug::Error(kNoItemHandle, ElementId());
        return false;
    }
    const DisplayObjectQz* item = m_item.Get();
    const DynamicObject* body = item != nullptr ? item->_GetInnerObject() : nullptr;
    if (body == nullptr || (m_dropData._insertToLand && !body->IsInited()) || (!IsPreloaded() && !PreLoadData())) {
        return false;
    }
    const SceneSingleton* scene = SceneSingleton::Inst;
    const float ground = scene != nullptr ? scene->GetHeight(m_location._WorldType, m_origPos.x, m_origPos.z) : 0;
    m_origPos.y =
        MathEx::ClampNumber(m_origPos.y, ground + m_dropData._fStartHeightMin, ground + m_dropData._fStartHeightMax);
    const float radius = MathEx::RandomMinMax(m_dropData._fStartRandomRadiusMin, m_dropData._fStartRandomRadiusMax);
    if (radius != 0) {
        const float angle = MathEx::RandomMinMax(-runtime::kPi, runtime::kPi);
        m_origPos += runtime::Vec3{std::sin(angle), 0, std::cos(angle)} * radius;
    }
    InitDropCurve(*body);
    return true;
}

void DropItemElementTrack::InitDropCurve(const DynamicObject& body) {
    const runtime::Vec3 way = m_location._vDropItemPos - m_origPos;
    const float time = m_needFlyTime = MathEx::Max(m_dropData._fDropTime, kMinDropTime);
    m_hasRunTime = 0;
    m_velocity = {way.x / time, m_dropData._fAmplitude, way.z / time};
    m_g = (way.y - m_dropData._fAmplitude * time) * 2 / (time * time);

    float repeats = 1;
    if (m_dropData._fRotateUnitDis >= kMinRotateUnit) {
        repeats = std::trunc(MathEx::Max(std::hypot(way.x, way.z) / m_dropData._fRotateUnitDis, 1));
    }
    m_rotateSpeed = m_dropData._vRotateNum / time * 360 * repeats;

    m_centerBias = {};
    m_landNode = nullptr;
    if (const runtime::Node* node = body.GetObject()) {
        if (const auto* renderer = node->GetBelow<runtime::Renderer>()) {
            m_centerBias = renderer->WorldBounds().center - node->Transform().Position();
        }
        if (m_dropData._insertToLand && node->ChildCount() > 0) {
            m_landNode = node->ChildAt(0);
        }
    }
}

DynamicObject* DropItemElementTrack::FlyingBody() const {
    const DisplayObjectQz* item = Ready(m_item);
    return m_needFlyTime != 0 && item != nullptr ? item->_GetInnerObject() : nullptr;
}

void DropItemElementTrack::Turn(DynamicObject& body, runtime::Vec3 euler) const {
    if (m_landNode) {
        m_landNode->Transform().SetEuler(euler);
    } else {
        body.SetEuler({std::fmod(euler.x, 360.0f), std::fmod(euler.y, 360.0f), std::fmod(euler.z, 360.0f)});
    }
}

bool DropItemElementTrack::UpdateCustom(float fDTime) {
    DynamicObject* body = FlyingBody();
    if (body == nullptr) {
        return false;
    }
    const float time = m_hasRunTime += fDTime;
    Turn(*body, m_rotateSpeed * time);
    runtime::Vec3 position = m_origPos + m_velocity * time + runtime::Vec3{0, m_g / 2 * time * time, 0};
    if (const runtime::Node* node = body->GetObject()) {
        position += m_centerBias - node->Transform().DirectionToWorld(m_centerBias);
    }
    body->SetPos(position);
    return time / m_needFlyTime < kLandedFraction;
}

void DropItemElementTrack::OnDestroy(bool toTargetState) {
    if (DynamicObject* body = toTargetState ? FlyingBody() : nullptr) {
        body->SetPos(m_location._vDropItemPos);
        Turn(*body, kLandedEuler);
    }
    m_needFlyTime = 0;
    ResourceTrack::OnDestroy(toTargetState);
}

bool DropFlyElementTrack::UpdateEndPos() {
    if (!GetObjPostion(m_bound, m_data._bPosBindSource, m_vEndPos, m_data._object1Bone)) {
        return false;
    }
    if (!m_offsetDest) {
        m_offsetDest = TrackMotion::RandomBetween(m_data._fEndRandomRadiusMin, m_data._fEndRandomRadiusMax);
    }
    m_vEndPos += *m_offsetDest;
    return true;
}

bool DropFlyElementTrack::TryEffectLocation() {
    if (!m_item.WasSet()) {
        LDebug::Error(kNoItemHandle, ElementId());
    }
    const DisplayObjectQz* item = m_item.Get();
    if (item == nullptr) {
        return false;
    }
    m_curSpeed = m_data._fSpeed;
    m_position = item->GetPosInWorld();
    return true;
}

bool DropFlyElementTrack::UpdateCustom(float fDTime) {
    DisplayObjectQz* item = m_item.Get();
    if (item == nullptr || !UpdateEndPos()) {
        return false;
    }
    m_curSpeed += m_data._fAccSpeed * fDTime;
    m_position = TrackMotion::StepTowards(m_position, m_vEndPos, m_curSpeed, fDTime);
    item->PutAt(m_position);
    if (m_data._bAutoRotate) {
        item->RotateTo(m_vEndPos, 0);
    }
    return MathEx::FastDistanceVector3D(m_position, m_vEndPos) > ELEMENT_GLOBAL_DATA::s_colliderMinDis;
}

}  // namespace LightQz
