#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

/// Holds the style id of the label on its node, and applies the current language's style when the node wakes.
class UILabelMark : public runtime::Behaviour {
public:
    void Apply();
    /// Whether the current language has a style for the label.
    bool StyleEnable() const;
    static void Describe(runtime::TypeInfo<UILabelMark>& type);

    /// 0 means none.
    int32_t m_hashID = 0;

protected:
    void Wake() override { Apply(); }
};

}  // namespace LightQz
