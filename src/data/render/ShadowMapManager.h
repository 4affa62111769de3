/*
 * Offers the interface of a shadow-map service with fixed answers. The mode is constant, the
 * textures are null, and the methods that change or update something are empty, so no call affects
 * a later one.
 */
#pragma once

#include <cstdint>

#include "kernel/config/DataConfig.h"
#include "kernel/core/Singleton.h"
#include "kernel/core/SingletonDeclare.h"

namespace runtime {
class Texture;
}

namespace LightQz {

enum class eShadowMapType : int32_t { eShadowMap, ePSSM, eNone };

/// Legacy shadow-map service. Nothing creates it, and it draws nothing.
class ShadowMapManager : public Singleton {
public:
    // Nothing in this class assigns it, not even the constructor, so it stays null unless other
    // code sets it.
    static inline ShadowMapManager* Inst = nullptr;
    ShadowMapManager()
        : Singleton(false, eSingletonInitDeclare::eShadowMapManagerSingleton,
                    eSingletonDeclare::eShadowMapManagerSingleton) {}

    void InitSingleton() override {}
    void UnInitSingleton() override {}

    // Stays `eShadowMap` even after `ChangeToNone` or `ChangeToPSSM`.
    eShadowMapType ShadowMode() const { return eShadowMapType::eShadowMap; }
    // Null whatever was passed to `SetLightDirection`, so test it before use. `LightDirVector3D`
    // returns a value and needs no test.
    const runtime::Vec3* LightDir() const { return nullptr; }
    runtime::Vec3 LightDirVector3D() const { return {}; }
    void SetLightDirection(float /*x*/, float /*y*/, float /*z*/) {}
    // Zero agrees with `GetShadowTexture`, which has no texture to return for any arguments.
    int32_t GetTextureNum() const { return 0; }
    runtime::Texture* GetShadowTexture(auto&&...) const { return nullptr; }
    runtime::Texture* ErrorTexture() const { return nullptr; }
    static runtime::Bounds GetBound(auto&&...) { return DataConfig::EMPTYBOUND; }

    void ChangeShadowMapMode(auto&&...) {}
    void ChangeToNone(auto&&...) {}
    void ChangeToShadowMap(auto&&...) {}
    void ChangeToPSSM(auto&&...) {}
    void SetShadowMapList(auto&&...) {}
    void UpdateObjectNone(auto&&...) {}
    void UpdateObjectShadowMap(auto&&...) {}
    void UpdateObjectPSSM(auto&&...) {}
    void GetEnlarge(auto&&...) {}
};

}  // namespace LightQz
