#include "runtime/graphics/Renderer.h"

namespace runtime {

static const Described<SpriteRenderer> describedSpriteRenderer;

void SpriteRenderer::Init() {
    static Ref<Material>& material = *new Ref<Material>;
    if (!material) {
        material = Make<Material>(Shader::Find("Sprite"));
        material->SetName("Sprite");
    }
    SetSharedMaterial(material.Get());
}

void SpriteRenderer::SetSprite(runtime::Sprite* sprite) {
    sprite_ = sprite;
}

void SpriteRenderer::SetColor(runtime::Color color) {
    color_ = color;
}

Rect SpriteRenderer::Corners() const {
    if (!sprite_) {
        return {};
    }
    const Rect& rect = sprite_->rect;
    const float scale = 1 / sprite_->pixelsPerUnit;
    const Vec2 pivot{flipX ? 1 - sprite_->pivot.x : sprite_->pivot.x, flipY ? 1 - sprite_->pivot.y : sprite_->pivot.y};
    return {-rect.width * pivot.x * scale, -rect.height * pivot.y * scale, rect.width * scale, rect.height * scale};
}

Mesh* SpriteRenderer::MeshToDraw() {
    Texture2D* texture = sprite_ ? sprite_->texture.Get() : nullptr;
    if (texture == nullptr) {
        return nullptr;
    }
    static const int32_t mainTexture = Shader::Id("_MainTex");
    const auto* slot = Overrides().Find<PropertyBlock::TextureSlot>(mainTexture);
    if (slot == nullptr || slot->texture != texture) {
        Overrides().SetTexture(mainTexture, texture);
    }

    const Vec2 size{static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    const QuadShape shape{sprite_->rect, sprite_->pivot, size, sprite_->pixelsPerUnit, flipX, flipY};
    if (!quad_ || shape != quadShape_) {
        quadShape_ = shape;
        BuildQuad();
    }
    if (quad_->Colors().empty() || quad_->Colors().front() != color_) {
        quad_->FillColors(color_);
    }
    return quad_.Get();
}

void SpriteRenderer::BuildQuad() {
    if (!quad_) {
        quad_ = Make<Mesh>();
        quad_->SetName("Sprite");
        quad_->SetTriangles({0, 1, 2, 0, 2, 3});
    }
    const Rect at = Corners();
    static std::vector<Vec3>& corners = *new std::vector<Vec3>;  // It is reused because sprites may change every frame.
    corners = {{at.x, at.y, 0}, {at.x, at.Top(), 0}, {at.Right(), at.Top(), 0}, {at.Right(), at.y, 0}};
    quad_->SetPositions(corners);

    const Rect& rect = quadShape_.rect;
    const Vec2 size = quadShape_.textureSize;
    float left = rect.x / size.x, right = rect.Right() / size.x;
    float bottom = rect.y / size.y, top = rect.Top() / size.y;
    if (flipX) {
        std::swap(left, right);
    }
    if (flipY) {
        std::swap(bottom, top);
    }
    const Vec2 uvs[] = {{left, bottom}, {left, top}, {right, top}, {right, bottom}};
    quad_->SetUvs(0, uvs);
}

Bounds SpriteRenderer::LocalBounds() const {
    const Rect at = Corners();
    return Bounds::FromMinMax({at.x, at.y, 0}, {at.Right(), at.Top(), 0});
}

void SpriteRenderer::OnNodeDestroyed() {
    Destroy(quad_.Get());
}

void SpriteRenderer::Describe(TypeInfo<SpriteRenderer>& type) {
    type.Name("NativeEngine.SpriteRenderer")
        .Base<Renderer>()
        .Field("sprite", &SpriteRenderer::sprite_)
        .Field("color", &SpriteRenderer::color_)
        .Field("flipX", &SpriteRenderer::flipX)
        .Field("flipY", &SpriteRenderer::flipY);
}

}  // namespace runtime
