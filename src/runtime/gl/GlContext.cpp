#include "runtime/gl/GlContext.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>
#include <SDL.h>

#include <string_view>

#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"

namespace runtime {

namespace {

[[noreturn]] void Missing(const std::string& what) {
    throw ApplicationError("OpenGL ES 3 is missing (" + what + "). Install Debian's package libgl1-mesa-dri.");
}

/// Whether the list, separated by blanks, has the word.
bool Has(const char* list, std::string_view word) {
    const std::string_view all = list != nullptr ? list : "";
    for (std::size_t at = all.find(word); at != std::string_view::npos; at = all.find(word, at + 1)) {
        const std::size_t end = at + word.size();
        if ((at == 0 || all[at - 1] == ' ') && (end == all.size() || all[end] == ' ')) {
            return true;
        }
    }
    return false;
}

}  // namespace

GlContext::GlContext(const GlOptions& options) {
    try {
        if (options.window && Window::DisplayAvailable()) {
            OpenWindow(options);
        } else {
            if (options.window) {
                Log::Information("There is no display; drawing off screen.");
            }
            OpenOffScreen();
        }
        GLint major = 0;
        glGetIntegerv(GL_MAJOR_VERSION, &major);
        if (major < 3) {
            Missing("the driver offers less");
        }
    } catch (...) {
        Close();
        throw;
    }
}

GlContext::~GlContext() {
    Close();
}

void GlContext::OpenWindow(const GlOptions& options) {
    try {
        window_ = std::make_unique<Window>(options.width, options.height, options.title);
    } catch (const ApplicationError& error) {
        Missing(error.what());
    }
    context_ = SDL_GL_CreateContext(window_->Handle());
    if (context_ == nullptr) {
        Missing(SDL_GetError());
    }
    SDL_GL_SetSwapInterval(1);
}

void GlContext::OpenOffScreen() {
    // Without a display there are still Mesa's: one that needs no surface at all, or whatever is the default.
    const char* client = eglQueryString(EGL_NO_DISPLAY, EGL_EXTENSIONS);
    if (Has(client, "EGL_MESA_platform_surfaceless")) {
        display_ = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
    }
    if (display_ == EGL_NO_DISPLAY || !eglInitialize(display_, nullptr, nullptr)) {
        display_ = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        if (display_ == EGL_NO_DISPLAY || !eglInitialize(display_, nullptr, nullptr)) {
            display_ = nullptr;
            Missing("no driver for drawing off screen");
        }
    }

    eglBindAPI(EGL_OPENGL_ES_API);
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    if (!eglChooseConfig(display_, wanted, &config, 1, &count) || count == 0) {
        Missing("the driver has no such frame buffer format");
    }
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
    context_ = eglCreateContext(display_, config, EGL_NO_CONTEXT, version);
    if (context_ == EGL_NO_CONTEXT) {
        Missing("the driver makes no context");
    }
    if (!Has(eglQueryString(display_, EGL_EXTENSIONS), "EGL_KHR_surfaceless_context")) {
        const EGLint size[] = {EGL_WIDTH, 1, EGL_HEIGHT, 1, EGL_NONE};
        surface_ = eglCreatePbufferSurface(display_, config, size);
    }
    if (!eglMakeCurrent(display_, surface_, surface_, context_)) {
        Missing("the driver does not start");
    }
}

void GlContext::Close() {
    if (window_ != nullptr) {
        if (context_ != nullptr) {
            SDL_GL_DeleteContext(context_);
        }
        window_.reset();
    } else if (display_ != nullptr) {
        eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (surface_ != nullptr) {
            eglDestroySurface(display_, surface_);
        }
        if (context_ != nullptr) {
            eglDestroyContext(display_, context_);
        }
        // The display stays open until the process ends: a driver that is unloaded leaves memory behind each time.
    }
    context_ = display_ = surface_ = nullptr;
}

void GlContext::Present() {
    // The swap of a minimised window may wait until the window is restored.
    if (window_ != nullptr && !Window::IsMinimised()) {
        SDL_GL_SwapWindow(window_->Handle());
    } else {
        glFlush();
    }
}

}  // namespace runtime
