#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "objects/overlays/floating/Image3DFloatStringEffect.h"

namespace LightQz {

class FloatStringCsv;

/// Keeps the floating texts, such as damage numbers. An effect name selects their clip through the table "floatstring".
class FloatStringManager {
public:
    static constexpr std::size_t S_INIT_EFFECT_COUNT = 32;
    static constexpr std::size_t S_LIMIT_DISTORY_COUNT = 5;  // finished texts that return to the pool in one frame

    /// Registers the table and fills the pool. A second call does nothing.
    void InitManager();
    /// Fetches the table and binds the clips. No text is shown before that.
    void ProLoadResLoaded();
    /// Binds each clip of the float-string resource to the effect name that the table gives it.
    void RegistAnimation();
    void UnInitManager();

    /// Starts a text of the sprites with the atlas indexes `flow`. It does nothing if the name has no clip or more than
    /// `GlobalConfig::s_FloatStringMaxRenderCount` texts are live.
    void SetFlowEffect(std::span<const int32_t> flow, std::string_view effectName, const DisplayObjectQz* target,
                       eBoneName posName, runtime::Vec3 posOffset);
    /// `time` is the game time.
    void Update(double time);
    void CollectAllData(UICombineSpriteDataCollection& trans, UICombineSpriteDataCollection& unTrans) const;
    int32_t GetFloatStringCount() const { return static_cast<int32_t>(m_listEffect.size()); }

private:
    using Effects = std::vector<std::unique_ptr<Image3DFloatStringEffect>>;

    std::map<std::string, std::shared_ptr<const AnimationClipData>, std::less<>> m_typeAnimation;
    Effects m_listEffect;  // in the order in which they started
    Effects m_finishList;
    Effects m_effectsPool;
    std::shared_ptr<FloatStringCsv> m_floatStringCsv;
};

}  // namespace LightQz
