/*
 * Replaces the text of the label on the same node with its translation. Unless a key was authored,
 * it is the label's own text with line breaks written as escapes, and Unescape turns these back
 * after the lookup. Wake translates once, while OnLocalize can be called again at any time.
 */
#include "ui/language/localize/LabelLocalization.h"

#include "runtime/core/Text.h"
#include "runtime/scene/Node.h"
#include "ui/language/Localization.h"
#include "ui/text/UILabel.h"

namespace LightQz {

static const runtime::Described<LabelLocalization> describedLabelLocalization;

void LabelLocalization::Describe(runtime::TypeInfo<LabelLocalization>& type) {
    type.Name("ZUroz.Localization.LabelLocalization")
        .Base<StreamDataBehaviour>()
        .Field("key", &LabelLocalization::key)
        .Field("template_txt", &LabelLocalization::template_txt)
        .Field("m_isTranslated", &LabelLocalization::m_isTranslated)
        .Message("OnLocalize", &LabelLocalization::OnLocalize);
}

void LabelLocalization::Wake() {
    // The flag is also a described field, so an object whose flag is already set is not translated
    // on waking.
    if (!std::exchange(m_isTranslated, true)) {
        OnLocalize();
    }
}

std::string LabelLocalization::LabelText() const {
    const auto* label = GetNode().Get<UILabel>();
    return label != nullptr ? label->text() : "";
}

const std::string& LabelLocalization::Key() {
    // Kept after the first call, since the label later shows the translation and can no longer
    // supply the key.
    if (key.empty()) {
        key = runtime::text::Replace(runtime::text::Replace(LabelText(), "\n", "\\n"), "\r", "\\r");
    }
    return key;
}

const std::string& LabelLocalization::TemplateText() {
    if (template_txt.empty()) {
        template_txt = LabelText();
    }
    return template_txt;
}

void LabelLocalization::SetValue(std::string_view value) {
    if (auto* label = GetNode().Get<UILabel>(); label != nullptr && !value.empty()) {
        label->Settext(value);
    }
}

void LabelLocalization::OnLocalize() {
    // Key() fills the field that the next line reads.
    if (!Key().empty()) {
        SetValue(Unescape(Language::Localization::Inst().Get(key)));
    }
}

std::string LabelLocalization::Unescape(std::string_view translation) {
    std::string text;
    for (std::size_t i = 0; i < translation.size(); ++i) {
        const std::string_view next = translation.substr(i, 2);
        // A backslash before the escape protects it, and both backslashes stay in the text. At the
        // last character `next` has length one and cannot match.
        if ((next == "\\n" || next == "\\r") && (i == 0 || translation[i - 1] != '\\')) {
            // Advancing `i` here consumes the letter too, so the four characters a\nb become
            // three.
            text += translation[++i] == 'n' ? '\n' : '\r';
        } else {
            text += translation[i];
        }
    }
    return text;
}

}  // namespace LightQz
