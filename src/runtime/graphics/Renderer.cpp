#include "runtime/graphics/Renderer.h"

#include <algorithm>

#include "runtime/graphics/DrawItem.h"

namespace runtime {

static const Described<Renderer> describedRenderer;
static const Described<MeshFilter> describedFilter;
static const Described<MeshRenderer> describedMeshRenderer;
static const Described<SortingGroup> describedGroup;

// Renderer ------------------------------------------------------------------------------------------------------

std::vector<Renderer*>& Renderer::AllEnabled() {
    static std::vector<Renderer*>& renderers = *new std::vector<Renderer*>;
    return renderers;
}

void Renderer::OnEnable() {
    index_ = static_cast<int32_t>(AllEnabled().size());
    AllEnabled().push_back(this);
}

void Renderer::OnDisable() {
    std::vector<Renderer*>& all = AllEnabled();
    all[index_] = all.back();
    all[index_]->index_ = index_;
    all.pop_back();
    index_ = -1;
}

void Renderer::SetSharedMaterial(Material* material) {
    material_ = material;
}

Material* Renderer::OwnMaterial() {
    Material* material = material_.Get();
    if (material != nullptr && material->owner_ != Id()) {
        material = material->Copy();
        material->owner_ = Id();
        material_ = material;
    }
    return material;
}

PropertyBlock& Renderer::Overrides() {
    if (block_ == nullptr) {
        block_ = std::make_unique<PropertyBlock>();
    }
    return *block_;
}

void Renderer::SetPropertyBlock(const PropertyBlock* block) {
    if (block == nullptr) {
        block_.reset();
    } else if (block != block_.get()) {
        Overrides() = *block;
    }
}

static int32_t OpacityId() {
    static const int32_t id = Shader::Id("_Opacity");
    return id;
}

float Renderer::Opacity() const {
    const float* opacity = block_ != nullptr ? block_->Find<float>(OpacityId()) : nullptr;
    return opacity != nullptr ? *opacity : 1;
}

void Renderer::SetOpacity(float opacity) {
    Overrides().SetFloat(OpacityId(), opacity);
}

void Renderer::FillDrawItem(DrawItem& item) {
    item.mesh = MeshToDraw();
    if (item.mesh != nullptr) {
        item.overrides = block_.get();
        item.world = DrawMatrix();
        item.center = item.world.AffinePoint(LocalBounds().center);
    }
}

Bounds Renderer::WorldBounds() const {
    return Transformed(DrawMatrix(), LocalBounds());
}

DelegateList<void(Renderer&, Camera&)>& Renderer::BeforeDraw() {
    if (beforeDraw_ == nullptr) {
        beforeDraw_ = std::make_unique<DelegateList<void(Renderer&, Camera&)>>();
    }
    return *beforeDraw_;
}

int32_t SortingLayerNamed(std::string_view name) {
    constexpr std::string_view kNames[] = {"Far Entity", "Terrain", "Scene Entity", "Default", "Top Most"};
    const auto* found = std::find(std::begin(kNames), std::end(kNames), name);
    return found != std::end(kNames) ? static_cast<int32_t>(found - kNames) : kDefaultSortingLayer;
}

void Renderer::Describe(TypeInfo<Renderer>& type) {
    type.Name("NativeEngine.Renderer")
        .Base<Switchable>()
        .Field("sharedMaterial", &Renderer::material_)
        .Field("sortingLayer", &Renderer::sortingLayer_)
        .Field("sortingOrder", &Renderer::sortingOrder_)
        .Field("sortingFudge", &Renderer::sortingFudge)
        .Field("castsShadows", &Renderer::castsShadows)
        .Field("receivesShadows", &Renderer::receivesShadows)
        .Field("lightMapIndex", &Renderer::lightMapIndex)
        .Field("lightMapScaleOffset", &Renderer::lightMapScaleOffset);
}

// MeshFilter and MeshRenderer -----------------------------------------------------------------------------------

Mesh* MeshFilter::OwnMesh() {
    Mesh* mesh = mesh_.Get();
    if (mesh != nullptr && mesh->owner_ != Id()) {
        Mesh* own = Make<Mesh>();
        own->SetName(mesh->Name());
        own->CopyFrom(*mesh);
        own->owner_ = Id();
        mesh_ = mesh = own;
    }
    return mesh;
}

void MeshFilter::Describe(TypeInfo<MeshFilter>& type) {
    type.Name("NativeEngine.MeshFilter").Base<Component>().Field("sharedMesh", &MeshFilter::mesh_);
}

MeshFilter* MeshRenderer::Filter() const {
    if (!filter_) {
        filter_ = GetNode().Get<MeshFilter>();
    }
    return filter_.Get();
}

Mesh* MeshRenderer::MeshToDraw() {
    const MeshFilter* filter = Filter();
    return filter != nullptr ? filter->SharedMesh() : nullptr;
}

Bounds MeshRenderer::LocalBounds() const {
    const MeshFilter* filter = Filter();
    return filter != nullptr && filter->SharedMesh() != nullptr ? filter->SharedMesh()->Bounds() : Bounds();
}

void MeshRenderer::Describe(TypeInfo<MeshRenderer>& type) {
    type.Name("NativeEngine.MeshRenderer").Base<Renderer>();
}

// SortingGroup --------------------------------------------------------------------------------------------------

std::unordered_map<int32_t, SortingGroup*>& SortingGroup::AllEnabled() {
    static auto& groups = *new std::unordered_map<int32_t, SortingGroup*>;
    return groups;
}

void SortingGroup::OnEnable() {
    // A group that replaces another may be enabled before `DestroyLater` takes the old one away.
    AllEnabled().insert_or_assign(GetNode().Id(), this);
}

void SortingGroup::OnDisable() {
    const auto found = AllEnabled().find(GetNode().Id());
    if (found != AllEnabled().end() && found->second == this) {
        AllEnabled().erase(found);
    }
}

void SortingGroup::Describe(TypeInfo<SortingGroup>& type) {
    type.Name("NativeEngine.SortingGroup")
        .Base<Switchable>()
        .Field("sortingLayer", &SortingGroup::sortingLayer)
        .Field("sortingOrder", &SortingGroup::sortingOrder);
}

}  // namespace runtime
