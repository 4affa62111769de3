/*
 * Moves scene nodes under one of five layer roots, which are created below a node named after the
 * active scene if they cannot be found. SetLayer stores the layer and calls Bind, which keeps the
 * roots in a static cache and rebuilds it when one of the references is empty. The enum value
 * serves directly as the index of the root.
 */
#include "lua_api/behaviours/SceneLevelManager.h"

#include <algorithm>
#include <array>

#include "runtime/graphics/Renderer.h"
#include "runtime/scene/Scene.h"
#include "scene/world2d/SortingLayer2D.h"

namespace luaBridge {

using LightQz::eSortingLayer;
using runtime::Node;

namespace {

struct LayerRoots {
    bool IsComplete() const {
        return root && std::ranges::all_of(layers, [](const runtime::Ref<Node>& node) { return bool(node); });
    }

    void Build() {
        // The order must follow the values of eSortingLayer, because Bind and the sorting group
        // below treat the index as the enum value.
        constexpr const char* kNames[] = {"FarEntitiesLayer", "TerrainLayer", "SceneEntitiesLayer", "DefaultLayer",
                                          "TopMostLayer"};
        root = Node::Find(runtime::Scene::ActiveName());
        if (!root) {
            root = Node::Create(runtime::Scene::ActiveName());
        }
        for (std::size_t i = 0; i < layers.size(); ++i) {
            // A root that already exists is taken as it is; only a created one gets a parent and a
            // sorting group here.
            layers[i] = Node::Find(kNames[i]);
            if (!layers[i]) {
                layers[i] = Node::Create(kNames[i], root.Get());
                LightQz::SortingLayer2D::GetSortingLayer(static_cast<eSortingLayer>(i))
                    .SetSortingGroup(*layers[i]->Add<runtime::SortingGroup>());
            }
        }
    }

    runtime::Ref<Node> root;
    std::array<runtime::Ref<Node>, 5> layers;
};

}  // namespace

void SceneLevelManager::Bind(Node& node, eSortingLayer layer) {
    static LayerRoots roots;
    if (!roots.IsComplete()) {
        roots.Build();
    }
    // A negative value turns into a huge index in the cast, so this one comparison covers both
    // ends.
    if (const auto index = static_cast<std::size_t>(layer); index < roots.layers.size()) {
        node.SetParent(roots.layers[index].Get(), runtime::Keep::World);
    }
}

static const runtime::Described<SceneModelData> describedSceneModelData;

void SceneModelData::Describe(runtime::TypeInfo<SceneModelData>& type) {
    type.Name("luaBridge.SceneModelData").Base<Behaviour>().Field("m_layer", &SceneModelData::m_layer);
}

void SceneModelData::SetLayer(eSortingLayer layer) {
    m_layer = layer;
    SceneLevelManager::Bind(GetNode(), layer);
}

}  // namespace luaBridge
