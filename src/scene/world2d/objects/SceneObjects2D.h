#pragma once

#include "objects/engine/StaticObject.h"
#include "objects/sprites/AnimationObject2D.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/graphics/Texture.h"

namespace LightQz {

class SceneCutData2D;

/// Cuts the textures of terrain tiles into sprites. Each map sets the cut when it is built.
class SceneSprite2D {
public:
    static void Initialization(const SceneCutData2D& cut);
    /// The caller destroys the sprite. Its pivot is its lower left corner.
    static runtime::Sprite* GetSprite(runtime::Object* texture) { return GetSpriteWithPivot(texture, {0, 0}); }
    /// The sprite has no texture if the argument is not a 2D texture.
    static runtime::Sprite* GetSpriteWithPivot(runtime::Object* texture, runtime::Vec2 pivot);

private:
    static inline runtime::Rect s_rect;
    static inline float s_unitPixel = 100;
};

/// Base of the scenery of 2D maps whose resource is a texture. It builds a node of its own, and is never picked.
class TextureObject2D : public StaticObject {
public:
    using StaticObject::StaticObject;

    bool Ray(const runtime::Ray& /*ray*/) override { return false; }

protected:
    /// Adds the components that draw the resource's texture, and sets `m_render` and `m_asset`.
    virtual void AddRenderer(runtime::Node& node, runtime::Texture2D* texture) = 0;

    void _Show() override;
    void _SetActive() override;

    runtime::Ref<runtime::Renderer> m_render;
    runtime::Ref<runtime::Object> m_asset;  // The sprite or material that was made for this object.

private:
    void _GetSceneNodeByRes(Resource& resource) override;
    void _DestroyInnerObject() override;
    void _SetSleep() override;
};

/// A square tile of a 2D map, with its lower left corner at the record's position.
class TerrainObject2D final : public TextureObject2D {
public:
    using TextureObject2D::TextureObject2D;

private:
    void AddRenderer(runtime::Node& node, runtime::Texture2D* texture) override;
    void RealRevive() override;
};

/// The image that fills the view behind a 2D map.
class SceneBackground2D final : public TextureObject2D {
public:
    using TextureObject2D::TextureObject2D;

private:
    void AddRenderer(runtime::Node& node, runtime::Texture2D* texture) override;
    void RealRevive() override;
    void _UpdateObjectInfo() override {}
};

/// A placed object of a 2D map whose resource is a template. Unlike other 2D objects, it takes all three angles of its
/// record.
class SceneObject2D final : public AnimationObject2D {
public:
    using AnimationObject2D::AnimationObject2D;

    bool Update(double fTime, float fDTime) override;

private:
    void __InnerSetEuler() override { ObjectWrapper::__InnerSetEuler(); }
};

}  // namespace LightQz
