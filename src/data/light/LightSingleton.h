#pragma once

#include <array>
#include <cstdint>

#include "kernel/core/Singleton.h"
#include "kernel/data/WorldType.h"
#include "runtime/graphics/Light.h"
#include "runtime/scene/Node.h"

namespace LightQz {

/// Owns the lights of the 3D worlds: one directional light per world and a pool of point lights. All are created once,
/// inactive. A user configures a light and activates its node.
class LightSingleton : public Singleton {
public:
    static inline LightSingleton* Inst = nullptr;
    static constexpr int32_t kPointLights = 128;
    LightSingleton();

    void InitSingleton() override;
    bool IsNeedCleanup() const override { return false; }
    void UnInitSingleton() override;

    // The two directional lights of the main world.
    runtime::Light* GetModelDLight() const { return m_DLights[0].Get(); }
    runtime::Light* GetSceneDLight() const { return m_DLights[1].Get(); }
    /// Activates the node of a directional light. The light's settings are not changed.
    void SetUseCustomWorldDLight(int32_t nIndex, runtime::Vec3 vDir, runtime::Color col, float fInt,
                                 uint32_t uWorldCullMask);
    /// Always returns null, because no layer has its own light.
    runtime::Light* GetDLightByCullLayer(eCullLayerDefine /*ecull*/) const { return nullptr; }

    // The point lights, 0 to 127.
    static void CloseAllPoints();
    /// Returns false and changes nothing if the index is out of range or the light is inactive.
    bool SetPointLightInfo(int32_t idx, runtime::Vec3 vPos, float fRange, float fInt, runtime::Color col);
    // These clamp the index to the valid range.
    runtime::Light* GetPointLight(int32_t idx) const;
    bool ActivePointLight(int32_t idx, bool bActive);

private:
    std::array<runtime::Ref<runtime::Node>, 8> m_DLightsObject;
    std::array<runtime::Ref<runtime::Light>, 8> m_DLights;
    std::array<runtime::Ref<runtime::Node>, kPointLights> m_PLights;
    runtime::Ref<runtime::Node> m_LightRoot, m_LightDRoot, m_LightPRoot;
};

}  // namespace LightQz
