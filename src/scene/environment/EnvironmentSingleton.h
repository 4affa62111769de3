#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "kernel/core/Singleton.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/Delegate.h"
#include "runtime/scene/Transform.h"
#include "scene/environment/EnvironmentControllers.h"
#include "scene/environment/SceneEnvironment.h"
#include "scene/environment/WeatherBlocks.h"

namespace LightQz {

using WorldWeatherPositionUpdate = runtime::Delegate<void(const WeatherPositions&)>;

/// Chooses weather and camera presets by the area in which the scene's focus lies, and blends between them.
///
/// The engine facade does not create this service. A game that wants it sets `Inst`, adds the service to the facade
/// before the engine starts, clears `DataConfig::s_bStopPreLoadEnv`, and calls `ApplyEnvironment` for each map.
class EnvironmentSingleton final : public Singleton, public EnvironmentConfig {
public:
    static inline EnvironmentSingleton* Inst = nullptr;
    static constexpr int32_t c_nCurrentVersions = 1;

    EnvironmentSingleton();
    ~EnvironmentSingleton() override;

    void InitSingleton() override;
    /// Creates the controllers and requests the data.
    void OnEngineInitedAndProLoadResLoaded() override;
    void SingletonUpdate(double fTime, float fDTime) override;
    /// Destroys the controllers with all weather. The data stays.
    void UnInitSingleton() override;

    /// Follows the environment from the next frame on. An unknown name stops the service, which freezes all blends.
    void ApplyEnvironment(std::string_view envName);
    /// Follows the environment that is named like the map. An unknown id changes nothing.
    void ApplyEnvironment(int32_t envID);

    /// Adds the effects and environments of the file; a repeated name replaces the earlier entry. Returns false at an
    /// unknown kind of effect or a premature end, and throws for a bad count. The entries before the fault stay.
    bool Load(RuvoStream& stream);
    /// Logs an error and returns null for a kind that is not supported.
    static std::shared_ptr<IEnvironmentEffect> CreateNewEffect(eEnvironmentType type);

    /// While it is false, the service is not updated.
    bool bApply = true;
    /// Receives the centres of the blocks with weather whenever they change, and after each change of the area.
    WorldWeatherPositionUpdate WeatherPosUpdate;

private:
    friend class SceneEnvironment;

    void _ApplyEffects(const SceneEnvironment::EffectNames& effects);

    std::map<std::string, std::shared_ptr<SceneEnvironment>, std::less<>> m_dAllSceneEnvironment;
    std::map<std::string, std::shared_ptr<const IEnvironmentEffect>> m_dEnvironmentEffects;
    /// The controllers are called in the order of their kinds.
    std::map<eEnvironmentType, std::unique_ptr<IEnvironmentController>> m_dEnvironmentControllers;
    ResourceUse m_data;
    runtime::Ref<runtime::Transform> m_cMainCameraTransform;
    std::shared_ptr<SceneEnvironment> m_eActiveSceneEnvironment;
    bool m_bHasApplyOneEffect = false;
};

}  // namespace LightQz
