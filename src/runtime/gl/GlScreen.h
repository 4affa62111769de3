#pragma once

#include <GLES3/gl3.h>

#include <optional>
#include <utility>

#include "runtime/math/Vectors.h"

namespace runtime {

class Window;

/// The image that the device shows next. Its main frame buffer has no depth buffer, because Mesa's software renderer
/// then draws rectangles in half the time, and the user interface needs none. While draw calls do need depth, the image
/// is in a second frame buffer.
class GlScreen {
public:
    /// `window` may be null; the image then has the given size.
    GlScreen(const Window* window, Vec2 size);
    ~GlScreen();
    GlScreen(const GlScreen&) = delete;
    GlScreen& operator=(const GlScreen&) = delete;

    Vec2 Size() const;
    /// Replaces the image of a screen without a window.
    void SetSize(Vec2 size);

    /// The frame buffer that has the image now.
    GLuint FrameBuffer() const { return hasDepth_ ? deep_.frameBuffer : plain_.frameBuffer; }
    /// Whether a draw call can go into that frame buffer. Otherwise, `Prepare` must be called first.
    bool IsReady(bool needsDepth) const {
        const bool wanted = WantsDepth(needsDepth);
        return wanted == hasDepth_ && wanted == depthInUse_;
    }
    /// Binds the right frame buffer for drawing, with the image so far. The caller must have switched off the scissor
    /// test and the masks. Draw calls after this one need the depth buffer until it is cleared.
    void Prepare(bool needsDepth);

    bool DepthInUse() const { return depthInUse_; }
    void OnDepthCleared() { depthInUse_ = false; }
    /// The whole image has been cleared to this colour.
    void OnColorCleared(Color color) { blank_ = color; }
    void OnDraw(bool needsDepth) {
        blank_.reset();
        usedDepth_ = usedDepth_ || needsDepth;
    }
    void OnFrameEnd() {
        depthInUse_ = false;
        blank_.reset();
        usedDepthBefore_ = std::exchange(usedDepth_, false);
    }

private:
    struct Buffers {
        GLuint frameBuffer = 0;
        GLuint parts[2] = {};  // The colours and, in `deep_`, the depth.
        Vec2 size;
    };

    /// A frame that follows one with depth starts with it, which saves a copy.
    bool WantsDepth(bool needsDepth) const { return needsDepth || depthInUse_ || (blank_ && usedDepthBefore_); }
    static void Make(Buffers& buffers, Vec2 size, bool depth);
    static void Free(Buffers& buffers);

    const Window* window_;
    Buffers plain_;  // The frame buffer of a window is 0.
    Buffers deep_;
    std::optional<Color> blank_;  // The colour of all pixels, if nothing has been drawn since they were cleared.
    bool hasDepth_ = false;       // The image is in `deep_`.
    bool depthInUse_ = false;
    bool usedDepth_ = false, usedDepthBefore_ = false;  // In this frame and in the one before.
};

}  // namespace runtime
