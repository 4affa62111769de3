/*
 * Sets up a projection in which one unit is one pixel, and sends single meshes to the graphics
 * device with their texture, tint and matrix. `Begin` comes first and chooses the view for the
 * `Draw` calls after it. The materials and the font are created when first asked for and then
 * shared by all callers.
 */
#include "runtime/screen/ScreenPass.h"

#include "runtime/graphics/Graphics.h"
#include "runtime/text/Font.h"

namespace runtime {

void ScreenPass::Begin(bool erase) {
    GraphicsDevice& device = GraphicsDevice::Current();
    const Vec2 pixels = device.ScreenSize();
    View view;
    view.pixels = {0, 0, pixels.x, pixels.y};
    view.projection = Orthographic(0, pixels.x, 0, pixels.y, -1, 1);
    device.Begin(view);
    device.Clear(erase, true, kBlack);
}

void ScreenPass::Draw(const Drawable& drawable) {
    if (drawable.mesh == nullptr) {
        return;
    }
    static const int32_t mainTexture = Shader::Id("_MainTex"), color = Shader::Id("_Color");
    // The block is reused by all draws. Each draw sets all four values again, so nothing carries
    // over from the one before.
    static PropertyBlock& values = *new PropertyBlock;
    values.SetTexture(mainTexture, drawable.texture);
    values.SetTextureScale(mainTexture, drawable.uvScale);
    values.SetTextureOffset(mainTexture, drawable.uvOffset);
    values.SetColor(color, drawable.color);
    DrawCall call;
    call.mesh = drawable.mesh;
    call.material = drawable.material;
    // Only the first pass of the shader is drawn. The material must not be null here, unlike the
    // mesh.
    call.pass = &drawable.material->Shader()->Passes().front();
    call.overrides = &values;
    call.world = drawable.world;
    GraphicsDevice::Current().Draw(call);
    values.SetTexture(mainTexture, nullptr);  // Otherwise the block would keep the texture loaded.
}

ScreenPass::Drawable ScreenPass::Image(const Rect& area, Color color, const Sprite* sprite) {
    Drawable drawable;
    drawable.mesh = Mesh::Primitive(Mesh::Kind::Quad);
    drawable.material = ImageMaterial();
    drawable.color = color;
    // The quad is scaled to the size of the area and moved to its centre.
    drawable.world = Trs({area.Center().x, area.Center().y, 0}, kNoRotation, {area.width, area.height, 1});
    if (sprite != nullptr && sprite->texture) {
        drawable.texture = sprite->texture.Get();
        const float width = float(drawable.texture->Width()), height = float(drawable.texture->Height());
        // Selects the sprite's part of the texture as fractions. In a texture of 256 x 128, the
        // rectangle at (64, 32) with a size of 128 x 64 gives a scale of (0.5, 0.5) and an offset
        // of (0.25, 0.25).
        drawable.uvScale = {sprite->rect.width / width, sprite->rect.height / height};
        drawable.uvOffset = {sprite->rect.x / width, sprite->rect.y / height};
    }
    return drawable;
}

// The reference is never destroyed, so the material stays loaded between frames. The text material
// and the font are kept the same way.
Material* ScreenPass::ImageMaterial() {
    static Ref<Material>& material = *new Ref<Material>;
    if (!material) {
        material = Make<Material>(Shader::Find("Sprite"));
    }
    return material.Get();
}

Material* ScreenPass::TextMaterial() {
    static Ref<Material>& material = *new Ref<Material>;
    if (!material) {
        material = Make<Material>(Shader::Find("Text"));
    }
    return material.Get();
}

Font* ScreenPass::SystemFont() {
    static Ref<Font>& font = *new Ref<Font>;
    if (!font) {
        font = Font::Load("");
    }
    return font.Get();
}

}  // namespace runtime
