#include "runtime/gl/GlDevice.h"

#include <GLES3/gl3.h>
#include <malloc.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <map>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/gl/GlContext.h"
#include "runtime/gl/GlInstanceData.h"
#include "runtime/gl/GlMeshes.h"
#include "runtime/gl/GlProgram.h"
#include "runtime/gl/GlScreen.h"
#include "runtime/gl/GlTextures.h"
#include "runtime/platform/Device.h"

namespace runtime {

namespace {

/// The uniform blocks that all programs share, as GLSL lays them out.
struct FrameBlock {
    Mat4 viewProjection;
    Mat4 view;
    Vec4 eye;
    Vec4 ambient[3];
    Vec4 fog;
    Vec4 time;
};
constexpr std::size_t kMaxLights = 8;
struct LightsBlock {
    Vec4 position[kMaxLights];
    Vec4 color[kMaxLights];
    Vec4 direction[kMaxLights];
    Vec4 count;
};
constexpr GLuint kFrameBinding = 0;
constexpr GLuint kLightsBinding = 1;

GlErrorHandler errorHandler = nullptr;

/// Reports the errors that OpenGL has recorded since the last check.
void ReportGlErrors(const char* operation) {
    constexpr int kMaxErrors = 8;  // A lost context reports an error on every call.
    for (int i = 0; i < kMaxErrors; ++i) {
        const GLenum error = glGetError();
        if (error == GL_NO_ERROR) {
            return;
        }
        char text[100];
        std::snprintf(text, sizeof(text), "OpenGL reported the error 0x%04X in or before %s.", error, operation);
        if (errorHandler != nullptr) {
            errorHandler(text);
        } else {
            Log::ErrorOnce(text);
        }
    }
}

/// Asking for errors may stall the driver, so single operations are checked only while a handler is installed.
void CheckOperation(const char* operation) {
    if (errorHandler != nullptr) {
        ReportGlErrors(operation);
    }
}

/// Mesa's software renderer allocates and frees several megabytes in every frame. By default the C library returns that
/// memory to the system each time, and faulting it in again takes about a third of the main thread's drawing time. The
/// two values are the highest to which the library would raise these thresholds by itself.
void KeepFreedHeapMemory() {
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
}

const char* Text(GLenum name) {
    const char* text = reinterpret_cast<const char*>(glGetString(name));
    return text != nullptr ? text : "";
}

/// Whether the shader receives a texture, an array or a value other than zero for the property.
bool IsInUse(const DrawCall& call, int32_t property) {
    const PropertyBlock::Data* data = call.Find(property);
    if (data == nullptr) {
        const Shader* shader = call.material->Shader();
        const ShaderProperty* declared = shader != nullptr ? shader->FindProperty(property) : nullptr;
        return declared != nullptr && declared->kind != ShaderProperty::Kind::Texture && declared->value != Vec4();
    }
    if (const auto* number = std::get_if<float>(data)) {
        return *number != 0;
    }
    if (const auto* vector = std::get_if<Vec4>(data)) {
        return *vector != Vec4();
    }
    return !std::holds_alternative<PropertyBlock::TextureSlot>(*data) || call.FindTexture(property).texture;
}

class GlDevice final : public GraphicsDevice {
public:
    explicit GlDevice(const GlOptions& options);
    ~GlDevice() override;

    std::string Name() const override { return std::string(Text(GL_VERSION)) + ", " + Text(GL_RENDERER); }
    Vec2 ScreenSize() const override { return screen_.Size(); }
    bool SetScreenSize(int32_t width, int32_t height, bool fullScreen) override;
    void Begin(const View& view) override;
    void Clear(bool color, bool depth, Color background) override;
    void Draw(const DrawCall& call) override;
    Image Read(RenderTexture* source, int32_t x, int32_t y, int32_t width, int32_t height) override;
    bool Supports(PixelFormat format) const override { return textures_.Supports(format); }
    void DropTexture(uint32_t handle) override;
    void DropMesh(uint32_t handle) override;

private:
    /// A program with the variants that have been drawn so far.
    struct ProgramSet {
        ProgramText text;
        std::vector<std::pair<ProgramVariant, std::unique_ptr<GlProgram>>> variants;
    };
    struct Pass {
        ProgramSet* programs = nullptr;
    };

