#pragma once

#include <vector>

#include "runtime/graphics/Renderer.h"

namespace runtime {

enum class ClearFlags { SkyBox = 1, Color = 2, Depth = 3, Nothing = 4 };

/// Draws the renderers that its mask takes, seen from its node, along the node's z.
class Camera final : public Switchable {
public:
    /// Enabled cameras by depth, then id; a snapshot.
    static std::vector<Camera*> All();
    /// The first of them whose node is tagged "MainCamera", or null.
    static Camera* Main();

    ClearFlags clearFlags = ClearFlags::SkyBox;
    Color background{0.19f, 0.3f, 0.47f, 0};
    uint32_t cullingMask = 0xFFFFFFFF;  // one bit a layer
    float depth = 0;
    float fieldOfView = 60;  // degrees, from top to bottom
    bool orthographic = false;
    float orthographicSize = 5;  // half the height
    float nearClip = 0.3f;
    float farClip = 1000;
    bool hdr = false;  // its image steps get colours brighter than 1 as they are
    // These two are kept for whoever reads them and change nothing: image steps can always read the scene's depth, and
    // pictures have one sample a pixel.
    bool wantsDepthTexture = false;
    bool multisampling = false;

    /// The part of its target that it fills, 0 to 1; or the same in whole pixels.
    Rect Viewport() const { return viewport_; }
    void SetViewport(Rect viewport) { viewport_ = viewport; }
    Rect PixelViewport() const;
    void SetPixelViewport(Rect pixels);
    /// Width by height; follows the viewport until set. 0 follows it again.
    float Aspect() const;
    void SetAspect(float aspect) { aspect_ = aspect; }

    /// Null is the screen.
    RenderTexture* Target() const { return target_.Get(); }
    void SetTarget(RenderTexture* target) { target_ = target; }

    Mat4 Projection() const;
    void SetProjection(const Mat4& projection);  // holds until reset
    void ResetProjection() { hasProjection_ = false; }
    /// World to view space, which looks along -z.
    Mat4 View() const;
    Mat4 CameraToWorld() const;
    /// All settings of the other camera, its target included, but not its place.
    void CopyFrom(const Camera& other);

    // Screen points: pixels from the bottom left, z the distance along the camera's axis. Viewport points: 0 to 1.
    Vec3 WorldToScreen(Vec3 point) const;
    Vec3 ScreenToWorld(Vec3 point) const;
    Vec3 WorldToViewport(Vec3 point) const;
    Vec3 ViewportToWorld(Vec3 point) const;
    Vec3 ScreenToViewport(Vec3 point) const;
    Vec3 ViewportToScreen(Vec3 point) const;
    Ray ScreenRay(Vec2 point) const;
    Ray ViewportRay(Vec2 point) const;

    /// Draws now, also inside another camera's image step. Refuses while this camera is drawing.
    bool Render();
    /// Draws everything with the first pass of this shader.
    bool RenderWith(Shader* replacement);

    DelegateList<void(Camera&)> beforeCull;
    DelegateList<void(Camera&)> afterRender;

    /// Step 11 of the frame: all of them in order.
    static void RenderAll();
    /// The camera whose image steps run now, or null.
    static Camera* InImageSteps();
    /// What this camera drew before its image steps, for them to read while they run.
    RenderTexture* Scene() const { return scene_.Get(); }

    static void Describe(TypeInfo<Camera>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    static std::vector<Camera*>& AllEnabled();
    static bool Before(const Camera* a, const Camera* b);

    bool Draw(Shader* replacement);
    void Collect(class DrawList& list);
    void DrawScene(RenderTexture* target, Rect pixels, Shader* replacement);
    void RunSteps(RenderTexture* target, Rect pixels);
    void CopyBackground(RenderTexture* target, Rect pixels);
    Vec2 TargetSize() const;
    /// In view space, at this distance along the axis.
    Vec3 Unproject(Vec2 viewport, float distance) const;

    Rect viewport_{0, 0, 1, 1};
    float aspect_ = 0;
    Mat4 projection_;
    Ref<RenderTexture> target_;
    Ref<RenderTexture> scene_;
    bool hasProjection_ = false;
    bool rendering_ = false;
    std::vector<class ImageStep*> steps_;  // of the running call
};
void Describe(TypeInfo<ClearFlags>& type);

/// A component on a camera's node that changes the picture after the camera has drawn. The steps run in component
/// order, each one's destination the next one's source.
class ImageStep : public Behaviour {
public:
    /// A null destination is the screen. The source may be written; an unwritten destination stays as it is.
    virtual void DrawImage(RenderTexture& source, RenderTexture* destination) = 0;
    static void Describe(TypeInfo<ImageStep>& type);
};

}  // namespace runtime
