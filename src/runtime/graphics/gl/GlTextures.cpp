/*
 * Turns textures into device objects when they are first needed and keeps them in a table by
 * handle. `Ready` is the centre: it finds or adds the item, uploads changed pixels or makes a
 * render target, and brings the sampling up to date. Binding for a draw and asking for a frame
 * buffer both go through it. Changes are made on a texture unit of their own, so the cached
 * bindings of the other units stay true.
 */
#include "runtime/graphics/gl/GlTextures.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "runtime/core/Log.h"

namespace runtime {

namespace {

constexpr int32_t kUnits = 15;       // for programs
constexpr int32_t kUploadUnit = 15;  // changing a texture here leaves those alone that a draw has bound already

// The format arguments of glTexImage2D: `inner` is how the device stores the pixels, `outer` and
// `type` describe the data handed over.
struct GlFormat {
    GLint inner;
    GLenum outer;
    GLenum type;
};

GlFormat FormatOf(PixelFormat format) {
    switch (format) {
        case PixelFormat::Rgba32: return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
        case PixelFormat::Rgb24: return {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE};
        case PixelFormat::Alpha8: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
        case PixelFormat::Rgb565: return {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
        case PixelFormat::Rgba4444: return {GL_RGBA4, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4};
        case PixelFormat::HalfRgba: return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
        case PixelFormat::Depth: return {GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8};
    }
    return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
}

// Leaves the upload unit active, so the glTexImage2D and glTexParameteri calls that follow act on
// this texture.
void HoldForChange(GLuint name) {
    glActiveTexture(GL_TEXTURE0 + kUploadUnit);
    glBindTexture(GL_TEXTURE_2D, name);
}

void SetSampling(bool smooth, bool repeat) {
    // Neither filter uses mip maps, so a texture with only its first level is complete.
    const GLint filter = smooth ? GL_LINEAR : GL_NEAREST;
    const GLint wrap = repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

GLuint NewTexture(bool smooth, bool repeat) {
    GLuint name = 0;
    glGenTextures(1, &name);
    HoldForChange(name);
    SetSampling(smooth, repeat);
    return name;
}

// Red ends up in the lowest byte, so that on a little-endian machine the bytes in memory run red,
// green, blue, alpha, as GL_RGBA expects. Red 1, green 0.5, blue 0, alpha 1 gives 0xFF0080FF.
uint32_t Packed(Color color) {
    uint32_t packed = 0;
    for (const float part : {color.a, color.b, color.g, color.r}) {
        packed = packed << 8 | static_cast<uint32_t>(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f);
    }
    return packed;
}

}  // namespace

GlTextures::GlTextures() : bound_(kUnits) {
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &maxSize_);
    const char* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
    // The shared start of the names matches the extensions for half floats and for full floats;
    // either makes GL_RGBA16F drawable.
    drawsHalf_ = extensions != nullptr && std::strstr(extensions, "GL_EXT_color_buffer_") != nullptr;
    // Rows are packed without gaps. With the default of 4, a row of three Rgb24 pixels would be
    // read as 12 bytes instead of 9.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

GlTextures::~GlTextures() {
    for (Item& item : items_.All()) {
        Free(item);
    }
    for (const Plain& plain : plain_) {
        glDeleteTextures(1, &plain.name);
    }
}

// Units beyond those for programs are ignored, which keeps the upload unit out of the cache.
void GlTextures::BindName(int32_t unit, GLuint name) {
    if (unit < kUnits && bound_[unit] != name) {
        bound_[unit] = name;
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, name);
    }
}

void GlTextures::Bind(int32_t unit, const Texture* texture, Color missing) {
    BindName(unit, texture != nullptr ? Ready(*texture).name : PlainName(missing));
}

// Finds or makes a texture of one pixel. Colors that round to the same bytes share it, and it
// lives as long as this object.
GLuint GlTextures::PlainName(Color color) {
    const uint32_t packed = Packed(color);
    for (const Plain& plain : plain_) {
        if (plain.color == packed) {
            return plain.name;
        }
    }
    const Plain plain{packed, NewTexture(false, true)};
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &packed);
    plain_.push_back(plain);
    return plain.name;
}

// The kind of texture is determined once, when the item is added, and the casts below rely on it.
// A render texture gets its storage only at that time, so a new size takes effect only under a new
// handle.
GlTextures::Item& GlTextures::Ready(const Texture& texture) {
    Item* item = items_.Find(texture.handle);
    const bool isNew = item == nullptr;
    if (isNew) {
        item = &items_.Add(texture.handle);
        item->drawn = dynamic_cast<const RenderTexture*>(&texture) != nullptr;
    }
    if (item->drawn) {
        if (isNew) {
            MakeTarget(*item, static_cast<const RenderTexture&>(texture));
        }
    } else {
        Upload(*item, static_cast<const Texture2D&>(texture), isNew);
    }
    const bool smooth = texture.Smooth() && texture.Format() != PixelFormat::Depth;  // which cannot be
    if (item->smooth != smooth || item->repeat != texture.Repeat()) {
        item->smooth = smooth;
        item->repeat = texture.Repeat();
        HoldForChange(item->name);
        SetSampling(item->smooth, item->repeat);
    }
    return *item;
}

void GlTextures::Upload(Item& item, const Texture2D& texture, bool isNew) {
    const Texture2D::Changed changed = texture.TakeChanged();
    // A changed size or format needs new storage; otherwise only the changed rows are sent.
    const bool whole = isNew || changed.size || item.format != texture.Format();
    if (!whole && changed.first >= changed.end) {
        return;
    }
    if (item.name == 0) {
        item.name = NewTexture(item.smooth, item.repeat);
    } else {
        HoldForChange(item.name);
    }

    const bool depth = texture.Format() == PixelFormat::Depth;  // as plain numbers
    const GlFormat format = depth ? GlFormat{GL_R32F, GL_RED, GL_FLOAT} : FormatOf(texture.Format());
    const int32_t width = texture.Width(), height = texture.Height();
    const uint8_t* pixels = texture.Raw().data();
    if (!whole) {
        const std::size_t row = BytesPerPixel(texture.Format()) * width;
        // For rows 10 to 14 of an Rgba32 texture 64 pixels wide, a row has 256 bytes, so 4 rows
        // are read from byte 2560 on.
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, changed.first, width, changed.end - changed.first, format.outer,
                        format.type, pixels + row * changed.first);
        return;
    }
    if (width > maxSize_ || height > maxSize_) {
        Log::ErrorOnce("The texture " + texture.Name() + " is larger than this device can hold: " +
                       std::to_string(width) + " x " + std::to_string(height));
        return;
    }
    glTexImage2D(GL_TEXTURE_2D, 0, format.inner, width, height, 0, format.outer, format.type, pixels);
    // One channel stands for the alpha of white.
    const bool alphaOnly = texture.Format() == PixelFormat::Alpha8;
    // Set at each whole upload, because the format may have changed under the same name. An Alpha8
    // byte of 128 reads as white with an alpha of about 0.5.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R, alphaOnly ? GL_ONE : GL_RED);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, alphaOnly ? GL_ONE : depth ? GL_RED : GL_GREEN);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, alphaOnly ? GL_ONE : depth ? GL_RED : GL_BLUE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, alphaOnly ? GL_RED : GL_ALPHA);
    item.width = width;
    item.height = height;
    item.format = texture.Format();
}

