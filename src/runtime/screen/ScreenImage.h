#pragma once

#include "runtime/screen/ScreenPart.h"

namespace runtime {

/// A picture on a start-up screen, drawn to the size of its rectangle: a sprite, or else a whole texture. Without
/// either it is plain colour. It takes the touches that meet it, so one that covers the screen keeps them from what
/// lies beneath.
class ScreenImage final : public ScreenPart {
public:
    Ref<runtime::Sprite> sprite;
    Ref<runtime::Texture> texture;

    static void Describe(TypeInfo<ScreenImage>& type);

private:
    Drawable GetDrawable(const Placement& placement) override;
};

}  // namespace runtime
