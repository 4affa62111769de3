#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <vector>

#include "runtime/graphics/Renderer.h"
#include "scene/world2d/merged/SpriteQuad.h"

namespace LightQz {

class SceneMergedBackground;

/// One sprite of a `SceneMergedBackground`, which owns it and lends it out. Changes show after the background's next
/// `Update`.
class SceneMergedObject2D {
public:
    SceneMergedObject2D(int32_t index, SceneMergedBackground& parent) : m_index(index), m_parent(parent) {}
    virtual ~SceneMergedObject2D() = default;
    SceneMergedObject2D(const SceneMergedObject2D&) = delete;
    SceneMergedObject2D& operator=(const SceneMergedObject2D&) = delete;

    /// Marks the quad as in use and sets all its values.
    void Active(runtime::Vec2 position, runtime::Vec2 scale, runtime::Quat rotation, runtime::Rect source, float alpha);
    /// Collapses the quad and marks it as not in use.
    void Clear();
    /// Returns the quad to its background, which will lend it out again.
    void Destroy();

    int32_t Index() const { return m_index; }
    bool Enable() const { return m_enable; }
    /// The rectangle is in pixels of the background's texture.
    virtual void SetSourceRect(runtime::Rect source);
    runtime::Vec2 Position() const { return m_position; }
    void SetPosition(runtime::Vec2 position);
    runtime::Vec2 Scale() const { return m_scale; }
    void SetScale(runtime::Vec2 scale);
    runtime::Quat Rotation() const { return m_rotation; }
    void SetRotation(runtime::Quat rotation);
    void SetAlpha(float alpha);
    /// The rotation is not considered.
    runtime::Bounds GetBounds() const;

private:
    void ApplyTransform();
    std::size_t Vertex(uint32_t corner) const { return std::size_t{SpriteQuad::kVertices} * m_index + corner; }

    const int32_t m_index;
    bool m_enable = false;
    SceneMergedBackground& m_parent;
    SpriteQuad m_quad;
    runtime::Vec2 m_position, m_scale;
    runtime::Quat m_rotation = runtime::kNoRotation;
};

/// Creates the quads and the material of a background. A subclass may supply other kinds of them.
class SceneMergedObjectFactory {
public:
    virtual ~SceneMergedObjectFactory() = default;
    virtual std::unique_ptr<SceneMergedObject2D> CreateObject(int32_t index, SceneMergedBackground& background) const;
    /// The caller destroys the material.
    virtual runtime::Material* CreateBaseMaterial() const;
};

/// Draws any number of sprites of one texture in one draw call. Its mesh has 256 quads at first, and doubles whenever
/// all are in use.
class SceneMergedBackground {
public:
    /// The size in world units gives the mesh's bounds. A null factory stands for the default one.
    SceneMergedBackground(int32_t width, int32_t height, std::unique_ptr<SceneMergedObjectFactory> factory);
    /// Destroys the node, the mesh, the material and the quads.
    ~SceneMergedBackground();
    SceneMergedBackground(const SceneMergedBackground&) = delete;
    SceneMergedBackground& operator=(const SceneMergedBackground&) = delete;

    void SetParent(runtime::Node* parent);
    /// It must be set before quads are created, because their texture coordinates depend on its size.
    void SetMergedTexture(runtime::Texture& texture);

    /// Lends out the quad that has been free for longest. It lies at the origin, unscaled and opaque.
    SceneMergedObject2D& CreateObject(runtime::Rect source);
    /// An index that is not in use is ignored.
    void DestroyObject(int32_t index);
    /// Frees all quads.
    void Clear();
    /// Passes the quads to the mesh.
    void Update();

private:
    friend class SceneMergedObject2D;

    void Grow(std::size_t capacity);

    std::unique_ptr<SceneMergedObjectFactory> m_merged_object_factory;
    runtime::Ref<runtime::Node> m_scenenode;
    runtime::Ref<runtime::Material> m_innerMaterial;
    runtime::Ref<runtime::Mesh> m_mergedMesh;
    runtime::Vec2 m_textureSize{1, 1};

    std::vector<std::unique_ptr<SceneMergedObject2D>> m_merged_object;
    std::deque<int32_t> m_useableIndecies;
    // These have four entries for each quad. The x of the second texture coordinates is the opacity.
    std::vector<runtime::Vec3> m_merged_vertices;
    std::vector<runtime::Vec4> m_merged_uv, m_merged_uv2;
};

}  // namespace LightQz
