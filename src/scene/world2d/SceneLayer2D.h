#pragma once

#include <array>

#include "objects/engine/ObjectTypes.h"
#include "runtime/scene/Node.h"

namespace LightQz {

class ObjectWrapper;

/// The node tree of a 2D map: a root with one group for each sorting layer, and one for nodes that sort themselves.
/// Everything in the group of a sorting layer is drawn as one unit.
class SceneLayer2D {
public:
    SceneLayer2D();
    ~SceneLayer2D() { Destroy(); }
    SceneLayer2D(const SceneLayer2D&) = delete;
    SceneLayer2D& operator=(const SceneLayer2D&) = delete;

    /// Destroys all nodes of the tree at once. The groups are null from then on.
    void Destroy();

    /// A value outside the sorting layers gives the group "Others".
    runtime::Node* Group(eSortingLayer layer) const;
    /// Moves the object's node into the group of its record's sorting layer, keeping its local placement.
    void SetParent(const ObjectWrapper& object) const;
    /// Moves the node into the group "Others", keeping its world placement.
    void SetOther(runtime::Node& node) const;
    /// Takes the object's node out of the tree and deletes the object, which the registry may cache.
    static void DeleteObject(ObjectWrapper& object);

private:
    runtime::Ref<runtime::Node> m_root;
    std::array<runtime::Ref<runtime::Node>, 6> m_set;  // By sorting layer, and then "Others".
};

}  // namespace LightQz
