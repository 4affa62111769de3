/*
 * Evaluates colour gradients whose colour and alpha come from two independent key lists. The
 * setters pass both lists through Ordered, and At searches each with Find, which relies on that
 * order, then puts the alpha into the colour.
 */
#include "runtime/animation/Gradient.h"

#include <algorithm>
#include <cmath>

namespace runtime {
namespace {

const Described<Gradient> describedGradient;

template <class Key>
std::vector<Key> Ordered(std::vector<Key> keys) {
    std::erase_if(keys, [](const Key& key) { return std::isnan(key.time); });
    // Cuts before sorting, so the keys kept are the first eight as given, not the eight earliest
    // in time.
    keys.resize(std::min(keys.size(), Gradient::kMaxKeys));
    std::ranges::stable_sort(keys, {}, &Key::time);
    return keys;
}

template <class Key, class Part>
Part Find(const std::vector<Key>& keys, Part Key::*part, float time, Gradient::Mode mode, Part none) {
    if (keys.empty()) {
        return none;
    }
    std::size_t next = 0;
    // A NaN time passes every key and so ends at the last value.
    while (next < keys.size() && !(keys[next].time >= time)) {
        ++next;
    }
    if (next == keys.size()) {
        return keys.back().*part;
    }
    // With Fixed keys at 0.5 and 1, time 0.5 still gives the first key and 0.7 gives the second.
    if (next == 0 || mode == Gradient::Mode::Fixed) {
        return keys[next].*part;
    }
    const Key& a = keys[next - 1];
    const Key& b = keys[next];
    // The search ensures a.time < time <= b.time, so the divisor is not zero even if other keys
    // share a time.
    return a.*part + (b.*part - a.*part) * ((time - a.time) / (b.time - a.time));
}

}  // namespace

void Describe(TypeInfo<Gradient::Mode>& type) {
    type.Name("NativeEngine.GradientMode").Value("Blend", Gradient::Mode::Blend).Value("Fixed", Gradient::Mode::Fixed);
}

void Gradient::ColorKey::Describe(TypeInfo<ColorKey>& type) {
    type.Name("NativeEngine.GradientColorKey").Field("color", &ColorKey::color).Field("time", &ColorKey::time);
}

void Gradient::AlphaKey::Describe(TypeInfo<AlphaKey>& type) {
    type.Name("NativeEngine.GradientAlphaKey").Field("alpha", &AlphaKey::alpha).Field("time", &AlphaKey::time);
}

void Gradient::Describe(TypeInfo<Gradient>& type) {
    type.Name("NativeEngine.Gradient")
        .Property("colorKeys", &Gradient::ColorKeys, &Gradient::SetColorKeys)
        .Property("alphaKeys", &Gradient::AlphaKeys, &Gradient::SetAlphaKeys)
        .Field("mode", &Gradient::mode);
}

Color Gradient::At(float time) const {
    Color color = Find(colors_, &ColorKey::color, time, mode, kWhite);
    color.a = Find(alphas_, &AlphaKey::alpha, time, mode, 1.0f);
    return color;
}

void Gradient::SetColorKeys(std::vector<ColorKey> keys) {
    colors_ = Ordered(std::move(keys));
}

void Gradient::SetAlphaKeys(std::vector<AlphaKey> keys) {
    alphas_ = Ordered(std::move(keys));
}

}  // namespace runtime
