#include "scene/world2d/SceneLayer2D.h"

#include <algorithm>

#include "components/option/SceneNodeOption2D.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/graphics/Renderer.h"
#include "scene/world2d/SortingLayer2D.h"

namespace LightQz {

using runtime::Keep;
using runtime::Node;

static void MakeSortingGroup(Node& node, eSortingLayer layer) {
    auto* option = node.Add<SceneNodeOption2D>();
    option->CatchComponent(node, true);
    option->CheckSortingGroup();
    SortingLayer2D::GetSortingLayer(layer).SetSortingGroup(*option->GetSortingGroup());
    option->Optimize();
}

SceneLayer2D::SceneLayer2D() : m_root(Node::Create("SceneObjects")) {
    constexpr const char* kNames[] = {"FarEntities", "Terrain", "SceneEntities", "Default", "TopMost", "Others"};
    for (std::size_t i = 0; i < m_set.size(); ++i) {
        m_set[i] = Node::Create(kNames[i], m_root.Get());
        if (i + 1 < m_set.size()) {
            MakeSortingGroup(*m_set[i], static_cast<eSortingLayer>(i));
        }
    }
}

void SceneLayer2D::Destroy() {
    runtime::Destroy(m_root.Get());
}

Node* SceneLayer2D::Group(eSortingLayer layer) const {
    return m_set[std::min(static_cast<std::size_t>(layer), m_set.size() - 1)].Get();
}

void SceneLayer2D::SetParent(const ObjectWrapper& object) const {
    if (Node* node = object.GetObject()) {
        node->SetParent(Group(object.GetObjectBaseInfo()->m_sortingLayer), Keep::Local);
    }
}

void SceneLayer2D::SetOther(Node& node) const {
    node.SetParent(m_set.back().Get(), Keep::World);
}

void SceneLayer2D::DeleteObject(ObjectWrapper& object) {
    object.RemoveNotify();
    if (Node* node = object.GetObject()) {
        node->SetParent(nullptr, Keep::Local);  // Otherwise it would be destroyed with the tree while it is cached.
    }
    ObjectSingleton::Inst->_DeleteObject(object.GetObjectHandle(), object.IsStaticObject(), true);
}

}  // namespace LightQz