void GlTextures::MakeTarget(Item& item, const RenderTexture& texture) {
    // The target may be smaller than the texture says; the item holds the real size.
    item.width = std::clamp(texture.Width(), 1, maxSize_);
    item.height = std::clamp(texture.Height(), 1, maxSize_);
    item.format = texture.Format();

    // Other formats than these need not be drawable.
    PixelFormat inner = item.format;
    // Only the storage changes: Rgb565 is drawn into as RGBA8, but `item.format` keeps what was
    // asked for.
    if (inner != PixelFormat::Depth && !(inner == PixelFormat::HalfRgba && drawsHalf_)) {
        inner = PixelFormat::Rgba32;
    }
    if (texture.HasDepth() || inner == PixelFormat::Depth) {
        const GlFormat format = FormatOf(PixelFormat::Depth);
        item.depth = NewTexture(false, false);
        glTexImage2D(GL_TEXTURE_2D, 0, format.inner, item.width, item.height, 0, format.outer, format.type, nullptr);
    }
    if (inner == PixelFormat::Depth) {
        // One texture serves as both image and depth buffer. Equal names mark this case below and
        // in `Free`. It is still bound on the upload unit, so the swizzles apply to it.
        item.name = item.depth;
        item.smooth = false;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, GL_RED);  // as grey
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, GL_RED);
    } else {
        const GlFormat format = FormatOf(inner);
        item.name = NewTexture(item.smooth, item.repeat);
        glTexImage2D(GL_TEXTURE_2D, 0, format.inner, item.width, item.height, 0, format.outer, format.type, nullptr);
    }

    // This happens in the midst of drawing, whose settings stay.
    GLint before = 0;
    GLboolean colors[4], depths = GL_TRUE;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &before);
    glGetBooleanv(GL_COLOR_WRITEMASK, colors);
    glGetBooleanv(GL_DEPTH_WRITEMASK, &depths);
    const GLboolean scissors = glIsEnabled(GL_SCISSOR_TEST);
    glGenFramebuffers(1, &item.frameBuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, item.frameBuffer);
    if (item.name != item.depth) {
        glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, item.name, 0);
    }
    // A depth of 0 attaches nothing.
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, item.depth, 0);
    item.depthAttached = item.depth;
    if (glCheckFramebufferStatus(GL_DRAW_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        Log::ErrorOnce("A render texture cannot be drawn into by this device.");
    }
    // What nobody has drawn yet is transparent black, not whatever the memory held.
    const GLfloat nothing[4] = {};
    // Clearing obeys the scissor rectangle and the write masks, so a draw's settings could leave
    // parts uncleared.
    glDisable(GL_SCISSOR_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    if (item.name != item.depth) {
        glClearBufferfv(GL_COLOR, 0, nothing);
    }
    if (item.depth != 0) {
        glClearBufferfi(GL_DEPTH_STENCIL, 0, 1, 0);
    }
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, static_cast<GLuint>(before));
    glColorMask(colors[0], colors[1], colors[2], colors[3]);
    glDepthMask(depths);
    if (scissors) {
        glEnable(GL_SCISSOR_TEST);
    }
}

