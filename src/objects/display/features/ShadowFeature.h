#pragma once

#include <cstdint>
#include <optional>

#include "kernel/data/CusVec.h"
#include "objects/display/features/Feature.h"

namespace LightQz {

class SceneNodeOption;

/// Gives a display its shadow: a projected one, or a round quad on the ground at the lower quality levels. Which it
/// is, and whether there is one, follows from the row, the world and the global settings.
class ShadowFeature final : public Feature {
public:
    /// The direction of the light in x, y and z, and the height of the shadow's plane in w.
    static inline CusVec s_panelShadowDirection{0, 0, 0, 0};
    static inline bool s_allowCreateTrueworldShadow = true;

    using Feature::Feature;

    bool InitSelf() override;
    void OnDisplayBaseInited() override;
    void Update(double fTime, float fDTime) override;
    void SetShow(bool bShow) override;
    void WillDestroy() override;
    void Destroy() override;
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Ignored if the row has no shadow.
    void Enable(bool soft);
    void Disable();
    /// Chooses the shadow again from the current settings. Does nothing until the body is ready.
    void ApplySetting();
    void SetByQualityLevel(int32_t /*level*/) { ApplySetting(); }
    /// A shielded display has no ground quad. A projected shadow disappears with the body.
    void OnShieldChanged();
    /// Replaces the shared height. Ignored unless the projected shadow is in use.
    void SetShadowHeight(float height);
    void SetFakeShadowSize(float size) { m_fakeShadowSize = size; }

    bool Actived() const { return m_enable; }
    /// True for the projected shadow, false for the ground quad.
    bool IsSoftShadow() const { return m_softShadow; }

private:
    void _UpdateShadowState();
    void CreateShadow();
    void RemoveShadows();
    void RemoveFakeShadow();
    /// 0 while the body is hidden.
    float FakeShadowSize() const;

    bool m_inited = false;
    bool m_enable = false;
    bool m_softShadow = true;
    int32_t m_fakeShadowID = 0;             // 0 while there is no quad
    std::optional<float> m_fakeShadowSize;  // By default it is that of the row.
    std::optional<float> m_shadowHeight;
    runtime::Ref<SceneNodeOption> m_optionPointer;
};

}  // namespace LightQz
