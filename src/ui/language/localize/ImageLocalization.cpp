/*
 * Draws the translated words of an image with labels laid over it. The base class turns the sprite
 * or texture into a key and passes it to OnKeyChanged, where each subclass fetches the lines from
 * Localization, sets them on its labels and applies their styles. ImageLocalizationEx creates
 * labels as needed and reuses them for later images, while ImageLocalization collects existing
 * ones in Start and needs their number to match. The key, and so the shown text, changes only when
 * one of the change methods is called.
 */
#include "ui/language/localize/ImageLocalization.h"

#include "kernel/core/LDebug.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Texture.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Transform.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/Localization.h"
#include "ui/language/localize/LabelLocalization.h"
#include "ui/language/style/UILabelMark.h"
#include "ui/text/special/UILabelExt.h"

namespace LightQz {
namespace {

constexpr int kImageWarningLevel = 2;

}  // namespace

// ImageTextOverlay.

void ImageTextOverlay::Describe(runtime::TypeInfo<ImageTextOverlay>& type) {
    type.Name("ZUroz.Localization.ImageTextOverlay")
        .Base<runtime::Behaviour>()
        .Field("_lstLabel", &ImageTextOverlay::_lstLabel);
}

void ImageTextOverlay::OnImgChanged(UISprite* sprite) {
    sprite = sprite != nullptr ? sprite : GetNode().Get<UISprite>();
    if (sprite == nullptr || sprite->atlas() == nullptr || sprite->spriteName().empty()) {
        ShowText(false);
    } else {
        // Sprite "ok" in atlas "Common" gives the key "Common-ok".
        OnKeyChanged(sprite->atlas()->Name() + "-" + sprite->spriteName());
    }
}

void ImageTextOverlay::OnTexChanged(UITexture* texture) {
    texture = texture != nullptr ? texture : GetNode().Get<UITexture>();
    if (const runtime::Texture* image = texture != nullptr ? texture->GetMainTexture() : nullptr) {
        // The part before the dash stays empty for a texture: "title_rgb" gives "-title".
        OnKeyChanged("-" + runtime::text::Replace(image->Name(), "_rgb", ""));
    } else {
        ShowText(false);
    }
}

void ImageTextOverlay::ShowText(bool show) {
    // This switches whole label nodes, whereas FollowImage enables or disables the label
    // component. A label is visible only if both are on.
    for (const runtime::Ref<UILabelExt>& label : _lstLabel) {
        if (label) {
            label->GetNode().SetActive(show);
        }
    }
}

void ImageTextOverlay::ApplyStyle(UILabelExt& label, const ImageTextStyle& style, UIWidget& image) {
    using runtime::ToInt;
    label.SetfontSize(style.fontSize);
    // The style's position is measured from the centre of the image.
    const runtime::Vec2 size = image.GetLocalSize(), pivot = image.pivotOffset();
    // Converts from the centre to the pivot, which is the image's local origin. For a size of 100
    // x 40 and a pivot of (0, 1) the bracket is (-50, 20), so a style position of (0, 0) becomes
    // (50, -20), the centre of the image.
    label.Transform().SetLocalPosition(style.localPos -
                                       runtime::Vec3{(pivot.x - 0.5f) * size.x, (pivot.y - 0.5f) * size.y, 0});
    label.Transform().SetLocalEuler(style.localRot);
    // A label that follows its text would ignore the size.
    label.SetoverflowMethod(UIEnum::eOverflow::eShrinkContent);
    // The style's size cancels out and the image's remains: with an image width of 200 and a style
    // width of 50, 200 / 50 * 50 is 200.
    label.Setwidth(ToInt(size.x / style.size.x * style.size.x));
    label.Setheight(ToInt(size.y / style.size.y * style.size.y));
    label.Setalignment(static_cast<UIEnum::eAlignment>(style.alignment));
    // The style's own overflow method comes after the size, in place of the temporary one set
    // above.
    label.SetoverflowMethod(static_cast<UIEnum::eOverflow>(style.overflow));
    label.SetspacingX(ToInt(style.space.x));
    label.SetspacingY(ToInt(style.space.y));
    label.Setcolor(style.color.ToColor());

    label.SetEffectGradient(style.bGradient);
    label.SetEffectGradientColorUp(style.upColor.ToColor());
    label.SetEffectGradientColorDown(style.downColor.ToColor());
    label.SetEffectCenter(style.bCenter);
    label.SetEffectGradientColorCenter(style.centerColor.ToColor());
    label.SetEffectCenterPos(style.centerPos);

    label.SetEffectOutline(style.bOutLine);
    label.SetEffectOutlineColor(style.outLineColor.ToColor());
    label.SetEffectOutlineDensityX(ToInt(style.outlineDensity.x));
    label.SetEffectOutlineDensityY(ToInt(style.outlineDensity.y));
    label.SetEffectOutlineSize(style.outlineSize);

    label.SetEffectShadow(style.bShadow);
    label.SetEffectShaodwColor(style.shadowColor.ToColor());
    label.SetEffectShadowDensityX(ToInt(style.shadowDensity.x));
    label.SetEffectShadowDensityY(ToInt(style.shadowDensity.y));
    label.SetEffectShadowDistance(style.shadowDis);
    label.SetEffectShadowSize(style.shadowSize);
}

// ImageLocalizationEx.

static const runtime::Described<ImageLocalizationEx> describedImageLocalizationEx;

void ImageLocalizationEx::Describe(runtime::TypeInfo<ImageLocalizationEx>& type) {
    type.Name("ZUroz.Localization.ImageLocalizationEx")
        .Base<ImageTextOverlay>()
        .Field("_uiWidget", &ImageLocalizationEx::_uiWidget)
        .Field("root", &ImageLocalizationEx::root);
}

void ImageLocalizationEx::UpdateImg(UIWidget* widget) {
    // Must be set before the key changes, because OnKeyChanged and FollowImage read the widget
    // from this field.
    _uiWidget = widget;
    if (auto* sprite = dynamic_cast<UISprite*>(widget)) {
        OnImgChanged(sprite);
    } else if (auto* texture = dynamic_cast<UITexture*>(widget)) {
        OnTexChanged(texture);
    } else {
        ShowText(false);
    }
}

void ImageLocalizationEx::OnKeyChanged(const std::string& key) {
    if (_uiWidget && LanguageSingleton::Inst == nullptr) {
        LDebug::Warning("请先启动引擎，才可使用图集字替换功能！", {}, {}, kImageWarningLevel);
    }
    if (!_uiWidget || LanguageSingleton::Inst == nullptr) {
        ShowText(false);
        return;
    }
    const std::vector<ImageText>* entries = nullptr;
    const std::vector<std::string> texts = Language::Localization::Inst().GetImageText(key, entries);
    // An unknown image has no texts, so the count is 0 and every label is disabled, even though
    // ShowText then activates the nodes.
    ResetLabelExCount(texts.size());
    ShowText(true);
    for (std::size_t i = 0; i < texts.size(); ++i) {
        UILabelExt* label = _lstLabel[i].Get();
        // The reference can be empty, so the label is skipped and the other lines keep their
        // index.
        if (label == nullptr) {
            continue;
        }
        label->Settext(LabelLocalization::Unescape(texts[i]));
        // `entries` is null for an unknown image, but then there are no texts and the loop body
        // never runs.
        const std::optional<ImageTextStyle>& style = (*entries)[i].style;
        if (!style) {
            label->MarkAsChanged();
            return;
        }
        // The style names the authored font, and the language decides which font stands in for it.
        // Without one the label keeps its font and still gets the rest of the style.
        if (runtime::Font* font = LanguageSingleton::Inst->GetNewFontByOrgName(style->fontName)) {
            label->SettrueTypeFont(font);
        } else {
            LDebug::Warning("图集字替换功能，获取字体异常！" + style->fontName, {}, {}, kImageWarningLevel);
        }
        ApplyStyle(*label, *style, *_uiWidget);
        label->SetEffectOutLight(style->bOutLight);
        label->SetEffectOutlightColor(style->outLightColor.ToColor());
        label->SetEffectOutlightStrength(style->outLightStrength);
        // The mark comes after the style, so that ApplyStyle cannot overwrite what it sets.
        if (auto* mark = label->GetNode().Get<UILabelMark>()) {
            mark->Apply();
        }
        label->MarkAsChanged();
    }
}

// The list only grows. With three labels and a count of 1, the first is enabled and the other two
// are kept, disabled, for a later image.
void ImageLocalizationEx::ResetLabelExCount(std::size_t count) {
    while (_lstLabel.size() < count) {
        runtime::Node* child = runtime::Node::Create("textex" + std::to_string(_lstLabel.size()), &GetNode());
        child->SetLayer(GetNode().Layer());
        // The label needs the root when it wakes.
        child->SetActive(false);
        auto* label = child->Add<UILabelExt>();
        label->template_root = root;
        child->SetActive(true);
        _lstLabel.emplace_back(label);
    }
    // FollowImage compares each index with this count, so it must be set first.
    m_count = count;
    FollowImage();
}

void ImageLocalizationEx::FollowImage() {
    // Without a widget the loop ends at once and the labels stay as they are.
    for (std::size_t i = 0; i < _lstLabel.size() && _uiWidget; ++i) {
        if (UILabelExt* label = _lstLabel[i].Get()) {
            label->Setdepth(runtime::ToInt(_uiWidget->depth() + 1.0));
            label->SetEnabled(i < m_count && _uiWidget->Enabled());
        }
    }
}

// ImageLocalization.

static const runtime::Described<ImageLocalization> describedImageLocalization;

void ImageLocalization::Describe(runtime::TypeInfo<ImageLocalization>& type) {
    type.Name("ZUroz.Localization.ImageLocalization").Base<ImageTextOverlay>();
}

// Collects the labels by number and stops at the first gap: with "text0", "text1" and "text3" the
// list has two entries. A child without a label still takes its place as a null entry, so the
// index stays equal to the number in the name. Clearing first keeps a second run from doubling the
// list.
void ImageLocalization::Start() {
    _lstLabel.clear();
    while (const runtime::Node* child = GetNode().Child("text" + std::to_string(_lstLabel.size()))) {
        _lstLabel.emplace_back(child->Get<UILabelExt>());
    }
}

void ImageLocalization::OnKeyChanged(const std::string& key) {
    // A sprite on the node takes precedence over a texture.
    UIWidget* image = GetNode().Get<UISprite>();
    image = image != nullptr ? image : GetNode().Get<UITexture>();
    const std::vector<ImageText>* entries = nullptr;
    const std::vector<std::string> texts = Language::Localization::Inst().GetImageText(key, entries);
    if (texts.size() != _lstLabel.size()) {
        runtime::Log::Error("图片文本更新，更改的图片与原图片字符串种类不一致！");
    }
    // Without an image or with a different count the loop is skipped, so neither `image` nor
    // `entries` is used while null.
    const bool canShow = image != nullptr && texts.size() == _lstLabel.size();
    ShowText(canShow);
    for (std::size_t i = 0; canShow && i < texts.size(); ++i) {
        if (UILabelExt* label = _lstLabel[i].Get()) {
            label->Setdepth(runtime::ToInt(image->depth() + 1.0));
            label->Settext(texts[i]);
            label->MarkAsChanged();
            if (!(*entries)[i].style) {
                return;
            }
            ApplyStyle(*label, *(*entries)[i].style, *image);
        }
    }
}

}  // namespace LightQz
