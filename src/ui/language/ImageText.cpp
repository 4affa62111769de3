/*
 * Tells the runtime's type description which fields an image text style and its colours have, and
 * under which names. The values are described as they are stored: a colour channel of 51 stays 51
 * here, and becomes 0.2 only when ToColor divides it by 255.
 */
#include "ui/language/ImageText.h"

#include "runtime/core/Types.h"

namespace LightQz {

// The style has several fields of this type, so the colour needs a description of its own.
void ImageTextStyle::Color8::Describe(runtime::TypeInfo<Color8>& type) {
    type.Name("LightQz.CommonSystem.Language.ImageTextStyle.Color8")
        .Field("r", &Color8::r)
        .Field("g", &Color8::g)
        .Field("b", &Color8::b)
        .Field("a", &Color8::a);
}

// Each quoted name belongs to the stored data and is independent of the C++ member. A member can
// be renamed as long as its string stays the same, and a new member needs its own line to become
// part of the description.
void ImageTextStyle::Describe(runtime::TypeInfo<ImageTextStyle>& type) {
    type.Name("LightQz.CommonSystem.Language.ImageTextStyle")
        .Field("fontName", &ImageTextStyle::fontName)
        .Field("fontSize", &ImageTextStyle::fontSize)
        .Field("overflow", &ImageTextStyle::overflow)
        .Field("alignment", &ImageTextStyle::alignment)
        .Field("space", &ImageTextStyle::space)
        .Field("bShadow", &ImageTextStyle::bShadow)
        .Field("shadowColor", &ImageTextStyle::shadowColor)
        .Field("shadowDis", &ImageTextStyle::shadowDis)
        .Field("shadowSize", &ImageTextStyle::shadowSize)
        .Field("shadowDensity", &ImageTextStyle::shadowDensity)
        .Field("bOutLine", &ImageTextStyle::bOutLine)
        .Field("outLineColor", &ImageTextStyle::outLineColor)
        .Field("outlineSize", &ImageTextStyle::outlineSize)
        .Field("outlineDensity", &ImageTextStyle::outlineDensity)
        .Field("bOutLight", &ImageTextStyle::bOutLight)
        .Field("outLightColor", &ImageTextStyle::outLightColor)
        .Field("outLightStrength", &ImageTextStyle::outLightStrength)
        .Field("bGradient", &ImageTextStyle::bGradient)
        .Field("upColor", &ImageTextStyle::upColor)
        .Field("bCenter", &ImageTextStyle::bCenter)
        .Field("centerPos", &ImageTextStyle::centerPos)
        .Field("centerColor", &ImageTextStyle::centerColor)
        .Field("downColor", &ImageTextStyle::downColor)
        .Field("localPos", &ImageTextStyle::localPos)
        .Field("localRot", &ImageTextStyle::localRot)
        .Field("size", &ImageTextStyle::size)
        .Field("color", &ImageTextStyle::color);
}

}  // namespace LightQz
