#pragma once

#include <vector>

#include "runtime/core/Types.h"
#include "runtime/math/Vectors.h"

namespace runtime {

/// A colour gradient over 0 to 1, with separate keys for colour and alpha. Outside the keys, the first or last value
/// applies. The default gradient is white.
class Gradient {
public:
    static constexpr std::size_t kMaxKeys = 8;
    enum class Mode : int32_t { Blend, Fixed };  // Fixed uses the next key's value without interpolation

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

    // Keys are sorted by time, and only the first eight are kept. Without keys, the colour is white and the alpha is 1.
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
