/*
 * Describes an image as a textured quad that fills the rectangle computed by the canvas.
 */
#include "runtime/screen/ScreenImage.h"

namespace runtime {

static const Described<ScreenImage> describedScreenImage;

ScreenPart::Drawable ScreenImage::GetDrawable(const Placement& placement) {
    Drawable drawable = ScreenPass::Image(placement.area, color * placement.tint, sprite.Get());
    // The matrix from `Image` fits the quad to the local rectangle, so it has to apply first,
    // before the placement takes it to the screen.
    drawable.world = placement.world * drawable.world;
    if (drawable.texture == nullptr) {
        drawable.texture = texture.Get();
    }
    return drawable;
}

void ScreenImage::Describe(TypeInfo<ScreenImage>& type) {
    type.Name("NativeEngine.ScreenImage")
        .Base<ScreenPart>()
        .Field("sprite", &ScreenImage::sprite)
        .Field("texture", &ScreenImage::texture);
}

}  // namespace runtime
