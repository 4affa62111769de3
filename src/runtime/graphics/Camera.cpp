#include "runtime/graphics/Camera.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/scene/LifeCycle.h"

namespace runtime {

static const Described<Camera> describedCamera;
static const Described<ImageStep> describedStep;

namespace {

Camera* stepping = nullptr;
Camera* innermostCamera = nullptr;

}  // namespace

// All cameras ---------------------------------------------------------------------------------------------------

std::vector<Camera*>& Camera::AllEnabled() {
    static std::vector<Camera*>& cameras = *new std::vector<Camera*>;
    return cameras;
}

void Camera::OnEnable() {
    AllEnabled().push_back(this);
}

void Camera::OnDisable() {
    std::erase(AllEnabled(), this);
}

bool Camera::Before(const Camera* a, const Camera* b) {
    return a->depth != b->depth ? a->depth < b->depth : a->Id() < b->Id();
}

std::vector<Camera*> Camera::All() {
    std::vector<Camera*> cameras = AllEnabled();
    std::ranges::sort(cameras, Before);
    return cameras;
}

Camera* Camera::Main() {
    Camera* first = nullptr;
    for (Camera* camera : AllEnabled()) {
        if (camera->GetNode().Tag() == "MainCamera" && (first == nullptr || Before(camera, first))) {
            first = camera;
        }
    }
    return first;
}

bool Camera::AnyDrawsToScreen() {
    return std::ranges::any_of(AllEnabled(), [](const Camera* camera) { return camera->Target() == nullptr; });
}

// View and projection -------------------------------------------------------------------------------------------

Vec2 Camera::TargetSize() const {
    return GraphicsDevice::Current().SizeOf(target_.Get());
}

Rect Camera::PixelViewport() const {
    const Vec2 size = TargetSize();
    // The edges are rounded rather than the size, so that adjacent viewports leave no gap.
    const auto pixel = [](float at) { return static_cast<float>(RoundHalfUp(at)); };
    const float left = pixel(viewport_.x * size.x), bottom = pixel(viewport_.y * size.y);
    return {left, bottom, pixel(viewport_.Right() * size.x) - left, pixel(viewport_.Top() * size.y) - bottom};
}

void Camera::SetPixelViewport(Rect pixels) {
    const Vec2 size = TargetSize();
    if (size.x > 0 && size.y > 0) {
        viewport_ = {pixels.x / size.x, pixels.y / size.y, pixels.width / size.x, pixels.height / size.y};
    }
}

float Camera::Aspect() const {
    const Rect pixels = PixelViewport();
    return aspect_ > 0 ? aspect_ : pixels.width > 0 && pixels.height > 0 ? pixels.width / pixels.height : 1;
}

Mat4 Camera::Projection() const {
    if (hasProjection_) {
        return projection_;
    }
    const float aspect = Aspect();
    if (orthographic) {
        const float width = orthographicSize * aspect;
        return Orthographic(-width, width, -orthographicSize, orthographicSize, nearClip, farClip);
    }
    return Perspective(fieldOfView, aspect, nearClip, farClip);
}

void Camera::SetProjection(const Mat4& projection) {
    projection_ = projection;
    hasProjection_ = true;
}

Mat4 Camera::CameraToWorld() const {
    return Trs(Transform().Position(), Transform().Rotation(), {1, 1, -1});
}

Mat4 Camera::View() const {
    return Inverse(CameraToWorld());
}

void Camera::CopyFrom(const Camera& other) {
    clearFlags = other.clearFlags;
    background = other.background;
    cullingMask = other.cullingMask;
    depth = other.depth;
    fieldOfView = other.fieldOfView;
    orthographic = other.orthographic;
    orthographicSize = other.orthographicSize;
    nearClip = other.nearClip;
    farClip = other.farClip;
    hdr = other.hdr;
    alwaysWritesDepth = other.alwaysWritesDepth;
    wantsDepthTexture = other.wantsDepthTexture;
    multisampling = other.multisampling;
    viewport_ = other.viewport_;
    aspect_ = other.aspect_;
    projection_ = other.projection_;
    hasProjection_ = other.hasProjection_;
    target_ = other.target_;
}

// Coordinates ---------------------------------------------------------------------------------------------------

Vec3 Camera::WorldToViewport(Vec3 point) const {
    const Vec3 seen = View().AffinePoint(point);
    const Vec4 clip = Projection() * Vec4{seen.x, seen.y, seen.z, 1};
    const float scale = clip.w != 0 ? 0.5f / clip.w : 0;
    return {clip.x * scale + 0.5f, clip.y * scale + 0.5f, -seen.z};
}

Vec3 Camera::Unproject(Vec2 viewport, float distance) const {
    // With z known, any projection gives two linear equations for x and y.
    const Mat4 p = Projection();
    const float z = -distance;
    const float u = viewport.x * 2 - 1, v = viewport.y * 2 - 1;
    const float w = p.At(3, 2) * z + p.At(3, 3);
    const float a = p.At(0, 0) - u * p.At(3, 0), b = p.At(0, 1) - u * p.At(3, 1);
    const float c = p.At(1, 0) - v * p.At(3, 0), d = p.At(1, 1) - v * p.At(3, 1);
    const float e = u * w - (p.At(0, 2) * z + p.At(0, 3)), f = v * w - (p.At(1, 2) * z + p.At(1, 3));
    const float determinant = a * d - b * c;
    return determinant != 0 ? Vec3{(e * d - b * f) / determinant, (a * f - e * c) / determinant, z} : Vec3{0, 0, z};
}

Vec3 Camera::ViewportToWorld(Vec3 point) const {
    return CameraToWorld().AffinePoint(Unproject({point.x, point.y}, point.z));
}

Vec3 Camera::ScreenToViewport(Vec3 point) const {
    const Rect pixels = PixelViewport();
    return {pixels.width != 0 ? (point.x - pixels.x) / pixels.width : 0,
            pixels.height != 0 ? (point.y - pixels.y) / pixels.height : 0, point.z};
}

Vec3 Camera::ViewportToScreen(Vec3 point) const {
    const Rect pixels = PixelViewport();
    return {pixels.x + point.x * pixels.width, pixels.y + point.y * pixels.height, point.z};
}

Vec3 Camera::WorldToScreen(Vec3 point) const {
    return ViewportToScreen(WorldToViewport(point));
}

Vec3 Camera::ScreenToWorld(Vec3 point) const {
    return ViewportToWorld(ScreenToViewport(point));
}

Ray Camera::ViewportRay(Vec2 point) const {
    const Vec3 near = Unproject(point, nearClip);
    const Vec3 further = Unproject(point, nearClip + 1);
    const Mat4 toWorld = CameraToWorld();
    return {toWorld.AffinePoint(near), Normalize(toWorld.Direction(further - near))};
}

Ray Camera::ScreenRay(Vec2 point) const {
    const Vec3 viewport = ScreenToViewport({point.x, point.y, 0});
    return ViewportRay({viewport.x, viewport.y});
}

// Drawing -------------------------------------------------------------------------------------------------------

bool Camera::Render() {
    return RenderWith({});
}

bool Camera::RenderWith(const ChoosePass& replacement) {
    if (rendering_) {
        Log::Warning("The camera \"" + Name() + "\" was asked to draw while it draws!");
        return false;
    }
    struct Running {
        explicit Running(Camera& camera) : camera(camera), outer(std::exchange(innermostCamera, &camera)) {
            camera.rendering_ = true;
        }
        ~Running() {
            innermostCamera = outer;
            camera.rendering_ = false;
            RenderTexture::ReleaseTemporary(camera.scene_.Get());
            camera.scene_ = nullptr;
        }
        Camera& camera;
        Camera* outer;
    } running(*this);

    LifeCycle::Guard(*this, [this] { beforeCull(*this); });
    const Rect pixels = PixelViewport();
    if (!Object::LifeOf(this).alive || !(pixels.width >= 1 && pixels.height >= 1)) {
        return true;
    }
    MeasureVelocity();
    steps_.clear();
    for (Component* component : GetNode().Components()) {
        if (component != nullptr && TypeOf<ImageStep>().Matches(component)) {
            auto* step = static_cast<ImageStep*>(component);
            if (step->ActiveAndEnabled()) {
                steps_.push_back(step);
            }
        }
    }

    const Ref<RenderTexture> target = target_;  // A copy, because handlers may change the target.
    if (steps_.empty()) {
        DrawScene(target.Get(), pixels, replacement);
        LifeCycle::Guard(*this, [this] { afterRender(*this); });
        return true;
    }
    scene_ = RenderTexture::GetTemporary(static_cast<int32_t>(pixels.width), static_cast<int32_t>(pixels.height), true,
                                         hdr      ? PixelFormat::HalfRgba
                                         : target ? target->Format()
                                                  : PixelFormat::Rgba32);
    if (clearFlags == ClearFlags::Depth || clearFlags == ClearFlags::Nothing) {
        CopyBackground(target.Get(), pixels);
    }
    // The scene texture replaces the target, so it must use the target's depth buffer if that is borrowed or not
    // cleared.
    RenderTexture* depthFrom = target ? target->DepthFrom() : nullptr;
    if (depthFrom == nullptr && clearFlags == ClearFlags::Nothing) {
        depthFrom = target.Get();
    }
    if (depthFrom != nullptr && depthFrom->HasDepth() && depthFrom->Width() == scene_->Width() &&
        depthFrom->Height() == scene_->Height()) {
        scene_->SetDepthFrom(depthFrom);
    }
    DrawScene(scene_.Get(), {0, 0, float(scene_->Width()), float(scene_->Height())}, replacement);
    LifeCycle::Guard(*this, [this] { afterRender(*this); });
    if (scene_) {  // A handler may have destroyed it.
        RunSteps(target.Get(), pixels);
    }
    return true;
}

/// Copies the target's content into the scene texture, for a camera that does not clear the colour.
void Camera::CopyBackground(RenderTexture* target, Rect pixels) {
    GraphicsDevice& device = GraphicsDevice::Current();
    if (target != nullptr && target->Width() == scene_->Width() && target->Height() == scene_->Height()) {
        Blit(target, scene_.Get());
    } else {
        // The screen, or a part of a texture, can only be copied through main memory.
        Texture2D* copy = Texture2D::From(device.Read(
            target, static_cast<int32_t>(pixels.x), static_cast<int32_t>(pixels.y), scene_->Width(), scene_->Height()));
        Blit(copy, scene_.Get());
        Destroy(copy);
    }
    device.Clear(false, true, {});  // The pooled texture still has the depth of its previous use.
}

void Camera::RunSteps(RenderTexture* target, Rect pixels) {
    struct Outer {
        Camera* camera = stepping;
        ~Outer() { stepping = camera; }
    } outer;
    stepping = this;

    const Vec2 size = GraphicsDevice::Current().SizeOf(target);
    const bool whole = pixels == Rect{0, 0, size.x, size.y};
    // A handler or a step may destroy the target. Drawing into it would make the device allocate it again.
    const auto targetExists = [target] { return target == nullptr || Object::LifeOf(target).alive; };
    RenderTexture* const scene = scene_.Get();
    RenderTexture* source = scene;
    for (std::size_t i = 0; i < steps_.size() && targetExists(); ++i) {
        const bool last = i + 1 == steps_.size();
        RenderTexture* destination =
            last && whole ? target
                          : RenderTexture::GetTemporary(source->Width(), source->Height(), false, source->Format());
        bool done = false;
        if (steps_[i]->ActiveAndEnabled()) {  // An earlier step may have disabled it.
            LifeCycle::Guard(*steps_[i], [&] {
                steps_[i]->DrawImage(*source, destination);
                done = true;
            });
        }
        if (!done) {
            Blit(source, destination);
        }
        if (source != scene) {
            RenderTexture::ReleaseTemporary(source);
        }
        source = destination;
    }
    if (!whole && targetExists()) {
        BlitInto(source, target, pixels);
    }
    if (source != scene && source != target) {
        RenderTexture::ReleaseTemporary(source);
    }
}

void Camera::MeasureVelocity() {
    const double now = Time::UnscaledNow();
    if (now != lastRenderTime_) {
        const Vec3 position = Transform().Position();
        velocity_ =
            lastRenderTime_ < 0 ? Vec3() : (position - lastPosition_) / static_cast<float>(now - lastRenderTime_);
        lastPosition_ = position;
        lastRenderTime_ = now;
    }
}

Camera* Camera::Rendering() {
    return innermostCamera;
}

Camera* Camera::InImageSteps() {
    return stepping;
}

// Descriptions --------------------------------------------------------------------------------------------------

void Describe(TypeInfo<ClearFlags>& type) {
    type.Name("NativeEngine.CameraClearFlags")
        .Value("Skybox", ClearFlags::SkyBox)
        .Value("SolidColor", ClearFlags::Color)
        .Value("Depth", ClearFlags::Depth)
        .Value("Nothing", ClearFlags::Nothing);
}

void Camera::Describe(TypeInfo<Camera>& type) {
    type.Name("NativeEngine.Camera")
        .Base<Switchable>()
        .Field("clearFlags", &Camera::clearFlags)
        .Field("backgroundColor", &Camera::background)
        .Field("cullingMask", &Camera::cullingMask)
        .Field("depth", &Camera::depth)
        .Field("fieldOfView", &Camera::fieldOfView)
        .Field("orthographic", &Camera::orthographic)
        .Field("orthographicSize", &Camera::orthographicSize)
        .Field("nearClipPlane", &Camera::nearClip)
        .Field("farClipPlane", &Camera::farClip)
        .Field("hdr", &Camera::hdr)
        .Field("wantsDepthTexture", &Camera::wantsDepthTexture)
        .Field("multisampling", &Camera::multisampling)
        .Field("rect", &Camera::viewport_)
        .Field("targetTexture", &Camera::target_);
}

void ImageStep::Describe(TypeInfo<ImageStep>& type) {
    type.Name("NativeEngine.ImageStep").Base<Behaviour>();
}

}  // namespace runtime
