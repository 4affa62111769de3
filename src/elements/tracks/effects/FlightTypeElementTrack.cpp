#include "elements/tracks/effects/FlightTypeElementTrack.h"

#include <algorithm>

#include "elements/records/FrameKeys.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/scene/Node.h"

namespace LightQz {

FlightTypeElementTrack::FlightTypeElementTrack(const TrackContext& context, eFlightType flightType)
    : ResourceTrack(context), m_endsData(context.As<BIND_DOUBLE_OBJECT_ELEMENTDATA>()), m_eFlightType(flightType) {
    using enum eFlightType;
    const auto endOf = [flightType](std::initializer_list<eFlightType> bound,
                                    std::initializer_list<eFlightType> other) {
        return std::ranges::count(bound, flightType) > 0   ? End::Bound
               : std::ranges::count(other, flightType) > 0 ? End::Other
                                                           : End::Position;
    };
    m_beginEnd = endOf({eSrc2Pos, eSrc2Dest, eSrc2Src}, {eDest2Src, eDest2Dest});
    m_targetEnd = endOf({eDest2Src, eSrc2Src}, {eSrc2Dest, eDest2Dest});
    m_srcRotateY = RotationOf(m_beginEnd);
    m_destRotateY = RotationOf(m_targetEnd);
    m_bConfigTimeCollidedEnable = false;
    m_bShowsEffect = true;
}

void FlightTypeElementTrack::OnPrepareStart() {
    m_delayDestoryTime = 0;
    m_isColliedTarget = false;
    const auto uses = [this](End end) { return m_beginEnd == end || m_targetEnd == end; };
    AddDependObjectDestory(uses(End::Bound), uses(End::Other) || m_eFlightType == eFlightType::ePos2Dest);
}

const DisplayRef& FlightTypeElementTrack::ObjectOf(End end) const {
    static const DisplayRef none;
    return end == End::Bound ? m_bound : end == End::Other ? m_other : none;
}

float FlightTypeElementTrack::RotationOf(End end) const {
    return end == End::Bound ? GetSourceRot() : end == End::Other ? GetDestinationRot() : 0;
}

void FlightTypeElementTrack::LogOnce(std::string_view error, const std::string& details) {
    if (std::ranges::count(m_loggedErrors, error) == 0) {
        m_loggedErrors.emplace_back(error);
        LDebug::Error(error, details);
    }
}

const DisplayRef& FlightTypeElementTrack::GetSrcObject() {
    const DisplayRef& object = ObjectOf(m_beginEnd);
    if (!object.WasSet() && m_beginEnd != End::Position && GlobalConfig::UseDevelop()) {
        LogOnce("fly to src object, but location uninput src displayObject handle!!", ElementId());
    }
    return object;
}

const DisplayRef& FlightTypeElementTrack::GetDestObject() {
    const DisplayRef& object = ObjectOf(m_targetEnd);
    if (!object.WasSet() && m_targetEnd != End::Position) {
        m_getHandleIsError = true;
        if (GlobalConfig::UseDevelop()) {
            LogOnce("fly to target object, but location uninput target displayObject handle!!", ElementId());
        }
    }
    return object;
}

bool FlightTypeElementTrack::UpdateBeginPos() {
    const DisplayRef& object = GetSrcObject();
    return !m_getHandleIsError &&
           GetObjPostion(object, m_endsData._bPosBindSource, m_vBeginPos, m_endsData._object1Bone);
}

bool FlightTypeElementTrack::UpdateEndPos() {
    const DisplayRef& object = GetDestObject();
    return !m_getHandleIsError && GetObjPostion(object, !m_endsData._bPosBindSource, m_vEndPos, m_endsData._targetBone);
}

bool FlightTypeElementTrack::CreatObject() {
    if (m_Obj) {
        return true;
    }
    if (!UpdateBeginPos() || !UpdateEndPos()) {
        return false;
    }
    if (m_bIsLimitState) {
        return true;
    }
    runtime::Vec3 noOffset;
    if (!TryCreatEffect(m_vBeginPos, noOffset, StartFacing(), nullptr)) {
        return false;
    }
    if (m_Obj.IsReady()) {
        OnObjectCreated();
    }
    return true;
}

void FlightTypeElementTrack::UpdateKeyFrameRot() {
    if (const auto& keys = m_vKeys.rotationFrame._keyFrames; !keys.empty()) {
        m_vEndPos = m_vBeginPos + runtime::FromEuler(keys.front()._value) * (m_vEndPos - m_vBeginPos);
        m_followDestObject = false;
    }
}

void FlightTypeElementTrack::LookAt(runtime::Vec3 point) const {
    if (runtime::Node* node = m_Obj.Node()) {
        node->Transform().LookAt(point);
    }
}

bool FlightTypeElementTrack::Arrive() {
    m_isColliedTarget = true;
    return m_delayDestoryTime > 0;
}

bool FlightTypeElementTrack::ArriveAtEnd() {
    if (!Arrive()) {
        return false;
    }
    if (m_Obj) {
        m_Obj->SetPos(m_vEndPos);
    }
    return true;
}

bool FlightTypeElementTrack::Stay(float fDTime) {
    m_delayDestoryTime -= fDTime;
    return m_delayDestoryTime > 0;
}

}  // namespace LightQz
