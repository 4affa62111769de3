#include "runtime/animation/AnimationClip.h"

#include <algorithm>
#include <tuple>

#include "runtime/animation/ClipPlayer.h"

namespace runtime {

static const Described<AnimationClip> described;

void AnimationClip::Describe(TypeInfo<AnimationClip>& type) {
    type.Name("NativeEngine.AnimationClip")
        .Property("name", &AnimationClip::Name, &AnimationClip::SetName)
        .Field("wrapMode", &AnimationClip::wrapMode)
        .Field("frameRate", &AnimationClip::frameRate);
}

void AnimationClip::SetCurve(std::string_view path, const Type& type, std::string_view property,
                             const AnimationCurve& curve) {
    const auto found = std::ranges::find_if(bindings_, [&](const Binding& binding) {
        return binding.path == path && binding.type == &type && binding.property == property;
    });
    if (curve.Keys().empty()) {
        if (found != bindings_.end()) {
            bindings_.erase(found);
        }
    } else if (found != bindings_.end()) {
        found->curve = curve;
    } else {
        bindings_.push_back({std::string(path), &type, std::string(property), curve});
    }
    Changed();
}

void AnimationClip::SetCurves(std::vector<Binding> bindings) {
    const auto key = [](const Binding& binding) { return std::tie(binding.path, binding.type, binding.property); };
    std::vector<const Binding*> sorted;
    for (const Binding& binding : bindings) {
        sorted.push_back(&binding);
    }
    std::ranges::stable_sort(sorted, {}, [&](const Binding* binding) { return key(*binding); });
    std::vector<bool> holds(bindings.size());
    for (std::size_t i = 0; i < sorted.size(); ++i) {
        const bool last = i + 1 == sorted.size() || key(*sorted[i]) != key(*sorted[i + 1]);
        holds[sorted[i] - bindings.data()] = last && !sorted[i]->curve.Keys().empty();
    }
    bindings_.clear();
    for (std::size_t i = 0; i < bindings.size(); ++i) {
        if (holds[i]) {
            bindings_.push_back(std::move(bindings[i]));
        }
    }
    Changed();
}

void AnimationClip::Clear() {
    bindings_.clear();
    Changed();
}

void AnimationClip::Changed() {
    ++version_;
    length_ = 0;
    for (const Binding& binding : bindings_) {
        length_ = std::max(length_, binding.curve.Length());
    }
}

void AnimationClip::Sample(Node& node, float time) const {
    ClipPlayer* player = node.Get<ClipPlayer>();
    if (player == nullptr || !player->SampleClip(*this, time)) {
        Pose pose;
        pose.Write(*this, pose.Bind(*this, node), WrapTime(time, length_, wrapMode));
    }
}

}  // namespace runtime
