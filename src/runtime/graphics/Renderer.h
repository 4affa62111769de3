#pragma once

#include <memory>
#include <unordered_map>

#include "runtime/core/Delegate.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/scene/Node.h"

namespace runtime {

class Camera;
struct DrawItem;

/// Sorting layers are 0 to 4, drawn in that order: "Far Entity", "Terrain", "Scene Entity", "Default", "Top Most".
constexpr int32_t kDefaultSortingLayer = 3;
/// Returns `kDefaultSortingLayer` for an unknown name.
int32_t SortingLayerNamed(std::string_view name);

/// Base of the components that cameras draw. It holds the material and the sort order; subclasses supply the mesh.
class Renderer : public Switchable {
public:
    /// The assigned material, which other renderers may share.
    Material* SharedMaterial() const { return material_.Get(); }
    void SetSharedMaterial(Material* material);
    /// The first call replaces the shared material with a copy for this renderer, which later calls return. The caller
    /// that replaces this copy must destroy it.
    Material* OwnMaterial();

    /// Overrides values of the material for this renderer only. The block is copied; null removes the overrides.
    void SetPropertyBlock(const PropertyBlock* block);
    const PropertyBlock* GetPropertyBlock() const { return block_.get(); }
    /// Fades everything that the renderer draws, whatever its material is. The property block stores it. A renderer
    /// that has once received an opacity is drawn with programs that can fade, so a later change compiles none.
    float Opacity() const;
    void SetOpacity(float opacity);

    int32_t SortingLayer() const { return sortingLayer_; }
    void SetSortingLayer(int32_t layer) { sortingLayer_ = layer; }
    int32_t SortingOrder() const { return sortingOrder_; }
    void SetSortingOrder(int32_t order) { sortingOrder_ = order; }
    /// Added to the distance by which cameras sort this renderer.
    float sortingFudge = 0;

    // The two shadow flags are only stored. Shadows are drawn by the "SHADOW" pass of a material that has one.
    bool castsShadows = true;
    bool receivesShadows = true;
    int32_t lightMapIndex = -1;  // Both -1 and 65535 mean no light map.
    Vec4 lightMapScaleOffset{1, 1, 0, 0};

    Bounds WorldBounds() const;
    /// The mesh for the current render, or null to draw nothing.
    virtual Mesh* MeshToDraw() { return nullptr; }
    virtual Mat4 DrawMatrix() const { return Transform().World(); }
    /// Raised for each camera before it sorts its renderers. Handlers may change material, queue and sorting order.
    DelegateList<void(Renderer&, Camera&)>& BeforeDraw();

    static void Describe(TypeInfo<Renderer>& type);

protected:
    virtual Bounds LocalBounds() const { return {}; }
    /// Fills in everything but the material, the layer and the sort keys for the current render. It leaves the mesh
    /// null to draw nothing.
    virtual void FillDrawItem(DrawItem& item);
    /// Returns the property block, creating it if necessary, for subclasses that set their own values.
    PropertyBlock& Overrides();
    // These register the renderer with the cameras, so overrides must call them.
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
    int32_t index_ = -1;  // The index in `AllEnabled`.
};

/// Holds the mesh that the node's MeshRenderer draws.
class MeshFilter final : public Component {
public:
    Mesh* SharedMesh() const { return mesh_.Get(); }
    void SetSharedMesh(Mesh* mesh) { mesh_ = mesh; }
    /// The first call replaces the shared mesh with a copy for this filter, which later calls return.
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

/// Draws a mesh that is deformed by the transforms of its bones. The vertex shader does the skinning, so a new pose
/// uploads only the bone matrices.
class SkinnedRenderer final : public Renderer {
public:
    Mesh* SharedMesh() const { return mesh_.Get(); }
    void SetSharedMesh(Mesh* mesh) { mesh_ = mesh; }
    std::vector<Ref<runtime::Transform>> bones;
    Ref<runtime::Transform> rootBone;  // Only stored; the pose depends on `bones` alone.
    runtime::Bounds localBounds;       // Only stored; `WorldBounds` is computed from the pose last drawn.

    /// Writes the mesh in its current pose, in the node's space without its scale.
    void Bake(Mesh& target) const;

    Mesh* MeshToDraw() override;
    Mat4 DrawMatrix() const override;
    static void Describe(TypeInfo<SkinnedRenderer>& type);

protected:
    Bounds LocalBounds() const override;
    void FillDrawItem(DrawItem& item) override;

private:
    /// Computes the skinning matrix of each bone, in the space of `DrawMatrix`. One more entry at the end is for
    /// vertices without a valid bone.
    void FillPalette(std::vector<Mat4>& palette) const;
    void MeasureBones();

    /// The box around the vertices that one entry of the palette moves, before it moves them.
    struct BoneBox {
        std::size_t bone = 0;
        runtime::Bounds box;
    };

    Ref<Mesh> mesh_;
    std::vector<Mat4> palette_;  // The pose that was last drawn.
    std::vector<BoneBox> boneBoxes_;
    // The mesh from which `boneBoxes_` was computed.
    int32_t measuredId_ = 0;
    uint32_t measuredVersion_ = 0;
};

/// Draws a sprite in the scene, as a quad in the node's x and y with the sprite's pivot at the node.
class SpriteRenderer final : public Renderer {
public:
    /// Assigns the default sprite material.
    void Init();

    runtime::Sprite* Sprite() const { return sprite_.Get(); }
    void SetSprite(runtime::Sprite* sprite);
    runtime::Color Color() const { return color_; }
    void SetColor(runtime::Color color) { color_ = color; }
    bool flipX = false;
    bool flipY = false;

    Mesh* MeshToDraw() override;
    static void Describe(TypeInfo<SpriteRenderer>& type);

protected:
    Bounds LocalBounds() const override;
    void FillDrawItem(DrawItem& item) override;

private:
    Ref<runtime::Sprite> sprite_;
    runtime::Color color_ = kWhite;
};

/// Makes all renderers on and below its node sort as one unit, with this layer and order. If groups are nested, only
/// the outermost one counts.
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
    /// The key is the id of the group's node.
    static std::unordered_map<int32_t, SortingGroup*>& AllEnabled();

    int32_t queue_ = 0;  // The lowest queue among its renderers, computed by the camera that is sorting.
};

/// Draws the mesh in this frame only, for every camera whose mask has the layer.
void DrawMesh(Mesh* mesh, const Mat4& matrix, Material* material, int32_t layer = 0, Camera* onlyFor = nullptr);

}  // namespace runtime