    void ShowFrame() override;
    void PublishCapabilities() const;
    ProgramSet& ProgramsOf(const ShaderPass& pass);
    bool IsOn(const ProgramSwitch& one, const DrawCall& call) const;
    GlProgram* ProgramFor(ProgramSet& set, const DrawCall& call);
    void PrepareScreen(bool needsDepth);
    void SetStates(const ShaderPass& pass, Blend blend, bool counterClockwise, bool oncePerPixel);
    void SetFade(Blend blend, float opacity);
    void SetLights(const LightSet* lights);
    void FindLightMap(const DrawCall& call);

    GlContext context_;
    GlTextures textures_{stats_};
    GlMeshes meshes_{stats_};
    GlInstanceData instanceData_;
    std::map<std::string, ProgramSet, std::less<>> programs_;
    GlTable<Pass> passes_;
    int32_t maxVertexUniforms_ = 256;

    GlScreen screen_;
    GLuint frameBlock_ = 0;
    GLuint lightsBlock_ = 0;
    LightsBlock lights_;
    Color fogColor_;
    bool fog_ = false;
    bool viewMirrors_ = false;
    bool alwaysWritesDepth_ = false;

    bool drawsToScreen_ = false;
    bool coversScreen_ = false;  // The viewport is the whole screen.

    DeviceValues values_;
    const int32_t lightMapId_ = Shader::Id("_LightMap");
    const int32_t decodeId_ = Shader::Id("_DecodeConst");

    // The current OpenGL state, cached to avoid redundant calls. -1 means unknown.
    const GlProgram* program_ = nullptr;
    int blend_ = -1;
    int cull_ = -1;
    int front_ = -1;
    int depthTest_ = -1;
    int depthWrite_ = -1;
    int colorWrite_ = -1;
    int oncePerPixel_ = -1;
};

GlDevice::GlDevice(const GlOptions& options)
    : context_(options),
      screen_(context_.GetWindow(), {float(std::max(options.width, 1)), float(std::max(options.height, 1))}) {
    GLint uniforms = 0;
    glGetIntegerv(GL_MAX_VERTEX_UNIFORM_VECTORS, &uniforms);
    maxVertexUniforms_ = std::max(uniforms, 256);

    glGenBuffers(1, &frameBlock_);
    glGenBuffers(1, &lightsBlock_);
    glBindBufferBase(GL_UNIFORM_BUFFER, kFrameBinding, frameBlock_);
    glBindBufferBase(GL_UNIFORM_BUFFER, kLightsBinding, lightsBlock_);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(lights_), &lights_, GL_DYNAMIC_DRAW);
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_SCISSOR_TEST);
    batching = true;
    KeepFreedHeapMemory();
    PublishCapabilities();
}

GlDevice::~GlDevice() {
    programs_.clear();
    glDeleteBuffers(1, &frameBlock_);
    glDeleteBuffers(1, &lightsBlock_);
    CheckOperation("the destruction of the device");
}

bool GlDevice::SetScreenSize(int32_t width, int32_t height, bool fullScreen) {
    if (Window* window = context_.GetWindow()) {
        return window->SetSize(width, height, fullScreen);
    }
    GLint maxSize = 0;
    glGetIntegerv(GL_MAX_RENDERBUFFER_SIZE, &maxSize);
    if (width < 1 || height < 1 || width > maxSize || height > maxSize) {
        return false;
    }
    screen_.SetSize({float(width), float(height)});
    return true;
}

