#pragma once

#include <string>

#include "runtime/screen/ScreenPart.h"
#include "runtime/text/Font.h"

namespace runtime {

/// Lines of text on a start-up screen. They wrap at the width of the rectangle, Chinese between any two characters;
/// what is too high goes beyond it. `<color=#5bba5b>...</color>` colours a piece, also with alpha: `#5bba5bff`.
class ScreenText final : public ScreenPart {
public:
    std::string text;
    Ref<runtime::Font> font;  // none: the system's own
    int32_t fontSize = 26;    // in units of the canvas
    Vec2 align{0.5f, 0.5f};   // where the lines lie in the rectangle; {0, 1} is at its top left

    static void Describe(TypeInfo<ScreenText>& type);

private:
    /// What the mesh was made from. Positions in it are pixels.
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
    void OnFontRebuilt(runtime::Font& font);
    void LayOut();

    Ref<Mesh> mesh_;
    Layout layout_;
    bool stale_ = true;
};

}  // namespace runtime
