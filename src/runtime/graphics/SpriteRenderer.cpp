/*
 * Draws sprites as textured quads. The quads and the property block with the texture belong to the
 * sprite, so all renderers that show it share them, and there are up to four quads, one for each
 * combination of flips. `MeshToDraw` has `Sprite::Prepare` bring this data up to date and then
 * builds the quad it needs if it is missing. `FillDrawItem` adds what differs between renderers:
 * the world matrix, the colour and their own property block.
 */
#include "runtime/graphics/DrawItem.h"
#include "runtime/graphics/Renderer.h"

namespace runtime {

template const Type& TypeOf<Sprite>();
static const Described<Sprite> describedSprite;
static const Described<SpriteRenderer> describedSpriteRenderer;

namespace {

int32_t SpriteTextureId() {
    static const int32_t id = Shader::Id("_MainTex");
    return id;
}

/// The rectangle that the sprite covers in the local space of its renderer.
Rect CornersOf(const Sprite& sprite, bool flipX, bool flipY) {
    // The pivot is the local origin, and flipping mirrors the quad about it. With a rect of 100 by
    // 50 pixels, 100 pixels per unit and a pivot at x = 0.25, the quad spans -0.25 to 0.75; with
    // flipX the pivot counts as 0.75 and the span is -0.75 to 0.25.
    const float width = sprite.rect.width / sprite.pixelsPerUnit, height = sprite.rect.height / sprite.pixelsPerUnit;
    const Vec2 pivot{flipX ? 1 - sprite.pivot.x : sprite.pivot.x, flipY ? 1 - sprite.pivot.y : sprite.pivot.y};
    return {-width * pivot.x, -height * pivot.y, width, height};
}

// The sprite must have a texture, whose size turns the pixel rect into texture coordinates: x from
// 64 to 128 in a texture 256 wide becomes 0.25 to 0.5.
void BuildQuad(Mesh& quad, const Sprite& sprite, bool flipX, bool flipY) {
    const Rect at = CornersOf(sprite, flipX, flipY);
    quad.SetPositions({{at.x, at.y, 0}, {at.x, at.Top(), 0}, {at.Right(), at.Top(), 0}, {at.Right(), at.y, 0}});
    quad.SetTriangles({0, 1, 2, 0, 2, 3});

    const auto width = static_cast<float>(sprite.texture->Width()),
               height = static_cast<float>(sprite.texture->Height());
    float left = sprite.rect.x / width, right = sprite.rect.Right() / width;
    float bottom = sprite.rect.y / height, top = sprite.rect.Top() / height;
    // Flipping swaps the texture coordinates and not the corners, so the winding of the triangles
    // stays the same and culling treats all four quads alike.
    if (flipX) {
        std::swap(left, right);
    }
    if (flipY) {
        std::swap(bottom, top);
    }
    const Vec2 uvs[] = {{left, bottom}, {left, top}, {right, top}, {right, bottom}};
    quad.SetUvs(0, uvs);
}

}  // namespace

// Sprite --------------------------------------------------------------------------------------------------------

struct Sprite::DrawData {
    /// The values from which the quads and the block were built.
    struct Source {
        // A fresh `Source` has a texture size of 0, which no texture can have, so the first
        // `Prepare` always calls `Rebuild` and sets the block. A value that `BuildQuad` comes to
        // depend on has to be added here, or changes to it would go unnoticed.
        Rect rect;
        Vec2 pivot;
        float pixelsPerUnit = 0;
        int32_t textureId = 0, textureWidth = 0, textureHeight = 0;
        bool operator==(const Source&) const = default;
    } source;
    Ref<Mesh> quads[2][2];  // Indexed by flipX and flipY. Each is built at its first use.
    PropertyBlock block;    // It sets the texture.