void GlDevice::PublishCapabilities() const {
    Device& device = Device::Current();
    device.graphicsName = Text(GL_RENDERER);
    device.graphicsVendor = Text(GL_VENDOR);
    device.graphicsVersion = Text(GL_VERSION);
    device.shaderLevel = 30;
    device.supportsImageEffects = true;
    device.supportsDepthTextures = true;
    device.supportsHalfFloatTextures = true;  // OpenGL ES 3 guarantees all three.
    GLint size = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &size);
    device.maxTextureSize = size;
    device.startResolution = ScreenSize();
    if (context_.GetWindow() == nullptr) {
        device.displayResolution = ScreenSize();
    }
}

void GlDevice::Begin(const View& view) {
    drawsToScreen_ = view.target == nullptr;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER,
                      drawsToScreen_ ? screen_.FrameBuffer() : textures_.FrameBuffer(*view.target));
    const GLint x = ToInt(view.pixels.x), y = ToInt(view.pixels.y);
    const GLsizei width = std::max(ToInt(view.pixels.width), 0), height = std::max(ToInt(view.pixels.height), 0);
    glViewport(x, y, width, height);
    glScissor(x, y, width, height);
    const Vec2 screen = ScreenSize();
    coversScreen_ = drawsToScreen_ && x <= 0 && y <= 0 && float(x + width) >= screen.x && float(y + height) >= screen.y;

    const RenderSettings& settings = RenderSettings::Current();
    const bool gradient = settings.ambientMode == AmbientMode::Gradient;
    const auto ambient = [&](Color color) { return Vec4(color * settings.ambientIntensity); };
    const FrameBlock block{
        view.projection * view.view,
        view.view,
        {view.eye.x, view.eye.y, view.eye.z, 1},
        {ambient(settings.ambientLight), ambient(gradient ? settings.ambientEquator : settings.ambientLight),
         ambient(gradient ? settings.ambientGround : settings.ambientLight)},
        {settings.fog ? static_cast<float>(settings.fogMode) : 0, settings.fogDensity, settings.fogStart,
         settings.fogEnd},
        {Time::ForShaders(Time::Now()), 0, 0, 0},
    };
    fog_ = settings.fog;
    fogColor_ = settings.fogColor;
    glBindBuffer(GL_UNIFORM_BUFFER, frameBlock_);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(block), &block, GL_DYNAMIC_DRAW);
    values_.sceneDepth = view.scene != nullptr ? textures_.DepthOf(*view.scene) : 0;
    values_.clips = {view.nearClip, view.farClip, view.orthographic ? 1.0f : 0.0f, 0};
    alwaysWritesDepth_ = view.alwaysWritesDepth;
    // The projection of a reflection mirrors, too.
    viewMirrors_ = Mirrors(view.view) != (view.projection.m[0] * view.projection.m[5] < 0);
    CheckOperation("Begin");
}

void GlDevice::Clear(bool color, bool depth, Color background) {
    if (depth && coversScreen_) {
        screen_.OnDepthCleared();
    }
    GLbitfield bits = 0;
    if (color) {
        bits |= GL_COLOR_BUFFER_BIT;
        glClearColor(background.r, background.g, background.b, background.a);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        colorWrite_ = 1;
    }
    if (depth && (!drawsToScreen_ || screen_.DepthInUse())) {
        bits |= GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
        glDepthMask(GL_TRUE);
        depthWrite_ = 1;
    }
    if (bits != 0) {
        glClear(bits);
    }
    if (color && coversScreen_) {
        screen_.OnColorCleared(background);
    }
    CheckOperation("Clear");
}

void GlDevice::PrepareScreen(bool needsDepth) {
    if (!screen_.IsReady(needsDepth)) {
        glDisable(GL_SCISSOR_TEST);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glDepthMask(GL_TRUE);
        colorWrite_ = depthWrite_ = 1;
        screen_.Prepare(needsDepth);
        glEnable(GL_SCISSOR_TEST);
    }
    screen_.OnDraw(needsDepth);
}

