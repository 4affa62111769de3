#pragma once

#include <GLES3/gl3.h>

#include <vector>

#include "runtime/graphics/Texture.h"
#include "runtime/graphics/gl/GlTable.h"

namespace runtime {

/// Textures on the device, uploaded at their first use and again where they changed, and the frame buffers of render
/// textures.
class GlTextures {
public:
    GlTextures();
    ~GlTextures();

    /// Makes the texture readable from the unit; null is one pixel of the colour.
    void Bind(int32_t unit, const Texture* texture, Color missing);
    void BindName(int32_t unit, GLuint name);
    /// The frame buffer that draws into the texture, with its own or a foreign depth.
    GLuint FrameBuffer(const RenderTexture& texture);
    /// 0 when it has none.
    GLuint DepthOf(const RenderTexture& texture);
    void Drop(uint32_t handle);

private:
    struct Item {
        GLuint name = 0;
        GLuint frameBuffer = 0;
        GLuint depth = 0;          // its own
        GLuint depthAttached = 0;  // at present
        int32_t width = 0;
        int32_t height = 0;
        PixelFormat format = PixelFormat::Rgba32;
        bool drawn = false;  // a render texture
        bool smooth = true;
        bool repeat = false;
    };
    struct Plain {
        uint32_t color = 0;
        GLuint name = 0;
    };

    Item& Ready(const Texture& texture);
    void Upload(Item& item, const Texture2D& texture, bool isNew);
    void MakeTarget(Item& item, const RenderTexture& texture);
    static void Free(Item& item);
    GLuint PlainName(Color color);

    GlTable<Item> items_;
    std::vector<Plain> plain_;
    std::vector<GLuint> bound_;  // by unit
    GLint maxSize_ = 0;
    bool drawsHalf_ = false;
};

}  // namespace runtime
