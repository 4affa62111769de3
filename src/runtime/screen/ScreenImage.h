#pragma once

#include "runtime/screen/ScreenPart.h"

namespace runtime {

/// An image on a start-up screen, stretched to its rectangle. It shows the sprite if there is one, otherwise the
/// texture, otherwise a plain colour. It blocks touches, so an image that covers the screen disables the buttons behind
/// it.
class ScreenImage final : public ScreenPart {
public:
    Ref<runtime::Sprite> sprite;
    Ref<runtime::Texture> texture;

    static void Describe(TypeInfo<ScreenImage>& type);

private:
    Drawable GetDrawable(const Placement& placement) override;
};

}  // namespace runtime