// Uses the other texture's own depth buffer and does not follow that one's `DepthFrom` any
// further. If the other has none, the texture's own is used, which may be 0 too.
GLuint GlTextures::DepthOf(const RenderTexture& texture) {
    const RenderTexture* foreign = texture.DepthFrom();
    if (foreign != nullptr && foreign != &texture) {
        if (const GLuint depth = Ready(*foreign).depth) {
            return depth;
        }
    }
    return Ready(texture).depth;
}

GLuint GlTextures::FrameBuffer(const RenderTexture& texture) {
    const GLuint depth = DepthOf(texture);
    // Taken after `DepthOf`, which may add items to the table, so nothing is added while this
    // reference is in use.
    Item& item = Ready(texture);
    if (item.depthAttached != depth) {
        item.depthAttached = depth;
        glBindFramebuffer(GL_READ_FRAMEBUFFER, item.frameBuffer);  // where nothing draws now
        glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
    }
    return item.frameBuffer;
}

void GlTextures::Free(Item& item) {
    if (item.frameBuffer != 0) {
        glDeleteFramebuffers(1, &item.frameBuffer);
    }
    if (item.name != 0) {
        glDeleteTextures(1, &item.name);
    }
    // A depth texture has the same name in both fields and must be deleted only once.
    if (item.depth != 0 && item.depth != item.name) {
        glDeleteTextures(1, &item.depth);
    }
}

void GlTextures::Drop(uint32_t handle) {
    if (Item* item = items_.Find(handle)) {
        for (GLuint& name : bound_) {
            if (name == item->name || name == item->depth) {
                name = 0;  // the device has unbound it, and may give the name to the next one
            }
        }
        // Whoever borrowed this depth has to look again: the name may return for another one.
        for (Item& other : items_.All()) {
            if (item->depth != 0 && other.depthAttached == item->depth) {
                // No depth buffer has this name, so the next `FrameBuffer` attaches again. 0 would
                // not do: for a borrower without its own depth it would look up to date, and the
                // old attachment would stay.
                other.depthAttached = ~0u;
            }
        }
        Free(*item);
        items_.Remove(handle);
    }
}

}  // namespace runtime
