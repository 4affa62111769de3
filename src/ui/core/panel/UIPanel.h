#pragma once

#include <vector>

#include "ui/core/UIWidget.h"

namespace runtime {
class MeshFilter;
class MeshRenderer;
class Texture2D;
}  // namespace runtime

namespace LightQz {

class UIBlankWidget;
struct UISurface;

using OnCreateDrawCall = runtime::Delegate<void(UIDrawCall*, runtime::MeshFilter*, runtime::MeshRenderer*)>;
using OnGeometryUpdated = runtime::Delegate<void()>;
using OnClippingMoved = runtime::Delegate<void(UIPanel*)>;
using OnCreateMaterial = runtime::Delegate<runtime::Material*(UIWidget*, runtime::Material*)>;

/// Draws the widgets below it: it sorts them by depth, cuts the list into runs that share a material and gives each run
/// to a draw call. It can clip them to a region. The first panel whose LateUpdate runs does the work of all panels.
class UIPanel : public UIRect {
public:
    /// Every enabled panel, in drawing order.
    static std::vector<runtime::Ref<UIPanel>>& list();
    /// Returns the nearest panel at or above the transform, and optionally creates a UI if there is none.
    static UIPanel* Find(runtime::Transform* transform, bool createIfMissing, int layer);
    static int nextUnusedDepth();
    /// Orders panels by depth, and those of equal depth by instance id.
    static int CompareFunc(const UIPanel* a, const UIPanel* b);

    // Order and alpha.
    int depth() const { return mDepth; }
    /// Gives the panel another depth of its own, so that it no longer counts as raised.
    void Setdepth(int value);
    void SetDepth(int value, bool sort);
    /// Sets the depth for the stacking of views, and adds the difference to `raisedBy`.
    void RaiseTo(int value, bool sort);
    /// How far the panel has been raised above the depth that its template or a script gave it.
    int raisedBy() const { return mRaisedBy; }
    /// The sorting order of the draw calls. With 0, they get the index of the panel in `list`.
    int sortingOrder() const { return mSortingOrder; }
    void SetsortingOrder(int value);
    float GetAlpha() const override { return mAlpha; }
    void SetAlpha(float value) override;
    float CalculateFinalAlpha(int frame) override;
    UIPanel* parentPanel() const;
    void ParentHasChanged() override;

    // Clipping. A region is the centre's x and y, the width and the height.
    UIEnum::eClipping clipping() const { return mClipping; }
    void Setclipping(UIEnum::eClipping value);
    runtime::Texture2D* clipTexture() const;
    void SetclipTexture(runtime::Texture2D* value);
    runtime::Vec4 baseClipRegion() const { return mClipRange; }
    void SetbaseClipRegion(runtime::Vec4 value);
    runtime::Vec4 clipRange() const { return mClipRange; }
    void SetclipRange(runtime::Vec4 value) { SetbaseClipRegion(value); }
    /// The base region moved by the clip offset, or the screen if the panel uses no region.
    runtime::Vec4 finalClipRegion() const;
    runtime::Vec2 clipOffset() const { return mClipOffset; }
    void SetclipOffset(runtime::Vec2 value);
    /// Moves the node to a local position and the clip offset the other way, so that the clip region stays where it is
    /// on the screen. A coordinate that is not finite is ignored, because no later movement could lead back from it.
    void ScrollTo(runtime::Vec3 position);
    runtime::Vec2 clipSoftness() const { return mClipSoftness; }
    void SetclipSoftness(runtime::Vec2 value) { mClipSoftness = value; }
    /// The number of clipping panels from this one upwards.
    int clipCount() const;
    bool hasClipping() const {
        return mClipping == UIEnum::eClipping::eSoftClip || mClipping == UIEnum::eClipping::eTextureMask;
    }
    bool hasCumulativeClipping() const { return clipCount() != 0; }
    bool clipsChildren() const { return hasCumulativeClipping(); }
    /// Makes this panel and those below it test the visibility of all their widgets again.
    void InvalidateClipping();
    /// Returns whether the box around the corners touches the clip rectangle.
    bool IsVisible(const Quad& worldCorners);
    bool IsVisibleWorldPos(runtime::Vec3 position);
    /// Tests the widget against this panel and every clipping panel above it.
    bool IsVisibleUIWidget(UIWidget* widget);
    /// Returns whether the widget belongs to this panel, or to one that is reached from it through clipped panels.
    bool Affects(const UIWidget* widget) const;

