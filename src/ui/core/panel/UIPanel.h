#pragma once

#include <vector>

#include "ui/core/UIWidget.h"

namespace runtime {
class Texture2D;
}

namespace LightQz {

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
    static int CompareFunc(const UIPanel* a, const UIPanel* b);

    // Order and alpha.
    int depth() const { return mDepth; }
    void Setdepth(int value) { SetDepth(value, true); }
    void SetDepth(int value, bool sort);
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
    runtime::Vec4 finalClipRegion() const;
    runtime::Vec2 clipOffset() const { return mClipOffset; }
    void SetclipOffset(runtime::Vec2 value);
    runtime::Vec2 clipSoftness() const { return mClipSoftness; }
    void SetclipSoftness(runtime::Vec2 value) { mClipSoftness = value; }
    /// The number of clipping panels from this one upwards.
    int clipCount() const;
    bool hasClipping() const;
    bool hasCumulativeClipping() const { return clipCount() != 0; }
    void InvalidateClipping();
    bool IsVisible(const Quad& worldCorners);
    bool IsVisibleWorldPos(runtime::Vec3 position);
    bool IsVisibleUIWidget(UIWidget* widget);
    bool Affects(const UIWidget* widget) const;

    // The area.
    runtime::Vec2 GetViewSize() const;
    float width() const { return GetViewSize().x; }
    float height() const { return GetViewSize().y; }
    bool usedForUI();
    bool GetCanBeAnchored() const override { return mClipping != UIEnum::eClipping::eNone; }
    Quad GetLocalCorners() override;
    Quad GetWorldCorners() override;
    Quad GetSides(runtime::Transform* relativeTo) override;
    void SetRect(float x, float y, float newWidth, float newHeight) override;
    /// Returns the offset that moves a rectangle into the region.
    virtual runtime::Vec3 CalculateConstrainOffset(runtime::Vec2 min, runtime::Vec2 max);
    bool ConstrainTargetToBounds(runtime::Transform* target, runtime::Bounds& bounds, bool immediate);
    bool ConstrainTargetToBoundsTransform(runtime::Transform* target, bool immediate);

    // Widgets and draw calls.
    void AddWidget(UIWidget* widget);
    void RemoveWidget(UIWidget* widget);
    void SortWidgets();
    UIDrawCall* FindDrawCall(UIWidget* widget);
    /// Refills one draw call. Returns false if it ended up empty.
    bool FillDrawCall(UIDrawCall* drawCall);
    void UpdateDrawCalls(int sortOrder);
    void RebuildAllDrawCalls() { mRebuild = true; }
    /// Rebuilds this panel's draw calls and updates all panels at once.
    void Refresh();
    void SetDirty();
    void Invalidate(bool includeChildren) override;

    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<UIPanel>& type);

    /// Whether draw calls and effect slots share one numbering, with sorting groups on the draw calls.
    static inline bool s_bUseExSortingModel = false;

    std::vector<runtime::Ref<UIWidget>> widgets;
    std::vector<runtime::Ref<UIDrawCall>> drawCalls;
    OnGeometryUpdated onGeometryUpdated;
    runtime::DelegateList<void(UIPanel*)> onClipMove;
    OnCreateMaterial onCreateMaterial;
    runtime::Mat4 worldToLocal;
    /// The centre and the half size of the clip rectangle, for the draw calls.
    runtime::Vec4 drawCallClipRange{0, 0, 1, 1};
    UIEnum::eShadowMode shadowMode = UIEnum::eShadowMode::eNone;
    UIEnum::eUIPanelRenderQueue renderQueue = UIEnum::eUIPanelRenderQueue::eAutomatic;
    int startingRenderQueue = 3000;
    bool showInPanelTool = true;
    bool generateNormals = false;
    bool generateUV2 = false;
    bool widgetsAreStatic = false;
    bool cullWhileDragging = true;
    bool alwaysOnScreen = false;
    bool anchorOffset = false;
    bool softBorderPadding = true;
    bool updateDCTransform = true;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnInit() override;
    void OnStart() override;
    void OnAnchor() override;

private:
    runtime::Ref<runtime::Texture2D> mClipTexture;
    runtime::Ref<UIPanel> mParentPanel;
    runtime::Vec4 mClipRange{0, 0, 300, 200};
    runtime::Vec2 mClipSoftness{4, 4};
    runtime::Vec2 mClipOffset;
    UIEnum::eClipping mClipping = UIEnum::eClipping::eNone;
    float mAlpha = 1;
    int mDepth = 0;
    int mSortingOrder = 0;
    bool mRebuild = false;
};

}  // namespace LightQz
