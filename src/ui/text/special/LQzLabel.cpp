/*
 * Sizes, scales and places a label from the font values handed to it.
 */
#include "ui/text/special/LQzLabel.h"

#include "runtime/scene/Node.h"
#include "runtime/scene/Transform.h"
#include "ui/core/panel/UIScale.h"

namespace LightQz {

static const runtime::Described<LQzLabel> describedLQzLabel;

void LQzLabel::Describe(runtime::TypeInfo<LQzLabel>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.LQzLabel").Base<UILabel>();
}

LQzLabel::LQzLabel() {
    m_uiscale = std::make_shared<UIScale>();
}

void LQzLabel::_UseInfo(const LQzAttachFontInfo& info) {
    GetNode().SetActive(info.bShow);
    // Zero or a negative size keeps the current one.
    if (info.iFontSize > 0) {
        SetfontSize(info.iFontSize);
    }
    const float factor = _FontSizeToScale();
    // Uses the size just set: factor 0.5, fFontSize 30 and a font size of 20 give 0.75.
    const float scale = factor * info.fFontSize / static_cast<float>(fontSize());
    const runtime::Vec3 position = Transform().LocalPosition();
    Transform().SetLocalScale({scale, scale, scale});
    Transform().SetLocalPosition({position.x, factor * info.fDis + m_fRadius, position.z});
}

}  // namespace LightQz
