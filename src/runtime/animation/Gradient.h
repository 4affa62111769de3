#pragma once

#include <vector>

#include "runtime/core/Types.h"
#include "runtime/math/Vectors.h"

namespace runtime {

/// A colour over 0 to 1, with keys of their own for the alpha. Outside the keys the end colours hold. White at first.
class Gradient {
public:
    static constexpr std::size_t kMostKeys = 8;
    enum class Mode : int32_t { Blend, Fixed };  // Fixed: each key's colour reaches back to the key before it

    struct ColorKey {
        float time = 0;
        runtime::Color color;  // its alpha is not used
        bool operator==(const ColorKey&) const = default;
        static void Describe(TypeInfo<ColorKey>& type);
    };
    struct AlphaKey {
        float time = 0;
        float alpha = 0;
        bool operator==(const AlphaKey&) const = default;
        static void Describe(TypeInfo<AlphaKey>& type);
    };

    Color At(float time) const;

    // In order of time; the first eight are kept. Without any, the colour is white, the alpha 1.
    const std::vector<ColorKey>& ColorKeys() const { return colors_; }
    void SetColorKeys(std::vector<ColorKey> keys);
    const std::vector<AlphaKey>& AlphaKeys() const { return alphas_; }
    void SetAlphaKeys(std::vector<AlphaKey> keys);

    Mode mode = Mode::Blend;

    bool operator==(const Gradient&) const = default;
    static void Describe(TypeInfo<Gradient>& type);

private:
    std::vector<ColorKey> colors_;
    std::vector<AlphaKey> alphas_;
};
void Describe(TypeInfo<Gradient::Mode>& type);

}  // namespace runtime
