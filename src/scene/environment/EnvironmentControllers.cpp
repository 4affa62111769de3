/*
 * Times the blends between environment effects and moves the camera settings along them.
 * ApplyEnvironment notes the clock and the length of the blend before it calls _ApplyEnvironment,
 * where a subclass takes its targets. Update then turns the elapsed time into a progress and
 * passes it to UpdateChangeProgress.
 */
#include "scene/environment/EnvironmentControllers.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"

namespace LightQz {

void IEnvironmentController::ApplyEnvironment(std::shared_ptr<const IEnvironmentEffect> effect) {
    // This compares the pointers, not the contents of the records.
    if (effect == m_eActiveEnvironment) {
        return;
    }
    m_bChangeEnvironment = true;
    m_fChangeTime = effect != nullptr ? effect->EffectChangeTime : c_fDefaultChangeTime;
    m_fStartTime = GlobalConfig::Time();
    m_eActiveEnvironment = std::move(effect);
    exitTime = 0;
    _ApplyEnvironment(m_eActiveEnvironment.get());
}

void IEnvironmentController::Update(runtime::Vec2 /*view*/, float /*height*/, double fTime, float /*fDTime*/) {
    if (m_bChangeEnvironment) {
        Advance(static_cast<float>(fTime - m_fStartTime), m_bChangeEnvironment);
    }
    if (m_bExitEnvironment) {
        // The clock runs at double speed: after a blend of 2 seconds, the fade-out ends after 1.
        exitTime += 2 * runtime::Time::Delta();
        Advance(exitTime, m_bExitEnvironment);
        if (!m_bExitEnvironment) {
            exitTime = 0;
        }
    }
}

// With a change time of 2, an elapsed 0.5 gives 0.25. The end passes exactly 1, even if a frame
// overshoots, and clears the caller's flag through the reference. A change time of 0 goes straight
// to the end, without a division.
void IEnvironmentController::Advance(float elapsed, bool& running) {
    if (elapsed < m_fChangeTime) {
        UpdateChangeProgress(elapsed / m_fChangeTime);
        return;
    }
    UpdateChangeProgress(1);
    running = false;
    UpdateEnd();
}

void LogMissingWeatherResource(int32_t id) {
    runtime::Log::Error("天气系统加载资源(" + std::to_string(id) + ")失败");
}

void EnvironmentCameraController::_ApplyEnvironment(const IEnvironmentEffect* effect) {
    // The flag stays set until EndApply, so a second preset in the same list is refused.
    if (std::exchange(m_bHasCameraEff, true)) {
        runtime::Log::Error("环境数据出错，摄影机环境效果不能应用超过一份数据");
        return;
    }
    const auto& preset = runtime::Required(dynamic_cast<const EnvironmentCamera*>(effect));
    m_lookAngle.BlendTo(preset.CameraLookAngle);
    m_rotateAngle.BlendTo(preset.CameraRotateAngle);
    m_height.BlendTo(preset.CameraHeight);
}

void EnvironmentCameraController::UpdateChangeProgress(float progress) {
    RenderConfig::CameraLookAngle = m_lookAngle.Advance(progress);
    RenderConfig::CameraRotateAngle = m_rotateAngle.Advance(progress);
    RenderConfig::CameraHeight = m_height.Advance(progress);
}

void EnvironmentFogAthmosphereController::_ApplyEnvironment(const IEnvironmentEffect* /*effect*/) {
    runtime::Log::Error("起雾效果暂不支持");
}

void EnvironmentFogAthmosphereController::UpdateChangeProgress(float progress) {
    runtime::Color& fog = runtime::RenderSettings::Current().fogColor;
    fog = {m_red.Advance(progress), m_green.Advance(progress), m_blue.Advance(progress), fog.a};
}

}  // namespace LightQz
