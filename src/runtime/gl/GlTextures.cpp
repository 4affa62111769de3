/*
 * Creates and updates the OpenGL textures behind the runtime's texture objects and binds them to
 * the units that programs sample. `Bind` goes through `Prepare`, which finds or adds the record
 * for a texture's handle, builds a render target or uploads changed pixels, then sets filtering
 * and wrapping. `bound_` remembers the name on each sampling unit to avoid repeated binds, while
 * creation and uploads use a separate unit. Dropping a texture therefore goes through `Release`,
 * which removes its names from that cache and from the depth attachments recorded for other
 * targets.
 */
#include "runtime/gl/GlTextures.h"

#include <GLES2/gl2ext.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <string>

#include "runtime/core/Log.h"

namespace runtime {

namespace {

constexpr int32_t kUnits = 15;       // Programs sample from units 0 to 14.
constexpr int32_t kUploadUnit = 15;  // Changing a texture on this unit does not disturb the bindings of a draw call.

/// The arguments with which OpenGL takes a pixel format. Compressed formats have only `internal`.
struct GlFormat {
    GLenum internal = 0;
    GLenum layout = 0;
    GLenum type = 0;
    std::array<GLint, 4> swizzle{GL_RED, GL_GREEN, GL_BLUE, GL_ALPHA};
};

GlFormat FormatOf(PixelFormat format) {
    using enum PixelFormat;
    // Entry i names the stored channel that a program reads as its channel i. Argb32 bytes are
    // uploaded as if they were RGBA, so alpha lands in red and red in green. Reading red from
    // GL_GREEN, and so on up to alpha from GL_RED, puts them right without reordering the pixels.
    constexpr std::array<GLint, 4> kAlphaFirst{GL_GREEN, GL_BLUE, GL_ALPHA, GL_RED};
    switch (format) {
        case Rgba32: return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
        case Argb32: return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, kAlphaFirst};
        case Bgra32: return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, {GL_BLUE, GL_GREEN, GL_RED, GL_ALPHA}};
        case Rgb24: return {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE};
        // The single stored channel becomes alpha, and the colour reads as white.
        case Alpha8: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE, {GL_ONE, GL_ONE, GL_ONE, GL_RED}};
        case Rgb565: return {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
        case Rgba4444: return {GL_RGBA4, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4};
        case Argb4444: return {GL_RGBA4, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4, kAlphaFirst};
        case HalfRgba: return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
        case Depth: return {GL_R32F, GL_RED, GL_FLOAT, {GL_RED, GL_RED, GL_RED, GL_ONE}};
        case Dxt1: return {GL_COMPRESSED_RGB_S3TC_DXT1_EXT};
        case Dxt5: return {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT};
        case Etc1Rgb:  // ETC2 is a superset of ETC1.
        case Etc2Rgb: return {GL_COMPRESSED_RGB8_ETC2};
        case Etc2Rgba1: return {GL_COMPRESSED_RGB8_PUNCHTHROUGH_ALPHA1_ETC2};
        case Etc2Rgba8: return {GL_COMPRESSED_RGBA8_ETC2_EAC};
        case AstcRgb4x4:
        case AstcRgba4x4: return {GL_COMPRESSED_RGBA_ASTC_4x4_KHR};
        case AstcRgb5x5:
        case AstcRgba5x5: return {GL_COMPRESSED_RGBA_ASTC_5x5_KHR};
        case AstcRgb6x6:
        case AstcRgba6x6: return {GL_COMPRESSED_RGBA_ASTC_6x6_KHR};
        case AstcRgb8x8:
        case AstcRgba8x8: return {GL_COMPRESSED_RGBA_ASTC_8x8_KHR};
        case AstcRgb10x10:
        case AstcRgba10x10: return {GL_COMPRESSED_RGBA_ASTC_10x10_KHR};
        case AstcRgb12x12:
        case AstcRgba12x12: return {GL_COMPRESSED_RGBA_ASTC_12x12_KHR};
    }
    // A format without a case gets an `internal` of 0, which is no compressed format, so
    // `Supports` rejects it unless it counts as uncompressed.
    return {};
}

/// Creates a texture with point filtering and clamped edges, and leaves it bound for changes.
GLuint NewTexture() {
    GLuint name = 0;
    glGenTextures(1, &name);
    GlTextures::BindForChange(name);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return name;
}

