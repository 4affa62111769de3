#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Light.h"

namespace runtime {

/// The lights that reach the mesh of one draw call, the strongest first.
struct LightSet {
    struct Entry {
        Vec4 position;  // For a directional light, w is 0 and xyz is the direction towards the light.
        Color color;    // Multiplied by the intensity.
        float range = 0;
        Vec3 direction;         // The axis of a spot light.
        float spotCosine = -1;  // The cosine at the edge of the cone, or -1 for no cone.
        bool operator==(const Entry&) const = default;
    };
    std::vector<Entry> lights;
};

/// One of the copies of a mesh that a draw call draws.
struct DrawInstance {
    Mat4 world;
    Vec4 lightMapScaleOffset;  // See `DrawCall::LightMapScaleOffset`.
};

/// Everything that a device needs to draw one mesh with one shader pass.
struct DrawCall {
    Mesh* mesh = nullptr;
    Material* material = nullptr;
    const ShaderPass* pass = nullptr;
    const PropertyBlock* overrides = nullptr;
    Mat4 world = kIdentity;
    Color color = kWhite;          // The vertex colour, if the mesh has no colours of its own.
    Renderer* renderer = nullptr;  // Null for `DrawMesh` and image steps; the first renderer of a merged call.
    const LightSet* lights = nullptr;
    /// For a skinned mesh, the matrices that its bone weights refer to, which apply before `world`. The last one is not
    /// a bone: it moves the vertices that have no valid bone.
    std::span<const Mat4> bones;
    /// If this is not empty, the call draws the mesh once for each of these, in this order and in place of `world`. All
    /// of their matrices mirror, or none does. `bones` then has the bones of each instance, one after the other.
    std::span<const DrawInstance> instances;

    /// The value that the shader receives: the override, otherwise the material's value, otherwise null.
    const PropertyBlock::Data* Find(int32_t property) const;
    /// The same for a texture. An override that sets only scale and offset keeps the material's texture.
    PropertyBlock::TextureSlot FindTexture(int32_t property) const;
    /// The part of the light map that belongs to the mesh, if the material or the renderer has a light map.
    Vec4 LightMapScaleOffset() const;
};

/// The target, viewport and matrices that apply to the following draw calls.
struct View {
    RenderTexture* target = nullptr;  // Null is the screen.
    Rect pixels;                      // The viewport, in whole pixels.
    Mat4 view = kIdentity;
    Mat4 projection = kIdentity;
    Vec3 eye;
    bool alwaysWritesDepth = false;  // Overrides `ShaderPass::depthWrite`.
    // For image steps: what the current camera drew, whose depth buffer shaders may read, and its clip planes.
    RenderTexture* scene = nullptr;
    float nearClip = 0.3f;
    float farClip = 1000;
    bool orthographic = false;
};

/// The work that a device did during one frame.
struct FrameStats {
    int32_t drawCalls = 0;
    std::size_t uploadedBytes = 0;  // Vertices, indexes and pixels. Uniforms and matrices are not counted.
};

/// The drawing back end that cameras, image steps and start-up screens call: OpenGL, or a recorder in tests. A device
/// stores its handle for a mesh, texture or pass in that object's `handle` field.
class GraphicsDevice {
public:
    virtual ~GraphicsDevice() = default;

    virtual std::string Name() const = 0;
    virtual Vec2 ScreenSize() const = 0;
    /// Returns false and keeps the size if the device cannot change it.
    virtual bool SetScreenSize(int32_t /*width*/, int32_t /*height*/, bool /*fullScreen*/) { return false; }
    /// Whether the device can sample textures of this format.
    virtual bool Supports(PixelFormat format) const { return IsUncompressed(format); }
    virtual void Begin(const View& view) = 0;
    virtual void Clear(bool color, bool depth, Color background) = 0;
    virtual void Draw(const DrawCall& call) = 0;
    virtual Image Read(RenderTexture* source, int32_t x, int32_t y, int32_t width, int32_t height) = 0;
    /// Ends the frame: shows it and moves its counters to `LastFrame`.
    void Present();

    // These are called when an object with a handle other than 0 is destroyed.
    virtual void DropTexture(uint32_t /*handle*/) {}
    virtual void DropMesh(uint32_t /*handle*/) {}

    /// The counters since the last `Present`.
    const FrameStats& ThisFrame() const { return stats_; }
    /// The counters of the frame that the last `Present` ended.
    const FrameStats& LastFrame() const { return lastFrame_; }
    /// Whether cameras merge draw calls with `DrawBatcher`. The OpenGL device turns it on. It is off for the
    /// recorder, so that tests see one call for each renderer.
    bool batching = false;

    /// The size of a render texture in pixels, or of the screen if `target` is null.
    Vec2 SizeOf(const RenderTexture* target) const;

    /// The installed device, or one that draws nothing if none is installed.
    static GraphicsDevice& Current();
    static void Install(std::unique_ptr<GraphicsDevice> device);

protected:
    virtual void ShowFrame() {}

    FrameStats stats_;

private:
    FrameStats lastFrame_;
};

/// A device for tests that records every mesh that is drawn, each instance by itself, with a copy of its values. It
/// counts as uploaded the mesh channels and texture rows that changed since they were last drawn.
class RecordingDevice final : public GraphicsDevice {
public:
    explicit RecordingDevice(int32_t width = 1280, int32_t height = 720) : size_{float(width), float(height)} {}

    struct Drawn {
        View view;
        Ref<Mesh> mesh;
        Ref<Material> material;
        std::string shader;
        std::string pass;
        PropertyBlock values;  // The material's values with the overrides applied.
        Mat4 world;
        Color color;
        Ref<Renderer> renderer;
        std::vector<LightSet::Entry> lights;
        std::vector<Mat4> bones;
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
    void CountUploads(const Drawn& call);

    Vec2 size_;
    View view_;
};

/// Draws the source over the whole destination, or over the screen if that is null, with one pass of the material. A
/// pass of -1 draws all passes. Without a material the source is copied.
void Blit(Texture* source, RenderTexture* destination, Material* material = nullptr, int32_t pass = -1);
/// Copies the source into this rectangle of the destination.
void BlitInto(Texture* source, RenderTexture* destination, Rect pixels);

}  // namespace runtime
