/*
 * Each frame, a running ribbon either destroys itself, once its run time has passed, or takes the
 * next step if one is due.
 */
#include "render/effects/trails/TrailBehaviour.h"

#include "kernel/config/GlobalConfig.h"
#include "kernel/data/ObjectTypes.h"

namespace LightQz {

static const runtime::Described<TrailBehaviour> describedTrailBehaviour;

RibbonBehaviour::Limits TrailBehaviour::s_limits{
    .maxSegments = 40, .s_MaxDrawNumSceneNode = 10, .refusal = "条带拖尾超过使用上限！！"};

void TrailBehaviour::Describe(runtime::TypeInfo<TrailBehaviour>& type) {
    type.Name("LightQz.RenderSystem.SpeEffect.TrailBehaviour").Base<RibbonBehaviour>();
}

int TrailBehaviour::GetTrueType() const {
    return static_cast<int>(eOutterBehaviour::eTrailBehaviour);
}

RuvoBehaviour* TrailBehaviour::NewEmpty() const {
    return runtime::Make<TrailBehaviour>();
}

void TrailBehaviour::Update() {
    if (!PrepareUpdate()) {
        return;
    }
    const double now = GlobalConfig::Time();
    // The end is tested before the step, so a trail that started at 10 with a `Time` of 2 takes no
    // step from 12 on.
    if (AutoDestruct && now >= m_startRunTime + Time) {
        runtime::Destroy(this);
    } else if (StepIsDue(now)) {
        Step(now);
    }
}

}  // namespace LightQz
