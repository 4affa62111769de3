#include "elements/tracks/effects/RandomFlyElementTrack.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"

namespace LightQz {
namespace {

constexpr float kStraightStart = 2;  // in map units
constexpr float kTurnDecisions = 5;

}  // namespace

RandomFlyObject::RandomFlyObject(EffectSlot object, bool is2D, runtime::Vec3 start, float heading, float life,
                                 float speed, float radius)
    : m_obj(std::move(object)),
      m_is2D(is2D),
      m_startPos{start.x, is2D ? start.y : start.z},
      m_curPos(m_startPos),
      m_dirAngle(heading * runtime::kDegToRad),
      m_speed(speed),
      m_maxRoundRange(radius),
      m_maxTime(life),
      m_startTime(speed != 0 ? kStraightStart / speed : std::numeric_limits<float>::infinity()),
      m_randomInterTime((life - m_startTime) / kTurnDecisions) {}

void RandomFlyObject::Update(float fDTime) {
    m_runTime += fDTime;
    if (m_runTime > m_maxTime || !m_obj) {
        m_obj.Delete();
        m_isDead = true;
        return;
    }
    if (m_runTime - m_preRandomTime >= (m_isStart ? m_startTime : m_randomInterTime)) {
        DecideTurn();
    }
    m_dirAngle += m_rotateSpeed * fDTime;
    m_curPos += runtime::Vec2{std::cos(m_dirAngle), std::sin(m_dirAngle)} * m_speed * fDTime;
    if (m_is2D) {
        m_obj->SetDirection({m_curPos.x, m_curPos.y, 0});
        m_obj->SetPosXY(m_curPos.x, m_curPos.y);
    } else {
        m_obj->SetDirection({m_curPos.x, 0, m_curPos.y});
        m_obj->SetPosXZ(m_curPos.x, m_curPos.y);
    }
}

void RandomFlyObject::DecideTurn() {
    using runtime::kPi;
    const runtime::Vec2 away = m_curPos - m_startPos;
    if (runtime::Length(away) > m_maxRoundRange) {
        m_dirAngle = std::atan2(away.y, away.x) + kPi;
        m_rotateSpeed = 0;
    } else {
        const float limit = (m_isStart ? 4 : 2) * kPi;
        m_rotateSpeed = MathEx::RandomMinMax(-limit, limit);
        if (m_rotateSpeed != 0 && std::abs(m_rotateSpeed) <= kPi) {
            m_rotateSpeed += std::copysign(kPi, m_rotateSpeed);
        }
    }
    m_preRandomTime = m_runTime;
    m_isStart = false;
}

RandomFlyElementTrack::RandomFlyElementTrack(const TrackContext& context, bool is2D)
    : ElementTrack(context), m_data(context.As<RANDOM_FLY_ELEMENTDATA>()), m_is2D(is2D) {
    m_bShowsEffect = true;
}

bool RandomFlyElementTrack::TryEffectLocation() {
    if (m_released) {
        return true;
    }
    const DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    DynamicObject& body = *display->_GetInnerObject();
    runtime::Vec3 position;
    if (!body.GetModelWorldBonePos(m_data._object1Bone, true, position)) {
        LDebug::Error("can not find DisplayObject Bone Postion");
    }
    runtime::Vec3 offset = m_data._pos;
    if (m_is2D) {
        MathEx::RotatePointWithAxis(-display->GetRotation(), {0, 0, 1}, offset);
    } else {
        offset = RotateToWorld(offset, GetSourceRot());
    }
    runtime::Vec3 scale;
    if (m_data._bInnerScale || m_location._bInnerScale) {
        scale = body.GetScale();
        scale.z = m_is2D ? 1 : scale.z;
    }
    SetLocationScale(scale);

    m_released = true;
    const uint32_t count = std::min(m_data._uCreatNum, kMaxFlyers);
    m_Objs.reserve(count);
    for (uint32_t i = 0; i < count; ++i) {
        if (!CreatObject(position + offset, scale, 360.0f / static_cast<float>(count) * static_cast<float>(i))) {
            LDebug::Error("Creating the flying effect failed for the element ", ElementId());
            Abort();
            return false;
        }
    }
    return true;
}

bool RandomFlyElementTrack::CreatObject(runtime::Vec3 position, runtime::Vec3 scale, float heading) {
    Pooled<ObjectBaseInfo> info =
        ObjectSingleton::_CreateCommonBaseInfo(m_data._uResID, m_location._WorldType, true, position, heading);
    if (info == nullptr) {
        return false;
    }
    info->m_vScale = scale;
    info->m_uROV = m_location._uROVMask;
    EffectSlot object;
    if (!object.Create(std::move(info), nullptr, GetEffectUpdateScaleFactor())) {
        return false;
    }
    object->SetActive(m_bVisible);
    m_Objs.emplace_back(std::move(object), m_is2D, position, heading, m_data.duration(), m_data._fSpeed * scale.x,
                        m_data._fMaxRadius * scale.x);
    return true;
}

bool RandomFlyElementTrack::UpdateCustom(float fDTime) {
    bool flying = false;
    for (RandomFlyObject& flyer : m_Objs) {
        if (!flyer.IsDead()) {
            flying = true;
            flyer.Update(fDTime);
        }
    }
    return flying || !m_released;
}

void RandomFlyElementTrack::OnDestroy(bool toTargetState) {
    m_Objs.clear();
    m_released = false;
    ElementTrack::OnDestroy(toTargetState);
}

}  // namespace LightQz
