#include "elements/tracks/characters/AppearanceTracks.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"
#include "kernel/pool/PoolManager.h"
#include "objects/display/DisplayObjectQz.h"

namespace LightQz {

bool AnimationElementTrack::TryEffectLocation() {
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    const bool isCaster = m_data._bPosBindSource;
    display->SetAnimationRateByID(m_data._uAnim,
                                  isCaster ? m_location._fSrcUpdateScaleFactor : m_location._fDestUpdateScaleFactor);
    Pooled<UseEventData> event = Take<UseEventData>();
    event->nEvent = m_data._uAnimEvent;
    event->exr = m_data._uAnim;
    event->exrn = m_location._useCallIDSkillAnimEvent;
    event->onEndPrm = -1;
    if (m_data._uAnimEndTime >= 1) {
        event->fEndTime = static_cast<float>(m_data._uAnimEndTime) * GlobalConfig::s_fAnimFPS;
    }
    if (isCaster) {
        event->onAnimEnd = m_location._SrcSkillAnimEventEnd;
        event->onInterrupt = m_location._SrcSkillAnimEventInterrupt;
    }
    display->PassEvent(std::move(event));
    return true;
}

bool ColorElementTrack::TryEffectLocation() {
    if (!m_data._light) {
        return true;
    }
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    m_claim.Claim(*display);
    display->SetSelfFlashLevel(m_data._lightValue);
    return true;
}

void ColorElementTrack::OnDestroy(bool toTargetState) {
    DisplayObjectQz* display = m_bound.Get();
    if (m_claim.Release() && toTargetState && display != nullptr && !m_claim.IsClaimed(*display)) {
        display->SetSelfFlashLevel(0);
    }
    ElementTrack::OnDestroy(toTargetState);
}

bool AfterImageElementTrack::TryEffectLocation() {
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    m_claim.Claim(*display);
    display->ClearAfterImage();
    display->SetafterImageEnable(true);
    display->SetafterImageMixColor(m_data._imgMixColor);
    display->SetafterImageDuration(m_data._imgDuration);
    display->SetafterImageInterval(m_data._imgInterval);
    return true;
}

void AfterImageElementTrack::OnDestroy(bool toTargetState) {
    DisplayObjectQz* display = m_bound.Get();
    if (m_claim.Release() && display != nullptr && !m_claim.IsClaimed(*display)) {
        display->SetafterImageEnable(false);
    }
    ElementTrack::OnDestroy(toTargetState);
}

bool ShowObjectElementTrack::TryEffectLocation() {
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    std::erase(s_acting, this);  // A repeating combine may restart a track that runs.
    s_acting.push_back(this);
    display->HoldShow(m_data._bShow);
    return true;
}

void ShowObjectElementTrack::OnDestroy(bool toTargetState) {
    DisplayObjectQz* display = std::erase(s_acting, this) > 0 ? m_bound.Get() : nullptr;
    const auto other = std::find_if(s_acting.rbegin(), s_acting.rend(), [display](const ShowObjectElementTrack* track) {
        return track->m_bound == display;
    });
    if (display != nullptr && other == s_acting.rend()) {
        display->EndHeldShow(toTargetState);
    } else if (display != nullptr && toTargetState && display->IsShow() == m_data._bShow) {
        display->HoldShow((*other)->m_data._bShow);
    }
    ElementTrack::OnDestroy(toTargetState);
}

bool DisplayDeadElementTrack::TryEffectLocation() {
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    const float time = m_data.duration();
    m_position = display->GetPosInWorld();
    display->DisableShadow();
    m_targetPos = m_position + time * m_data._fDropSpeed * m_data._vDropDir;
    m_curDisAlpha = 1;
    m_alphaSpeed = time != 0 ? (1 - m_data._fTargetAlpha) / time : 0;
    m_isUsed = true;
    return true;
}

bool DisplayDeadElementTrack::UpdateCustom(float fDTime) {
    DisplayObjectQz* display = Ready(m_bound);
    if (!m_isUsed || display == nullptr) {
        return false;
    }
    m_position += m_data._fDropSpeed * fDTime * m_data._vDropDir;
    m_curDisAlpha -= m_alphaSpeed * fDTime;
    display->Sink(m_position);
    display->FadeWithAttachments(MathEx::Max(m_curDisAlpha, 0));
    return true;
}

void DisplayDeadElementTrack::OnDestroy(bool toTargetState) {
    DisplayObjectQz* display = Ready(m_bound);
    if (std::exchange(m_isUsed, false) && toTargetState && display != nullptr) {
        display->Sink(m_targetPos);
        display->FadeWithAttachments(m_data._fTargetAlpha);
    }
    ElementTrack::OnDestroy(toTargetState);
}

bool ObjectRotateElementTrack::TryEffectLocation() {
    const DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    const float time = m_data.duration();
    m_curSpeed = m_data._fRotateSpeed * 360;
    m_objectRotate = display->_GetInnerObject()->GetRotate();
    m_objectTargetAngle = std::fmod(m_objectRotate + time * m_curSpeed + time * time * Acceleration() / 2, 360.0f);
    m_isUsed = time != 0;
    return true;
}

bool ObjectRotateElementTrack::UpdateCustom(float fDTime) {
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    const float before = std::exchange(m_curSpeed, m_curSpeed + Acceleration() * fDTime);
    m_objectRotate = std::fmod(m_objectRotate + (before + m_curSpeed) * fDTime / 2, 360.0f);
    display->SetDirection(m_objectRotate);
    return true;
}

void ObjectRotateElementTrack::OnDestroy(bool toTargetState) {
    DisplayObjectQz* display = m_bound.Get();
    if (std::exchange(m_isUsed, false) && toTargetState && display != nullptr) {
        display->SetDirection(m_objectTargetAngle);
    }
    ElementTrack::OnDestroy(toTargetState);
}

bool ObjectScaleElementTrack::TryEffectLocation() {
    const DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    if (m_claim.IsClaimed(*display)) {
        LDebug::Warning("已经存在缩放轨迹作用于形象，无法继续添加!!", display->GetDisplayHandle(), {}, 2);
        return false;
    }
    m_curScale = display->_GetInnerObject()->GetScale().x;
    m_hasRuntime = 0;
    const auto speedOver = [this](float time) {
        return time > 0 ? (m_scaleData._fTargetScale - m_curScale) / time : 1;
    };
    m_startSpeed = speedOver(m_scaleData._bUseInOut ? m_scaleData._fInScaleTime : m_scaleData.duration());
    m_finishSpeed = -speedOver(m_scaleData._fOutScaleTime);
    m_claim.Claim(*display);
    return true;
}

DynamicObject* ObjectScaleElementTrack::ScaledBody() const {
    const DisplayObjectQz* display = Ready(m_bound);
    return m_claim && m_scaleData.duration() != 0 && display != nullptr ? display->_GetInnerObject() : nullptr;
}

bool ObjectScaleElementTrack::UpdateCustom(float fDTime) {
    DynamicObject* body = ScaledBody();
    if (body == nullptr) {
        return false;
    }
    m_curScale = m_scaleData._bUseInOut ? TweenInOutType(fDTime) : TweenNormalType(fDTime);
    m_hasRuntime += fDTime;
    body->SetScaleXYZ(m_curScale, m_curScale, m_curScale);
    return true;
}

float ObjectScaleElementTrack::TweenNormalType(float fDTime) const {
    const float scale = m_curScale + m_startSpeed * fDTime, target = m_scaleData._fTargetScale;
    return (m_startSpeed < 0 && scale < target) || (m_startSpeed > 0 && scale > target) ? target : scale;
}

float ObjectScaleElementTrack::TweenInOutType(float fDTime) const {
    if (m_hasRuntime < m_scaleData._fInScaleTime) {
        return MathEx::Min(m_curScale + m_startSpeed * fDTime, m_scaleData._fTargetScale);
    }
    if (m_scaleData.IsEndless() || m_scaleData.duration() - m_hasRuntime > m_scaleData._fOutScaleTime) {
        return m_scaleData._fTargetScale;
    }
    return MathEx::Max(m_curScale + m_finishSpeed * fDTime, 1);
}

void ObjectScaleElementTrack::OnDestroy(bool toTargetState) {
    if (DynamicObject* body = toTargetState ? ScaledBody() : nullptr) {
        const float scale = m_scaleData._bUseInOut ? 1 : m_scaleData._fTargetScale;
        body->SetScaleXYZ(scale, scale, scale);
    }
    m_claim.Release();
    ElementTrack::OnDestroy(toTargetState);
}

}  // namespace LightQz
