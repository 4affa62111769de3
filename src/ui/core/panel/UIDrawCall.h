#pragma once

#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "runtime/graphics/Renderer.h"
#include "ui/core/panel/UIPanel.h"

namespace LightQz {

/// What a widget is drawn with. Any of these may be null.
struct UISurface {
    runtime::Material* material = nullptr;
    runtime::Texture* texture = nullptr;
    runtime::Texture* alphaTexture = nullptr;
    runtime::Shader* shader = nullptr;
};

/// The part of a draw call that belongs to one use. It is reset when the draw call is parked.
class UIDrawCallUse {
public:
    /// The panel that created the draw call.
    runtime::Ref<UIPanel> manager;
    /// The panel whose clipping and alpha apply. It is null while the draw call is parked.
    runtime::Ref<UIPanel> panel;
    runtime::Ref<runtime::Texture2D> clipTexture;
    /// Runs once, when the mesh components exist.
    OnCreateDrawCall onCreateDrawCall;
    int widgetCount = 0;
    /// The range of the widgets' depths at the last full build.
    int depthStart = std::numeric_limits<int>::max(), depthEnd = std::numeric_limits<int>::min();
    bool alwaysOnScreen = false;
    /// Asks the panel to refill the draw call.
    bool isDirty = false;
    /// Whether the vertices form quads; otherwise they form groups of six.
    bool isRectRender = true;

protected:
    runtime::Ref<runtime::Material> mMaterial;
    runtime::Ref<runtime::Texture> mTexture, mAlphaTexture;
    runtime::Ref<runtime::Shader> mShader;
    /// The forced filter mode: true for bilinear, false for point.
    std::optional<bool> m_filterMode;
    bool mRebuildMat = true;
    bool mIsNew = true;
};

/// One mesh that is drawn with one material, on a root node of its own. A panel creates one for each run of its
/// widgets, fills its buffers and calls UpdateGeometry. Before each render, the draw call writes the clip rectangles of
/// its panel into its material. Draw calls and their materials are recycled.
class UIDrawCall : public StreamDataBehaviour, public UIDrawCallUse {
public:
    /// A draw call holds fewer vertices than this.
    static constexpr int s_MaxVertsNum = 65000;

    /// Returns a new or reused draw call whose buffers hold the widget.
    static UIDrawCall* Create(UIPanel& owner, UIWidget& widget, const UISurface& surface);
    /// Parks the draw call for reuse. One with a creation callback is destroyed, since the callback may have changed
    /// it.
    static void Destroy(UIDrawCall* drawCall);
    /// Parks every draw call that is in use.
    static void ClearAll();
    /// Destroys the parked draw calls.
    static void ReleaseInactive();
    static void ReleaseAll();
    /// Returns the number of draw calls in use that the panel created.
    static int Count(const UIPanel* owner);
    static std::vector<runtime::Ref<UIDrawCall>>& activeList();
    static std::vector<runtime::Ref<UIDrawCall>>& inactiveList();
    /// Strips the prefix and the suffixes that mark a clipping variant.
    static std::string NormalizeShaderName(std::string_view name);

    // Material and textures.
    runtime::Material* baseMaterial() const { return mMaterial.Get(); }
    void SetbaseMaterial(runtime::Material* value);
    /// The material that is actually drawn. It belongs to the draw call.
    runtime::Material* dynamicMaterial() const { return mDynamicMat.Get(); }
    runtime::Texture* mainTexture() const { return mTexture.Get(); }
    void SetmainTexture(runtime::Texture* value);
    void SetalphaTexture(runtime::Texture* value);
    runtime::Shader* shader() const { return mShader.Get(); }
    void Setshader(runtime::Shader* value);
    /// Forces bilinear or point filtering on the main texture.
    void SetFilterMode(bool smooth);
    bool isClipped() const { return mClipCount != 0; }

    // Drawing order and shadows.
    int renderQueue() const { return mRenderQueue; }
    void SetrenderQueue(int value);
    int finalRenderQueue() const { return mDynamicMat ? mDynamicMat->Queue() : mRenderQueue; }
    int sortingOrder() const { return mSortingOrder; }
    void SetsortingOrder(int value);
    runtime::SortingGroup* AddSortingGroup();
    void RemoveSortingGroup();
    UIEnum::eShadowMode shadowMode() const { return mShadowMode; }
    void SetshadowMode(UIEnum::eShadowMode value);