// Rounds each channel to a byte and puts red in the lowest one, so that on a little-endian device
// the bytes lie in memory as R, G, B, A, the order in which `PlainName` uploads them. For example,
// {1, 0, 1, 1} becomes 0xFFFF00FF, and a channel of 0.5 becomes 128.
uint32_t Packed(Color color) {
    uint32_t packed = 0;
    for (const float part : {color.a, color.b, color.g, color.r}) {
        packed = packed << 8 | static_cast<uint32_t>(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f);
    }
    return packed;
}

}  // namespace

GlTextures::GlTextures(FrameStats& stats) : stats_(stats), bound_(kUnits) {
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &maxSize_);
    const char* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
    const auto has = [extensions](const char* name) {
        return extensions != nullptr && std::strstr(extensions, name) != nullptr;
    };
    // The common prefix matches both the half float and the float extension.
    rendersHalfFloats_ = has("GL_EXT_color_buffer_");
    if (has("GL_EXT_texture_filter_anisotropic")) {
        glGetIntegerv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &maxAnisotropy_);
    }
    GLint formats = 0;
    glGetIntegerv(GL_NUM_COMPRESSED_TEXTURE_FORMATS, &formats);
    if (formats > 0) {
        compressedFormats_.resize(formats);
        glGetIntegerv(GL_COMPRESSED_TEXTURE_FORMATS, compressedFormats_.data());
    }
    // Rows of pixels follow each other without padding. With OpenGL's default alignment of 4, a
    // row of three Rgb24 pixels would be taken as 12 bytes instead of 9.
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

// `bound_` has no entry for this unit, so its contents stay true. The unit remains active, which
// is why the glTex calls after this one reach the given texture.
void GlTextures::BindForChange(GLuint name) {
    glActiveTexture(GL_TEXTURE0 + kUploadUnit);
    glBindTexture(GL_TEXTURE_2D, name);
}

// Units from `kUnits` upwards are ignored. The unit must not be negative, because it is an index
// into `bound_`.
void GlTextures::BindName(int32_t unit, GLuint name) {
    if (unit < kUnits && bound_[unit] != name) {
        bound_[unit] = name;
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, name);
    }
}

bool GlTextures::Supports(PixelFormat format) const {
    return IsUncompressed(format) || std::ranges::count(compressedFormats_, GLint(FormatOf(format).internal)) != 0;
}

// A null texture gives a single pixel of the colour `missing`. A texture that the device cannot
// take has the name 0 after `Prepare`; the error texture replaces it, or plain magenta if that is
// absent or unusable too. `BindName` comes last because `Prepare` may release a texture and change
// `bound_`.
void GlTextures::Bind(int32_t unit, const Texture* texture, Color missing) {
    GLuint name = texture != nullptr ? Prepare(*texture).name : PlainName(missing);
    if (name == 0 && Texture2D::ErrorTexture() != nullptr) {
        name = Prepare(*Texture2D::ErrorTexture()).name;
    }
    BindName(unit, name != 0 ? name : PlainName({1, 0, 1, 1}));
}

// Keeps one texture of a single pixel for each distinct packed colour until the destructor runs,
// so colours that round to the same bytes share one.
GLuint GlTextures::PlainName(Color color) {
    const uint32_t packed = Packed(color);
    for (const Plain& plain : plain_) {
        if (plain.color == packed) {
            return plain.name;
        }
    }
    const Plain plain{packed, NewTexture()};
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &packed);
    plain_.push_back(plain);
    return plain.name;
}

// Brings the record up to date and returns it. The reference is valid only until another texture
// is added to `items_`, so callers must not hold it across a `Prepare` of a different texture.
GlTextures::Item& GlTextures::Prepare(const Texture& texture) {
    Item* item = items_.Find(texture.handle);
    if (item == nullptr) {
        item = &items_.Add(texture.handle);
        if (const auto* target = dynamic_cast<const RenderTexture*>(&texture)) {
            MakeTarget(*item, *target);
        }
    }
    // `MakeTarget` gives each render texture a frame buffer, so a record without one belongs to a
    // `Texture2D` and the cast holds. Render textures have no pixels to upload.
    if (item->frameBuffer == 0) {
        Update(*item, static_cast<const Texture2D&>(texture));
    }
    // This follows `Update`, because the sampling depends on the `mipMaps` value that is set
    // there.
    if (item->name != 0) {
        SetSampling(*item, texture);
    }
    return *item;
}

