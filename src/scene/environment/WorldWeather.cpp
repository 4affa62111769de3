/*
 * Shows world weathers as particle copies on the blocks that the base class picks, and blends
 * between templates. Each effect of a list goes through `_ApplyEnvironment` into its own bundle,
 * and `EndApply` then ends the bundles that got none. A bundle has an active and a previous set of
 * copies: a new template turns the active set into the previous one, and a returning template
 * swaps the two. The bundles read the block positions from the controller's array, which has to be
 * filled before `UpdatePosition` is called.
 */
#include "scene/environment/WorldWeather.h"

#include <string>
#include <utility>

#include "components/effects/ParticleSystemProxy.h"
#include "kernel/data/WorldType.h"
#include "kernel/math/MathEx.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/particles/ParticleSystem.h"
#include "scene/environment/EnvironmentSingleton.h"

namespace LightQz {

// One weather ---------------------------------------------------------------------------------------------------

void WorldWeatherResourceBundle::Copies::SetActive(bool active) const {
    for (const runtime::Ref<runtime::Node>& node : nodes) {
        if (node) {
            node->SetActive(active);
        }
    }
}

void WorldWeatherResourceBundle::Copies::SetParticleStrength(float progress) {
    // The strength advances even while there are no copies, so that `ParticleLoaded` can start new
    // ones at the present rate.
    const float rate = strength.Advance(progress);
    if (particles.front()) {
        for (const runtime::Ref<runtime::ParticleSystem>& system : particles) {
            ParticleSystemProxy::SetROTConst(system.Get(), rate);
        }
    }
}

WorldWeatherResourceBundle::WorldWeatherResourceBundle(const WeatherPositions& positions,
                                                       const WeatherFlags& positionChanged)
    : m_bPositions(positions), m_vPositionChanged(positionChanged) {}

void WorldWeatherResourceBundle::Destory() {
    m_previous = {};
    m_active = {};
}

void WorldWeatherResourceBundle::ApplyNewWeather(const EnvironmentWorldWeather& weather) {
    // The controller has restarted its blend, so every way out of this function continues from the present strengths.
    m_active.strength.BlendTo(m_active.strength.target);
    m_previous.strength.BlendTo(m_previous.strength.target);

    const int32_t id = weather.TemplateResId;
    if (m_active.resource && id == m_active.templateId) {
        // With the same template and strength, even the random offsets stay as they are.
        if (weather.ParticleStrength == m_active.strength.target) {
            return;
        }
        m_previous = {};
    } else if (m_previous.resource && id == m_previous.templateId) {
        std::swap(m_active, m_previous);
        // The end of a blend or `EndWeather` may have hidden this set.
        m_active.SetActive(true);
        m_previous.strength.BlendTo(0);
    } else if (!RequestTemplate(id)) {
        return;
    }

    m_active.strength.BlendTo(weather.ParticleStrength);
    m_vActiveRotation = weather.WeatherRotation;
    // This keeps the centre of a scattered copy at least `ObjectSize` away from the edges of its
    // block.
    m_fRandomSize = EnvironmentConfig::c_nEnvBlockHalfSize - weather.ObjectSize;
    m_bRandomPosition = weather.RandomPosition;
    for (runtime::Vec3& offset : m_vPositionOffset) {
        offset.y = weather.HeightOffset;
        Scatter(offset);
    }
    // A template that has already loaded gets its copies here, and existing copies move to their
    // new offsets. If it is still loading, this call returns early and the callback creates the
    // copies.
    ParticleLoaded(true);
}

/// The active copies become the previous ones, and keep their strength until the blend ends.
bool WorldWeatherResourceBundle::RequestTemplate(int32_t id) {
    ResourceUse resource;
    // The request is made on a local, so a failure leaves both sets untouched.
    resource.Request(id, runtime::Bind<&WorldWeatherResourceBundle::ParticleLoaded>(this), 0);
    if (!resource) {
        LogMissingWeatherResource(id);
        return false;
    }
    // The set that was the previous one until now is dropped, so a bundle holds at most two
    // templates.
    m_previous = std::exchange(m_active, {});
    m_previous.strength.BlendTo(m_previous.strength.current);
    m_active.templateId = id;
    m_active.resource = std::move(resource);
    return true;
}

/// Creates the active copies unless they exist. A template that has been replaced while it was loading gets none.
void WorldWeatherResourceBundle::ParticleLoaded(bool /*loaded*/) {
    // The callback does not say which template it is for, so only the active one is tested.
    if (!m_active.resource || !m_active.resource.HasEnded()) {
        return;
    }
    for (std::size_t i = 0; i < m_active.nodes.size(); ++i) {
        // Existing copies are kept, so repeated calls create no duplicates.
        if (m_active.nodes[i]) {
            continue;
        }
        auto* node = dynamic_cast<runtime::Node*>(m_active.resource.Instantiate());
        if (node == nullptr) {
            LogMissingWeatherResource(m_active.templateId);
            return;
        }
        node->Transform().SetLocalEuler(m_vActiveRotation);
        m_active.nodes[i] = node;
        m_active.particles[i] = node->GetBelow<runtime::ParticleSystem>();
        if (m_active.particles[i]) {  // The blend may have ended while the template was loading.
            ParticleSystemProxy::SetROTConst(m_active.particles[i].Get(), m_active.strength.current);
        }
    }
    UpdatePosition(false);
}

void WorldWeatherResourceBundle::EndWeather() {
    // Without an active template the previous set stays, so ending an empty bundle again does not
    // lose the hidden copies.
    if (m_active.resource) {
        m_previous = std::exchange(m_active, {});
        m_previous.SetActive(false);
    }
    m_previous.strength.BlendTo(m_previous.strength.current);
}

void WorldWeatherResourceBundle::Scatter(runtime::Vec3& offset) const {
    if (m_bRandomPosition) {
        offset.x = MathEx::RandomMinMax(-m_fRandomSize, m_fRandomSize);
        offset.z = MathEx::RandomMinMax(-m_fRandomSize, m_fRandomSize);
    }
}

void WorldWeatherResourceBundle::UpdatePosition(bool rescatter) {
    // Only the active copies follow the focus. The previous ones stay where they were.
    for (std::size_t i = 0; i < m_active.nodes.size(); ++i) {
        if (runtime::Node* node = m_active.nodes[i].Get()) {
            if (rescatter && m_vPositionChanged[i]) {
                Scatter(m_vPositionOffset[i]);
            }
            node->Transform().SetLocalPosition(m_bPositions[i] + m_vPositionOffset[i]);
        }
    }
}

void WorldWeatherResourceBundle::UpdateParticleStrength(float progress) {
    m_active.SetParticleStrength(progress);
    m_previous.SetParticleStrength(progress);
    // Only a progress of exactly 1 hides the previous copies, so a blend has to finish with that
    // value.
    if (progress == 1) {
        m_previous.SetActive(false);
    }
}

// The controller ------------------------------------------------------------------------------------------------

EnvironmentWorldWeatherController::EnvironmentWorldWeatherController() {
    for (auto& bundle : m_vWorldWeathers) {
        bundle = std::make_unique<WorldWeatherResourceBundle>(m_vPositionCache, m_vPositionChanged);
    }
}

void EnvironmentWorldWeatherController::Destroy() {
    for (const auto& bundle : m_vWorldWeathers) {
        bundle->Destory();
    }
}

void EnvironmentWorldWeatherController::Update(runtime::Vec2 view, float height, double fTime, float fDTime) {
    IEnvironmentController::Update(view, height, fTime, fDTime);
    UpdateParticalPosition(view, height);
    if (m_bCornerChange) {
        UpdateParticleTemplatePos();
    }
}

void EnvironmentWorldWeatherController::UpdateParticleTemplatePos() {
    for (std::size_t i = 0; i < m_vPositionCache.size(); ++i) {
        m_vPositionCache[i] = GetPosition(i);
    }
    for (const auto& bundle : m_vWorldWeathers) {
        // The flags of the moved copies are reset only when the block changes. Passing
        // `m_bAreaChange` keeps a mere change of corner from scattering copies because of old
        // flags.
        bundle->UpdatePosition(m_bAreaChange);
    }
    ReportPositions();
}

void EnvironmentWorldWeatherController::ReportPositions() const {
    if (const WorldWeatherPositionUpdate listener = runtime::Required(EnvironmentSingleton::Inst).WeatherPosUpdate) {
        listener(m_vPositionCache);
    }
}

void EnvironmentWorldWeatherController::_ApplyEnvironment(const IEnvironmentEffect* effect) {
    if (m_nEffectCount == m_vWorldWeathers.size()) {
        runtime::Log::Error("环境数据出错，世界环境效果不能应用超过" + std::to_string(m_nEffectCount) + "份数据");
        return;
    }
    const auto& weather = runtime::Required(dynamic_cast<const EnvironmentWorldWeather*>(effect));
    // The bundle counts as filled even if its template cannot be requested, so `EndApply` lets its
    // old weather go on.
    m_vWorldWeathers[m_nEffectCount++]->ApplyNewWeather(weather);
}

void EnvironmentWorldWeatherController::EndApply() {
    m_eActiveEnvironment = nullptr;
    // After a list of two effects, the bundles 2 and 3 end. The count goes back to 0 for the next
    // list.
    for (std::size_t i = std::exchange(m_nEffectCount, 0); i < m_vWorldWeathers.size(); ++i) {
        m_vWorldWeathers[i]->EndWeather();
    }
    // The listener gets the positions after each list, even if the focus has not moved.
    ReportPositions();
}

void EnvironmentWorldWeatherController::UpdateChangeProgress(float progress) {
    for (const auto& bundle : m_vWorldWeathers) {
        bundle->UpdateParticleStrength(progress);
    }
}

}  // namespace LightQz