    // Callbacks that run before each render.
    /// Ignores an empty callback and one that is already registered.
    void RegistOnRenderCallBack(const OnRenderCallback& callback);
    /// An empty callback removes all.
    void RemoveOnRenderCallBack(const OnRenderCallback& callback);
    void ClearOnRenderCallBack() { m_onRender.Clear(); }
    void CallOnRenderCallBack(runtime::Material* material) { m_onRender(material); }

    // Geometry.
    /// Takes the widget and writes its vertices, or returns false if it needs another draw call. A plain draw call
    /// takes the widgets with its own material, main texture and shader, as long as there is room for their vertices.
    virtual bool TryInsertToMerger(UIWidget& widget, const UISurface& surface);
    /// Appends the widget's vertices to the buffers.
    virtual void UpdateBuffers(UIWidget& widget);
    /// Writes the vertices of a changed widget into the mesh, in place of its earlier ones. Returns false if that is
    /// impossible, for example because their number has changed. The draw call must then be refilled.
    bool Rewrite(const UIWidget& widget);
    /// Moves the content of the buffers into the mesh. Inconsistent buffers and too many vertices are logged, and
    /// nothing is drawn.
    void UpdateGeometry(int numWidgets);
    int triangles() const { return mMesh ? static_cast<int>(mMesh->Triangles().size() / 3) : 0; }

    /// Takes a widget with the same material and main texture before its vertices are known. Returns false if it needs
    /// another draw call.
    virtual bool AddWidget(UIWidget& /*widget*/, const UISurface& surface) { return mShader == surface.shader; }
    // Only merged draw calls keep track of their widgets.
    virtual bool SupportMergerState() const { return false; }
    virtual void RemoveWidget(const UIWidget* /*widget*/) {}

    static void Describe(runtime::TypeInfo<UIDrawCall>& type);

    VertexList verts, norms;
    TangentList tans;
    UvList uvs, uv2;
    ColorList cols;

protected:
    /// Returns a parked draw call of the class, or a new one.
    static UIDrawCall* CreateName(const runtime::Type& type, std::string_view name);
    /// Gives a draw call from CreateName its panel and its surface.
    void Attach(UIPanel& owner, const UISurface& surface);

    void Wake() override;
    void OnDisable() override;
    void OnNodeDestroyed() override;
    /// Returns the material for the current clipping, or null if there is none.
    virtual runtime::Material* CreateMaterial();
    /// Parks a material from CreateMaterial. Returns false if the cache refuses it.
    virtual bool CacheMaterial(runtime::Material* material);
    virtual void UpdatePropertyBlock();

    runtime::PropertyBlock mBlock;

private:
    void ClearBuffers();
    /// Logs the error with the number of vertices, and empties the buffers and the mesh.
    void RejectBuffers(const char* error);
    void FillMesh();
    void CreateMeshComponents();
    void ApplyShadowMode();
    void ApplyFilterMode(runtime::Texture* texture) const;
    void UpdateMaterials();
    void ReleaseMaterial();
    void BeforeDraw(runtime::Renderer& renderer, runtime::Camera& camera);
    void WriteClipping();
    void SetClipping(int index, runtime::Vec4 range, runtime::Vec2 softness, float degrees);

    runtime::Ref<runtime::Material> mDynamicMat;
    runtime::Ref<runtime::Mesh> mMesh;
    runtime::Ref<runtime::MeshFilter> mFilter;
    runtime::Ref<runtime::MeshRenderer> mRenderer;
    runtime::Ref<runtime::SortingGroup> mSortingGroup;
    runtime::DelegateList<void(runtime::Material*)> m_onRender;
    /// With mClipCount and mTextureClip, this is the cache key of mDynamicMat.
    std::string shaderName;
    int mClipCount = 0;
    bool mTextureClip = false;
    /// The scaled time at which the material was made, if its shader animates texture coordinates.
    std::optional<double> mUVFlowTime;
    UIEnum::eShadowMode mShadowMode = UIEnum::eShadowMode::eNone;
    int mRenderQueue = 3000;
    int mSortingOrder = 0;
    /// Whether a widget in the mesh is grey.
    bool mHasGray = false;
    /// The panel alpha that the material holds.
    float mPanelAlphaMix = 1;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIDrawCall>();
