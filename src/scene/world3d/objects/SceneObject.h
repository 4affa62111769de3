#pragma once

#include <memory>

#include "objects/engine/StaticObject.h"
#include "runtime/math/Shapes.h"

namespace runtime {
class Material;
class Texture;
}  // namespace runtime

namespace LightQz {

class ScreenQuad;

/// Passes the overview texture of a map from its `TerrainObject` to the tiles. Unloading the map clears it.
struct SceneObjectMaskBridge {
    static void Clear() { m_terrainRes.reset(); }

    static inline std::weak_ptr<Resource> m_terrainRes;
    static inline runtime::Vec2 m_totalSize;  // What the overview covers, in world units.
};

/// A flat tile of a map, drawn as a screen quad that moves with the focus. Until its own texture has loaded, it shows
/// its part of the overview texture. The record's `m_uUserData1` holds its width and height in 16 bits each.
class SceneObject : public StaticObject {
public:
    SceneObject(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify);
    ~SceneObject() override;
    void Init() { ShowMask(); }
    void Destroy() override;

    /// Places the quad for this focus.
    virtual void OnFoucsChange(float x, float z);
    void OnHalfWHChange();

protected:
    void _GetSceneNodeByRes(Resource& resource) override;
    void _UpdateObjectInfo() override;
    void _DestroyInnerObject() override;
    void _SetSleep() override;
    // The focus alone places a tile.
    void __InnerSetPos() override {}
    void __InnerSetScale() override {}
    void __InnerSetRot() override {}
    void __InnerSetEuler() override {}
    void _SetActive() override {}

    runtime::Vec2 Size() const;

private:
    void ShowMask();
    /// Creates the node if there is none. Returns false if the resource is not a texture.
    bool ShowTexture(Resource& resource, runtime::Vec2 scale, runtime::Vec2 offset);
    void CreateSceneNode();
    void ReleaseTexture();
    void SendQuadOffset();

    std::unique_ptr<ScreenQuad> m_mesh;
    runtime::Ref<runtime::Material> m_material;
    std::shared_ptr<Resource> m_shownResource;  // The overview or the tile's own resource.
    runtime::Vec2 m_totalSize;
};

/// Holds a map's overview texture and the window of the world that the screen shows. It has no node.
class TerrainObject final : public SceneObject {
public:
    using SceneObject::SceneObject;
    void Init() {}

    void SetHalfWH(float halfWidth, float halfHeight) { m_halfView = {halfWidth, halfHeight}; }
    void OnFoucsChange(float x, float z) override;

    // Screen positions count from the top left. Each also writes the window, whose height is negative.
    /// Gives (x, 0, z). Returns false for a position outside the screen.
    bool MouseToWorldPos(float x, float y, runtime::Vec3& worldPos, runtime::Rect& window) const;
    /// Gives (x, y, 0).
    bool StagePosToWorldPos(float x, float y, runtime::Vec3& worldPos, runtime::Rect& window) const;
    /// Gives a position from -1 to 1 around the window's centre.
    bool WorldPosToStagePos(float x, float y, runtime::Vec2& stagePos, runtime::Rect& window) const;

private:
    void _GetSceneNodeByRes(Resource& resource) override;
    void RealRevive() override;
    void _UpdateObjectInfo() override;

    runtime::Vec2 m_halfView;
    runtime::Rect m_Rect;
};

}  // namespace LightQz