void GlTextures::SetSampling(Item& item, const Texture& texture) const {
    Sampling wanted;
    wanted.smooth = texture.Smooth() && texture.Format() != PixelFormat::Depth;  // Depth cannot be filtered.
    wanted.repeat = texture.Repeat();
    wanted.mipMaps = item.mipMaps;
    // With a device limit of 16, a request of 0 becomes 1 and a request of 32 becomes 16.
    wanted.anisotropy = wanted.smooth && item.mipMaps ? std::clamp(texture.Anisotropy(), 1, maxAnisotropy_) : 1;
    if (wanted == item.sampling) {
        return;
    }
    const GLint filter = wanted.smooth ? GL_LINEAR : GL_NEAREST;
    const GLint mipFilter = wanted.smooth ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST;
    const GLint wrap = wanted.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    BindForChange(item.name);
    // A mip map filter on a texture that has only level 0 would make it incomplete, and it would
    // then sample as black.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, wanted.mipMaps ? mipFilter : filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    if (wanted.anisotropy != item.sampling.anisotropy) {
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, wanted.anisotropy);
    }
    item.sampling = wanted;
}

void GlTextures::Update(Item& item, const Texture2D& texture) {
    const Texture2D::Changes& changed = texture.Changed();
    if (!changed.all && changed.areas.empty()) {
        return;
    }
    const PixelFormat format = texture.Format();
    bool isUsable = true;
    // Areas are measured in pixels, which cannot be cut freely out of compressed blocks, so a
    // compressed texture is uploaded whole after any change. So is one that has no OpenGL texture
    // yet.
    if (changed.all || !IsUncompressed(format) || item.name == 0) {
        isUsable = UploadAll(item, texture);
    } else {
        UploadAreas(item, texture);
    }
    texture.OnUploaded();
    // `UploadAll` has released the refused texture, so there is nothing bound to generate mip maps
    // for.
    if (!isUsable) {
        return;
    }

    // OpenGL generates mip maps only for formats that it can filter and draw into.
    const bool generate = texture.HasMipMaps() && texture.StoredLevels() == 1 && IsUncompressed(format) &&
                          format != PixelFormat::Depth && (format != PixelFormat::HalfRgba || rendersHalfFloats_);
    // Works on the texture that the upload left bound. Changed areas reach only level 0, so the
    // smaller levels are generated again after them. Textures that store their own levels are left
    // out, as this would overwrite them.
    if (generate) {
        glGenerateMipmap(GL_TEXTURE_2D);
    }
    item.mipMaps = generate || texture.StoredLevels() > 1;
}

void GlTextures::UploadAreas(const Item& item, const Texture2D& texture) {
    const GlFormat gl = FormatOf(texture.Format());
    const std::size_t pixelBytes = BlockOf(texture.Format()).bytes;
    BindForChange(item.name);
    // Makes OpenGL step by a whole row of the texture between the rows of an area, so areas can be
    // read in place. In a texture 64 pixels wide, an area with `left` 8 and `bottom` 2 starts at
    // pixel 2 * 64 + 8 = 136, which is byte 544 at 4 bytes per pixel.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, texture.Width());
    for (const Texture2D::Area& area : texture.Changed().areas) {
        const std::size_t first = std::size_t(area.bottom) * texture.Width() + area.left;
        glTexSubImage2D(GL_TEXTURE_2D, 0, area.left, area.bottom, area.right - area.left, area.top - area.bottom,
                        gl.layout, gl.type, texture.Raw().data() + first * pixelBytes);
        stats_.uploadedBytes += area.Pixels() * pixelBytes;
    }
    // Other uploads rely on 0, which means that rows are as long as the uploaded image is wide.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
}

bool GlTextures::UploadAll(Item& item, const Texture2D& texture) {
    const PixelFormat format = texture.Format();
    const int32_t width = texture.Width(), height = texture.Height();
    if (!Supports(format) || width > maxSize_ || height > maxSize_) {
        Log::ErrorOnce("This device cannot draw the texture \"" + texture.Name() + "\" (format " +
                       std::to_string(static_cast<int32_t>(format)) + ", " + std::to_string(width) + " x " +
                       std::to_string(height) + " pixels).");
        // This also deletes an earlier, usable upload, so that `Bind` sees the name 0 and shows a
        // replacement instead of outdated pixels.
        Release(item);
        return false;
    }
    if (item.name == 0) {
        item.name = NewTexture();
    } else {
        BindForChange(item.name);
    }
    const GlFormat gl = FormatOf(format);
    const uint8_t* data = texture.Raw().data();
    for (int32_t level = 0; level < texture.StoredLevels(); ++level) {
        // Levels lie one after another in the data, the largest first, and no side shrinks below
        // 1. An 8 x 2 texture has levels of 8 x 2, 4 x 1, 2 x 1 and 1 x 1.
        const GLsizei columns = std::max(width >> level, 1), rows = std::max(height >> level, 1);
        const std::size_t size = MipLevelBytes(format, width, height, level);
        if (IsUncompressed(format)) {
            glTexImage2D(GL_TEXTURE_2D, level, gl.internal, columns, rows, 0, gl.layout, gl.type, data);
        } else {
            glCompressedTexImage2D(GL_TEXTURE_2D, level, gl.internal, columns, rows, 0, GLsizei(size), data);
        }
        data += size;
        stats_.uploadedBytes += size;
    }
    for (GLenum i = 0; i < gl.swizzle.size(); ++i) {
        // The four swizzle parameters have consecutive values, from red to alpha.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R + i, gl.swizzle[i]);
    }
    return true;
}

