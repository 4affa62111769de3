#pragma once

#include "ui/core/UIEnum.h"
#include "ui/core/fit/ContainerFitter.h"

namespace LightQz {

/// Places its node at a corner, an edge or the centre of a container or of the screen. It waits while the node's
/// animation plays. It follows changes of the screen size only while it is enabled.
class UIAnchor : public ContainerFitter {
public:
    static void Describe(runtime::TypeInfo<UIAnchor>& type);

    UIEnum::eSide side = UIEnum::eSide::eCenter;
    /// In widths and heights of the container.
    runtime::Vec2 relativeOffset;
    runtime::Vec2 pixelOffset;

protected:
    void OnEnable() override;
    void OnDisable() override;
    bool Fit() override;

private:
    void PlaceOnScreen(runtime::Vec3 point);
    void PlaceInContainer(runtime::Vec3 point);
};

}  // namespace LightQz
