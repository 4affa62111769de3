/*
 * Carries the look of one label between a live label, a set of fields and a binary record.
 * Collecting copies a label into the fields and notes its kind in eType; applying writes them back
 * only to a label of that kind. Both directions share the steps common to the two kinds and add
 * those of each kind. The binary form follows one field list for reading and writing, while
 * comparison follows the reflected fields, so a new property has to be added to both lists as well
 * as to the collecting and applying steps.
 */
#include "ui/language/style/UILabelStylePropData.h"

#include <tuple>

#include "data/stream/RuvoStream.h"
#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Transform.h"
#include "runtime/text/Font.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/text/UILabel.h"
#include "ui/text/font/UIFont.h"
#include "ui/text/special/UILabelExt.h"

namespace LightQz {
namespace {

/// The size that a collected style stores for a side that follows the text.
constexpr int32_t kFreeSideSize = 100000;

/// Returns the fields in the order of the binary form.
template <class Style>
auto StoredFields(Style& s) {
    // Returns references, so the same list serves reading into a mutable style and writing from a
    // const one. The order is the binary format: moving, adding or removing a field makes existing
    // data unreadable. kMinStoredSize has to follow the list too. At one byte for each of the 9
    // bools, four for each of the 71 numbers (a colour counts as four) and two for the length of
    // an empty font name, it comes to 9 + 284 + 2 = 295.
    return std::tie(s.eType, s.mPos, s.mRot, s.mTrueFont, s.mFontName, s.fontSize, s.alignment, s.effectStyle,
                    s.effectColor, s.effectDistance, s.overflowMethod, s.applyGradient, s.gradientTop, s.gradientBottom,
                    s.spacingX, s.spacingY, s.useFloatSpacing, s.floatSpacingX, s.floatSpacingY, s.overflowEllipsis,
                    s.overflowWidth, s.color, s.grayState, s.pivot, s.width, s.height, s.depth, s.autoResizeBoxCollider,
                    s.aspectRatio, s.EffectShadow, s.EffectShaodwColor, s.EffectShadowDensityX, s.EffectShadowDensityY,
                    s.EffectShadowDistance, s.EffectShadowSize, s.EffectOutline, s.EffectOutlineColor,
                    s.EffectOutlineDensityX, s.EffectOutlineDensityY, s.EffectOutlineSize, s.EffectGradient,
                    s.EffectGradientColorUp, s.EffectGradientColorCenter, s.EffectCenterPos, s.EffectGradientColorDown);
}

/// Reads or writes the field, whichever its constness allows.
template <class Field>
void Transfer(RuvoStream& stream, Field& field) {
    using T = std::remove_const_t<Field>;
    // Takes a matching pair of stream methods and compiles only the one that is needed. A const
    // field, as in SaveToStreamData, is written; any other is read and overwritten. The casts turn
    // enums into the stream's integer type and back. The types are deduced from the method
    // pointers, so the stream methods passed here must not be overloaded.
    const auto with = [&]<class Stored, class Argument>(Stored (RuvoStream::*read)(),
                                                        void (RuvoStream::*write)(Argument)) {
        if constexpr (std::is_const_v<Field>) {
            (stream.*write)(static_cast<Argument>(field));
        } else {
            field = static_cast<T>((stream.*read)());
        }
    };
    if constexpr (std::is_same_v<T, bool>) {
        with(&RuvoStream::ReadBool, &RuvoStream::WriteBool);
    } else if constexpr (std::is_same_v<T, float>) {
        with(&RuvoStream::ReadFloat, &RuvoStream::WriteFloat);
    } else if constexpr (std::is_same_v<T, std::string>) {
        with(&RuvoStream::ReadString, &RuvoStream::WriteString);
    } else if constexpr (std::is_same_v<T, runtime::Vec2>) {
        with(&RuvoStream::ReadVector2, &RuvoStream::WriteVector2);
    } else if constexpr (std::is_same_v<T, runtime::Vec3>) {
        with(&RuvoStream::ReadVector3, &RuvoStream::WriteVector3);
    } else if constexpr (std::is_same_v<T, runtime::Quat>) {
        with(&RuvoStream::ReadQuaternion, &RuvoStream::WriteQuaternion);
    } else if constexpr (std::is_same_v<T, runtime::Color>) {
        with(&RuvoStream::ReadNativeColor, &RuvoStream::WriteNativeColor);
    } else {
        // Integers and enums end up here, but so does any type without a branch of its own. A
        // double field, for example, would compile and lose its fraction, so a new field type
        // needs its own branch above.
        with(&RuvoStream::ReadInt, &RuvoStream::WriteInt);
    }
}

}  // namespace

void Describe(runtime::TypeInfo<eUILabelStylePropType>& type) {
    type.Value("eLable", eUILabelStylePropType::eLable).Value("eLabelEx", eUILabelStylePropType::eLabelEx);
}

// IsEqual walks the fields registered here and reports them by these names. A property left out
// would never show up as a difference.
void UILabelStylePropData::Describe(runtime::TypeInfo<UILabelStylePropData>& type) {
    type.Name("LightQz.CommonSystem.UICommon.LabelStyle.Datas.UILabelStylePropData")
        .Field("eType", &UILabelStylePropData::eType)
        .Field("mPos", &UILabelStylePropData::mPos)
        .Field("mRot", &UILabelStylePropData::mRot)
        .Field("mTrueFont", &UILabelStylePropData::mTrueFont)
        .Field("mFontName", &UILabelStylePropData::mFontName)
        .Field("fontSize", &UILabelStylePropData::fontSize)
        .Field("alignment", &UILabelStylePropData::alignment)
        .Field("effectStyle", &UILabelStylePropData::effectStyle)
        .Field("effectColor", &UILabelStylePropData::effectColor)
        .Field("effectDistance", &UILabelStylePropData::effectDistance)
        .Field("overflowMethod", &UILabelStylePropData::overflowMethod)
        .Field("applyGradient", &UILabelStylePropData::applyGradient)
        .Field("gradientTop", &UILabelStylePropData::gradientTop)
        .Field("gradientBottom", &UILabelStylePropData::gradientBottom)
        .Field("spacingX", &UILabelStylePropData::spacingX)
        .Field("spacingY", &UILabelStylePropData::spacingY)
        .Field("useFloatSpacing", &UILabelStylePropData::useFloatSpacing)
        .Field("floatSpacingX", &UILabelStylePropData::floatSpacingX)
        .Field("floatSpacingY", &UILabelStylePropData::floatSpacingY)
        .Field("overflowEllipsis", &UILabelStylePropData::overflowEllipsis)
        .Field("overflowWidth", &UILabelStylePropData::overflowWidth)
        .Field("color", &UILabelStylePropData::color)
        .Field("grayState", &UILabelStylePropData::grayState)
        .Field("pivot", &UILabelStylePropData::pivot)
        .Field("width", &UILabelStylePropData::width)
        .Field("height", &UILabelStylePropData::height)
        .Field("aspectRatio", &UILabelStylePropData::aspectRatio)
        .Field("depth", &UILabelStylePropData::depth)
        .Field("autoResizeBoxCollider", &UILabelStylePropData::autoResizeBoxCollider)
        .Field("EffectShadow", &UILabelStylePropData::EffectShadow)
        .Field("EffectShaodwColor", &UILabelStylePropData::EffectShaodwColor)
        .Field("EffectShadowDensityX", &UILabelStylePropData::EffectShadowDensityX)
        .Field("EffectShadowDensityY", &UILabelStylePropData::EffectShadowDensityY)
        .Field("EffectShadowDistance", &UILabelStylePropData::EffectShadowDistance)
        .Field("EffectShadowSize", &UILabelStylePropData::EffectShadowSize)
        .Field("EffectOutline", &UILabelStylePropData::EffectOutline)
        .Field("EffectOutlineColor", &UILabelStylePropData::EffectOutlineColor)
        .Field("EffectOutlineDensityX", &UILabelStylePropData::EffectOutlineDensityX)
        .Field("EffectOutlineDensityY", &UILabelStylePropData::EffectOutlineDensityY)
        .Field("EffectOutlineSize", &UILabelStylePropData::EffectOutlineSize)
        .Field("EffectGradient", &UILabelStylePropData::EffectGradient)
        .Field("EffectGradientColorUp", &UILabelStylePropData::EffectGradientColorUp)
        .Field("EffectCenter", &UILabelStylePropData::EffectCenter)
        .Field("EffectGradientColorCenter", &UILabelStylePropData::EffectGradientColorCenter)
        .Field("EffectCenterPos", &UILabelStylePropData::EffectCenterPos)
        .Field("EffectGradientColorDown", &UILabelStylePropData::EffectGradientColorDown);
}

void UILabelStylePropData::ReadFromStreamData(RuvoStream& stream) {
    // The fold over the comma operator runs from left to right, which guarantees that the fields
    // are consumed in the order of the list.
    std::apply([&](auto&... fields) { (Transfer(stream, fields), ...); }, StoredFields(*this));
}

void UILabelStylePropData::SaveToStreamData(RuvoStream& stream) const {
    // This method is const, so the list holds const references and Transfer picks the writing
    // branch.
    std::apply([&](auto&... fields) { (Transfer(stream, fields), ...); }, StoredFields(*this));
}

void UILabelStylePropData::IsEqual(const UILabelStylePropData& other,
                                   std::vector<UILabelStyleCompareItemData>& differences) const {
    UILabelStylePropData a = *this, b = other;  // A field gives its address only in a mutable object.
    // Differences are appended to what the caller's list already holds. EffectCenter is compared
    // too, so a style with it set differs from its copy read back from a binary record.
    for (const runtime::Field& field : runtime::TypeOf<UILabelStylePropData>().Fields()) {
        if (!field.ValueType().Equal(field.Address(&a), field.Address(&b))) {
            differences.push_back({field.Name(), "property", field.Name()});
        }
    }
}

// Applying.

void UILabelStylePropData::Apply(runtime::Node& node) const {
    // The type is part of the condition, so a plain label with a style of the other kind falls
    // through to the second check instead of ending the search.
    if (auto* label = node.Get<UILabel>(); label != nullptr && eType == eUILabelStylePropType::eLable) {
        ApplyNor(*label);
    } else if (auto* ext = node.Get<UILabelExt>(); ext != nullptr && eType == eUILabelStylePropType::eLabelEx) {
        ApplyExt(*ext);
    }
}

void UILabelStylePropData::ApplyNor(UILabel& label) const {
    // A bitmap font does not stop a plain label: it keeps its font and still gets all the other
    // settings.
    if (!ApplyPlaceAndFont(label)) {
        runtime::Log::Error("不支持修改BMFont！！" + mFontName);
    }
    ApplyTextSettings(label);
    label.SeteffectStyle(effectStyle);
    label.SeteffectColor(effectColor);
    label.SeteffectDistance(effectDistance);
    label.SetapplyGradient(applyGradient);
    label.SetgradientTop(gradientTop);
    label.SetgradientBottom(gradientBottom);
    label.SetoverflowWidth(overflowWidth);
    ApplyWidgetSettings(label);
}

void UILabelStylePropData::ApplyExt(UILabelExt& label) const {
    // Here a refusal ends the work. The label has its new position and rotation by then, but none
    // of the text, effect or widget settings.
    if (!ApplyPlaceAndFont(label)) {
        runtime::Log::Error("刷入UILabel样式信息失败，找不到对应的字体资源文件！！" + mFontName);
        return;
    }
    ApplyTextSettings(label);
    label.SetEffectShadow(EffectShadow);
    label.SetEffectShaodwColor(EffectShaodwColor);
    label.SetEffectShadowDensityX(EffectShadowDensityX);
    label.SetEffectShadowDensityY(EffectShadowDensityY);
    label.SetEffectShadowDistance(EffectShadowDistance);
    label.SetEffectShadowSize(EffectShadowSize);
    label.SetEffectOutline(EffectOutline);
    label.SetEffectOutlineColor(EffectOutlineColor);
    label.SetEffectOutlineDensityX(EffectOutlineDensityX);
    label.SetEffectOutlineDensityY(EffectOutlineDensityY);
    label.SetEffectOutlineSize(EffectOutlineSize);
    label.SetEffectGradient(EffectGradient);
    label.SetEffectGradientColorUp(EffectGradientColorUp);
    label.SetEffectCenter(EffectCenter);
    label.SetEffectGradientColorCenter(EffectGradientColorCenter);
    label.SetEffectCenterPos(EffectCenterPos);
    label.SetEffectGradientColorDown(EffectGradientColorDown);
    ApplyWidgetSettings(label);
}

// Position and rotation are set before the font is looked at, so they apply whatever the result.
// True does not mean that the font was changed: if no replacement is found, that is logged, the
// label keeps its font, and the caller goes on with the other settings.
bool UILabelStylePropData::ApplyPlaceAndFont(UITextWidget& label) const {
    label.Transform().SetLocalPosition(mPos);
    label.Transform().SetLocalRotation(mRot);
    runtime::Font* font = nullptr;
    if (!mFontName.empty()) {
        if (!mTrueFont) {
            return false;
        }
        // A missing language singleton is treated like a font that cannot be found.
        font = LanguageSingleton::Inst != nullptr ? LanguageSingleton::Inst->GetNewFontByOrgName(mFontName) : nullptr;
        if (font == nullptr) {
            runtime::Log::Error("刷入UILabel样式信息失败，找不到对应的字体资源文件,atKivo！！" + mFontName);
            return true;
        }
    }
    // The font is null here only if the style has no font name; the label then loses both kinds of
    // font.
    label.SettrueTypeFont(font);
    label.SetbitmapFont(nullptr);
    return true;
}

void UILabelStylePropData::ApplyTextSettings(UITextWidget& label) const {
    label.SetfontSize(fontSize);
    label.Setalignment(alignment);
    label.SetoverflowMethod(overflowMethod);
    label.SetspacingX(spacingX);
    label.SetspacingY(spacingY);
    label.SetuseFloatSpacing(useFloatSpacing);
    label.SetfloatSpacingX(floatSpacingX);
    label.SetfloatSpacingY(floatSpacingY);
    label.SetoverflowEllipsis(overflowEllipsis);
    label.Setcolor(color);
}

void UILabelStylePropData::ApplyWidgetSettings(UITextWidget& label) const {
    label.SetgrayState(grayState);
    label.Setpivot(pivot);
    label.Setdepth(depth);
    label.autoResizeBoxCollider = autoResizeBoxCollider;
    // Both sides follow the text, so the stored width and height are only the placeholder of
    // 100000 from CollectShared. Setting them would blow the label up to that size.
    if (overflowMethod == UIEnum::eOverflow::eResizeFreely) {
        return;
    }
    label.Setwidth(width);
    // A label collected at 240 wide with a free height stores 240 and 100000. It gets the 240
    // back, while its height is left to the text.
    if (overflowMethod != UIEnum::eOverflow::eResizeHeight) {
        label.Setheight(height);
    }
    label.aspectRatio = aspectRatio;
}

// Collecting.

void UILabelStylePropData::Collect(const runtime::Node& node) {
    // If the node has both kinds of label, the plain one wins. With neither, the style stays as it
    // was, including its type.
    if (const auto* label = node.Get<UILabel>()) {
        CollectNor(*label);
    } else if (const auto* ext = node.Get<UILabelExt>()) {
        CollectExt(*ext);
    }
}

void UILabelStylePropData::CollectNor(const UILabel& label) {
    // Fields that belong only to the other kind keep their old values, here and in CollectExt, so
    // collect into a new object if they should hold the defaults.
    eType = eUILabelStylePropType::eLable;
    CollectShared(label);
    effectStyle = label.effectStyle();
    effectColor = label.effectColor();
    effectDistance = label.effectDistance();
    applyGradient = label.applyGradient();
    gradientTop = label.gradientTop();
    gradientBottom = label.gradientBottom();
    overflowWidth = label.overflowWidth();
}

void UILabelStylePropData::CollectExt(const UILabelExt& label) {
    eType = eUILabelStylePropType::eLabelEx;
    CollectShared(label);
    EffectShadow = label.EffectShadow();
    EffectShaodwColor = label.EffectShaodwColor();
    EffectShadowDensityX = label.EffectShadowDensityX();
    EffectShadowDensityY = label.EffectShadowDensityY();
    EffectShadowDistance = label.EffectShadowDistance();
    EffectShadowSize = label.EffectShadowSize();
    EffectOutline = label.EffectOutline();
    EffectOutlineColor = label.EffectOutlineColor();
    EffectOutlineDensityX = label.EffectOutlineDensityX();
    EffectOutlineDensityY = label.EffectOutlineDensityY();
    EffectOutlineSize = label.EffectOutlineSize();
    EffectGradient = label.EffectGradient();
    EffectGradientColorUp = label.EffectGradientColorUp();
    EffectCenter = label.EffectCenter();
    EffectGradientColorCenter = label.EffectGradientColorCenter();
    EffectCenterPos = label.EffectCenterPos();
    EffectGradientColorDown = label.EffectGradientColorDown();
}

void UILabelStylePropData::CollectShared(const UITextWidget& label) {
    mPos = label.Transform().LocalPosition();
    mRot = label.Transform().LocalRotation();
    // A label without any font also counts as having a dynamic one. With the empty name from the
    // next line, applying such a style clears the font instead of being refused as a bitmap font.
    mTrueFont = label.bitmapFont() == nullptr;
    // The check comes first because the font pointer is dereferenced for its name.
    mFontName = label.isValid() ? label.ambigiousFont()->Name() : "";
    fontSize = label.fontSize();
    alignment = label.alignment();
    overflowMethod = label.overflowMethod();
    spacingX = label.spacingX();
    spacingY = label.spacingY();
    useFloatSpacing = label.useFloatSpacing();
    floatSpacingX = label.floatSpacingX();
    floatSpacingY = label.floatSpacingY();
    overflowEllipsis = label.overflowEllipsis();
    color = label.color();
    grayState = label.grayState();
    pivot = label.pivot();
    depth = label.depth();
    autoResizeBoxCollider = label.autoResizeBoxCollider;
    // The measured size of a side that follows the text changes with the text, so a constant is
    // stored instead. Two labels that differ only in such a size then compare as equal. With both
    // sides free the result is 100000, 100000 and ratio 1; with only the height free, the width
    // and ratio are real and the height is 100000; otherwise all three are the label's own.
    const bool isFree = overflowMethod == UIEnum::eOverflow::eResizeFreely;
    width = isFree ? kFreeSideSize : label.width();
    height = isFree || overflowMethod == UIEnum::eOverflow::eResizeHeight ? kFreeSideSize : label.height();
    aspectRatio = isFree ? 1 : label.aspectRatio;
}

}  // namespace LightQz
