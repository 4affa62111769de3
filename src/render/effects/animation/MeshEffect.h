#pragma once

#include <vector>

#include "runtime/scene/Component.h"

namespace LightQz {

class CurveRangeAni;

/// Controls a group of `CurveRangeAni` components. It stops them in its first frame, so they wait for `F_Start`.
class MeshEffect final : public runtime::Behaviour {
public:
    using Animations = std::vector<runtime::Ref<CurveRangeAni>>;

    // Each of these calls the function of the same name on every animation.
    void F_Init();
    void F_Start();
    void F_Stop(bool stop);
    void F_Reset();
    void F_Loop(bool loop);
    void F_Reversion();
    void F_AddDefault();

    /// Null entries are skipped.
    const Animations& V_CurveRangeAniList() const { return v_CurveRangeAniList; }
    void SetV_CurveRangeAniList(Animations animations) { v_CurveRangeAniList = std::move(animations); }

    void Start() override;
    static void Describe(runtime::TypeInfo<MeshEffect>& type);

private:
    template <class... Arguments>
    void CallAll(void (CurveRangeAni::*function)(Arguments...), Arguments... arguments);

    Animations v_CurveRangeAniList;
};

}  // namespace LightQz
