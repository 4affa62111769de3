#pragma once

#include "objects/engine/ObjectTypes.h"
#include "runtime/scene/Component.h"

namespace luaBridge {

/// Groups the nodes of an authored 2D scene under one root for each sorting layer.
struct SceneLevelManager {
    /// Finds or creates the roots if any is missing. A value outside the sorting layers leaves the node where it is.
    static void Bind(runtime::Node& node, LightQz::eSortingLayer layer);
};

/// Holds the sorting layer of a node in an authored 2D scene.
class SceneModelData final : public runtime::Behaviour {
public:
    LightQz::eSortingLayer Layer() const { return m_layer; }
    /// Also moves the node under the root of that layer.
    void SetLayer(LightQz::eSortingLayer layer);

    static void Describe(runtime::TypeInfo<SceneModelData>& type);

private:
    LightQz::eSortingLayer m_layer = LightQz::eSortingLayer::eDefault;
};

}  // namespace luaBridge
