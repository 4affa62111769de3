/*
 * Keeps a widget's colour, order, material and vertices, and its membership in a panel. Changes
 * mostly just set mChanged or mMoved. Once per frame the panel calls UpdateTransform, which
 * detects movement, and UpdateGeometry then refills, recolours or only transforms the vertices and
 * clears the marks. CreatePanel joins the panel found for the node and RemoveFromPanel leaves it;
 * after a removal, OnUpdate joins again. The final alpha is the product of the alphas up the
 * parents and is cached by frame number, so a change within a frame has to reset that number.
 */
#include "ui/core/UIWidget.h"

#include <algorithm>
#include <limits>

#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Material.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UICacheGeometries.h"
#include "ui/core/panel/UIDrawCall.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIScale.h"

// Size, pivot and anchoring are in UIWidgetLayout.cpp.

template const runtime::Type& runtime::TypeOf<LightQz::UIWidget>();

namespace LightQz {

static const runtime::Described<UIWidget> describedUIWidget;

// Entries made with Field reach the members directly, without the marks that the setters leave,
// while Computed entries with a setter go through it. OnAnimated is therefore bound to
// MarkAsChanged, so that written fields lead to a refill.
void UIWidget::Describe(runtime::TypeInfo<UIWidget>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.UIWidget")
        .Base<UIRect>()
        .Field("mColor", &UIWidget::mColor)
        .Field("mGrayState", &UIWidget::mGrayState)
        .Field("mPivot", &UIWidget::mPivot)
        .Field("mWidth", &UIWidget::mWidth)
        .Field("mHeight", &UIWidget::mHeight)
        .Field("mDepth", &UIWidget::mDepth)
        .Field("mMat", &UIWidget::mMat)
        .Field("nMatId", &UIWidget::nMatId)
        .Field("mAwakeColor", &UIWidget::mAwakeColor)
        .Field("needCalculateBound", &UIWidget::needCalculateBound)
        .Field("isBlankWidgeNode", &UIWidget::isBlankWidgeNode)
        .Field("isRectRender", &UIWidget::isRectRender)
        .Field("autoResizeBoxCollider", &UIWidget::autoResizeBoxCollider)
        .Field("hideIfOffScreen", &UIWidget::hideIfOffScreen)
        .Field("keepAspectRatio", &UIWidget::keepAspectRatio)
        .Field("aspectRatio", &UIWidget::aspectRatio)
        .Field("fillGeometry", &UIWidget::fillGeometry)
        .Field("mDrawRegion", &UIWidget::mDrawRegion)
        .Field("isForceRayHit", &UIWidget::isForceRayHit)
        .Field("m_fUIRootScale", &UIWidget::m_fUIRootScale)
        .Field("m_fUICameraSize", &UIWidget::m_fUICameraSize)
        .Field("m_fTrueCameraSize", &UIWidget::m_fTrueCameraSize)
        .Field("m_fRadius", &UIWidget::m_fRadius)
        .Computed("color", &UIWidget::color, &UIWidget::Setcolor)
        .Computed("grayState", &UIWidget::grayState, &UIWidget::SetgrayState)
        .Computed("width", &UIWidget::width, &UIWidget::Setwidth)
        .Computed("height", &UIWidget::height, &UIWidget::Setheight)
        .Computed("depth", &UIWidget::depth, &UIWidget::Setdepth)
        .Computed("pivot", &UIWidget::pivot, &UIWidget::Setpivot)
        .Computed("drawRegion", &UIWidget::drawRegion, &UIWidget::SetdrawRegion)
        .Computed("isVisible", &UIWidget::isVisible)
        .Message("MakePixelPerfect", &UIWidget::MakePixelPerfect)
        .Message("UpgradeFrom265", &UIWidget::UpgradeFrom265)
        .Message("ResizeCollider", &UIWidget::ResizeCollider)
        .Message("RemoveFromPanel", &UIWidget::RemoveFromPanel)
        .Message("CheckLayer", &UIWidget::CheckLayer)
        .Message("MarkAsChanged", &UIWidget::MarkAsChanged)
        .Message("OnAnimated", &UIWidget::MarkAsChanged)
        .Message("SetDirty", &UIWidget::SetDirty)
        .Message("ClearFontInfo", &UIWidget::ClearFontInfo);
}

// The life cycle.

void UIWidget::Wake() {
    // LoadedColor returns mColor until mHasWoken is set, and this copy from then on.
    mAwakeColor = mColor;
    mHasWoken = true;
}

void UIWidget::OnInit() {
    UIRect::OnInit();
    RemoveFromPanel();
    // Forces UpdateTransform to compute the matrix and report a move, even if the transform has
    // not changed.
    mMoved = true;
    UIRect::Update();
    // This comes after the update, which may still change the size through the anchors.
    if (mResizesColliderOnInit) {
        ResizeCollider();
    }
}

void UIWidget::OnStart() {
    CreatePanel();
    if (m_uiscale != nullptr) {
        _InitScaleInfo();
    }
}

// Tries again in every update until a panel is found, for example after SetMaterial has taken the
// widget out.
void UIWidget::OnUpdate() {
    if (!panel) {
        CreatePanel();
    }
}

void UIWidget::OnPause(bool paused) {
    if (!paused) {
        MarkAsChanged();
    }
}

void UIWidget::OnDisable() {
    RemoveFromPanel();
    UIRect::OnDisable();
}

void UIWidget::OnNodeDestroyed() {
    UICacheGeometries::PushToCatchedGeometries(geometry);
    RemoveFromPanel();
}

// Colour and visibility.

void UIWidget::Setcolor(runtime::Color value) {
    if (value != mColor) {
        // The comparison must precede the assignment. Only a change of alpha concerns the
        // rectangles below, as they multiply with it but do not use the colour.
        const bool alphaChanged = value.a != mColor.a;
        mColor = value;
        Invalidate(alphaChanged);
    }
}

void UIWidget::SetgrayState(bool value) {
    if (value != mGrayState) {
        mChanged = true;
        mGrayState = value;
    }
}

// Unlike Setcolor, this does not set mChanged itself. UpdateGeometry notices the new alpha and may
// get by with recolouring the vertices.
void UIWidget::SetAlpha(float value) {
    if (value != mColor.a) {
        mColor.a = value;
        UpdateAlpha(true);
    }
}

// With an own alpha of 0.5 below a parent whose final alpha is 0.4, the result is 0.2.
float UIWidget::CalculateCumulativeAlpha(int frame) {
    UIRect* above = parent();
    return above != nullptr ? above->CalculateFinalAlpha(frame) * mColor.a : mColor.a;
}

void UIWidget::UpdateFinalAlpha(int frame) {
    // The 0 also reaches the rectangles below, because their product includes this final alpha.
    finalAlpha = mIsInFront ? CalculateCumulativeAlpha(frame) : 0;
}

float UIWidget::CalculateFinalAlpha(int frame) {
    // The value is computed once per frame, however many rectangles below ask for it. UpdateAlpha
    // sets the number to -1 to force a new computation.
    if (mAlphaFrameID != frame) {
        mAlphaFrameID = frame;
        UpdateFinalAlpha(frame);
    }
    return finalAlpha;
}

bool UIWidget::isVisible() const {
    return mIsVisibleByPanel && mIsVisibleByAlpha && mIsInFront && finalAlpha > kMinVisibleAlpha && ActiveAndEnabled();
}

bool UIWidget::UpdateVisibility(bool visibleByAlpha, bool visibleByPanel) {
    // For an animated widget, mIsVisibleByAlpha stays true even if `visibleByAlpha` is false. The
    // next call with false thus differs again, and marks the widget once more.
    if (visibleByAlpha == mIsVisibleByAlpha && visibleByPanel == mIsVisibleByPanel) {
        return false;
    }
    mChanged = true;
    mIsVisibleByPanel = visibleByPanel;
    // Animations write the colour without a setter, so an animated widget must keep checking its alpha every frame.
    mIsVisibleByAlpha = visibleByAlpha || GetNode().GetAbove<runtime::Animator>(true) != nullptr ||
                        GetNode().GetAbove<runtime::ClipPlayer>(true) != nullptr;
    return true;
}

void UIWidget::Invalidate(bool includeChildren) {
    mChanged = true;
    UpdateAlpha(includeChildren);
}

void UIWidget::UpdateAlpha(bool includeChildren) {
    // This happens even without a panel, so that the next CalculateFinalAlpha does not return an
    // outdated value.
    mAlphaFrameID = -1;
    // The rectangles below are not invalidated in this case. CreatePanel makes up for it with
    // Invalidate(true) after joining.
    if (!panel) {
        return;
    }
    // The panel is asked only if clipping or hideIfOffScreen could hide the widget.
    const bool visibleByPanel = (!hideIfOffScreen && !panel->hasCumulativeClipping()) || panel->IsVisibleUIWidget(this);
    const int frame = runtime::Time::FrameNumber();
    UpdateVisibility(CalculateCumulativeAlpha(frame) > kMinVisibleAlpha, visibleByPanel);
    UpdateFinalAlpha(frame);
    if (includeChildren) {
        InvalidateChildren();
    }
}

void UIWidget::MarkAsChanged() {
    // An inactive widget needs no mark, since it has left its panel in OnDisable and CreatePanel
    // invalidates it when it joins again.
    if (WgtTools::GetActiveBehaviour(this)) {
        mChanged = true;
    }
}

void UIWidget::SetDirty() {
    if (drawCall) {
        drawCall->isDirty = true;
    } else if (isVisible() && hasVertices()) {
        CreatePanel();
    }
}

// Order and panel.

void UIWidget::Setdepth(int value) {
    if (value == mDepth) {
        return;
    }
    // The widget leaves under its old depth and joins under the new one, so that the panel can
    // place it by the new value.
    if (panel) {
        panel->RemoveWidget(this);
    }
    mDepth = value;
    if (panel) {
        panel->AddWidget(this);
    }
    _OnDepthChanged();
}

// The panel's depth outweighs the widget's: widget 25 in panel 3 gives 30025. The ranges touch at
// 10000, so widget 10000 in panel 3 equals widget 0 in panel 4. The sum is formed in double,
// because a panel depth of 300000 would already overflow an int; it is then cut to 2147483646.
// Without a panel, the widget's own depth is the result.
int UIWidget::raycastDepth() {
    const UIPanel* owner = CreatePanel();
    // The depth of a popup list's panel exceeds the range, and the hit test skips the largest integer.
    constexpr double kLargest = std::numeric_limits<int32_t>::max() - 1;
    return owner != nullptr ? runtime::ToInt(std::min(owner->depth() * 10000.0 + mDepth, kLargest)) : mDepth;
}

// Returns the current panel, or joins one if the widget has started and is active. Otherwise the
// result is null.
UIPanel* UIWidget::CreatePanel() {
    if (mStarted && !panel && WgtTools::GetActiveBehaviour(this)) {
        panel = UIPanel::Find(&Transform(), true, GetNode().Layer());
        if (panel) {
            // Finding the panel may have built a UI above this widget.
            UIRect::ParentHasChanged();
            // Invalidate must come after `panel` is set, since UpdateAlpha stops early without
            // one. The call above names the base version because the widget's own ParentHasChanged
            // would search for the panel again.
            panel->AddWidget(this);
            CheckLayer();
            Invalidate(true);
        }
    }
    return panel.Get();
}

// A second call finds both references null and does nothing.
void UIWidget::RemoveFromPanel() {
    if (panel) {
        panel->RemoveWidget(this);
    }
    panel = nullptr;
    if (GlobalConfig::s_bMergerUIDrawCall && drawCall) {
        drawCall->RemoveWidget(this);
    }
    drawCall = nullptr;
}

void UIWidget::CheckLayer() {
    if (panel) {
        GetNode().SetLayer(panel->GetNode().Layer());
    }
}

void UIWidget::ParentHasChanged() {
    UIRect::ParentHasChanged();
    // The panel is left only if the search finds another one. RemoveFromPanel has to clear `panel`
    // first, as CreatePanel keeps an existing one.
    if (panel && panel != UIPanel::Find(&Transform(), true, GetNode().Layer())) {
        RemoveFromPanel();
        CreatePanel();
    }
}

// Sorts by depth, then by the material's id, which puts widgets of one depth that share a material
// next to each other. Those without a material come last within their depth.
int UIWidget::PanelCompareFunc(UIWidget* left, UIWidget* right) {
    if (left->mDepth != right->mDepth) {
        return left->mDepth < right->mDepth ? -1 : 1;
    }
    const runtime::Material* leftMaterial = left->GetMaterial();
    const runtime::Material* rightMaterial = right->GetMaterial();
    if (leftMaterial == rightMaterial) {
        return 0;
    }
    if (leftMaterial == nullptr || rightMaterial == nullptr) {
        return leftMaterial == nullptr ? 1 : -1;
    }
    return leftMaterial->Id() < rightMaterial->Id() ? -1 : 1;
}

int UIWidget::FullCompareFunc(UIWidget* left, UIWidget* right) {
    const int byPanel = UIPanel::CompareFunc(left->panel.Get(), right->panel.Get());
    return byPanel != 0 ? byPanel : PanelCompareFunc(left, right);
}

// Material.

runtime::Material* UIWidget::GetMaterial() {
    return mMat.Get();
}

void UIWidget::SetMaterial(runtime::Material* material) {
    if (mMat != material) {
        // The widget leaves while it still has the old material, because PanelCompareFunc sorts by
        // it. It stays out until the next CreatePanel, usually from OnUpdate.
        RemoveFromPanel();
        mMat = material;
        MarkAsChanged();
    }
}

runtime::Texture* UIWidget::GetMainTexture() {
    const runtime::Material* material = GetMaterial();
    return material != nullptr ? material->MainTexture() : nullptr;
}

runtime::Shader* UIWidget::GetShader() {
    const runtime::Material* material = GetMaterial();
    return material != nullptr ? material->Shader() : nullptr;
}

void UIWidget::AddOnRender(const OnRenderCallback& callback) {
    mOnRender.Add(callback);
    // A draw call that already exists must be told now. It gets the single callback CallOnRender,
    // which runs the whole list.
    if (drawCall) {
        WatchRenders(*drawCall);
    }
}

void UIWidget::WatchRenders(UIDrawCall& rendered) {
    if (!mOnRender.Empty()) {
        rendered.RegistOnRenderCallBack(runtime::Bind<&UIWidget::CallOnRender>(this));
    }
}

void UIWidget::StopWatchingRenders(UIDrawCall& rendered) {
    rendered.RemoveOnRenderCallBack(runtime::Bind<&UIWidget::CallOnRender>(this));
}

// Geometry.

void UIWidget::UpdateLocalToPanel(const UIPanel& owner, int frame) {
    const float* m = Transform().World().m;
    // The matrix is stored by columns: the three axes come first, and the translation is in
    // elements 12 to 14.
    mLocalToPanel = AffineProduct(owner.worldToLocal, {m[0], m[1], m[2]}, {m[4], m[5], m[6]}, {m[8], m[9], m[10]},
                                  {m[12], m[13], m[14]});
    mMatrixFrame = frame;
}

// The widget must have a panel. Two opposite corners are compared in the panel's space, so moving
// the panel together with its widgets does not count as a move.
bool UIWidget::UpdateTransform(int frame) {
    constexpr float kMinSquaredMove = 0.000001f;
    const UIPanel& owner = *panel;
    runtime::Transform& transform = Transform();
    if (mMoved || (!owner.widgetsAreStatic && transform.Changed())) {
        transform.SetChanged(false);
        UpdateLocalToPanel(owner, frame);
        const runtime::Vec4 edges = LocalEdges();
        const runtime::Vec3 v0 = mLocalToPanel.AffinePoint({edges.x, edges.y, 0});
        const runtime::Vec3 v1 = mLocalToPanel.AffinePoint({edges.z, edges.w, 0});
        // The limit is a squared distance, so a step of 0.0005 is ignored and one of 0.002 counts.
        // The old corners are replaced only on a real move, which lets small steps add up until
        // they pass the limit.
        if (mMoved || Dot(v0 - mOldV0, v0 - mOldV0) > kMinSquaredMove ||
            Dot(v1 - mOldV1, v1 - mOldV1) > kMinSquaredMove) {
            mMoved = true;
            mOldV0 = v0;
            mOldV1 = v1;
        }
    }
    if (mMoved && onChange) {
        mMatrixFrame = -1;  // The handler may move the node.
        onChange();
    }
    return mMoved || mChanged;
}

// Does the least work that the marks allow: recolouring for a mere fade, a transformation for a
// move, and a refill for anything else. It clears mChanged and mMoved as it goes.
bool UIWidget::UpdateGeometry(int frame) {
    // A handler of this frame may have taken the widget out of its panel, and one in OnFill may still do so.
    const UIPanel* owner = panel.Get();
    if (owner == nullptr) {
        return false;
    }
    const float alpha = CalculateFinalAlpha(frame);
    if (!mIsVisibleByAlpha && alpha > kMinVisibleAlpha) {  // Something above it has faded in.
        mIsVisibleByAlpha = mChanged = true;
    }
    const bool hasFaded = mIsVisibleByAlpha && alpha != mLastAlpha;
    mLastAlpha = alpha;
    // FadeGeometry stands last, so it runs only if there are vertices to recolour and no refill is
    // due. If it returns false, the next line asks for a refill.
    const bool isRecolored =
        hasFaded && !mChanged && fillGeometry && alpha > kMinVisibleAlpha && geometry.hasVertices() && FadeGeometry();
    mChanged = mChanged || (hasFaded && !isRecolored);
    if (!mChanged && !mMoved) {
        mLastChange = GeometryChange::Colors;
        return isRecolored;
    }

    // Must be read before Clear. A widget that had vertices and now has none must still return
    // true, so that the old ones leave the draw call.
    const bool hadVertices = geometry.hasVertices();
    mLastChange = mChanged      ? GeometryChange::Everything
                  : isRecolored ? GeometryChange::PositionsAndColors
                                : GeometryChange::Positions;
    if (mChanged) {
        const bool draws = mIsVisibleByAlpha && alpha > kMinVisibleAlpha && GetShader() != nullptr;
        // With fillGeometry off, the present vertices are kept and only transformed again.
        if (fillGeometry) {
            geometry.Clear();
            if (draws) {
                OnFill(geometry.verts, geometry.uvs, geometry.cols);
            }
        }
        mChanged = false;
        if (!draws) {
            mMoved = false;
            return hadVertices;
        }
        if (!geometry.hasVertices()) {
            return hadVertices;
        }
    }
    mMoved = false;
    if (!geometry.hasVertices()) {
        return false;
    }
    // UpdateTransform skips the matrix if the transform has not changed, and discards it after
    // calling onChange.
    if (mMatrixFrame != frame) {
        UpdateLocalToPanel(*owner, frame);
    }
    geometry.ApplyTransform(mLocalToPanel, owner->generateNormals);
    return true;
}

void UIWidget::CallOnPostFill(UIWidget* widget, int offset, VertexList& verts, UvList& uvs, ColorList& cols) {
    if (onPostFill) {
        onPostFill(widget, offset, verts, uvs, cols);
    }
}

// Scaling with the distance from the camera.

void UIWidget::_InitScaleInfo() {
    m_tran = &Transform();
    m_ptran = WgtTools::ParentOf(Transform());
    m_vOrigPScale = m_ptran ? m_ptran->LocalScale() : runtime::Vec3{1, 1, 1};
    const runtime::Vec3 own = m_tran->LocalScale();
    // An own scale of 2 below a parent scale of 0.5 is remembered as 4. Without a parent, the
    // divisor is 1.
    m_vOrigScale = {own.x / m_vOrigPScale.x, own.y / m_vOrigPScale.y, own.z / m_vOrigPScale.z};
    // m_tran must be set by now, or UpdateAbsSize would merely store the size again and the reset
    // would lose it.
    if (m_fLastAbsSize > 0) {
        UpdateAbsSize(m_fLastAbsSize);
        m_fLastAbsSize = 0;
    }
}

void UIWidget::UpdateAbsSize(float size) {
    // Before _InitScaleInfo has run, the size is only kept, and a later request replaces it.
    // DistanceScale is not reached then, so nothing throws.
    if (!m_tran) {
        m_fLastAbsSize = size;
    } else if (const LQzAttachFontInfo* info = DistanceScale().UpdateAbsSize(size)) {
        _UseInfo(*info);
    }
}

void UIWidget::SetTransformInfo(float rootScale, float uiCameraSize, float trueCameraSize, float radius) {
    m_fUIRootScale = rootScale;
    m_fUICameraSize = uiCameraSize;
    m_fTrueCameraSize = trueCameraSize;
    m_fRadius = radius;
}

// Throws rather than returning null, so the font info methods fail with the widget's name if
// m_uiscale was not created.
UIScale& UIWidget::DistanceScale() const {
    if (m_uiscale == nullptr) {
        throw runtime::NullReferenceError("The widget " + Name() + " does not scale with the distance!");
    }
    return *m_uiscale;
}

void UIWidget::AddFontInfo(const std::shared_ptr<LQzAttachFontInfo>& info) {
    DistanceScale().AddFontInfo(info);
}

void UIWidget::RemoveFontInfo(const std::shared_ptr<LQzAttachFontInfo>& info) {
    DistanceScale().RemoveFontInfo(info);
}

void UIWidget::ClearFontInfo() {
    DistanceScale().ClearFontInfo();
}

// Needs a parent node and a camera size other than 0, which is the initial value of
// m_fUICameraSize. SetTransformInfo has to supply the sizes unless they were loaded as fields.
float UIWidget::_FontSizeToScale() const {
    return m_fUIRootScale / m_fUICameraSize / m_ptran->Scale().x * RenderConfig::CameraHeight;
}

// Needs a parent node too. With a root scale of 0.5, a true camera size of 10 and a parent scale
// of 0.25, the result is 20.
float UIWidget::_UIDisToTrueWorld() const {
    return m_fUIRootScale * m_fTrueCameraSize / m_ptran->Scale().x;
}

}  // namespace LightQz