GlDevice::ProgramSet& GlDevice::ProgramsOf(const ShaderPass& pass) {
    if (const Pass* known = passes_.Find(pass.handle)) {
        return *known->programs;
    }
    const auto [entry, isNew] = programs_.try_emplace(pass.program);
    if (isNew && !FindProgramText(pass.program, maxVertexUniforms_, entry->second.text)) {
        Log::ErrorOnce("The program \"" + pass.program + "\" is missing!");
        entry->second.text = StandInText();
    }
    passes_.Add(pass.handle).programs = &entry->second;
    return entry->second;
}

bool GlDevice::IsOn(const ProgramSwitch& one, const DrawCall& call) const {
    switch (one.source) {
        case ProgramSwitch::Source::Property: return IsInUse(call, one.property);
        case ProgramSwitch::Source::Keyword: return call.material->Keyword(one.macro);
        case ProgramSwitch::Source::Fog: return fog_;
        case ProgramSwitch::Source::LightMap: return values_.lightMapScale > 0;
    }
    return false;
}

GlProgram* GlDevice::ProgramFor(ProgramSet& set, const DrawCall& call) {
    ProgramVariant variant{0, call.mesh->Placement(), !call.bones.empty(), !call.instances.empty()};
    for (std::size_t i = 0; i < set.text.switches.size(); ++i) {
        variant.switches |= uint64_t{IsOn(set.text.switches[i], call)} << i;
    }
    for (const auto& [key, program] : set.variants) {
        if (key == variant) {
            return program.get();
        }
    }
    std::unique_ptr<GlProgram> program = GlProgram::Make(Specialized(set.text, variant), call.pass->program);
    if (program == nullptr) {
        program = GlProgram::Make(StandInText(), "for missing ones");
    }
    program_ = nullptr;  // Creating a program made it current.
    return set.variants.emplace_back(variant, std::move(program)).second.get();
}

void GlDevice::SetStates(const ShaderPass& pass, Blend blend, bool counterClockwise, bool oncePerPixel) {
    const auto changes = [](int& known, int wanted) { return std::exchange(known, wanted) != wanted; };

    if (changes(blend_, static_cast<int>(blend))) {
        blend == Blend::Off ? glDisable(GL_BLEND) : glEnable(GL_BLEND);
        // The resulting alpha is the coverage of the pixel.
        switch (blend) {
            case Blend::Off: break;
            case Blend::Alpha:
                glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
                break;
            case Blend::Premultiplied: glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA); break;
            case Blend::Add: glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE); break;
            case Blend::Multiply: glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE); break;
        }
    }
    if (changes(cull_, static_cast<int>(pass.cull))) {
        pass.cull == Cull::Off ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
        glCullFace(pass.cull == Cull::Front ? GL_FRONT : GL_BACK);
    }
    if (changes(front_, counterClockwise)) {
        glFrontFace(counterClockwise ? GL_CCW : GL_CW);
    }
    if (changes(depthTest_, static_cast<int>(pass.depthTest))) {
        glDepthFunc(pass.depthTest == DepthTest::Always    ? GL_ALWAYS
                    : pass.depthTest == DepthTest::Greater ? GL_GREATER
                                                           : GL_LEQUAL);
    }
    if (changes(depthWrite_, pass.depthWrite || alwaysWritesDepth_)) {
        glDepthMask(depthWrite_ != 0);
    }
    if (changes(colorWrite_, pass.colorWrite)) {
        const GLboolean on = pass.colorWrite;
        glColorMask(on, on, on, on);
    }
    if (changes(oncePerPixel_, oncePerPixel)) {
        oncePerPixel ? glEnable(GL_STENCIL_TEST) : glDisable(GL_STENCIL_TEST);
        glStencilFunc(GL_EQUAL, 0, 0xFF);
        glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    }
}

