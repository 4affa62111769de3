#pragma once

#include <memory>
#include <unordered_map>

#include "runtime/core/Delegate.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/scene/Node.h"

namespace runtime {

class Camera;

/// Sorting layers are 0 to 4, drawn in that order: "Far Entity", "Terrain", "Scene Entity", "Default", "Top Most".
constexpr int32_t kDefaultSortingLayer = 3;
/// The default one for other names.
int32_t SortingLayerNamed(std::string_view name);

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

    // Kept for whoever reads them: shadows are drawn by the "SHADOW" pass of a material, if it has one.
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
    /// The property block, made when there is none: for kinds that put values of their own into it.
    PropertyBlock& Overrides();
    // Cameras draw it in between: kinds that override these call them.
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Camera;
    static std::vector<Renderer*>& AllEnabled();

    Ref<Material> material_;
    std::unique_ptr<PropertyBlock> block_;
    std::unique_ptr<DelegateList<void(Renderer&, Camera&)>> beforeDraw_;
    int32_t sortingLayer_ = kDefaultSortingLayer;
    int32_t sortingOrder_ = 0;
    int32_t place_ = -1;  // among the working ones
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
};

/// Draws the mesh of the MeshFilter on its node.
class MeshRenderer final : public Renderer {
public:
    Mesh* MeshToDraw() override;
    static void Describe(TypeInfo<MeshRenderer>& type);

protected:
    Bounds LocalBounds() const override;

private:
    MeshFilter* Filter() const;

    mutable Ref<MeshFilter> filter_;
};

/// Draws a mesh bent by the poses of its bones.
class SkinnedRenderer final : public Renderer {
public:
    Mesh* SharedMesh() const { return mesh_.Get(); }
    void SetSharedMesh(Mesh* mesh) { mesh_ = mesh; }
    std::vector<Ref<runtime::Transform>> bones;
    Ref<runtime::Transform> rootBone;  // for whoever asks where the model stands; the pose comes from `bones` alone
    runtime::Bounds localBounds;       // as the model was stored with; `WorldBounds` follows the pose itself

    /// Writes the mesh in its present pose, in the node's space without its scale.
    void Bake(Mesh& target) const;

    Mesh* MeshToDraw() override;
    Mat4 DrawMatrix() const override;
    static void Describe(TypeInfo<SkinnedRenderer>& type);

protected:
    Bounds LocalBounds() const override;
    void OnNodeDestroyed() override;

private:
    /// Where each bone takes the vertices that it holds, in the space of `DrawMatrix`. The last entry is for vertices
    /// that no bone holds.
    void FillPalette(std::vector<Mat4>& palette) const;
    static void Pose(const Mesh& source, const std::vector<Mat4>& palette, Mesh& target);

    Ref<Mesh> mesh_;
    Ref<Mesh> posed_;
    // What `posed_` shows.
    std::vector<Mat4> posedPalette_;
    Ref<Mesh> posedSource_;
    uint32_t posedVersion_ = 0;
    std::vector<Mat4> palette_;
};

/// Draws a sprite in the scene, as a quad in the node's x and y with the sprite's pivot at the node.
class SpriteRenderer final : public Renderer {
public:
    /// Takes the material for sprites, until another one is set.
    void Init();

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
    /// All that the quad depends on.
    struct Shown {
        Rect rect;
        Vec2 pivot, textureSize;
        float pixelsPerUnit = 0;
        runtime::Color color;
        bool flipX = false, flipY = false;
        bool operator==(const Shown&) const = default;
    };
    Rect Corners() const;

    Ref<Mesh> quad_;
    Shown shown_;
};

/// Everything below the node is placed as one renderer, by this layer and order. A group within a group is a part of
/// the outer one.
class SortingGroup final : public Switchable {
public:
    int32_t sortingLayer = kDefaultSortingLayer;
    int32_t sortingOrder = 0;
    static void Describe(TypeInfo<SortingGroup>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Camera;
    /// By node.
    static std::unordered_map<int32_t, SortingGroup*>& AllEnabled();

    int32_t queue_ = 0;  // the lowest below it, for the camera that sorts right now
};

/// Draws the mesh in this frame only, for every camera whose mask has the layer.
void DrawMesh(Mesh* mesh, const Mat4& matrix, Material* material, int32_t layer = 0, Camera* onlyFor = nullptr);

}  // namespace runtime
