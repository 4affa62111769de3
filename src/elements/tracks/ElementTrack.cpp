#include "elements/tracks/ElementTrack.h"

#include <algorithm>
#include <limits>

#include "elements/ElementCombine.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Scope.h"
#include "runtime/math/Rotation.h"

namespace LightQz {
namespace {

float FramesToSeconds(int32_t frames) {
    return GlobalConfig::s_fAnimFPS * static_cast<float>(frames);
}

}  // namespace

ElementTrack::ElementTrack(const TrackContext& context)
    : m_elData(context.data),
      m_vKeys(context.keys),
      m_location(context.location),
      m_combineCtrl(context.combine),
      m_bound(context.combine.GetDisplay(context.data._bPosBindSource)),
      m_other(context.combine.GetDisplay(!context.data._bPosBindSource)),
      m_bIsLimitState(context.location._bIsLimitState) {}

ElementTrack::~ElementTrack() {
    DestoryListenerHandle();
}

void ElementTrack::Init() {
    m_fBeginTime = m_elData._fBeingTime;
    SetEndTime(m_elData._fEndTime);
    const auto shift = [this](float seconds) {
        m_fBeginTime = std::max(m_fBeginTime + seconds, 0.0);
        m_fEndTime += seconds;
    };
    if (m_location._bUnitizationTime) {
        shift(FramesToSeconds(m_elData.UnitizationAddFrame()));
    }
    const float reduction = m_location._fReduceBlankTime;
    if (reduction != 0) {
        shift(-reduction);
    }
    if (reduction != 0 && m_fEndTime <= 0) {
        LDebug::Warning("减少空白关键帧时间异常，轨迹时长:" + runtime::ToText(m_elData._fEndTime) +
                            " < 减少空间帧时间:" + runtime::ToText(reduction),
                        m_location._uElementCombineID, {}, 2);
        Abort();
    } else {
        m_bUpdateScaleEnable = m_elData._bUpdateScaleEnable;
        if (m_elData._nParentIndex == -1) {
            m_fCollidedTime = FramesToSeconds(m_elData._nBeAttackTime);
        }
    }
    if (m_bShowsEffect) {
        LimitUnUpdateLogic();
    }
}

void ElementTrack::SetEndTime(double time) {
    m_fEndTime = m_elData.IsEndless() ? std::numeric_limits<double>::infinity() : time;
}

void ElementTrack::LimitUnUpdateLogic() {
    if (!m_bIsLimitState || !ELEMENT_GLOBAL_DATA::s_limitUseDefaultTime) {
        return;
    }
    m_bLimitUseLogic = false;
    if (!m_combineCtrl.IsForeverAlive() && !m_combineCtrl.IsRepeat() && m_elData._nParentIndex == -1) {
        m_fEndTime = std::min<double>(m_fBeginTime + ELEMENT_GLOBAL_DATA::s_limitDefalutTime, m_elData._fEndTime);
    }
}

void ElementTrack::PrepareNeedInfo() {
    if (IsDead()) {
        return;
    }
    if (m_location._bPreload) {
        m_run.preloaded = PreLoadData();
    }
    OnPrepareStart();
}

bool ElementTrack::UpdateElement(float fDTime, float updateScaleFactor) {
    if (IsDead()) {
        return true;
    }
    m_run.clock += m_bUpdateScaleEnable ? fDTime * updateScaleFactor : fDTime;
    const bool isOver = IsCanStop();
    if (!isOver && !IsCanStart()) {
        return true;
    }
    IsConfigTimeCollided();
    // The callback may have deleted the combine.
    if (IsDead() || (!isOver && OnPlayUpdate(m_run.clock, fDTime))) {
        return true;
    }
    EngineDestroy();
    return false;
}

bool ElementTrack::IsCanStart() {
    if (m_run.state == State::Running) {
        return true;
    }
    const bool starts = m_elData._nParentIndex == -1 ? m_run.clock >= m_fBeginTime : ParentAllowsStart();
    if (starts && m_run.state == State::Waiting) {  // A child also asks a parent that has ended.
        m_run.state = State::Running;
    }
    return starts;
}

bool ElementTrack::ParentAllowsStart() {
    if (m_elData._nLinkFlag == eEleDataLinkType::eLinkEnd) {
        if (m_bAskingParent) {  // Tracks that wait for each other in a cycle never start.
            return false;
        }
        const runtime::ScopedAssign asking(m_bAskingParent, true);
        return m_combineCtrl.IsBegin(m_elData._nParentIndex);
    }
    if (m_elData._nLinkFlag != eEleDataLinkType::eLinkStart || !m_combineCtrl.IsEnd(m_elData._nParentIndex)) {
        return false;
    }
    m_fBeginTime = m_run.clock;
    SetEndTime(m_run.clock + m_elData.duration());
    if (m_elData._nBeAttackTime != -1) {
        m_fCollidedTime = m_run.clock + FramesToSeconds(m_elData._nBeAttackTime);
    }
    return true;
}

bool ElementTrack::WaitsForEndedParent() const {
    return !IsDead() && m_run.state == State::Waiting && m_elData._nParentIndex != -1 &&
           m_elData._nLinkFlag == eEleDataLinkType::eLinkEnd && m_combineCtrl.IsEnd(m_elData._nParentIndex);
}

bool ElementTrack::IsCanStop() const {
    return m_run.state == State::Running && m_run.clock >= m_fEndTime;
}

void ElementTrack::IsConfigTimeCollided() {
    // Hits are stored in frames and ends in seconds, so that equal times may differ by a rounding error.
    constexpr double kRoundingError = 1e-5;
    const double time = std::min(m_run.clock, m_fEndTime) + kRoundingError;
    if (m_bConfigTimeCollidedEnable && !m_run.hitTimeReported && m_fCollidedTime > 0 && m_fCollidedTime <= time) {
        m_run.hitTimeReported = true;
        m_combineCtrl.OnItemElementPlayCom(GetSelfIndex(), m_elData._eType, eTrackCollideType::eCollideConfigTime);
    }
}

bool ElementTrack::OnPlayUpdate(double fCurTime, float fDTime) {
    if (!m_bLimitUseLogic) {
        return true;
    }
    if (!m_run.located) {
        m_run.located = TryEffectLocation();
        if (IsDead()) {
            return true;
        }
    }
    // The clock reaches the end time here only if the track has started in this frame.
    const float step = m_fEndTime < fCurTime    ? static_cast<float>(fCurTime + fDTime - m_fEndTime)
                       : m_fEndTime == fCurTime ? std::min(fDTime, 0.0f)
                                                : fDTime;
    OnUpdateKeyframe(static_cast<float>(fCurTime), step);
    return UpdateCustom(step);
}

void ElementTrack::SetVisible(bool visible) {
    m_bVisible = visible;
    if (!IsDead()) {
        OnVisibleChange();
    }
}

void ElementTrack::OutterTryDestroy(bool toTargetState) {
    if (!IsDead()) {
        Destroy(toTargetState, true);
    }
}

void ElementTrack::EngineDestroy() {
    if (!IsDead()) {
        Destroy(true, !m_combineCtrl.IsRepeat());
    }
}

void ElementTrack::Abort() {
    if (!IsDead()) {
        // A repeating combine would restart the track, which would fail and be reported again in every frame.
        m_bIsInnerDead = !m_combineCtrl.IsRepeat();
        EngineDestroy();
    }
}

void ElementTrack::Destroy(bool toTargetState, bool trueDestroy) {
    m_run.state = trueDestroy ? State::Finished : State::Ended;
    OnDestroy(toTargetState);
    DestoryListenerHandle();
    if (m_location._ElementItemTrackEnd) {
        m_location._ElementItemTrackEnd(GetSelfIndex(), m_location, m_elData._eType);
    }
}

void ElementTrack::OnDestroy(bool /*toTargetState*/) {
    if (m_elData.EndTimeIsInvalid()) {
        CallCollidedTarget();
    }
}

void ElementTrack::CallCollidedTarget() {
    if (!m_run.hitReported) {
        m_run.hitReported = true;
        m_combineCtrl.OnItemElementPlayCom(GetSelfIndex(), m_elData._eType, eTrackCollideType::eCollideTarObj);
    }
}

void ElementTrack::ResetStartState() {
    if (m_run.state == State::Finished) {
        LDebug::Error("客户端检查是否有循环元素未删除");
        return;
    }
    DestoryListenerHandle();
    m_run = {};
    PrepareNeedInfo();
}

bool ElementTrack::AddDependObjectDestory(bool listenSrc, bool listenDes) {
    if (listenSrc && !AddDependSrcObjectDestory()) {
        return false;
    }
    return !listenDes || m_location._uHandleDest == m_location._uHandleSrc || AddDependDestObjectDestory();
}

bool ElementTrack::Watch(runtime::Ref<DisplayObjectQz>& watched, const DisplayRef& object) {
    DisplayObjectQz* display = object.Get();
    if (display == nullptr) {
        Abort();
        return false;
    }
    if (watched && watched != display) {
        watched->RemoveDestoryNotify(runtime::Bind<&ElementTrack::OnTargetEntityDestroy>(this));
    }
    display->AddDestoryNotify(runtime::Bind<&ElementTrack::OnTargetEntityDestroy>(this));
    watched = display;
    return true;
}

void ElementTrack::DestoryListenerHandle() {
    for (runtime::Ref<DisplayObjectQz>* watched : {&m_watchedSrc, &m_watchedDest}) {
        if (DisplayObjectQz* display = std::exchange(*watched, nullptr).Get()) {
            display->RemoveDestoryNotify(runtime::Bind<&ElementTrack::OnTargetEntityDestroy>(this));
        }
    }
}

void ElementTrack::OnTargetEntityDestroy(DisplayObjectQz& /*display*/) {
    if (!IsDead()) {
        const std::shared_ptr<ElementCombine> keepAlive = m_combineCtrl.shared_from_this();
        m_bIsInnerDead = true;
        EngineDestroy();
    }
}

const std::string& ElementTrack::GetElementCombineName() const {
    return m_combineCtrl.GetElementCombineName();
}

DisplayObjectQz* ElementTrack::Ready(const DisplayRef& display) {
    DisplayObjectQz* object = display.Get();
    return object != nullptr && object->IsInited() ? object : nullptr;
}

bool ElementTrack::InvolvesPlayer() const {
    const uint32_t player = ObjectSingleton::Inst->GetMVPObject();
    return player == m_bound.Handle() || player == m_other.Handle();
}

float ElementTrack::GetSourceRot() const {
    return m_elData._bRotBindSource ? m_location._fYSrcPosRotate : m_location._fYDestPosRotate;
}

float ElementTrack::GetDestinationRot() const {
    return m_elData._bRotBindSource ? m_location._fYDestPosRotate : m_location._fYSrcPosRotate;
}

runtime::Vec3 ElementTrack::RotateToWorld(runtime::Vec3 offset, float rotY) {
    if (offset != runtime::Vec3{}) {
        offset = runtime::AngleAxis(rotY, {0, 1, 0}) * offset;
        RenderConfig::Pos2MapWorld(offset);
    }
    return offset;
}

void ElementTrack::SetLocationScale(runtime::Vec3& scale) const {
    const float addend = m_location._fAddScale;
    scale = scale * m_location._fMultiScale + runtime::Vec3{addend, addend, addend};
}

}  // namespace LightQz