    // The area.
    runtime::Vec2 GetViewSize() const;
    float width() const { return GetViewSize().x; }
    float height() const { return GetViewSize().y; }
    bool halfPixelOffset() const { return false; }
    /// Whether an orthographic camera draws the panel.
    bool usedForUI();
    bool GetCanBeAnchored() const override { return UsesRegion(); }
    Quad GetLocalCorners() override;
    Quad GetWorldCorners() override;
    Quad GetSides(runtime::Transform* relativeTo) override;
    void SetRect(float x, float y, float newWidth, float newHeight) override;
    /// Returns the offset that moves a rectangle into the region.
    virtual runtime::Vec3 CalculateConstrainOffset(runtime::Vec2 min, runtime::Vec2 max);
    /// The same for a rectangle in panel space. The region of a panel without clipping is the screen in pixels.
    runtime::Vec3 OffsetIntoView(runtime::Vec2 min, runtime::Vec2 max);
    /// Returns whether the target, whose bounds are given in panel space, was outside the region.
    bool ConstrainTargetToBounds(runtime::Transform* target, runtime::Bounds& bounds, bool immediate);
    bool ConstrainTargetToBoundsTransform(runtime::Transform* target, bool immediate);

    // Widgets and draw calls.
    void AddWidget(UIWidget* widget);
    void RemoveWidget(UIWidget* widget);
    void SortWidgets();
    /// Attaches the widget to the draw call that covers its depth, or requests a full build if that one does not fit.
    UIDrawCall* FindDrawCall(UIWidget* widget);
    /// Refills one draw call. Returns false if it ended up empty.
    bool FillDrawCall(UIDrawCall* drawCall);
    /// Places the draw calls and gives them their render queues, sorting order and flags.
    void UpdateDrawCalls(int sortOrder);
    void RebuildAllDrawCalls() { mRebuild = true; }
    /// Whether the next update builds all draw calls anew.
    bool MRebuild() const { return mRebuild; }
    void SetMRebuild(bool value) { mRebuild = value; }
    /// Rebuilds this panel's draw calls and updates all panels at once.
    void Refresh();
    void SetDirty();
    /// The scroll view on this node updates its bars in the next update.
    void UpdateScrollView() { mUpdateScroll = true; }
    void Invalidate(bool includeChildren) override;

    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<UIPanel>& type);

    /// Whether draw calls and effect slots share one numbering, with sorting groups on the draw calls.
    static inline bool s_bUseExSortingModel = false;

    /// In drawing order once per frame. Until then, removed widgets leave null, and added ones are at the end.
    std::vector<runtime::Ref<UIWidget>> widgets;
    /// In drawing order.
    std::vector<runtime::Ref<UIDrawCall>> drawCalls;
    // Draw calls and effect slots are numbered together in drawing order. `dcBias` has the number of each draw call,
    // `vEffectBias` that of each slot in `vEffect`, and `iCurBias` is the next free number.
    std::vector<int> dcBias, vEffectBias;
    std::vector<runtime::Ref<UIBlankWidget>> vEffect;
    int iCurBias = 0;
    /// The sort order that was last passed to UpdateDrawCalls.
    int mDCSortOrder = -1;