void GlDevice::SetFade(Blend blend, float opacity) {
    values_.fadeScale = {1, 1, 1, 1};
    values_.fadeOffset = {};
    const float rest = 1 - opacity;
    switch (blend) {
        case Blend::Off:
            if (opacity < 1) {  // The mesh is blended by its opacity alone, because its own alpha has no meaning.
                values_.fadeScale.w = 0;
                values_.fadeOffset.w = opacity;
            }
            break;
        case Blend::Alpha:
        case Blend::Add: values_.fadeScale.w = opacity; break;
        case Blend::Premultiplied: values_.fadeScale = {opacity, opacity, opacity, opacity}; break;
        case Blend::Multiply:
            values_.fadeScale = {opacity, opacity, opacity, 1};
            values_.fadeOffset = {rest, rest, rest, 0};
            break;
    }
}

void GlDevice::SetLights(const LightSet* lights) {
    LightsBlock block;
    if (lights != nullptr) {
        const std::size_t count = std::min(lights->lights.size(), kMaxLights);
        for (std::size_t i = 0; i < count; ++i) {
            const LightSet::Entry& light = lights->lights[i];
            block.position[i] = light.position;
            block.color[i] = {light.color.r, light.color.g, light.color.b, light.range};
            block.direction[i] = {light.direction.x, light.direction.y, light.direction.z, light.spotCosine};
        }
        block.count.x = static_cast<float>(count);
    }
    if (std::memcmp(&block, &lights_, sizeof(block)) != 0) {
        lights_ = block;
        glBindBuffer(GL_UNIFORM_BUFFER, lightsBlock_);
        glBufferData(GL_UNIFORM_BUFFER, sizeof(block), &block, GL_DYNAMIC_DRAW);
    }
}

/// Selects the material's own light map, or else the scene's light map that the renderer refers to.
void GlDevice::FindLightMap(const DrawCall& call) {
    constexpr float kDefaultScale = 2;  // Light maps store half the intensity.
    values_.lightMapScale = 0;
    values_.lightMap = nullptr;
    const PropertyBlock::Data* own = call.Find(lightMapId_);
    if (const auto* slot = own != nullptr ? std::get_if<PropertyBlock::TextureSlot>(own) : nullptr) {
        values_.lightMap = slot->texture.Get();
        const PropertyBlock::Data* decode = call.Find(decodeId_);
        const float* scale = decode != nullptr ? std::get_if<float>(decode) : nullptr;
        values_.lightMapScale = values_.lightMap == nullptr ? 0 : scale != nullptr ? *scale : kDefaultScale;
    } else if (call.renderer != nullptr && call.renderer->lightMapIndex >= 0) {
        const auto& maps = RenderSettings::Current().lightMaps;
        const auto index =
            static_cast<std::size_t>(call.renderer->lightMapIndex);  // 65535 is out of range and means none.
        values_.lightMap = index < maps.size() ? maps[index].Get() : nullptr;
        values_.lightMapScale = values_.lightMap != nullptr ? kDefaultScale : 0;
    }
    if (values_.lightMap != nullptr) {
        values_.lightMapScaleOffset = call.LightMapScaleOffset();
    }
}

void GlDevice::Draw(const DrawCall& call) {
    constexpr float kVisible = 1.0f / 255;  // An opaque mesh below this opacity would still hide what is behind it.
    const float opacity = call.renderer != nullptr ? call.renderer->Opacity() : 1;
    if (call.mesh == nullptr || call.material == nullptr || call.pass == nullptr || opacity < kVisible) {
        return;
    }
    FindLightMap(call);
    ProgramSet& set = ProgramsOf(*call.pass);
    GlProgram* program = ProgramFor(set, call);
    if (program == nullptr) {
        return;
    }
    if (program_ != program) {
        program_ = program;
        glUseProgram(program->Name());
    }
    if (drawsToScreen_) {
        const ShaderPass& pass = *call.pass;
        PrepareScreen(pass.depthWrite || alwaysWritesDepth_ || set.text.oncePerPixel ||
                      pass.depthTest == DepthTest::Greater);
    }
    const Blend blend = call.pass->blend;
    SetStates(*call.pass, blend == Blend::Off && opacity < 1 ? Blend::Alpha : blend,
              Mirrors(call.world) == viewMirrors_, set.text.oncePerPixel);
    if (call.lights != nullptr || call.pass->lit) {
        SetLights(call.lights);
    }
    if (!call.bones.empty() || !call.instances.empty()) {
        values_.instanceData = instanceData_.Upload(call.instances, call.bones);
    }

    values_.world = call.world;
    values_.normalMatrix = NormalMatrix(call.world);
    // With additive or multiplicative blending, fog fades to the colour that leaves the target unchanged.
    values_.fogColor = blend == Blend::Add ? kBlack : blend == Blend::Multiply ? kWhite : fogColor_;
    values_.premultiplied = blend == Blend::Premultiplied ? 1 : 0;
    SetFade(blend, opacity);
    program->Set(call, values_, textures_);
    meshes_.Draw(*call.mesh, call.color, static_cast<GLsizei>(call.instances.size()));
    CheckOperation("Draw");
}

