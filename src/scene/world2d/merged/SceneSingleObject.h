#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>

#include "kernel/core/LeakTracker.h"
#include "objects/engine/ObjectTypes.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/graphics/Texture.h"
#include "scene/world2d/merged/SpriteQuad.h"

namespace LightQz {

class SceneMergedManager;

/// Keeps one material for each texture of the single sprites.
class SceneSinglePool {
public:
    runtime::Material* GetMaterial(runtime::Texture& texture);
    /// Destroys the materials.
    void Destroy();

private:
    std::unordered_map<int32_t, runtime::Ref<runtime::Material>> m_map;  // By the id of the texture.
};

/// A sprite with a node and a mesh of its own, so that it can be placed and sorted alone. Its creator owns it. It
/// registers with the newest `SceneMergedManager`, which calls `Destroy` when it is cleared. After that, or after the
/// map has been unloaded, the sprite has no node and its setters only store their values.
class SceneSingleObject final : public LeakTracker {
public:
    /// The manager for new sprites. Without one, the constructor throws NullReferenceError.
    static inline SceneMergedManager* s_root = nullptr;

    /// The rectangle is in pixels of the texture.
    SceneSingleObject(runtime::Texture& texture, runtime::Rect source);
    ~SceneSingleObject() override { Destroy(); }
    void Destroy() override;

    /// The id of the node.
    int32_t InstanceID() const { return m_instanceId; }
    runtime::Node* InnerObject() const { return m_innerObject.Get(); }
    runtime::Transform* transform() const { return m_innerObject ? &m_innerObject->Transform() : nullptr; }
    // The name is that of the node.
    std::string name() const override { return m_innerObject ? m_innerObject->Name() : std::string(); }
    void Setname(std::optional<std::string> value) override;

    eSortingLayer Layer() const { return m_layer; }
    void SetLayer(eSortingLayer layer);
    int32_t Order() const { return m_order; }
    void SetOrder(int32_t order);
    runtime::Rect UVRect() const { return m_quad.source; }
    void SetUVRect(runtime::Rect source);
    float Alpha() const { return m_alpha; }
    void SetAlpha(float alpha);
    /// In the space of the node's parent. The rotation is not considered.
    runtime::Bounds GetBounds() const;

private:
    SceneMergedManager* m_manager;  // Null after `Destroy`.
    int32_t m_instanceId = 0;
    runtime::Ref<runtime::Node> m_innerObject;
    runtime::Ref<runtime::SortingGroup> m_group;
    runtime::Ref<runtime::Mesh> m_mergedMesh;
    runtime::Vec2 m_textureSize;
    SpriteQuad m_quad;
    float m_alpha = 1;
    eSortingLayer m_layer = eSortingLayer::eDefault;
    int32_t m_order = 0;
};

}  // namespace LightQz
