#pragma once

#include <string>

#include "runtime/screen/ScreenPart.h"
#include "runtime/text/Font.h"

namespace runtime {

/// Text on a start-up screen. Lines wrap at the width of the rectangle, in Chinese between any two characters, and may
/// overflow its height. `<color=#5bba5b>...</color>` colours a span; eight digits include alpha.
class ScreenText final : public ScreenPart {
public:
    std::string text;
    Ref<runtime::Font> font;  // Null selects the system's default font.
    int32_t fontSize = 26;    // In canvas units.
    Vec2 align{0.5f, 0.5f};   // The alignment within the rectangle; {0, 1} is top left.

    static void Describe(TypeInfo<ScreenText>& type);

private:
    /// The inputs from which the mesh was built. Sizes and positions are in pixels.
    struct Layout {
        std::string text;
        Ref<runtime::Font> font;
        int32_t fontSize = 0;
        Rect area;
        Vec2 align;
        Color color;
    };

    Drawable GetDrawable(const Placement& placement) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnNodeDestroyed() override { Destroy(mesh_.Get()); }
    void OnFontChanged(runtime::Font& font);
    void LayOut();

    Ref<Mesh> mesh_;
    Layout layout_;
    bool stale_ = true;
};

}  // namespace runtime
