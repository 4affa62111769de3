#pragma once

#include "ui/text/UILabel.h"

namespace LightQz {

/// A label that is attached to the world, and takes its font size, scale and height from its distance to the camera.
class LQzLabel : public UILabel {
public:
    LQzLabel();
    static void Describe(runtime::TypeInfo<LQzLabel>& type);

protected:
    void _UseInfo(const LQzAttachFontInfo& info) override;
};

}  // namespace LightQz
