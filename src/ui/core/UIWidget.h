#pragma once

#include <memory>

#include "runtime/core/Delegate.h"
#include "runtime/math/Shapes.h"
#include "ui/core/UIGeometry.h"
#include "ui/core/UIRect.h"
#include "ui/core/WgtMath.h"

namespace runtime {
class Material;
class Shader;
class Texture;
}  // namespace runtime

namespace LightQz {

class LQzAttachFontInfo;
class UIDrawCall;
class UIPanel;
class UIScale;
class UIWidget;

using OnDimensionsChanged = runtime::Delegate<void()>;
using OnPostFillCallback = runtime::Delegate<void(UIWidget*, int offset, VertexList&, UvList&, ColorList&)>;
using OnRenderCallback = runtime::Delegate<void(runtime::Material*)>;
using HitCheck = runtime::Delegate<bool(runtime::Vec3 worldPosition)>;

/// Base of every UI element that draws: a rectangle with colour, pivot, size in pixels and depth. Subclasses produce
/// their vertices in OnFill. Setters only mark the widget; its panel rebuilds the geometry once per frame.
class UIWidget : public UIRect {
public:
    enum class GeometryChange : uint8_t { Everything, Positions, Colors, PositionsAndColors };

    /// A widget whose final alpha is at most this is not drawn.
    static constexpr float kMinVisibleAlpha = 0.001f;

    // Colour and visibility.
    runtime::Color color() const { return mColor; }
    void Setcolor(runtime::Color value);
    /// The colour from before the widget was first shown. Until then, it is the current one.
    runtime::Color LoadedColor() const { return mHasWoken ? mAwakeColor : mColor; }
    bool grayState() const { return mGrayState; }
    void SetgrayState(bool value);
    float GetAlpha() const override { return mColor.a; }
    void SetAlpha(float value) override;
    float CalculateFinalAlpha(int frame) override;
    float CalculateCumulativeAlpha(int frame);
    virtual bool isVisible() const;
    /// Returns whether anything changed.
    bool UpdateVisibility(bool visibleByAlpha, bool visibleByPanel);

    // Size and pivot.
    int width() const { return mWidth; }
    void Setwidth(int value);
    int height() const { return mHeight; }
    void Setheight(int value);
    void SetDimensions(int newWidth, int newHeight);
    UIEnum::ePivot pivot() const { return mPivot; }
    /// Moves the node so that the drawn rectangle stays where it is.
    void Setpivot(UIEnum::ePivot value);
    UIEnum::ePivot rawPivot() const { return mPivot; }
    void SetrawPivot(UIEnum::ePivot value);
    runtime::Vec2 pivotOffset() const { return WgtMath::GetPivotOffset(mPivot); }
    runtime::Vec4 drawRegion() const { return mDrawRegion; }
    void SetdrawRegion(runtime::Vec4 value);
    runtime::Vec2 relativeSize() const { return {1, 1}; }
    runtime::Vec3 localCenter();
    runtime::Vec3 worldCenter();
    Quad GetLocalCorners() override;
    Quad GetWorldCorners() override;
    Quad GetSides(runtime::Transform* relativeTo) override;
    void SetRect(float x, float y, float newWidth, float newHeight) override;
    virtual runtime::Vec2 GetLocalSize();
    /// Returns left, bottom, right and top of the drawn area in local space.
    virtual runtime::Vec4 GetDrawingDimensions();
    virtual int GetMinWidth() { return 2; }
    virtual int GetMinHeight() { return 2; }
    virtual runtime::Vec4 GetBorder() { return {}; }
    virtual void SetBorder(runtime::Vec4 /*border*/) {}
    virtual void MakePixelPerfect();
    virtual void UpgradeFrom265();
    runtime::Bounds CalculateBounds(runtime::Transform* relativeParent);
    bool hasBoxCollider() const;
    /// Fits the node's collider to the widget. If the widget is inactive, that happens when it is shown.
    void ResizeCollider();

    // Order and panel.
    int depth() const { return mDepth; }
    void Setdepth(int value);
    int raycastDepth();
    UIPanel* CreatePanel();
    void RemoveFromPanel();
    void CheckLayer();
    void ParentHasChanged() override;
    virtual void SetOrigSortingOrder(int /*order*/) {}
    static int PanelCompareFunc(UIWidget* left, UIWidget* right);
    static int FullCompareFunc(UIWidget* left, UIWidget* right);

    // Material.
    virtual runtime::Material* GetMaterial();
    virtual void SetMaterial(runtime::Material* material);
    virtual runtime::Texture* GetMainTexture();
    virtual void SetMainTexture(runtime::Texture* /*texture*/) {}
    virtual runtime::Texture* GetAlphaTexture() { return nullptr; }
    virtual void SetAlphaTexture(runtime::Texture* /*texture*/) {}
    virtual runtime::Shader* GetShader();
    virtual void SetShader(runtime::Shader* /*shader*/) {}
    /// The callback runs before each render of the widget's draw call.
    void AddOnRender(const OnRenderCallback& callback);
    void RemoveOnRender(const OnRenderCallback& callback) { mOnRender.Remove(callback); }
    /// Makes the draw call run the widget's callbacks, if there are any.
    void WatchRenders(UIDrawCall& rendered);
    void StopWatchingRenders(UIDrawCall& rendered);

