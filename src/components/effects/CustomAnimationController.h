#pragma once

#include <memory>
#include <vector>

#include "kernel/core/RuvoBehaviour.h"

namespace runtime {
class Material;
}

namespace LightQz {

class EffectCombineDataBeta;

/// Plays a merged effect by animating the materials of its parts, which are the nodes "merger0", "merger1" and so on
/// below it. The template gives each instance its description, and the option component replays it.
class CustomAnimationController : public RuvoBehaviour {
public:
    /// Scales all the time since the start, so a change makes the effect jump.
    float m_fSpeed = 1;

    /// Finds the parts. The description stays with its owner; the effect stops when that releases it. Null is ignored.
    void InitCombineData(const std::shared_ptr<EffectCombineDataBeta>& combineData);
    void Replay();
    void SetSpeed(float speed) { m_fSpeed = speed; }

    void FindAllCombinedObject(runtime::Node& node);
    /// Takes the own material of each part. They are destroyed with the controller.
    void GetMatrial();

    void Start() override;
    void Update() override;

    static void Describe(runtime::TypeInfo<CustomAnimationController>& type);

protected:
    void OnNodeDestroyed() override;

private:
    std::weak_ptr<EffectCombineDataBeta> m_combineData;
    // Both are indexed by the number of the part.
    std::vector<runtime::Ref<runtime::Node>> m_arrCombinedObject;
    std::vector<runtime::Ref<runtime::Material>> m_arrMaterial;
    double m_fStartTame = 0;
    bool m_bIsStart = false;
};

}  // namespace LightQz