    void Rebuild(const Sprite& sprite, const Source& from);
};

// Refills the existing quads in place, so references to them stay valid. Missing ones are left to
// `MeshToDraw`.
void Sprite::DrawData::Rebuild(const Sprite& sprite, const Source& from) {
    source = from;
    block.SetTexture(SpriteTextureId(), sprite.texture.Get());
    for (const bool flipX : {false, true}) {
        for (const bool flipY : {false, true}) {
            if (Mesh* quad = quads[flipX][flipY].Get()) {
                BuildQuad(*quad, sprite, flipX, flipY);
            }
        }
    }
}

Sprite::Sprite() = default;
Sprite::~Sprite() = default;

Sprite::Sprite(Texture2D* texture, Rect rect, Vec2 pivot, float pixelsPerUnit)
    : texture(texture), rect(rect), pivot(pivot), pixelsPerUnit(pixelsPerUnit) {
    // Written as a negation so that NaN is refused too.
    if (!(pixelsPerUnit > 0)) {
        throw ArgumentError("A sprite needs some pixels per unit!");
    }
}

// Needs a texture. Comparing the values at each use lets the public fields be changed freely,
// without setters that would have to mark the data as stale.
inline Sprite::DrawData& Sprite::Prepare() {
    if (drawData_ == nullptr) [[unlikely]] {
        drawData_ = std::make_unique<DrawData>();
    }
    const DrawData::Source now{rect, pivot, pixelsPerUnit, texture->Id(), texture->Width(), texture->Height()};
    if (now != drawData_->source) [[unlikely]] {
        drawData_->Rebuild(*this, now);
    }
    return *drawData_;
}

// The renderers only borrow the quads, so they end with the sprite that made them.
void Sprite::OnDestroyed() {
    if (drawData_ != nullptr) {
        for (const auto& pair : drawData_->quads) {
            Destroy(pair[0].Get());
            Destroy(pair[1].Get());
        }
    }
}

void Sprite::Describe(TypeInfo<Sprite>& type) {
    type.Name("NativeEngine.Sprite").Property("name", &Sprite::Name, &Sprite::SetName);
}

// SpriteRenderer ------------------------------------------------------------------------------------------------

void SpriteRenderer::Init() {
    // All sprite renderers share one material, made by the first `Init`. A change to it therefore
    // shows on each of them.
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

// Returns null if there is nothing to draw. `Prepare` has to run before the quad is taken, as it
// refreshes a quad built from older values.
Mesh* SpriteRenderer::MeshToDraw() {
    runtime::Sprite* sprite = sprite_.Get();
    if (sprite == nullptr || !sprite->texture) {
        return nullptr;
    }
    Ref<Mesh>& quad = sprite->Prepare().quads[flipX][flipY];
    if (!quad) {
        quad = Make<Mesh>();
        quad->SetName("Sprite");
        BuildQuad(*quad, *sprite, flipX, flipY);
    }
    return quad.Get();
}

void SpriteRenderer::FillDrawItem(DrawItem& item) {
    // This call also makes sure that `drawData_` exists, which the lines below rely on.
    const Mesh* quad = item.mesh = MeshToDraw();
    if (quad == nullptr) {
        return;
    }
    item.overrides = &sprite_->drawData_->block;
    // An item carries a single block, so the renderer's own one takes the place of the sprite's.
    // The texture has to be written into it each time, or the item would lose it or keep that of
    // an earlier sprite.
    if (GetPropertyBlock() != nullptr) {
        Overrides().SetTexture(SpriteTextureId(), sprite_->texture.Get());
        item.overrides = GetPropertyBlock();
    }
    const Mat4& world = Transform().World();
    item.world = world;
    item.center = world.AffinePoint(quad->Bounds().center);
    item.color = color_;
}

// Computed from the sprite's fields alone, so it works before any quad has been built.
Bounds SpriteRenderer::LocalBounds() const {
    const Rect at = sprite_ ? CornersOf(*sprite_, flipX, flipY) : Rect();
    return Bounds::FromMinMax({at.x, at.y, 0}, {at.Right(), at.Top(), 0});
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
