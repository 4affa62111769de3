#pragma once

#include <memory>
#include <string>
#include <vector>

#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Light.h"

namespace runtime {

/// The lights that reach one drawn thing, the strongest first.
struct LightSet {
    struct Entry {
        Vec4 position;  // xyz the position, or the direction to the light with w = 0
        Color color;    // times intensity
        float range = 0;
        Vec3 direction;         // of a spot
        float spotCosine = -1;  // -1: shines all round
    };
    std::vector<Entry> lights;
};

/// One thing to draw, complete.
struct DrawCall {
    Mesh* mesh = nullptr;
    Material* material = nullptr;
    const ShaderPass* pass = nullptr;
    const PropertyBlock* overrides = nullptr;
    Mat4 world = kIdentity;
    Renderer* renderer = nullptr;  // null for DrawMesh and image steps
    const LightSet* lights = nullptr;

    /// The value a shader sees: the override, the material's, or null.
    const PropertyBlock::Data* Find(int32_t property) const;
    /// The same for a texture. An override may only move it; the material's texture then stays.
    PropertyBlock::TextureSlot FindTexture(int32_t property) const;
};

/// Where the drawing of one camera goes and how it is seen.
struct View {
    RenderTexture* target = nullptr;  // null: the screen
    Rect pixels;                      // whole ones
    Mat4 view = kIdentity;
    Mat4 projection = kIdentity;
    Vec3 eye;
    /// For image steps: the picture that the running camera drew. Its depth is the scene's.
    RenderTexture* scene = nullptr;
    float nearClip = 0.3f;  // of that camera
    float farClip = 1000;
};

/// What draws: OpenGL, or a recorder for tests. Everything above it speaks in the layer's own objects; a device keeps
/// its names for them in their `handle`.
class GraphicsDevice {
public:
    virtual ~GraphicsDevice() = default;

    virtual std::string Name() const = 0;
    virtual Vec2 ScreenSize() const = 0;
    /// False when the device cannot; the size then stays.
    virtual bool SetScreenSize(int32_t /*width*/, int32_t /*height*/, bool /*fullScreen*/) { return false; }
    virtual void Begin(const View& view) = 0;
    virtual void Clear(bool color, bool depth, Color background) = 0;
    virtual void Draw(const DrawCall& call) = 0;
    virtual Image Read(RenderTexture* source, int32_t x, int32_t y, int32_t width, int32_t height) = 0;
    virtual void Present() {}

    // The object ends; a handle of 0 is never passed.
    virtual void DropTexture(uint32_t /*handle*/) {}
    virtual void DropMesh(uint32_t /*handle*/) {}

    /// In pixels; null is the screen.
    Vec2 SizeOf(const RenderTexture* target) const;

    /// Never null: without an installed device, one that draws nothing.
    static GraphicsDevice& Current();
    static void Install(std::unique_ptr<GraphicsDevice> device);
};

/// Keeps every draw call with a copy of its values, for tests that ask what was drawn.
class RecordingDevice final : public GraphicsDevice {
public:
    explicit RecordingDevice(int32_t width = 1280, int32_t height = 720) : size_{float(width), float(height)} {}

    struct Drawn {
        View view;
        Ref<Mesh> mesh;
        Ref<Material> material;
        std::string shader;
        std::string pass;
        PropertyBlock values;  // the material's with the overrides over them
        Mat4 world;
        Ref<Renderer> renderer;
        std::vector<LightSet::Entry> lights;
    };
    std::vector<Drawn> drawn;
    int32_t clears = 0;

    std::string Name() const override { return "recorder"; }
    Vec2 ScreenSize() const override { return size_; }
    void Begin(const View& view) override { view_ = view; }
    void Clear(bool color, bool depth, Color background) override;
    void Draw(const DrawCall& call) override;
    Image Read(RenderTexture* source, int32_t x, int32_t y, int32_t width, int32_t height) override;

private:
    Vec2 size_;
    View view_;
};

/// Draws the source over the whole destination (null: the screen) with a pass of the material; without a material it
/// copies. -1 draws all passes.
void Blit(Texture* source, RenderTexture* destination, Material* material = nullptr, int32_t pass = -1);
/// Copies the source into these pixels of the destination.
void BlitInto(Texture* source, RenderTexture* destination, Rect pixels);

}  // namespace runtime