    OnGeometryUpdated onGeometryUpdated;
    runtime::DelegateList<void(UIPanel*)> onClipMove;
    /// May replace the material of a widget while draw calls are built.
    OnCreateMaterial onCreateMaterial;
    OnCreateDrawCall onCreateDrawCall;
    runtime::Mat4 worldToLocal = runtime::kIdentity;
    /// The centre and the half size of the clip rectangle, for the draw calls.
    runtime::Vec4 drawCallClipRange{0, 0, 1, 1};
    UIEnum::eShadowMode shadowMode = UIEnum::eShadowMode::eNone;
    UIEnum::eUIPanelRenderQueue renderQueue = UIEnum::eUIPanelRenderQueue::eAutomatic;
    int startingRenderQueue = 3000;
    bool showInPanelTool = true;
    bool generateNormals = false;
    bool generateUV2 = false;
    /// Promises that no widget moves, so that they need not check their transforms.
    bool widgetsAreStatic = false;
    bool cullWhileDragging = true;
    /// Switches off the culling of widgets outside the clip region.
    bool alwaysOnScreen = false;
    /// Whether the corners and sides of a panel without a region follow its position.
    bool anchorOffset = false;
    /// Whether constraining keeps content out of the soft border.
    bool softBorderPadding = true;
    /// Whether draw calls get the panel's world position, rotation and scale, rather than its local ones.
    bool updateDCTransform = true;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnNodeDestroyed() override;
    void OnInit() override;
    void OnStart() override;
    void OnAnchor() override;

private:
    struct Run;

    static void UpdateAllPanels();
    static void SortPanels();
    void UpdateSelf();
    void UpdateLayers();
    void UpdateWidgets(bool hasMoved);
    void FindParent();
    void ForgetCachedFrames();

    bool UsesRegion() const { return mClipping != UIEnum::eClipping::eNone; }
    runtime::Vec2 ClipCenter() const { return runtime::Vec2{mClipRange.x, mClipRange.y} + mClipOffset; }
    void UpdateTransformMatrix();

    /// Closes the gaps in the widget list and moves added widgets to their positions.
    void ArrangeWidgets();
    void FillAllDrawCalls();
    void RefillDirtyDrawCalls();
    /// Writes the widget into the run's draw call, or returns false if it needs another one.
    static bool JoinRun(Run& run, UIWidget& widget, const UISurface& surface);
    /// Creates the draw call of an empty run and writes the widget into it. Returns false if it cannot be drawn.
    bool StartRun(Run& run, UIWidget& widget, const UISurface& surface);
    /// Updates the geometry of the run's draw call, if it has one, and empties the run.
    void FinishRun(Run& run);
    void ReleaseDrawCalls();
    void MarkDrawCallsDirty();
    runtime::Vec3 DrawCallPosition();
    /// Returns the half pixel that aligns the UI with a screen of odd width or height. It needs the anchor camera.
    runtime::Vec3 GetDrawCallOffset();

    static inline int mLateUpdateFrame = -1;

    runtime::Ref<runtime::Texture2D> mClipTexture;
    runtime::Ref<UIPanel> mParentPanel;
    runtime::Vec4 mClipRange{0, 0, 300, 200};
    runtime::Vec2 mClipSoftness{4, 4};
    runtime::Vec2 mClipOffset;
    UIEnum::eClipping mClipping = UIEnum::eClipping::eNone;
    float mAlpha = 1;
    int mDepth = 0;
    int mRaisedBy = 0;
    int mSortingOrder = 0;
    int mLayer = -1;
    /// The number of entries at the start of `widgets` that are in order.
    std::size_t mSortedCount = 0;
    /// The added widgets while they are being merged. It is a member so that it keeps its memory.
    std::vector<runtime::Ref<UIWidget>> mAdded;
    bool mHasGaps = false;
    // The frames for which `worldToLocal` with the clip rectangle, and `finalAlpha`, were computed.
    int mMatrixFrame = -1;
    int mAlphaFrameID = 0;
    runtime::Vec2 mMin, mMax;
    bool mRebuild = false;
    /// Whether the next update tests the visibility of every widget.
    bool mResized = false;
    /// Whether all widgets are shown because the panel's scroll view is being dragged.
    bool mForced = false;
    /// A widget was added or moved, so the panel's scroll view must measure its content again.
    bool mUpdateScroll = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIPanel>();
