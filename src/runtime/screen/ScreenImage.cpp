#include "runtime/screen/ScreenImage.h"

namespace runtime {

static const Described<ScreenImage> describedScreenImage;

ScreenPart::Look ScreenImage::LookAt(const Place& place) {
    static Ref<Material>& material = *new Ref<Material>;
    if (!material) {
        material = Make<Material>(Shader::Find("Sprite"));
    }
    Look look;
    look.mesh = Mesh::Primitive(Mesh::Kind::Quad);
    look.material = material.Get();
    look.color = color * place.tint;
    const Vec2 center = place.area.Center();
    look.world = place.world * Trs({center.x, center.y, 0}, kNoRotation, {place.area.width, place.area.height, 1});

    if (sprite && sprite->texture) {
        look.texture = sprite->texture.Get();
        const float width = float(look.texture->Width()), height = float(look.texture->Height());
        look.uvScale = {sprite->rect.width / width, sprite->rect.height / height};
        look.uvOffset = {sprite->rect.x / width, sprite->rect.y / height};
    } else {
        look.texture = texture.Get();
    }
    return look;
}

void ScreenImage::Describe(TypeInfo<ScreenImage>& type) {
    type.Name("NativeEngine.ScreenImage")
        .Base<ScreenPart>()
        .Field("sprite", &ScreenImage::sprite)
        .Field("texture", &ScreenImage::texture);
}

}  // namespace runtime
