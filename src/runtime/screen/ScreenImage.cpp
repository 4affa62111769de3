#include "runtime/screen/ScreenImage.h"

namespace runtime {

static const Described<ScreenImage> describedScreenImage;

ScreenPart::Drawable ScreenImage::GetDrawable(const Placement& placement) {
    static Ref<Material>& material = *new Ref<Material>;
    if (!material) {
        material = Make<Material>(Shader::Find("Sprite"));
    }
    Drawable drawable;
    drawable.mesh = Mesh::Primitive(Mesh::Kind::Quad);
    drawable.material = material.Get();
    drawable.color = color * placement.tint;
    const Vec2 center = placement.area.Center();
    drawable.world =
        placement.world * Trs({center.x, center.y, 0}, kNoRotation, {placement.area.width, placement.area.height, 1});

    if (sprite && sprite->texture) {
        drawable.texture = sprite->texture.Get();
        const float width = float(drawable.texture->Width()), height = float(drawable.texture->Height());
        drawable.uvScale = {sprite->rect.width / width, sprite->rect.height / height};
        drawable.uvOffset = {sprite->rect.x / width, sprite->rect.y / height};
    } else {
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
