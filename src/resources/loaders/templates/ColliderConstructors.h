#pragma once

#include <array>

#include "resources/loaders/templates/IEngineObjectConstructor.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// Adds a quick 2D box collider. The template loader fills it.
class BoxCollider2DConstructor final : public IEngineObjectConstructor {
public:
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;

    runtime::Vec2 offset;
    runtime::Vec2 size{1, 1};
};

/// Adds a quick 2D polygon collider with five points. The template loader fills it.
class PolygonCollider2DConstructor final : public IEngineObjectConstructor {
public:
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;

    runtime::Vec2 m_offset;
    std::array<runtime::Vec2, 5> m_vPoints{};
};

}  // namespace LightQz
