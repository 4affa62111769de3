#pragma once

#include "ui/text/UILabel.h"

namespace LightQz {

/// A label whose gradient has a third colour at half the font's height. UI templates use it for titles. Its geometry
/// has groups of six vertices, so it shares no draw call with other kinds of widget.
class UIComplexLabel : public UILabel {
public:
    runtime::Color gradientMiddle() const { return mGradientMiddle; }
    void SetgradientMiddle(runtime::Color value) { SetGradientColor(mGradientMiddle, value); }
    void SetapplyGradient(bool value) override;

    void UpdateWgtText() override;
    void OnFill(VertexList& verts, UvList& uvs, ColorList& cols) override;
    static void Describe(runtime::TypeInfo<UIComplexLabel>& type);

protected:
    void OnStart() override;

private:
    runtime::Color mGradientMiddle{0.35f, 0.35f, 0.35f, 1};
};

}  // namespace LightQz
