/*
 * Gathers the vertices of a panel's widgets into one mesh, draws it with one material and recycles
 * the draw calls afterwards. Create takes a parked draw call or makes a new one, Attach gives it
 * the panel and surface, UpdateBuffers appends widgets, and UpdateGeometry moves the buffers into
 * the mesh and picks the material. From then on BeforeDraw runs for each render, refreshing the
 * material and writing the clip values. Rewrite is the short way for a changed widget whose vertex
 * count stayed the same. Destroy moves a draw call from the active to the inactive list, and
 * OnDisable returns its material to the cache.
 */
#include "ui/core/panel/UIDrawCall.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/scene/Scene.h"
#include "ui/core/WgtHelper.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"
#include "ui/core/image/UIBasicSprite.h"
#include "ui/core/panel/UIDrawCallMaterialCache.h"
#include "ui/core/panel/UIShaderProperties.h"

// Pairs with the extern template declaration at the end of the header, so other sources use this
// one instantiation.
template const runtime::Type& runtime::TypeOf<LightQz::UIDrawCall>();

namespace LightQz {

using namespace runtime;

namespace {

const Described<UIDrawCall> describedUIDrawCall;

/// The triangle indices of geometry that repeats one group of vertices. All draw calls share the list.
class GroupIndices {
public:
    // A quad is split into two triangles. A group of six holds two quads that share the edge
    // between vertices 1 and 2, which gives four triangles. The objects are never deleted, so
    // references to them stay valid until the process ends.
    static GroupIndices& Of(bool quads) {
        static auto& ofQuads = *new GroupIndices(4, {2, 1, 0, 0, 3, 2});
        static auto& ofSixes = *new GroupIndices(6, {2, 1, 0, 0, 3, 2, 5, 4, 1, 1, 2, 5});
        return quads ? ofQuads : ofSixes;
    }

    std::size_t GroupSize() const { return m_groupSize; }
    // Eight vertices in quads give 8 / 4 * 6 = 12 indices; twelve vertices in sixes give 12 / 6 *
    // 12 = 24.
    std::size_t CountFor(std::size_t vertexCount) const { return vertexCount / m_groupSize * m_pattern.size(); }

    // Cuts or extends the shared list to the wanted length, so only missing groups are computed.
    // With two quads in the list, a request for 12 vertices keeps the 12 indices and starts at
    // vertex 8, adding 10, 9, 8, 8, 11, 10. The vertex count must be a multiple of the group size,
    // which UpdateGeometry checks first. The next call changes the returned list, so use it at
    // once.
    const std::vector<uint32_t>& For(std::size_t vertexCount) {
        m_indices.resize(std::min(m_indices.size(), CountFor(vertexCount)));
        for (std::size_t first = m_indices.size() / m_pattern.size() * m_groupSize; first < vertexCount;
             first += m_groupSize) {
            for (const uint32_t offset : m_pattern) {
                m_indices.push_back(static_cast<uint32_t>(first) + offset);
            }
        }
        return m_indices;
    }

private:
    GroupIndices(std::size_t groupSize, std::vector<uint32_t> pattern)
        : m_groupSize(groupSize), m_pattern(std::move(pattern)) {}