// Creates the textures and the frame buffer of a render texture, with sides cut to the device's
// limit. A depth-only target has one texture, which is both `name` and `depth`; the comparisons of
// the two here and in `Free` tell this case apart.
void GlTextures::MakeTarget(Item& item, const RenderTexture& texture) {
    const GLsizei width = std::min(texture.Width(), maxSize_), height = std::min(texture.Height(), maxSize_);
    const bool depthOnly = texture.Format() == PixelFormat::Depth;
    if (texture.HasDepth() || depthOnly) {
        item.depth = NewTexture();
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH24_STENCIL8, width, height, 0, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8,
                     nullptr);
    }
    if (depthOnly) {
        item.name = item.depth;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, GL_RED);  // Depth is sampled as grey.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, GL_RED);
    } else {
        // A driver need not be able to draw into any other format.
        const bool half = texture.Format() == PixelFormat::HalfRgba && rendersHalfFloats_;
        const GlFormat gl = FormatOf(half ? PixelFormat::HalfRgba : PixelFormat::Rgba32);
        item.name = NewTexture();
        glTexImage2D(GL_TEXTURE_2D, 0, gl.internal, width, height, 0, gl.layout, gl.type, nullptr);
    }

    // This may run in the middle of drawing, so the state that it changes is restored.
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
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, item.depth, 0);
    item.depthAttached = item.depth;
    if (glCheckFramebufferStatus(GL_DRAW_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        Log::ErrorOnce("A render texture cannot be drawn into by this device.");
    }
    // A new render texture starts as transparent black.
    const GLfloat nothing[4] = {};
    // Clears obey the scissor test and the write masks, so a leftover setting would leave part of
    // the new target undefined.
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

// Prefers the depth of the texture named by `DepthFrom` and falls back to the target's own if that
// one has none. The result is 0 if neither has depth.
GLuint GlTextures::DepthOf(const RenderTexture& texture) {
    const RenderTexture* foreign = texture.DepthFrom();
    if (foreign != nullptr && foreign != &texture) {
        if (const GLuint depth = Prepare(*foreign).depth) {
            return depth;
        }
    }
    return Prepare(texture).depth;
}

GLuint GlTextures::FrameBuffer(const RenderTexture& texture) {
    // The depth must be found first: it may add a record for the foreign texture, which would
    // invalidate an `item` reference taken earlier.
    const GLuint depth = DepthOf(texture);
    Item& item = Prepare(texture);
    if (item.depthAttached != depth) {
        item.depthAttached = depth;
        glBindFramebuffer(GL_READ_FRAMEBUFFER, item.frameBuffer);  // This leaves the draw target bound.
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
    // A depth-only target has the same name in both fields, and it was deleted just above.
    if (item.depth != 0 && item.depth != item.name) {
        glDeleteTextures(1, &item.depth);
    }
}

void GlTextures::Release(Item& item) {
    // OpenGL unbinds a deleted texture and may give its name to the next one, so cached bindings must be forgotten.
    for (GLuint& name : bound_) {
        if (name == item.name || name == item.depth) {
            name = 0;
        }
    }
    if (item.depth != 0) {
        for (Item& other : items_.All()) {
            if (other.depthAttached == item.depth) {
                // Makes `FrameBuffer` attach again, even if OpenGL gives the deleted name to the
                // next depth texture. A 0 would not do, because it equals what `DepthOf` returns
                // for a target without depth.
                other.depthAttached = ~0u;
            }
        }
    }
    Free(item);
    item = {};
}

void GlTextures::Drop(uint32_t handle) {
    if (Item* item = items_.Find(handle)) {
        // `Remove` only resets the record and frees the handle, so the OpenGL objects must go
        // first. A handle of 0 or one beyond the table does nothing.
        Release(*item);
        items_.Remove(handle);
    }
}

}  // namespace runtime
