#pragma once

#include <cmath>
#include <memory>

#include "scene/environment/EnvironmentEffects.h"

namespace LightQz {

/// A value on its way from `start` to `target`.
struct BlendedValue {
    /// Starts a new blend at the value that has been reached.
    void BlendTo(float value) {
        start = current;
        target = value;
    }
    /// `progress` runs from 0 to 1.
    float Advance(float progress) { return current = std::lerp(start, target, progress); }

    float current = 0;
    float start = current, target = current;
};

/// Base of the classes that show the effects of one kind. It times the blend from the previous effects to the new ones.
/// When the area changes, the service calls `ApplyEnvironment` for each effect of that kind, and then `EndApply`.
class IEnvironmentController : public LeakTracker {
public:
    static constexpr float c_fDefaultChangeTime = 1;

    /// Starts a blend to the effect, unless it is the one that was applied last.
    void ApplyEnvironment(std::shared_ptr<const IEnvironmentEffect> effect);
    /// `view` is the focus in world x and z, and `height` is that of the camera.
    virtual void Update(runtime::Vec2 view, float height, double fTime, float fDTime);
    virtual void EndApply() {}

protected:
    virtual void _ApplyEnvironment(const IEnvironmentEffect* /*effect*/) {}
    virtual void UpdateChangeProgress(float /*progress*/) {}
    virtual void UpdateEnd() {}

    bool m_bChangeEnvironment = false;  // A blend is running.
    bool m_bExitEnvironment = false;    // A fade-out is running. It takes half as long as the last blend.
    double m_fStartTime = -1;
    std::shared_ptr<const IEnvironmentEffect> m_eActiveEnvironment;

private:
    void Advance(float elapsed, bool& running);

    float m_fChangeTime = -1;
    float exitTime = 0;
};

/// Logs that the texture or template of a weather cannot be loaded.
void LogMissingWeatherResource(int32_t id);

/// Blends the main camera's angles and distance in `RenderConfig`. An area without a preset keeps the last one.
class EnvironmentCameraController final : public IEnvironmentController {
public:
    void EndApply() override { m_bHasCameraEff = false; }

protected:
    void _ApplyEnvironment(const IEnvironmentEffect* effect) override;
    void UpdateChangeProgress(float progress) override;

private:
    BlendedValue m_lookAngle{45}, m_rotateAngle{-45}, m_height{9};
    bool m_bHasCameraEff = false;  // The current list has already had a preset.
};

/// The controller of a reserved kind. The service does not use it.
class EnvironmentTimeController final : public IEnvironmentController {};

/// The controller of a reserved kind, which the service does not use. It refuses every effect and holds the fog grey.
class EnvironmentFogAthmosphereController final : public IEnvironmentController {
protected:
    void _ApplyEnvironment(const IEnvironmentEffect* effect) override;
    void UpdateChangeProgress(float progress) override;

private:
    BlendedValue m_red{0.5f}, m_green{0.5f}, m_blue{0.5f};
};

}  // namespace LightQz