    // Geometry.
    void Invalidate(bool includeChildren) override;
    virtual void MarkAsChanged();
    void SetDirty();
    virtual bool hasVertices() const { return geometry.hasVertices(); }
    int GetVertsNum() const { return static_cast<int>(geometry.verts.size()); }
    /// Returns whether the widget moved or changed. Its panel calls it once per frame.
    bool UpdateTransform(int frame);
    /// Refills or transforms the geometry as needed, and returns whether its vertices in the draw call are outdated.
    bool UpdateGeometry(int frame);
    /// What `UpdateGeometry` has written, if it has returned true.
    GeometryChange LastChange() const { return mLastChange; }
    /// Appends the widget's vertices in local space.
    virtual void OnFill(VertexList& /*verts*/, UvList& /*uvs*/, ColorList& /*cols*/) {}
    void CallOnPostFill(UIWidget* widget, int offset, VertexList& verts, UvList& uvs, ColorList& cols);

    // Scaling with the distance from the camera.
    virtual void UpdateAbsSize(float size);
    virtual void SetTransformInfo(float rootScale, float uiCameraSize, float trueCameraSize, float radius);
    // These need `m_uiscale`, which the subclasses that scale with the distance create.
    void AddFontInfo(const std::shared_ptr<LQzAttachFontInfo>& info);
    void RemoveFontInfo(const std::shared_ptr<LQzAttachFontInfo>& info);
    void ClearFontInfo();

    void OnPause(bool paused) override;
    static void Describe(runtime::TypeInfo<UIWidget>& type);

    runtime::Ref<UIPanel> panel;
    /// Valid only while the draw call's panel is this widget's.
    runtime::Ref<UIDrawCall> drawCall;
    /// The widget's vertices in the draw call.
    uint32_t firstVertex = 0, drawnVertices = 0;
    bool hideIfOffScreen = false;

private:
    float mLastAlpha = 0;
    int mMatrixFrame = -1;
    int mAlphaFrameID = -1;
    bool mIsVisibleByAlpha = true;
    bool mIsVisibleByPanel = true;
    bool mIsInFront = true;
    GeometryChange mLastChange = GeometryChange::Everything;

protected:
    bool mMoved = false;
    UIEnum::ePivot mPivot = UIEnum::ePivot::eCenter;
    int mWidth = 100;
    int mHeight = 100;
    runtime::Color mColor{1, 1, 1, 1};
    runtime::Ref<runtime::Material> mMat;

public:
    OnDimensionsChanged onChange;
    UIGeometry geometry;

private:
    runtime::Vec3 mOldV0, mOldV1;
    runtime::Mat4 mLocalToPanel;

public:
    OnPostFillCallback onPostFill;
    HitCheck hitCheck;
    std::shared_ptr<UIScale> m_uiscale;
    /// The colour that the widget had when it woke.
    runtime::Color mAwakeColor{1, 1, 1, 1};
    UIEnum::eAspectRatioSource keepAspectRatio = UIEnum::eAspectRatioSource::eFree;
    float aspectRatio = 1;
    int nMatId = -1;
    int panelIndex = -1;
    int mMergerIndex = -1;
    bool needCalculateBound = true;
    /// Panels never list such a widget.
    bool isBlankWidgeNode = false;
    /// Whether the vertices form quads; otherwise they form groups of six.
    bool isRectRender = true;
    bool autoResizeBoxCollider = false;
    bool fillGeometry = true;
    bool isForceRayHit = false;

protected:
    void Wake() override;
    void OnDisable() override;
    void OnNodeDestroyed() override;
    void OnInit() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnAnchor() override;
    /// Returns left, bottom, right and top of the whole rectangle in local space.
    runtime::Vec4 LocalEdges() const {
        const runtime::Vec2 offset = pivotOffset();
        const auto w = static_cast<float>(mWidth), h = static_cast<float>(mHeight);
        return {-offset.x * w, -offset.y * h, w - offset.x * w, h - offset.y * h};
    }

    /// Writes only the colours of the vertices, after the final alpha has changed. Returns false if the widget has to
    /// be filled instead.
    virtual bool FadeGeometry() { return false; }
    virtual void _OnDepthChanged() {}
    /// Applies the step that `m_uiscale` chose for the current distance.
    virtual void _UseInfo(const LQzAttachFontInfo& /*info*/) {}
    /// Remembers the scales of the node and its parent, and applies a size that was requested before.
    void _InitScaleInfo();
    float _FontSizeToScale() const;
    float _UIDisToTrueWorld() const;

    runtime::Vec4 mDrawRegion{0, 0, 1, 1};
    int mDepth = 0;
    bool mGrayState = false;

    runtime::Ref<runtime::Transform> m_tran, m_ptran;
    runtime::Vec3 m_vOrigScale, m_vOrigPScale;
    float m_fLastAbsSize = 0;
    float m_fUIRootScale = 0;
    float m_fUICameraSize = 0;
    float m_fTrueCameraSize = 0;
    float m_fRadius = 2;

private:
    void CallOnRender(runtime::Material* material) { mOnRender(material); }
    void UpdateFinalAlpha(int frame);
    /// Brings the final alpha and the visibility up to date, and invalidates the rectangles below if that is wanted.
    void UpdateAlpha(bool includeChildren);
    /// Fits the collider to a new size, pivot or draw region, and marks the widget.
    void OnShapeChanged();
    void UpdateLocalToPanel(const UIPanel& owner, int frame);
    UIScale& DistanceScale() const;

    runtime::DelegateList<void(runtime::Material*)> mOnRender;
    bool mResizesColliderOnInit = false;
    bool mHasWoken = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIWidget>();
