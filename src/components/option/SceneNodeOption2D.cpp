#include "components/option/SceneNodeOption2D.h"

#include "components/collision/shapes/ColliderShapeParams.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/physics/Collider2D.h"
#include "runtime/scene/Node.h"

template const runtime::Type& runtime::TypeOf<LightQz::SceneNodeOption2D>();

namespace LightQz {
namespace {

/// Returns the node's 2D collider, after replacing one of another kind.
template <class Collider>
Collider& Collider2DOfKind(runtime::Node& node) {
    runtime::Collider2D* current = node.Get<runtime::Collider2D>();
    if (auto* matching = dynamic_cast<Collider*>(current)) {
        return *matching;
    }
    runtime::DestroyLater(current);
    return *node.Add<Collider>();
}

void BuildCollider2D(runtime::Node& node, const ColliderShapeParamsBase& params) {
    if (const auto* triangle = params.As<ColliderShapeTriangleParams>()) {
        // A polygon keeps its own trigger flag.
        auto& collider = Collider2DOfKind<runtime::PolygonCollider2D>(node);
        collider.points = {triangle->Point0(), triangle->Point1(), triangle->Point2()};
    } else if (const auto* quad = params.As<ColliderShapeQuadParams>()) {
        auto& collider = Collider2DOfKind<runtime::BoxCollider2D>(node);
        collider.offset = quad->offset();
        collider.size = quad->size();
        collider.isTrigger = params.isTrigger;
    } else if (const auto* circle = params.As<ColliderShapeCircleParams>()) {
        auto& collider = Collider2DOfKind<runtime::CircleCollider2D>(node);
        collider.offset = circle->Position();
        collider.radius = circle->Radius();
        collider.isTrigger = params.isTrigger;
    }
}

}  // namespace

static const runtime::Described<SceneNodeOption2D> describedSceneNodeOption2D;

void SceneNodeOption2D::Describe(runtime::TypeInfo<SceneNodeOption2D>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.SceneNodeOption2D")
        .Base<SceneNodeOption>()
        .Field("_sg", &SceneNodeOption2D::_sg)
        .Field("m_bHasSortingGroup", &SceneNodeOption2D::m_bHasSortingGroup)
        .Field("m_bUseSortingGroup", &SceneNodeOption2D::m_bUseSortingGroup);
}

void SceneNodeOption2D::SetIsRoot(bool value) {
    SceneNodeOption::SetIsRoot(value);
    if (!value) {
        return;
    }
    _sg = GetNode().Get<runtime::SortingGroup>();
    if (_sg) {
        _sg->SetEnabled(m_bUseSortingGroup);
    } else {
        _sg = GetNode().Add<runtime::SortingGroup>();
    }
}

void SceneNodeOption2D::UseSortingGroup(bool bUse) {
    m_bUseSortingGroup = bUse;
    if (_sg) {
        _sg->SetEnabled(bUse);
    }
}

void SceneNodeOption2D::CheckSortingGroup() {
    if (!m_bHasSortingGroup) {
        _sg = GetNode().GetOrAdd<runtime::SortingGroup>();
        m_bHasSortingGroup = true;
    }
}

runtime::SortingGroup* SceneNodeOption2D::GetSortingGroup() const {
    return _sg.Get();
}

void SceneNodeOption2D::SetCollider(const ColliderShapeParamsBase* params) {
    runtime::Node& node = GetNode();
    if (params != nullptr) {
        BuildCollider2D(node, *params);
    } else {
        runtime::DestroyLater(node.Get<runtime::Collider2D>());
    }
    if (params != nullptr && params->hasRigidBody) {
        node.GetOrAdd<runtime::Rigidbody2D>();
    } else {
        runtime::DestroyLater(node.Get<runtime::Rigidbody2D>());
    }
}

}  // namespace LightQz
