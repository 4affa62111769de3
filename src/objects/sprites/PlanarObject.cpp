#include "objects/sprites/PlanarObject.h"

#include <utility>

#include "kernel/config/RenderConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/MathConsts.h"
#include "kernel/math/MathEx.h"
#include "resources/core/AnimationCsv.h"
#include "runtime/scene/Transform.h"

namespace LightQz {
namespace {

float PlanarHeading(runtime::Vec3 direction) {
    return MathEx::CalZRotateByVectorXY(direction) * MathConsts::RADIANS_TO_DEGREES;
}

}  // namespace

void PlanarObject::_SetSleep() {
    SetCastOutline(false, {});
    SetReviveMatProperty();
    AnimationObject::_SetSleep();
}

bool PlanarObject::MoveTo(float x, float y, float speed) {
    if ((m_motion.state & STATE_MOVING) != 0) {
        LDebug::Warning("对象已经在移动", "请先stop", {}, 2);
        return false;
    }
    StartMove(WithoutHeight(GetPos()), {x, y, 0}, speed);
    if (speed > 0) {  // A move in the plane may be slower than the lowest speed that is stored.
        m_motion.duration = Length(m_motion.to - m_motion.from) / speed;
    }
    return true;
}

void PlanarObject::SetDirection(runtime::Vec3 destination) {
    destination.z = 0;
    RenderConfig::Pos2TrueWorld(destination);
    SetRot(PlanarHeading(destination - GetWorldPosValue()));
}

void PlanarObject::RotateByDir(runtime::Vec3 direction, float time) {
    RotateTo(PlanarHeading(direction), time);
}

void PlanarObject::TurnNode(float degrees) {
    if (runtime::Node* node = GetObject()) {
        const runtime::Vec3 euler = node->Transform().LocalEuler();
        node->Transform().SetLocalEuler({euler.x, euler.y, degrees});
    }
}

void PlanarObject::PlayClip(int32_t index) {
    constexpr float kShortestClipFade = 0.001f;
    constexpr auto kStopOthers = runtime::ClipPlayer::Stop::All;
    if (!m_anim) {
        return;
    }
    const std::string& name = AnimationCsv::GetAnimNameByIndex(index);
    if (std::exchange(m_play.playing, index) == index) {
        m_anim->StopAll();
        m_anim->Play(name, kStopOthers);
    } else if (m_play.playingFade >= kShortestClipFade) {
        m_anim->CrossFade(name, m_play.playingFade, kStopOthers);
    } else {
        m_anim->Play(name, kStopOthers);
    }
}

}  // namespace LightQz