    std::size_t m_groupSize;
    std::vector<uint32_t> m_pattern;
    std::vector<uint32_t> m_indices;
};

// The grey mark travels in the y texture coordinate. UpdateMaterials passes the same threshold to
// the material, so both sides must keep using this constant.
bool AnyGray(const UvList& uvs) {
    return std::ranges::any_of(uvs, [](Vec2 uv) { return uv.y >= UIBasicSprite::UIPanelCheckAddUVVal; });
}

}  // namespace

std::vector<Ref<UIDrawCall>>& UIDrawCall::activeList() {
    // Allocated once and never deleted, so the list outlives static objects that are torn down at
    // exit.
    static auto& drawCalls = *new std::vector<Ref<UIDrawCall>>;
    return drawCalls;
}

std::vector<Ref<UIDrawCall>>& UIDrawCall::inactiveList() {
    static auto& drawCalls = *new std::vector<Ref<UIDrawCall>>;
    return drawCalls;
}

UIDrawCall* UIDrawCall::Create(UIPanel& owner, UIWidget& widget, const UISurface& surface) {
    // Attach has to come before UpdateBuffers, which reads the panel's vertex options through the
    // panel reference.
    UIDrawCall* drawCall = CreateName(TypeOf<UIDrawCall>(), "");
    drawCall->Attach(owner, surface);
    drawCall->UpdateBuffers(widget);
    return drawCall;
}

UIDrawCall* UIDrawCall::CreateName(const Type& type, std::string_view name) {
    UIDrawCall* drawCall = nullptr;
    // The inactive list mixes classes, so a parked draw call is reused only if its exact type
    // matches; others are destroyed on the way. Entries are used without a null check, which is
    // why OnNodeDestroyed must remove dead ones.
    while (drawCall == nullptr && !inactiveList().empty()) {
        UIDrawCall* parked = inactiveList().back().Get();
        inactiveList().pop_back();
        if (&parked->ExactType() == &type) {
            drawCall = parked;
        } else {
            WgtTools::DestroyImmediate(&parked->GetNode());  // It was parked before merging was switched on or off.
        }
    }
    if (drawCall != nullptr) {
        // The sorting group is a component on the node and survives parking, so it is switched off
        // for the new user. AddSortingGroup enables the same component again.
        drawCall->RemoveSortingGroup();
        drawCall->GetNode().SetName(name);
        drawCall->GetNode().SetActive(true);
    } else {
        Node* node = Node::Create(name);
        Scene::KeepAcrossScenes(node);
        drawCall = static_cast<UIDrawCall*>(node->Add(type));
    }
    activeList().emplace_back(drawCall);
    return drawCall;
}

void UIDrawCall::Attach(UIPanel& owner, const UISurface& surface) {
    GetNode().SetLayer(owner.GetNode().Layer());
    SetbaseMaterial(surface.material);
    SetmainTexture(surface.texture);
    SetalphaTexture(surface.alphaTexture);
    Setshader(surface.shader);
    SetrenderQueue(owner.startingRenderQueue);
    SetsortingOrder(owner.sortingOrder());
    manager = &owner;
    panel = &owner;
}

void UIDrawCall::Destroy(UIDrawCall* drawCall) {
    // Erasing also serves as the check for use: a draw call that is already parked is not in the
    // active list, so a second call does nothing and cannot park it twice.
    if (drawCall == nullptr || std::erase(activeList(), drawCall) == 0) {
        return;
    }
    // Read before the node is deactivated, because OnDisable resets the callback together with the
    // rest of the use.
    const bool mayBeChanged = static_cast<bool>(drawCall->onCreateDrawCall);
    drawCall->ClearOnRenderCallBack();
    drawCall->GetNode().SetActive(false);
    if (mayBeChanged) {
        WgtTools::Destroy(&drawCall->GetNode());
    } else {
        inactiveList().emplace_back(drawCall);
    }
}

void UIDrawCall::ClearAll() {
    // Each Destroy removes the entry it is given, which ends the loop. This relies on the list
    // holding live draw calls only, since Destroy ignores null and would leave a dead entry in
    // place.
    while (!activeList().empty()) {
        Destroy(activeList().back().Get());
    }
}

void UIDrawCall::ReleaseInactive() {
    for (const Ref<UIDrawCall>& drawCall : inactiveList()) {
        WgtTools::DestroyImmediate(&drawCall->GetNode());
    }
    inactiveList().clear();
}

void UIDrawCall::ReleaseAll() {
    ClearAll();
    ReleaseInactive();
}

int UIDrawCall::Count(const UIPanel* owner) {
    return static_cast<int>(std::ranges::count_if(
        activeList(), [owner](const Ref<UIDrawCall>& drawCall) { return drawCall->manager == owner; }));
}

void UIDrawCall::Wake() {
    constexpr std::size_t kInitialCapacity = 1024;
    verts.reserve(kInitialCapacity);
    uvs.reserve(kInitialCapacity);
    cols.reserve(kInitialCapacity);
}

// Brings the draw call back to a neutral state but keeps its mesh and components for the next use.
// Assigning a default UIDrawCallUse clears the panel and sets mRebuildMat and mIsNew, so the next
// use gets its own material and its own creation callback.
void UIDrawCall::OnDisable() {
    ReleaseMaterial();
    ClearBuffers();
    static_cast<UIDrawCallUse&>(*this) = {};
    mBlock.Clear();
    if (mMesh) {
        mMesh->Clear();
    }
    if (mRenderer) {
        // The material may already be parked in the cache and go to another draw call, so the
        // renderer must not keep it.
        mRenderer->SetSharedMaterial(nullptr);
        mRenderer->SetPropertyBlock(&mBlock);
    }
}

void UIDrawCall::OnNodeDestroyed() {
    // Both lists hold only live draw calls.
    std::erase(activeList(), this);
    std::erase(inactiveList(), this);
    // The mesh was made by this draw call and is not a component of the node, so it needs its own
    // destruction.
    runtime::Destroy(mMesh.Get());
}

void UIDrawCall::SetbaseMaterial(Material* value) {
    // A pending rebuild is kept even if the value changes back before UpdateMaterials runs, which
    // is where the flag is cleared.
    mRebuildMat = mRebuildMat || mMaterial != value;
    mMaterial = value;
}

void UIDrawCall::Setshader(Shader* value) {
    mRebuildMat = mRebuildMat || mShader != value;
    mShader = value;
}

void UIDrawCall::SetmainTexture(Texture* value) {
    // Textures reach the renderer through the property block, so a new texture needs no new
    // material.
    if (mTexture != value) {
        mTexture = value;
        UpdatePropertyBlock();
    }
}

void UIDrawCall::SetalphaTexture(Texture* value) {
    if (mAlphaTexture != value) {
        mAlphaTexture = value;
        UpdatePropertyBlock();
    }
}

void UIDrawCall::SetFilterMode(bool smooth) {
    m_filterMode = smooth;
    ApplyFilterMode(mTexture.Get());
}

void UIDrawCall::ApplyFilterMode(Texture* texture) const {
    // While no mode has been forced, the texture keeps its own filtering. The mode is set on the
    // texture itself and not on this draw call.
    if (m_filterMode && texture != nullptr) {
        texture->SetSmooth(*m_filterMode);
    }
}

void UIDrawCall::UpdatePropertyBlock() {
    // Clearing also drops the grey flag, which BeforeDraw writes again before each render. Without
    // a main texture the block stays empty, even if there is an alpha texture.
    mBlock.Clear();
    if (!mTexture) {
        return;
    }
    const UIShaderProperties& ids = UIShaderProperties::Get();
    mBlock.SetTexture(ids.mainTex, mTexture.Get());
    ApplyFilterMode(mTexture.Get());
    if (mAlphaTexture) {
        mBlock.SetTexture(ids.mainTexAlpha, mAlphaTexture.Get());
    }
}

void UIDrawCall::SetrenderQueue(int value) {
    // UpdateMaterials sets the queue only when it makes a material, so an existing one is changed
    // here. Without a material the value is just stored for later.
    if (mRenderQueue != value && mDynamicMat) {
        mDynamicMat->SetQueue(value);
    }
    mRenderQueue = value;
    if (mSortingGroup) {
        mSortingGroup->sortingOrder = value;
    }
}

void UIDrawCall::SetsortingOrder(int value) {
    if (mSortingOrder != value && mRenderer) {
        mRenderer->SetSortingOrder(value);
    }
    mSortingOrder = value;
}

SortingGroup* UIDrawCall::AddSortingGroup() {
    if (!mSortingGroup) {
        mSortingGroup = GetNode().Add<SortingGroup>();
    }
    mSortingGroup->SetEnabled(true);
    return mSortingGroup.Get();
}

void UIDrawCall::RemoveSortingGroup() {
    if (mSortingGroup) {
        mSortingGroup->SetEnabled(false);
    }
}

void UIDrawCall::SetshadowMode(UIEnum::eShadowMode value) {
    // The mode is stored even if there is no renderer yet; CreateMeshComponents applies it when it
    // gets one.
    if (std::exchange(mShadowMode, value) != value && mRenderer) {
        ApplyShadowMode();
    }
}

void UIDrawCall::ApplyShadowMode() {
    // The modes build on each other: eNone does neither, eCastAndReceive does both, and whatever
    // lies between only receives.
    mRenderer->castsShadows = mShadowMode == UIEnum::eShadowMode::eCastAndReceive;
    mRenderer->receivesShadows = mShadowMode != UIEnum::eShadowMode::eNone;
}

void UIDrawCall::RegistOnRenderCallBack(const OnRenderCallback& callback) {
    bool isNew = static_cast<bool>(callback);
    m_onRender.Each([&](const OnRenderCallback& registered) { isNew = isNew && registered != callback; });
    if (isNew) {
        m_onRender.Add(callback);
    }
}

void UIDrawCall::RemoveOnRenderCallBack(const OnRenderCallback& callback) {
    if (callback == OnRenderCallback()) {
        m_onRender.Clear();
    } else {
        m_onRender.Remove(callback);
    }
}

bool UIDrawCall::TryInsertToMerger(UIWidget& widget, const UISurface& surface) {
    // The limit is strict, as in UpdateGeometry: with 64992 vertices in the buffers a widget of 4
    // still fits, with 64996 it is refused because the sum reaches 65000.
    if (mMaterial != surface.material || mTexture != surface.texture || mShader != surface.shader ||
        verts.size() + widget.geometry.verts.size() >= s_MaxVertsNum) {
        return false;
    }
    UpdateBuffers(widget);
    return true;
}

void UIDrawCall::UpdateBuffers(UIWidget& widget) {
    const UIPanel& owner = *panel;
    // Records the widget's place before its vertices are appended, so that Rewrite can find them
    // in the mesh later. If the buffers hold 8 vertices and the widget adds 4, it owns vertices 8
    // to 11.
    widget.firstVertex = static_cast<uint32_t>(verts.size());
    widget.drawnVertices = static_cast<uint32_t>(widget.geometry.mRtpVerts.size());
    widget.geometry.WriteToBuffers(verts, uvs, cols, owner.generateNormals ? &norms : nullptr,
                                   owner.generateNormals ? &tans : nullptr, owner.generateUV2 ? &uv2 : nullptr);
}

bool UIDrawCall::Rewrite(const UIWidget& widget) {
    const UIGeometry& source = widget.geometry;
    const std::size_t count = widget.drawnVertices, total = mMesh ? mMesh->Positions().size() : 0;
    // All conditions are tested before the first write, so a false result leaves the mesh as it
    // was. Merged draw calls and panels with normals or a second UV set are refused, because only
    // positions, first UVs and colors are rewritten below.
    const bool fits = source.mRtpVerts.size() == count && source.uvs.size() == count && source.cols.size() == count &&
                      widget.firstVertex + count <= total;
    if (!fits || widget.panel != panel || !widget.isVisible() || widget.isRectRender != isRectRender ||
        SupportMergerState() || panel->generateNormals || panel->generateUV2) {
        return false;
    }
    const auto target = [&](auto channel) { return channel.subspan(widget.firstVertex).begin(); };
    // Only the changed channels are written: Colors writes colors, Positions writes positions, and
    // Everything writes both and the texture coordinates.
    const UIWidget::GeometryChange change = widget.LastChange();
    if (change != UIWidget::GeometryChange::Colors) {
        std::ranges::copy(source.mRtpVerts, target(mMesh->EditPositions(total)));
    }
    if (change == UIWidget::GeometryChange::Everything) {
        std::ranges::transform(source.uvs, target(mMesh->EditUvs(0, total, 2)), [](Vec2 uv) {
            return Vec4{uv.x, uv.y, 0, 0};
        });
        // The flag can only be raised here, since another widget in the mesh may still be grey.
        // FillMesh works it out afresh from the whole buffer.
        mHasGray = mHasGray || AnyGray(source.uvs);
    }
    if (change != UIWidget::GeometryChange::Positions) {
        std::ranges::copy(source.cols, target(mMesh->EditColors(total)));
    }
    return true;
}

void UIDrawCall::UpdateGeometry(int numWidgets) {
    widgetCount = numWidgets;
    const std::size_t count = verts.size();
    // The lists must have equal lengths and consist of whole groups. Ten vertices in quads leave a
    // remainder of 2 and are rejected, because the index list would point past the last vertex.
    if (count == 0 || count != uvs.size() || count != cols.size() ||
        count % GroupIndices::Of(isRectRender).GroupSize() != 0) {
        RejectBuffers("UIWidgets must fill the buffer with 4 vertices per quad. Found ");
        return;
    }
    CreateMeshComponents();
    if (count < s_MaxVertsNum) {
        FillMesh();
        ClearBuffers();
    } else {
        RejectBuffers("Too many vertices on one panel: ");
    }
    // The flag is cleared by the first build that gets this far, with or without a callback. A
    // callback set later does not run during the same use.
    if (std::exchange(mIsNew, false) && onCreateDrawCall) {
        onCreateDrawCall(this, mFilter.Get(), mRenderer.Get());
    }
    UpdateMaterials();
}

void UIDrawCall::RejectBuffers(const char* error) {
    Log::Error(error + std::to_string(verts.size()));
    if (mMesh) {
        mMesh->Clear();
    }
    ClearBuffers();
}

void UIDrawCall::ClearBuffers() {
    verts.clear();
    norms.clear();
    tans.clear();
    uvs.clear();
    uv2.clear();
    cols.clear();
}

void UIDrawCall::CreateMeshComponents() {
    if (!mMesh) {
        mMesh = Make<Mesh>();
    }
    if (!mFilter) {
        mFilter = GetNode().GetOrAdd<MeshFilter>();
    }
    mFilter->SetSharedMesh(mMesh.Get());
    if (!mRenderer) {
        mRenderer = GetNode().GetOrAdd<MeshRenderer>();
        // Registered only when the renderer is first obtained. The renderer stays through parking,
        // so a reused draw call does not register a second time.
        mRenderer->BeforeDraw().Add(Bind<&UIDrawCall::BeforeDraw>(this));
        ApplyShadowMode();
    }
}

void UIDrawCall::FillMesh() {
    Mesh& mesh = *mMesh;
    mesh.SetPositions(verts);
    mesh.SetUvs(0, uvs);
    mHasGray = AnyGray(uvs);
    mesh.SetColors(cols);
    if (SupportMergerState()) {
        mesh.SetTangents(tans);  // They tell the merged shader which texture to sample.
    }
    GroupIndices& indices = GroupIndices::Of(isRectRender);
    // The indices depend only on the group size and the number of vertices, so a refill with the
    // same count keeps the old ones and saves an upload.
    if (mesh.Triangles().size() != indices.CountFor(verts.size())) {
        mesh.SetTriangles(indices.For(verts.size()));
    }
}

// Reduces a variant to the name that the material cache builds its own variants from.
// "Hidden/Unlit/Text 2" loses the " 2" and then the prefix, which leaves "Unlit/Text". Only a
// single digit from 1 to 9 after a space counts as a suffix.
std::string UIDrawCall::NormalizeShaderName(std::string_view name) {
    const std::string replaced = text::Replace(name, "GUI/Text Shader", "Unlit/Text");
    std::string_view base = replaced;
    if (base.size() > 2 && base[base.size() - 2] == ' ' && base.back() >= '1' && base.back() <= '9') {
        base.remove_suffix(2);
    }
    if (constexpr std::string_view kHidden = "Hidden/"; base.starts_with(kHidden)) {
        base.remove_prefix(kHidden.size());
    }
    return text::Replace(text::Replace(base, " (SoftClip)", ""), " (TextureClip)", "");
}

/// A scrolling list rebuilds its draw calls whenever a row appears, so each shader's name is normalised only once.
static std::string_view NormalizedNameOf(const Shader& shader) {
    // Entries are never removed, and an unordered_map does not move its elements when it grows, so
    // the returned view stays valid.
    static auto& names = *new std::unordered_map<std::string, std::string>;
    const auto [entry, isNew] = names.try_emplace(shader.Name());
    if (isNew) {
        entry->second = UIDrawCall::NormalizeShaderName(shader.Name());
    }
    return entry->second;
}

Material* UIDrawCall::CreateMaterial() {
    // The draw call's own shader comes first, then that of the base material, then a fixed name.
    const Shader* source = mShader ? mShader.Get() : mMaterial ? mMaterial->Shader() : nullptr;
    shaderName = source != nullptr ? NormalizedNameOf(*source) : "Unlit/Transparent Colored";
    if (shaderName.ends_with(" UV")) {
        mUVFlowTime = Time::Now();
    }
    // Texture clipping wins over the clip count. CacheMaterial must choose in the same order, or a
    // material would be parked among those of another variant.
    Material* material = mTextureClip     ? UIDrawCallMaterialCache::GetTextureClipMaterial(shaderName)
                         : mClipCount > 0 ? UIDrawCallMaterialCache::GeClipCountMaterial(shaderName, mClipCount)
                                          : UIDrawCallMaterialCache::GetDefaultMaterial(shaderName);
    if (!mShader) {
        mShader = WgtHelper::DefaultShader();
    }
    if (mMaterial) {
        // The values are copied because the drawn material also receives this draw call's clipping
        // and alpha, which must not end up in the base material.
        material->Values().SetAll(mMaterial->Values());
        for (const std::string& keyword : mMaterial->Keywords()) {
            material->SetKeyword(keyword, true);
        }
    }
    return material;
}

bool UIDrawCall::CacheMaterial(Material* material) {
    return mTextureClip     ? UIDrawCallMaterialCache::PushTextureClipMaterial(material, shaderName)
           : mClipCount > 0 ? UIDrawCallMaterialCache::PushClipCountMaterial(material, shaderName, mClipCount)
                            : UIDrawCallMaterialCache::PushDeafultMaterial(material, shaderName);
}

void UIDrawCall::ReleaseMaterial() {
    // The cache refuses a material when it is full, and then nobody else would destroy it.
    if (mDynamicMat && !CacheMaterial(mDynamicMat.Get())) {
        WgtTools::DestroyImmediate(mDynamicMat.Get());
    }
    mDynamicMat = nullptr;
    mUVFlowTime.reset();
    // Matches the alpha of 1 that the cache writes into parked materials, so UpdateMaterials can
    // tell whether the next one needs a write.
    mPanelAlphaMix = 1;
}

void UIDrawCall::UpdateMaterials() {
    if (!panel) {
        return;
    }
    const int clipCount = panel->clipCount();
    const bool textureClip = panel->clipping() == UIEnum::eClipping::eTextureMask;
    if (mRebuildMat || !mDynamicMat || mClipCount != clipCount || mTextureClip != textureClip) {
        // The old material must go back before the two clip fields change, because they are part
        // of the key under which it is parked.
        ReleaseMaterial();
        mClipCount = clipCount;
        mTextureClip = textureClip;
        mDynamicMat = CreateMaterial();
        mRebuildMat = false;
        if (mRenderer) {
            mRenderer->SetSharedMaterial(mDynamicMat.Get());
            mRenderer->SetSortingOrder(mSortingOrder);
        }
        if (!mDynamicMat) {
            return;
        }
        mDynamicMat->SetQueue(mRenderQueue);
    }
    if (m_filterMode) {
        ApplyFilterMode(mDynamicMat->MainTexture());
    }
    if (panel->finalAlpha != mPanelAlphaMix) {
        mPanelAlphaMix = panel->finalAlpha;
        mDynamicMat->Values().SetVector(UIShaderProperties::Get().panelAlphaMix,
                                        {mPanelAlphaMix, UIBasicSprite::UIPanelCheckAddUVVal, 0, 0});
    }
}

// The material is refreshed first, so callbacks see the one that is about to be drawn. Flow time
// and clipping are written after the callbacks and therefore override what these set for the same
// properties.
void UIDrawCall::BeforeDraw(Renderer& renderer, Camera& /*camera*/) {
    UpdateMaterials();
    mBlock.SetFloat(UIShaderProperties::Get().grayWidgets, mHasGray ? 1 : 0);
    renderer.SetPropertyBlock(&mBlock);
    CallOnRenderCallBack(mDynamicMat ? mDynamicMat.Get() : mMaterial.Get());
    if (!mDynamicMat || !panel) {
        return;
    }
    const UIShaderProperties& ids = UIShaderProperties::Get();
    if (mUVFlowTime) {
        mDynamicMat->Values().SetVector(ids.uvTime, {Time::ForShaders(Time::Now() - *mUVFlowTime), 0, 0, 0});
    }
    if (mTextureClip) {
        // An empty softness selects the hard edge on both axes.
        SetClipping(0, panel->drawCallClipRange, {}, 0);
        mDynamicMat->Values().SetTexture(ids.clipTex, clipTexture.Get());
    } else if (mClipCount != 0) {
        WriteClipping();
    }
}

void UIDrawCall::WriteClipping() {
    constexpr float kMaxTilt = 0.001f;
    const runtime::Transform& own = panel->Transform();
    int index = 0;
    // Walks outwards from the draw call's own panel. Panels without clipping take no slot, so the
    // nearest clipping panel gets index 0.
    for (const UIPanel* clipper = panel.Get(); clipper != nullptr; clipper = clipper->parentPanel()) {
        if (!clipper->hasClipping()) {
            continue;
        }
        Vec4 range = clipper->drawCallClipRange;
        Vec2 softness = clipper->clipSoftness();
        float degrees = 0;
        if (panel != clipper) {
            // The vertices are in the space of the draw call's own panel, which may also have another scale.
            const Vec3 position = clipper->Transform().ToLocal(own.Position());
            const Vec3 ownScale = own.Scale(), clipperScale = clipper->Transform().Scale();
            const float scaleX = ownScale.x / clipperScale.x, scaleY = ownScale.y / clipperScale.y;
            // Converts the rectangle from the clipper's space into that of the vertices. With a
            // scale ratio of 0.5, a centre at 100 and the panel at 20, the centre becomes (100 -
            // 20) / 0.5 = 160 and a half width of 200 becomes 400.
            range = {(range.x - position.x) / scaleX, (range.y - position.y) / scaleY, range.z / scaleX,
                     range.w / scaleY};
            softness = {softness.x / scaleX, softness.y / scaleY};
            const Vec3 angles = clipper->Transform().Euler() - own.Euler();
            // The clip values hold only a turn around Z, so a tilt is reported and otherwise
            // ignored.
            if (std::abs(WgtMath::WrapAngle(angles.x)) > kMaxTilt ||
                std::abs(WgtMath::WrapAngle(angles.y)) > kMaxTilt) {
                Log::Warning("Panel can only be clipped properly if X and Y rotation is left at 0 " +
                             own.GetNode().Name());
            }
            degrees = WgtMath::WrapAngle(angles.z);
        }
        SetClipping(index++, range, softness, degrees);
    }
}

void UIDrawCall::SetClipping(int index, Vec4 range, Vec2 softness, float degrees) {
    if (index >= UIShaderProperties::kMaxClips) {
        return;
    }
    const UIShaderProperties& ids = UIShaderProperties::Get();
    const Vec4 hard = UIShaderProperties::kHardEdge;
    const float radians = degrees * -kDegToRad;
    PropertyBlock& values = mDynamicMat->Values();
    // Stores an offset and a factor that map the rectangle to -1 to 1. For centre 100 and half
    // width 200 they are -0.5 and 0.005, so x = 300 gives 1 and x = -100 gives -1.
    values.SetVector(ids.ClipRange[index], {-range.x / range.z, -range.y / range.w, 1 / range.z, 1 / range.w});
    // Softness is stored as a ratio: a half width of 200 with softness 20 gives 10. Zero or
    // negative softness would break the division and takes the hard edge value.
    values.SetVector(ids.ClipArgs[index],
                     {softness.x > 0 ? range.z / softness.x : hard.x, softness.y > 0 ? range.w / softness.y : hard.y,
                      std::sin(radians), std::cos(radians)});
}

void UIDrawCall::Describe(TypeInfo<UIDrawCall>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.UIDrawCall")
        .Base<StreamDataBehaviour>()
        .Message("RemoveSortingGroup", &UIDrawCall::RemoveSortingGroup)
        .Message("ClearOnRenderCallBack", &UIDrawCall::ClearOnRenderCallBack)
        .Message("UpdateGeometry", &UIDrawCall::UpdateGeometry);
}

}  // namespace LightQz
