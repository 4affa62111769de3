#pragma once

#include <string>
#include <string_view>

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Translates the label on its node once, when the node wakes. The label's authored text is the key. While a language
/// is set, `UIResource` adds one to every label of a template.
class LabelLocalization : public StreamDataBehaviour {
public:
    /// Unless a key is set, it is the label's text with its line breaks written as "\n" and "\r".
    const std::string& Key();
    /// The label's text at the first call.
    const std::string& TemplateText();
    /// An empty value leaves the label as it is.
    void SetValue(std::string_view value);
    void OnLocalize();

    /// Turns the "\n" and "\r" of a translation into line breaks, except behind another backslash.
    static std::string Unescape(std::string_view translation);
    static void Describe(runtime::TypeInfo<LabelLocalization>& type);

    std::string key;

protected:
    void Wake() override;

private:
    std::string LabelText() const;

    std::string template_txt;
    /// It is copied with the label, whose text may be a script's by then.
    bool m_isTranslated = false;
};

}  // namespace LightQz
