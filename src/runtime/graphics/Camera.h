#pragma once

#include <vector>

#include "runtime/graphics/Renderer.h"

namespace runtime {

enum class ClearFlags { SkyBox = 1, Color = 2, Depth = 3, Nothing = 4 };

/// Draws the renderers whose layer is in its culling mask, looking along its node's z axis. The frame loop renders all
/// enabled cameras.
class Camera final : public Switchable {
public:
    /// A snapshot of the enabled cameras, ordered by depth and then by id.
    static std::vector<Camera*> All();
    /// The first enabled camera whose node is tagged "MainCamera", or null.
    static Camera* Main();
    /// Whether any enabled camera has the screen as its target.
    static bool AnyDrawsToScreen();

    ClearFlags clearFlags = ClearFlags::SkyBox;
    Color background{0.19f, 0.3f, 0.47f, 0};
    uint32_t cullingMask = 0xFFFFFFFF;  // One bit for each layer.
    float depth = 0;
    float fieldOfView = 60;  // The vertical angle in degrees.
    bool orthographic = false;
    float orthographicSize = 5;  // Half the visible height.
    float nearClip = 0.3f;
    float farClip = 1000;
    bool hdr = false;  // If true, image steps receive colours above 1 unclamped.
    /// If true, transparent objects write depth too, so that image steps can tell how far away they are.
    bool alwaysWritesDepth = false;
    // These two are only stored. Image steps can always read the scene's depth, and there is no multisampling.
    bool wantsDepthTexture = false;
    bool multisampling = false;

    /// The area of the target that the camera draws into, as fractions from 0 to 1 or in whole pixels.
    Rect Viewport() const { return viewport_; }
    void SetViewport(Rect viewport) { viewport_ = viewport; }
    Rect PixelViewport() const;
    void SetPixelViewport(Rect pixels);
    /// Width divided by height. It follows the viewport unless a value above 0 is set.
    float Aspect() const;
    void SetAspect(float aspect) { aspect_ = aspect; }

    /// Null is the screen.
    RenderTexture* Target() const { return target_.Get(); }
    void SetTarget(RenderTexture* target) { target_ = target; }

    Mat4 Projection() const;
    void SetProjection(const Mat4& projection);  // It applies until `ResetProjection`.
    void ResetProjection() { hasProjection_ = false; }
    /// The matrix from world space to view space, in which the camera looks along -z.
    Mat4 View() const;
    Mat4 CameraToWorld() const;
    /// Copies all settings of the other camera, including the target, but not its transform.
    void CopyFrom(const Camera& other);

    // Screen points are in pixels from the bottom left, and viewport points run from 0 to 1. In both, z is the distance
    // along the camera's axis.
    Vec3 WorldToScreen(Vec3 point) const;
    Vec3 ScreenToWorld(Vec3 point) const;
    Vec3 WorldToViewport(Vec3 point) const;
    Vec3 ViewportToWorld(Vec3 point) const;
    Vec3 ScreenToViewport(Vec3 point) const;
    Vec3 ViewportToScreen(Vec3 point) const;
    Ray ScreenRay(Vec2 point) const;
    Ray ViewportRay(Vec2 point) const;

    /// Renders immediately, even inside another camera's image step. Returns false if this camera is already rendering.
    bool Render();
    /// Returns the one pass that a material is drawn with, or null to leave its objects out.
    using ChoosePass = Delegate<const ShaderPass*(const Material&)>;
    /// Renders immediately with replacement passes, and without the sky box.
    bool RenderWith(const ChoosePass& replacement);

    DelegateList<void(Camera&)> beforeCull;
    DelegateList<void(Camera&)> afterRender;

    /// Renders all enabled cameras in order, or only those that render to a texture. The frame loop calls it.
    static void RenderAll(bool withScreen = true);
    /// The camera that is rendering, or null. If one renders inside another's callback, it is the inner one.
    static Camera* Rendering();
    /// The velocity in world space between the last two frames in which this camera rendered.
    Vec3 Velocity() const { return velocity_; }
    /// The camera whose image steps are running, or null.
    static Camera* InImageSteps();
    /// The image that this camera drew before its image steps. It is valid only while they run.
    RenderTexture* Scene() const { return scene_.Get(); }

    static void Describe(TypeInfo<Camera>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    static std::vector<Camera*>& AllEnabled();
    static bool Before(const Camera* a, const Camera* b);

    void MeasureVelocity();
    void Collect(class DrawList& list);
    void DrawScene(RenderTexture* target, Rect pixels, const ChoosePass& replacement);
    void RunSteps(RenderTexture* target, Rect pixels);
    void CopyBackground(RenderTexture* target, Rect pixels);
    Vec2 TargetSize() const;
    /// The point in view space that lies at this viewport position and this distance along the axis.
    Vec3 Unproject(Vec2 viewport, float distance) const;

    Rect viewport_{0, 0, 1, 1};
    float aspect_ = 0;
    Mat4 projection_;
    Ref<RenderTexture> target_;
    Ref<RenderTexture> scene_;
    Vec3 velocity_;
    Vec3 lastPosition_;
    double lastRenderTime_ = -1;  // Negative before the first render.
    bool hasProjection_ = false;
    bool rendering_ = false;
    std::vector<class ImageStep*> steps_;  // The enabled image steps of the current render.
};
void Describe(TypeInfo<ClearFlags>& type);

/// A component on a camera's node that post-processes the camera's image. Steps run in component order, and each
/// step's destination is the next step's source.
class ImageStep : public Behaviour {
public:
    /// A null destination is the screen. The step may overwrite the source. If it does not write the destination, that
    /// keeps its previous content.
    virtual void DrawImage(RenderTexture& source, RenderTexture* destination) = 0;
    static void Describe(TypeInfo<ImageStep>& type);
};

}  // namespace runtime
