#pragma once

#include <string>
#include <vector>

#include "runtime/math/Rotation.h"
#include "runtime/math/Vectors.h"
#include "ui/core/UIEnum.h"

namespace runtime {
class Node;
}

namespace LightQz {

class RuvoStream;
class UILabel;
class UILabelExt;
class UITextWidget;

/// The kind of label that a style is for: `UILabel` or `UILabelExt`.
enum class eUILabelStylePropType : int32_t { eLable, eLabelEx };
void Describe(runtime::TypeInfo<eUILabelStylePropType>& type);

/// One difference between two styles, for the reports of authoring tools.
struct UILabelStyleCompareItemData {
    std::string m_desc, m_title, m_propertyName;
    bool m_bAnble = true;
};

/// All properties that a language gives one label. `UILabelStyleManager` applies them when the label's node wakes.
class UILabelStylePropData {
public:
    /// The bytes of the binary form with an empty font name.
    static constexpr uint32_t kMinStoredSize = 295;

    /// Does nothing unless the node has the kind of label that `eType` names.
    void Apply(runtime::Node& node) const;
    /// Takes the properties of the node's plain label, or else of its effect label.
    void Collect(const runtime::Node& node);
    /// Adds one item for each field that differs.
    void IsEqual(const UILabelStylePropData& other, std::vector<UILabelStyleCompareItemData>& differences) const;

    // The binary form does not contain `EffectCenter`.
    void ReadFromStreamData(RuvoStream& stream);
    void SaveToStreamData(RuvoStream& stream) const;
    static void Describe(runtime::TypeInfo<UILabelStylePropData>& type);

    eUILabelStylePropType eType = eUILabelStylePropType::eLable;
    runtime::Vec3 mPos;
    runtime::Quat mRot{0, 0, 0, 1};
    /// Whether `mFontName` names a dynamic font. A style cannot give a label a bitmap font.
    bool mTrueFont = true;
    /// The authored font whose replacement the label gets. If it is empty, the label has no font.
    std::string mFontName;
    int32_t fontSize = 0;
    UIEnum::eAlignment alignment = UIEnum::eAlignment::eA_Automatic;
    UIEnum::eOverflow overflowMethod = UIEnum::eOverflow::eShrinkContent;
    int32_t spacingX = 0, spacingY = 0;
    bool useFloatSpacing = false;
    float floatSpacingX = 0, floatSpacingY = 0;
    bool overflowEllipsis = false;
    runtime::Color color{1, 1, 1, 1};
    bool grayState = false;
    UIEnum::ePivot pivot = UIEnum::ePivot::eCenter;
    /// A side that follows the text is not applied.
    int32_t width = 100, height = 100;
    float aspectRatio = 1;
    int32_t depth = 0;
    bool autoResizeBoxCollider = false;

    // Only for plain labels.
    UIEnum::eEffect effectStyle = UIEnum::eEffect::eNone;
    runtime::Color effectColor{0, 0, 0, 0.5f};
    runtime::Vec2 effectDistance{1, 1};
    bool applyGradient = false;
    runtime::Color gradientTop{1, 1, 1, 1}, gradientBottom{0.7f, 0.7f, 0.7f, 1};
    int32_t overflowWidth = 0;

    // Only for effect labels.
    bool EffectShadow = false;
    runtime::Color EffectShaodwColor;
    int32_t EffectShadowDensityX = 0, EffectShadowDensityY = 0;
    runtime::Vec2 EffectShadowDistance, EffectShadowSize;
    bool EffectOutline = false;
    runtime::Color EffectOutlineColor;
    int32_t EffectOutlineDensityX = 0, EffectOutlineDensityY = 0;
    runtime::Vec2 EffectOutlineSize;
    bool EffectGradient = false, EffectCenter = false;
    runtime::Color EffectGradientColorUp, EffectGradientColorCenter, EffectGradientColorDown;
    float EffectCenterPos = 0;

private:
    void ApplyNor(UILabel& label) const;
    void ApplyExt(UILabelExt& label) const;
    /// Returns false, and leaves the font as it is, if the style names a bitmap font.
    bool ApplyPlaceAndFont(UITextWidget& label) const;
    void ApplyTextSettings(UITextWidget& label) const;
    void ApplyWidgetSettings(UITextWidget& label) const;
    void CollectNor(const UILabel& label);
    void CollectExt(const UILabelExt& label);
    void CollectShared(const UITextWidget& label);
};

}  // namespace LightQz
