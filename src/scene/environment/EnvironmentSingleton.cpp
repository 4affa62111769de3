/*
 * Runs the environment service, from loading its data to updating the weather and the camera. Load
 * fills two maps by name, one of effects and one of environments. ApplyEnvironment picks an
 * environment, and SingletonUpdate gives it the focus of the scene. When the focus enters another
 * area, the environment calls back into _ApplyEffects, which hands the named effects to the
 * controllers. These are then updated in the same frame.
 */
#include "scene/environment/EnvironmentSingleton.h"

#include "data/csv/AllCSV.h"
#include "data/csv/CsvWrapperManager.h"
#include "data/stream/ReadCount.h"
#include "kernel/config/DataConfig.h"
#include "kernel/core/SingletonDeclare.h"
#include "render/camera/RenderSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"
#include "scene/core/MapCsv.h"
#include "scene/core/SceneSingleton.h"
#include "scene/environment/EnvironmentResource.h"
#include "scene/environment/ScreenWeather.h"
#include "scene/environment/WorldWeather.h"

namespace LightQz {

EnvironmentSingleton::EnvironmentSingleton()
    : Singleton(true, eSingletonInitDeclare::eEnvironmentSingleton, eSingletonDeclare::eEnvironmentSingleton) {}

EnvironmentSingleton::~EnvironmentSingleton() = default;

void EnvironmentSingleton::InitSingleton() {
    m_cMainCameraTransform = &runtime::Required(RenderSingleton::Inst->GetMainCamera()).Transform();
    // The manager is registered here so that it exists before OnEngineInitedAndProLoadResLoaded
    // requests the file.
    ResourceSingleton::Inst->RegManager(eResType::eEnvironment, std::make_unique<EnvironmentResourceManager>());
}

void EnvironmentSingleton::OnEngineInitedAndProLoadResLoaded() {
    // Existing controllers show that the set-up is done. Replacing them would lose them without
    // their Destroy, which UnInitSingleton calls.
    if (!m_dEnvironmentControllers.empty()) {
        return;
    }
    m_dEnvironmentControllers[eEnvironmentType::eWorldWeather] = std::make_unique<EnvironmentWorldWeatherController>();
    m_dEnvironmentControllers[eEnvironmentType::eScreenWeather] =
        std::make_unique<EnvironmentScreenWeatherController>();
    m_dEnvironmentControllers[eEnvironmentType::eCamera] = std::make_unique<EnvironmentCameraController>();
    m_data.Request(DataConfig::s_EnvID, {}, 1);
}

void EnvironmentSingleton::UnInitSingleton() {
    for (const auto& entry : m_dEnvironmentControllers) {
        entry.second->Destroy();
    }
    m_dEnvironmentControllers.clear();
    m_data.Release();
}

void EnvironmentSingleton::ApplyEnvironment(std::string_view envName) {
    const auto found = m_dAllSceneEnvironment.find(envName);
    bApply = found != m_dAllSceneEnvironment.end();
    m_eActiveSceneEnvironment = bApply ? found->second : nullptr;
    if (bApply) {
        // This forgets the last area, so an environment that is chosen again applies its effects
        // even if the focus has not moved.
        m_eActiveSceneEnvironment->ActiveSceneEnvironment();
    }
}

void EnvironmentSingleton::ApplyEnvironment(int32_t envID) {
    const auto maps = CsvWrapperManager::Inst->GetCsv<MapCsv>(eAllCSV::eMap);
    if (const MapCsv::Row row = maps != nullptr ? maps->GetMapCsv(envID) : nullptr) {
        ApplyEnvironment(row->strName);
    }
}

void EnvironmentSingleton::SingletonUpdate(double fTime, float fDTime) {
    if (!bApply || m_dEnvironmentControllers.empty()) {
        return;
    }
    const runtime::Vec3 focus = runtime::Required(SceneSingleton::Inst).GetFocus();
    // The y of this vector is the world's z.
    const runtime::Vec2 view{focus.x, focus.z};
    const float height = m_cMainCameraTransform->LocalPosition().y;
    if (const auto environment = m_eActiveSceneEnvironment) {  // A listener may choose another one meanwhile.
        environment->Update(view);
    }
    // Controllers stay idle until a first list has been applied, which the call above may have
    // done in this frame.
    if (m_bHasApplyOneEffect) {
        for (const auto& entry : m_dEnvironmentControllers) {
            entry.second->Update(view, height, fTime, fDTime);
        }
    }
}

void EnvironmentSingleton::_ApplyEffects(const SceneEnvironment::EffectNames& effects) {
    m_bHasApplyOneEffect = bApply = true;
    for (const std::string& name : effects) {
        if (const auto effect = m_dEnvironmentEffects.find(name); effect != m_dEnvironmentEffects.end()) {
            // The lookup finds a controller for each loaded effect, because CreateNewEffect makes
            // only the three kinds that have one. A new kind needs an entry in both places.
            m_dEnvironmentControllers.at(effect->second->EnvironmentType())->ApplyEnvironment(effect->second);
        } else {
            runtime::Log::Error("没有找到名为" + name + "环境效果");
        }
    }
    // Controllers without an effect in the list get this call too, so that they can end what the
    // last area showed.
    for (const auto& entry : m_dEnvironmentControllers) {
        entry.second->EndApply();
    }
}

bool EnvironmentSingleton::Load(RuvoStream& stream) {
    // A lower bound for both lists: an entry has at least a name, counted as one short, and an
    // integer.
    constexpr uint32_t kMinEntrySize = RuvoStream::s_ShortSize + RuvoStream::s_IntSize;
    // Compares with the count at the start, so earlier short reads of the stream do not matter.
    const auto isWhole = [&stream, before = stream.ShortReads()] { return stream.ShortReads() == before; };
    const int32_t version = stream.ReadInt();
    for (int32_t count = ReadCount(stream, kMinEntrySize); count > 0; --count) {
        const std::string name = stream.ReadString();
        auto effect = CreateNewEffect(EnvironmentType::EnvironmentInt2Type(stream.ReadInt()));
        // Entries carry no length, so the reader could not skip a bad one to find the next. The
        // check comes before the entry is stored, which keeps a record that was cut short out of
        // the map.
        if (effect == nullptr || !effect->Load(stream, version) || !isWhole()) {
            return false;
        }
        m_dEnvironmentEffects[name] = std::move(effect);
    }
    for (int32_t count = ReadCount(stream, kMinEntrySize); count > 0; --count) {
        const std::string name = stream.ReadString();
        auto environment = std::make_shared<SceneEnvironment>();
        if (!environment->LoadEnvironment(stream, version) || !isWhole()) {
            return false;
        }
        m_dAllSceneEnvironment[name] = std::move(environment);
    }
    // This also covers the last count, since no entry is checked after it when it is 0.
    return isWhole();
}

std::shared_ptr<IEnvironmentEffect> EnvironmentSingleton::CreateNewEffect(eEnvironmentType type) {
    switch (type) {
        case eEnvironmentType::eWorldWeather: return std::make_shared<EnvironmentWorldWeather>();
        case eEnvironmentType::eScreenWeather: return std::make_shared<EnvironmentScreenWeather>();
        case eEnvironmentType::eCamera: return std::make_shared<EnvironmentCamera>();
        default: EnvironmentType::LogUnsupported(type); return nullptr;
    }
}

}  // namespace LightQz
