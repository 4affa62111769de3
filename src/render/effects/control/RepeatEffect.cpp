#include "render/effects/control/RepeatEffect.h"

#include <algorithm>

#include "render/effects/control/AniEffect.h"
#include "render/effects/control/DelayEffect.h"
#include "render/effects/control/EffectCommon.h"
#include "render/effects/control/EffectControl.h"
#include "runtime/core/Scope.h"
#include "runtime/scene/Node.h"

namespace LightQz {

static const runtime::Described<RepeatEffect> describedRepeatEffect;
static const runtime::Described<RepeatMark> describedRepeatMark;

void RepeatEffect::Describe(runtime::TypeInfo<RepeatEffect>& type) {
    type.Name("Talo.EffectMake.RepeatEffect")
        .Base<Behaviour>()
        .Field("m_CopyEffect", &RepeatEffect::m_CopyEffect)
        .Field("m_Effect", &RepeatEffect::m_Effect);
}

void RepeatMark::Describe(runtime::TypeInfo<RepeatMark>& type) {
    type.Name("Talo.EffectMake.RepeatMark").Base<Behaviour>().Field("m_CopyEffect", &RepeatMark::m_CopyEffect);
}

void RepeatEffect::Wake() {
    if (m_Effect || !m_CopyEffect) {
        return;
    }
    runtime::Node& copy = CloneSource();
    m_Effect = &copy;
    copy.SetParent(&GetNode(), runtime::Keep::Local);
    copy.Transform().SetLocalPosition({});
    copy.Transform().SetLocalRotation(runtime::kNoRotation);
    copy.Transform().SetLocalScale({1, 1, 1});
    runtime::Destroy(copy.Get<DelayEffect>());
    if (auto* animation = copy.Get<AniEffect>()) {
        if (auto* control = GetNode().GetAbove<EffectControl>(true)) {
            control->AddBaseEffect(animation);
        }
    }
}

runtime::Node& RepeatEffect::CloneSource() {
    // The components of a copy wake inside Clone, so a cycle in a template would overflow the stack. A copy of a node
    // above one that is being copied would copy that one again.
    static std::vector<const runtime::Node*> beingCopied;
    runtime::Node& source = *m_CopyEffect;
    if (GetNode().IsBelow(source) ||
        std::ranges::any_of(beingCopied, [&](const runtime::Node* node) { return node->IsBelow(source); })) {
        throw runtime::ArgumentError("The effect " + EffectCommon::F_GetPath(source) + " repeats itself");
    }
    beingCopied.push_back(&source);
    const runtime::ScopeExit done([] { beingCopied.pop_back(); });
    return *runtime::Clone(&source);
}

}  // namespace LightQz
