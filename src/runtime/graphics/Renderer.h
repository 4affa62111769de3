#pragma once

#include <memory>

#include "runtime/core/Delegate.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/scene/Node.h"

namespace runtime {

class Camera;

/// Sorting layers are 0 to 4, drawn in that order: far things, terrain, scene, default, topmost.
constexpr int32_t kDefaultSortingLayer = 3;

/// What cameras draw. It decides which material, in which order, and what to draw with it.
class Renderer : public Switchable {
public:
    /// What is installed, shared with whoever else uses it.
    Material* SharedMaterial() const { return material_.Get(); }
    void SetSharedMaterial(Material* material);
    /// The first read installs a copy and returns it from then on. Who replaces or drops it destroys it.
    Material* OwnMaterial();

    /// Overrides values of the material for this renderer alone; null ends that. The block is copied.
    void SetPropertyBlock(const PropertyBlock* block);
    const PropertyBlock* GetPropertyBlock() const { return block_.get(); }

    int32_t SortingLayer() const { return sortingLayer_; }
    void SetSortingLayer(int32_t layer) { sortingLayer_ = layer; }
    int32_t SortingOrder() const { return sortingOrder_; }
    void SetSortingOrder(int32_t order) { sortingOrder_ = order; }

    bool castsShadows = true;
    bool receivesShadows = true;
    int32_t lightMapIndex = -1;  // -1 and 65535 mean none
    Vec4 lightMapScaleOffset{1, 1, 0, 0};

    /// In world space.
    Bounds WorldBounds() const;
    /// What to draw, or null for nothing this time.
    virtual Mesh* MeshToDraw() { return nullptr; }
    virtual Mat4 DrawMatrix() const { return Transform().World(); }
    /// Right before a camera draws it; may change its material, queue and order.
    DelegateList<void(Renderer&, Camera&)>& BeforeDraw();

    static void Describe(TypeInfo<Renderer>& type);

protected:
    virtual Bounds LocalBounds() const { return {}; }

private:
    Ref<Material> material_;
    Ref<Material> ownMaterial_;
    std::unique_ptr<PropertyBlock> block_;
    std::unique_ptr<DelegateList<void(Renderer&, Camera&)>> beforeDraw_;
    int32_t sortingLayer_ = kDefaultSortingLayer;
    int32_t sortingOrder_ = 0;
};

/// Holds the mesh that the node's MeshRenderer draws.
class MeshFilter final : public Component {
public:
    Mesh* SharedMesh() const { return mesh_.Get(); }
    void SetSharedMesh(Mesh* mesh) { mesh_ = mesh; }
    /// The first read installs a copy and returns it from then on.
    Mesh* OwnMesh();

    static void Describe(TypeInfo<MeshFilter>& type);

private:
    Ref<Mesh> mesh_;
    Ref<Mesh> ownMesh_;
};

class MeshRenderer final : public Renderer {
public:
    Mesh* MeshToDraw() override;
    static void Describe(TypeInfo<MeshRenderer>& type);

protected:
    Bounds LocalBounds() const override;
};

/// Draws a mesh bent by the poses of its bones.
class SkinnedRenderer final : public Renderer {
public:
    Mesh* SharedMesh() const { return mesh_.Get(); }
    void SetSharedMesh(Mesh* mesh) { mesh_ = mesh; }
    std::vector<Ref<runtime::Transform>> bones;
    Ref<runtime::Transform> rootBone;

    /// Writes the mesh in its present pose, in the node's space without its scale.
    void Bake(Mesh& target) const;

    Mesh* MeshToDraw() override;
    Mat4 DrawMatrix() const override;
    static void Describe(TypeInfo<SkinnedRenderer>& type);

protected:
    Bounds LocalBounds() const override;
    void OnNodeDestroyed() override;

private:
    Ref<Mesh> mesh_;
    Ref<Mesh> posed_;
};

class SpriteRenderer final : public Renderer {
public:
    runtime::Sprite* Sprite() const { return sprite_.Get(); }
    void SetSprite(runtime::Sprite* sprite);
    runtime::Color Color() const { return color_; }
    void SetColor(runtime::Color color);
    bool flipX = false;
    bool flipY = false;

    Mesh* MeshToDraw() override;
    static void Describe(TypeInfo<SpriteRenderer>& type);

protected:
    Bounds LocalBounds() const override;
    void OnNodeDestroyed() override;

private:
    Ref<runtime::Sprite> sprite_;
    runtime::Color color_ = kWhite;
    Ref<Mesh> quad_;
    uint64_t quadKey_ = 0;
};

/// Everything below the node is placed as one renderer, by this layer and order.
class SortingGroup final : public Switchable {
public:
    int32_t sortingLayer = kDefaultSortingLayer;
    int32_t sortingOrder = 0;
    static void Describe(TypeInfo<SortingGroup>& type);
};

/// Draws the mesh in this frame only, for every camera whose mask has the layer.
void DrawMesh(Mesh* mesh, const Mat4& matrix, Material* material, int32_t layer = 0, Camera* onlyFor = nullptr);

}  // namespace runtime
