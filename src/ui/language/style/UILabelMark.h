#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

/// Holds the style id of the label on its node, and applies the current language's style once, at the latest when the
/// node wakes. What scripts set on the label afterwards stays.
class UILabelMark : public runtime::Behaviour {
public:
    void Apply();
    /// Whether the current language has a style for the label.
    bool StyleEnable() const;
    static void Describe(runtime::TypeInfo<UILabelMark>& type);

    /// 0 means none.
    int32_t m_hashID = 0;

protected:
    void Wake() override;

private:
    /// It is copied with the label, which has the style already.
    bool m_isApplied = false;
};

}  // namespace LightQz
