#pragma once

#include "kernel/core/Singleton.h"
#include "objects/overlays/floating/Image3DManager.h"

namespace LightQz {

/// The service that draws floating combat text, world-space panels and their texts, as screen quads in a few draw
/// calls. `Image3DManager` has its operations. The Lua bridges give it its atlas and start the floating texts.
class FloatStringEffectManager final : public Singleton, public Image3DManager {
public:
    static inline FloatStringEffectManager* Inst = nullptr;

    FloatStringEffectManager();
    /// Empties the atlas registry, whose materials were those of this service.
    ~FloatStringEffectManager() override;

    void InitSingleton() override;
    void UnInitSingleton() override { UnInitManager(); }
    void OnEngineInitedAndProLoadResLoaded() override { ProLoadResLoaded(); }
    void PrepareRender() override;
    void OnReSize(float w, float h) override;
};

}  // namespace LightQz
