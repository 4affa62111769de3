/*
 * Keeps the current image in one of two frame buffers, of which only the second has depth and
 * stencil, and moves it between them as draw calls need. `Prepare` compares where the image is
 * with where it is wanted, then repeats the last clear or copies the pixels. Without a window the
 * plain buffer is created here; with one it stays 0, the window's own.
 */
#include "runtime/gl/GlScreen.h"

#include <algorithm>
#include <string>

#include "runtime/core/Errors.h"
#include "runtime/platform/Window.h"

namespace runtime {

GlScreen::GlScreen(const Window* window, Vec2 size) : window_(window) {
    if (window == nullptr) {
        SetSize(size);
    }
}

GlScreen::~GlScreen() {
    Free(plain_);
    Free(deep_);
}

Vec2 GlScreen::Size() const {
    return window_ != nullptr ? window_->Size() : plain_.size;
}

void GlScreen::SetSize(Vec2 size) {
    Free(plain_);
    Make(plain_, size, false);
    // `deep_` keeps its old size here. `Prepare` sees the difference when depth is next wanted and
    // makes it again.
    hasDepth_ = depthInUse_ = false;
    blank_ = Color();
}

void GlScreen::Make(Buffers& buffers, Vec2 size, bool depth) {
    // A minimised window may have no pixels, but a frame buffer must have some.
    const auto width = std::max(static_cast<GLsizei>(size.x), 1), height = std::max(static_cast<GLsizei>(size.y), 1);
    buffers.size = size;
    glGenFramebuffers(1, &buffers.frameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, buffers.frameBuffer);
    glGenRenderbuffers(depth ? 2 : 1, buffers.parts);
    glBindRenderbuffer(GL_RENDERBUFFER, buffers.parts[0]);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, buffers.parts[0]);
    if (depth) {
        glBindRenderbuffer(GL_RENDERBUFFER, buffers.parts[1]);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, buffers.parts[1]);
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        throw ApplicationError("This device cannot draw an image of " + std::to_string(width) + " x " +
                               std::to_string(height) + " pixels.");
    }
    constexpr GLfloat kNothing[4] = {};
    glClearBufferfv(GL_COLOR, 0, kNothing);
}

void GlScreen::Free(Buffers& buffers) {
    glDeleteFramebuffers(1, &buffers.frameBuffer);
    // OpenGL ignores the name 0, so this also works for buffers that were never made or have no
    // depth part.
    glDeleteRenderbuffers(2, buffers.parts);
    buffers = {};
}

void GlScreen::Prepare(bool needsDepth) {
    const bool wanted = WantsDepth(needsDepth);
    if (wanted != hasDepth_) {
        // This must be read before `hasDepth_` changes, because `FrameBuffer` chooses by that
        // flag.
        const GLuint from = FrameBuffer();
        const Vec2 size = wanted ? Size() : deep_.size;
        if (wanted && deep_.size != size) {
            Free(deep_);
            Make(deep_, size, true);
        }
        hasDepth_ = wanted;
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, FrameBuffer());
        // An image of one colour needs no copy: clearing the new buffer to that colour gives the
        // same pixels.
        if (blank_) {
            glClearBufferfv(GL_COLOR, 0, &blank_->r);
        } else {
            const auto width = static_cast<GLint>(size.x), height = static_cast<GLint>(size.y);
            glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
            glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        }
    }
    // Depth is cleared only when its use begins. Later calls find `depthInUse_` set and keep the
    // depths drawn so far.
    if (wanted && !depthInUse_) {
        glClearBufferfi(GL_DEPTH_STENCIL, 0, 1, 0);
    }
    depthInUse_ = wanted;
}

}  // namespace runtime
