#pragma once

#include <array>
#include <memory>

#include "resources/core/ResourceUse.h"
#include "runtime/scene/Node.h"
#include "scene/environment/WeatherBlocks.h"

namespace runtime {
class ParticleSystem;
}

namespace LightQz {

/// Shows one world weather as four copies of its particle template. After a change, the copies of the previous template
/// are shown until the blend ends, and are then kept hidden in case that weather returns.
class WorldWeatherResourceBundle final : public LeakTracker {
public:
    /// Both arrays belong to the controller, which outlives the bundle.
    WorldWeatherResourceBundle(const WeatherPositions& positions, const WeatherFlags& positionChanged);
    void Destory();

    /// A template that cannot be requested is logged, and the current weather goes on.
    void ApplyNewWeather(const EnvironmentWorldWeather& weather);
    /// Hides the weather at once.
    void EndWeather();
    /// Moves the copies to their blocks. With `rescatter`, those that changed their block get new random offsets.
    void UpdatePosition(bool rescatter);
    void UpdateParticleStrength(float progress);

    // Both are -1 if there is no such template.
    int32_t ActiveTemplateId() const { return m_active.templateId; }
    int32_t LastTemplateId() const { return m_previous.templateId; }

private:
    /// The copies of one template.
    struct Copies {
        void SetActive(bool active) const;
        void SetParticleStrength(float progress);

        int32_t templateId = -1;
        ResourceUse resource;
        std::array<runtime::Ref<runtime::Node>, EnvironmentConfig::c_nObjectLength> nodes;
        std::array<runtime::Ref<runtime::ParticleSystem>, EnvironmentConfig::c_nObjectLength> particles;
        BlendedValue strength;
    };

    bool RequestTemplate(int32_t id);
    void ParticleLoaded(bool loaded);
    void Scatter(runtime::Vec3& offset) const;

    Copies m_active, m_previous;
    runtime::Vec3 m_vActiveRotation;
    float m_fRandomSize = 0;
    bool m_bRandomPosition = false;
    const WeatherPositions& m_bPositions;
    const WeatherFlags& m_vPositionChanged;
    WeatherPositions m_vPositionOffset{};
};

/// Shows up to four world weathers around the focus, and blends their rates of emission.
class EnvironmentWorldWeatherController final : public EnvironmentWeatherPositionController {
public:
    EnvironmentWorldWeatherController();
    void Destroy() override;

    void Update(runtime::Vec2 view, float height, double fTime, float fDTime) override;
    /// Hides the weathers that the list did not replace.
    void EndApply() override;

protected:
    void _ApplyEnvironment(const IEnvironmentEffect* effect) override;
    void UpdateChangeProgress(float progress) override;

private:
    void UpdateParticleTemplatePos();
    void ReportPositions() const;

    WeatherPositions m_vPositionCache{};
    std::array<std::unique_ptr<WorldWeatherResourceBundle>, EnvironmentConfig::c_nMaxEnvironmentNum> m_vWorldWeathers;
    std::size_t m_nEffectCount = 0;  // the bundles that the current list has filled
};

}  // namespace LightQz
