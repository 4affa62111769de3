#pragma once

#include <GLES3/gl3.h>

#include <vector>

#include "runtime/gl/GlTable.h"
#include "runtime/graphics/Graphics.h"

namespace runtime {

/// The OpenGL device's copies of textures, and the frame buffers of render textures. A texture is uploaded at its first
/// use; after that only changed areas are.
class GlTextures {
public:
    explicit GlTextures(FrameStats& stats);
    ~GlTextures();

    bool Supports(PixelFormat format) const;
    /// Binds the texture to the unit. For null it binds one pixel of the colour `missing`, and for a texture that the
    /// driver cannot take it binds the error texture.
    void Bind(int32_t unit, const Texture* texture, Color missing);
    void BindName(int32_t unit, GLuint name);
    /// Binds a texture to a unit that no program samples, and makes that unit the active one.
    static void BindForChange(GLuint name);
    /// The frame buffer that draws into the texture, with its own or a borrowed depth buffer attached.
    GLuint FrameBuffer(const RenderTexture& texture);
    /// The depth texture that drawing into this texture uses, or 0 if there is none.
    GLuint DepthOf(const RenderTexture& texture);
    void Drop(uint32_t handle);

private:
    struct Sampling {
        bool smooth = false;
        bool repeat = false;
        bool mipMaps = false;
        int32_t anisotropy = 1;
        bool operator==(const Sampling&) const = default;
    };
    struct Item {
        GLuint name = 0;           // 0 if the driver cannot take the texture.
        GLuint frameBuffer = 0;    // Only render textures have one.
        GLuint depth = 0;          // The texture's own depth buffer.
        GLuint depthAttached = 0;  // The depth buffer that is attached to the frame buffer now.
        bool mipMaps = false;      // All mip levels are present.
        Sampling sampling;         // The parameters that OpenGL has now.
    };
    /// A texture of a single pixel.
    struct Plain {
        uint32_t color = 0;
        GLuint name = 0;
    };

    /// Creates or updates the device's copy.
    Item& Prepare(const Texture& texture);
    void Update(Item& item, const Texture2D& texture);
    void UploadAreas(const Item& item, const Texture2D& texture);
    /// Returns false, after logging it, if the driver cannot take the texture.
    bool UploadAll(Item& item, const Texture2D& texture);
    void SetSampling(Item& item, const Texture& texture) const;
    void MakeTarget(Item& item, const RenderTexture& texture);
    void Release(Item& item);
    static void Free(Item& item);
    GLuint PlainName(Color color);

    FrameStats& stats_;
    GlTable<Item> items_;
    std::vector<Plain> plain_;
    std::vector<GLuint> bound_;  // The texture that is bound to each unit.
    std::vector<GLint> compressedFormats_;
    GLint maxSize_ = 0;
    GLint maxAnisotropy_ = 1;
    bool rendersHalfFloats_ = false;
};

}  // namespace runtime
