/*
 * Keeps a clip's bindings so that each path, type and property has at most one and none is empty.
 * Every edit ends in `Changed`, which raises the version and recomputes the cached lengths.
 * Sampling goes through the node's player if that accepts the clip, and otherwise through a
 * temporary pose.
 */
#include "runtime/animation/AnimationClip.h"

#include <algorithm>
#include <tuple>

#include "runtime/animation/ClipPlayer.h"

namespace runtime {

static const Described<AnimationClip> describedAnimationClip;

void AnimationClip::Describe(TypeInfo<AnimationClip>& type) {
    type.Name("NativeEngine.AnimationClip")
        .Property("name", &AnimationClip::Name, &AnimationClip::SetName)
        .Field("wrapMode", &AnimationClip::wrapMode)
        .Field("frameRate", &AnimationClip::frameRate)
        .Field("legacy", &AnimationClip::legacy);
}

Object* AnimationClip::Binding::ObjectAt(float time) const {
    // Finds the first key after `time` and steps back by one. With keys at 0 and 1, time 0.5 gives
    // the first and time 1 the second.
    const auto next = std::ranges::upper_bound(objects, time, {}, &ObjectKey::time);
    return (next == objects.begin() ? next : next - 1)->object.Get();
}

void AnimationClip::SetCurve(std::string_view path, const Type& type, std::string_view property,
                             const AnimationCurve& curve) {
    Replace({std::string(path), &type, std::string(property), curve});
}

void AnimationClip::SetObjects(std::string_view path, const Type& type, std::string_view property,
                               std::vector<ObjectKey> keys) {
    Replace({std::string(path), &type, std::string(property), {}, std::move(keys)});
}

void AnimationClip::Replace(Binding binding) {
    const auto found = std::ranges::find_if(bindings_, [&](const Binding& other) {
        return other.path == binding.path && other.type == binding.type && other.property == binding.property;
    });
    if (found == bindings_.end()) {
        if (!binding.Empty()) {
            bindings_.push_back(std::move(binding));
        }
    } else if (binding.Empty()) {
        // An empty binding means removal, while a replacement keeps its place in the list.
        bindings_.erase(found);
    } else {
        *found = std::move(binding);
    }
    Changed();
}

void AnimationClip::SetCurves(std::vector<Binding> bindings) {
    const auto key = [](const Binding& binding) { return std::tie(binding.path, binding.type, binding.property); };
    std::vector<const Binding*> sorted;
    for (const Binding& binding : bindings) {
        sorted.push_back(&binding);
    }
    // Sorting only brings equal keys together. It must be stable, so that the last of each group
    // is also the last in the input.
    std::ranges::stable_sort(sorted, {}, [&](const Binding* binding) { return key(*binding); });
    std::vector<bool> holds(bindings.size());
    for (std::size_t i = 0; i < sorted.size(); ++i) {
        const bool last = i + 1 == sorted.size() || key(*sorted[i]) != key(*sorted[i + 1]);
        // For the properties x, y, x this marks the second and third. If the winner is empty, the
        // property is dropped altogether, even if an earlier binding had keys.
        holds[sorted[i] - bindings.data()] = last && !sorted[i]->Empty();
    }
    bindings_.clear();
    // Walks the input rather than the sorted list, so the survivors keep their given order.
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
    // Minus infinity keeps `Length` at the curves' length when there are no object keys.
    lastObject_ = -std::numeric_limits<float>::infinity();
    for (const Binding& binding : bindings_) {
        length_ = std::max(length_, binding.curve.Length());
        if (!binding.objects.empty()) {
            lastObject_ = std::max(lastObject_, binding.objects.back().time);
        }
    }
}

void AnimationClip::Sample(Node& node, float time) const {
    ClipPlayer* player = node.Get<ClipPlayer>();
    // Without a player that takes the clip, the bindings are resolved for this one call and then
    // thrown away.
    if (player == nullptr || !player->SampleClip(*this, time)) {
        Pose pose;
        pose.Write(*this, pose.Bind(*this, node), WrapTime(time, Length(), wrapMode));
    }
}

}  // namespace runtime
