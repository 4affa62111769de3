#pragma once

#include "ui/core/UIEnum.h"
#include "ui/core/fit/ContainerFitter.h"

namespace LightQz {

/// Sizes its node to a container or to the screen: its widget, or else its panel's clip region, or else its scale. It
/// waits while the node's animation plays. With `runOnlyOnce` it still follows changes of the screen size.
class UIStretch : public ContainerFitter {
public:
    static void Describe(runtime::TypeInfo<UIStretch>& type);

    UIEnum::eUIStretchStyle style = UIEnum::eUIStretchStyle::eNone;
    /// The fraction of the container's size. The styles that keep a ratio ignore it.
    runtime::Vec2 relativeSize{1, 1};
    /// The size whose ratio those styles keep.
    runtime::Vec2 initialSize{1, 1};
    /// The pixels that are taken off the result.
    runtime::Vec2 borderPadding;

protected:
    void Wake() override;
    void OnNodeDestroyed() override;
    bool Fit() override;

private:
    runtime::Vec2 SizeWithin(runtime::Vec2 area) const;
    void Resize(runtime::Vec2 size);
};

}  // namespace LightQz