void GlDevice::ShowFrame() {
    screen_.OnFrameEnd();
    PrepareScreen(false);  // The window shows the frame buffer without depth.
    ReportGlErrors("Present");
    context_.Present();
}

void GlDevice::DropTexture(uint32_t handle) {
    textures_.Drop(handle);
    CheckOperation("DropTexture");
}

void GlDevice::DropMesh(uint32_t handle) {
    meshes_.Drop(handle);
    CheckOperation("DropMesh");
}

Image GlDevice::Read(RenderTexture* source, int32_t x, int32_t y, int32_t width, int32_t height) {
    if (width <= 0 || height <= 0) {
        return {};
    }
    if (source != nullptr && source->Format() == PixelFormat::Depth) {
        // OpenGL ES cannot read a depth buffer back, so it is first drawn as grey.
        RenderTexture* gray = RenderTexture::GetTemporary(source->Width(), source->Height());
        Blit(source, gray);
        Image image = Read(gray, x, y, width, height);
        RenderTexture::ReleaseTemporary(gray);
        return image;
    }
    Image image(width, height);
    image.hasAlpha = source != nullptr;
    const Vec2 size = source != nullptr ? Vec2{float(source->Width()), float(source->Height())} : ScreenSize();
    const int32_t left = std::max(x, 0), bottom = std::max(y, 0);
    const int32_t columns = std::min(x + width, static_cast<int32_t>(size.x)) - left;
    const int32_t rows = std::min(y + height, static_cast<int32_t>(size.y)) - bottom;
    if (columns <= 0 || rows <= 0) {
        return image;
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, source != nullptr ? textures_.FrameBuffer(*source) : screen_.FrameBuffer());
    glPixelStorei(GL_PACK_ROW_LENGTH, width);
    GLint type = GL_UNSIGNED_BYTE;
    if (source != nullptr && source->Format() == PixelFormat::HalfRgba) {
        glGetIntegerv(GL_IMPLEMENTATION_COLOR_READ_TYPE, &type);
    }
    if (type == GL_UNSIGNED_BYTE) {
        glReadPixels(left, bottom, columns, rows, GL_RGBA, GL_UNSIGNED_BYTE, image.At(left - x, bottom - y));
    } else {
        std::vector<float> parts(image.pixels.size());
        const std::size_t first = static_cast<std::size_t>(image.At(left - x, bottom - y) - image.pixels.data());
        glReadPixels(left, bottom, columns, rows, GL_RGBA, GL_FLOAT, &parts[first]);
        std::ranges::transform(parts, image.pixels.begin(), [](float part) {
            return static_cast<uint8_t>(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f);
        });
    }
    glPixelStorei(GL_PACK_ROW_LENGTH, 0);
    CheckOperation("Read");
    return image;
}

}  // namespace

GlErrorHandler SetGlErrorHandler(GlErrorHandler handler) {
    return std::exchange(errorHandler, handler);
}

std::unique_ptr<GraphicsDevice> MakeGlDevice(const GlOptions& options) {
    return std::make_unique<GlDevice>(options);
}

}  // namespace runtime
