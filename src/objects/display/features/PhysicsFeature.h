#pragma once

#include <cstdint>

#include "objects/display/features/Feature.h"
#include "runtime/core/Value.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

struct PickResult;

/// Keeps the body of a display on the ground, and forwards the picking settings to it.
class PhysicsFeature final : public Feature {
public:
    using Feature::Feature;

    void Update(double fTime, float fDTime) override;
    bool ResetFeatureBegin(int32_t /*nNewDisplayID*/) override { return true; }

    /// The body's pick candidate if the body is pickable and the ray hits it, otherwise null.
    const PickResult* IsPick(const runtime::Ray& ray) const;
    bool GetPick() const;
    void SetPick(bool canPick);
    void SetCollider(bool need);
    int32_t PickWeight() const;
    void SetPickWeight(int32_t weight);
    runtime::Value PickResultObj() const;
    void SetPickResultObj(runtime::Value value);

    /// Whether the next update samples the height of the ground.
    bool PosDirty() const { return m_bPosDirty; }
    /// True is ignored while the body has a parent, which places it.
    void SetPosDirty(bool dirty);
    void SetNeedAutoCloseHeight(bool need) { m_bNeedAutoCloseHeight = need; }

private:
    bool m_bPosDirty = true;
    bool m_bNeedAutoCloseHeight = true;
};

}  // namespace LightQz
