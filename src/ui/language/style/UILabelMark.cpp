/*
 * Styles a label at most once on waking: the first Apply sets a flag that Wake checks, so the
 * style table has to be loaded by then.
 */
#include "ui/language/style/UILabelMark.h"

#include "ui/language/style/UILabelStyleManager.h"

namespace LightQz {

static const runtime::Described<UILabelMark> describedUILabelMark;

void UILabelMark::Describe(runtime::TypeInfo<UILabelMark>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Localization.LabelStyle.UILabelMark")
        .Base<runtime::Behaviour>()
        .Field("m_hashID", &UILabelMark::m_hashID)
        .Field("m_isApplied", &UILabelMark::m_isApplied)
        .Message("Apply", &UILabelMark::Apply);
}

void UILabelMark::Wake() {
    if (!m_isApplied) {
        Apply();
    }
}

void UILabelMark::Apply() {
    // Set even when the id is 0 or unknown, so waking never retries; a direct call still applies
    // again.
    m_isApplied = true;
    if (m_hashID != 0) {
        UILabelStyleManager::ApplyUILabelStyle(m_hashID, GetNode());
    }
}

bool UILabelMark::StyleEnable() const {
    return UILabelStyleManager::ContainsStyle(m_hashID);
}

}  // namespace LightQz
