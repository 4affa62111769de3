#pragma once

#include <string>
#include <vector>

#include "runtime/scene/Component.h"

namespace LightQz {

class UILabelExt;
class UISprite;
class UITexture;
class UIWidget;
struct ImageTextStyle;

/// Base of the components that draw translated words over an image, with one effect label for each line. The key of a
/// sprite is "atlas-sprite", and that of a texture "-texture".
class ImageTextOverlay : public runtime::Behaviour {
public:
    // Null stands for the widget on the component's own node. A widget without an image hides the texts.
    void OnImgChanged(UISprite* sprite);
    void OnTexChanged(UITexture* texture);
    virtual void OnKeyChanged(const std::string& key) = 0;
    void ShowText(bool show);

    static void Describe(runtime::TypeInfo<ImageTextOverlay>& type);

protected:
    /// Gives the label the size of the image, and all of the style but its font and its glow.
    static void ApplyStyle(UILabelExt& label, const ImageTextStyle& style, UIWidget& image);

    std::vector<runtime::Ref<UILabelExt>> _lstLabel;
};

/// Creates the labels that the current image needs. While a language is set, `UIResource` adds one to every sprite and
/// texture of a template, and these call it whenever their image changes.
class ImageLocalizationEx : public ImageTextOverlay {
public:
    void UpdateImg(UIWidget* widget);
    void OnKeyChanged(const std::string& key) override;
    /// Enables that many labels and disables the others. Missing ones are created.
    void ResetLabelExCount(std::size_t count);
    /// Keeps the words directly above the image, and hides them while it is disabled.
    void FollowImage();

    static void Describe(runtime::TypeInfo<ImageLocalizationEx>& type);

    /// The root of the UI template, from which the labels' style ids are computed.
    runtime::Ref<runtime::Transform> root;

private:
    runtime::Ref<UIWidget> _uiWidget;
    /// The number of labels that the image needs.
    std::size_t m_count = 0;
};

/// The older form, which uses the labels that the template has on the children "text0", "text1" and so on.
class ImageLocalization : public ImageTextOverlay {
public:
    /// Logs an error and hides the texts unless there is exactly one label for each.
    void OnKeyChanged(const std::string& key) override;

    void Start() override;
    static void Describe(runtime::TypeInfo<ImageLocalization>& type);
};

}  // namespace LightQz
