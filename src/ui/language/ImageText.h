#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// How a text is drawn over a localised image. The translation resource stores it as JSON.
struct ImageTextStyle {
    /// A colour with channels from 0 to 255.
    struct Color8 {
        runtime::Color ToColor() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
        static void Describe(runtime::TypeInfo<Color8>& type);

        uint8_t r = 0, g = 0, b = 0, a = 0;
    };

    static void Describe(runtime::TypeInfo<ImageTextStyle>& type);

    std::string fontName;
    int fontSize = 0;
    /// The values of the label's overflow mode and alignment.
    int overflow = 0, alignment = 0;
    runtime::Vec2 space;

    bool bShadow = false;
    Color8 shadowColor;
    runtime::Vec2 shadowDis, shadowSize, shadowDensity;

    bool bOutLine = false;
    Color8 outLineColor;
    runtime::Vec2 outlineSize, outlineDensity;

    /// The outer glow.
    bool bOutLight = false;
    Color8 outLightColor;
    float outLightStrength = 0;

    bool bGradient = false;
    Color8 upColor;
    /// Whether the gradient has a third colour.
    bool bCenter = false;
    float centerPos = 0;
    Color8 centerColor, downColor;

    runtime::Vec3 localPos;
    /// Euler angles in degrees.
    runtime::Vec3 localRot;
    runtime::Vec2 size;
    Color8 color;
};

/// One line of text over a localised image.
struct ImageText {
    /// The key of the text in the translation table for images.
    std::string text;
    std::optional<ImageTextStyle> style;
};

}  // namespace LightQz
