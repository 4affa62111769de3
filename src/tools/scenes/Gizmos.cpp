/*
 * Draws editor markers by adding each enabled behaviour's draw method to the shared list of
 * `DebugDraw` and removing it on disable. For the shadow's light, each draw first puts the node at
 * the scene's height, then derives the light's direction from rotation and offset and hands it to
 * the bound materials. The colour takes another path: it reaches the materials only when it is
 * set. `Initialization` supplies the offset, height and mesh that drawing reads.
 */
#include "tools/scenes/Gizmos.h"

#include <initializer_list>
#include <utility>

#include "runtime/core/Numbers.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/screen/DebugDraw.h"

namespace LightQz {

using runtime::DebugDraw;
using runtime::Vec3;

static const runtime::Described<GizmoHandler> describedGizmoHandler;
static const runtime::Described<ShadowGizmo> describedShadowGizmo;

namespace {

// Joins the values with a fixed number of decimals: 0, 1 and 0 with one decimal become "(0.0, 1.0,
// 0.0)".
std::string FixedTuple(std::initializer_list<float> values, int decimals) {
    std::string text;
    for (const float value : values) {
        text += (text.empty() ? "(" : ", ") + runtime::ToFixed(value, decimals);
    }
    return text + ")";
}

}  // namespace

void GizmoBehaviour::Describe(runtime::TypeInfo<GizmoBehaviour>& type) {
    type.Name("GizmoBehaviour").Base<Behaviour>();
}

void GizmoBehaviour::OnEnable() {
    DebugDraw::Gizmos().Add(runtime::Bind<&GizmoBehaviour::OnDrawGizmos>(this));
}

void GizmoBehaviour::OnDisable() {
    // The delegate is built anew from the same method and object, so the entry is found by these
    // two; both calls must bind alike.
    DebugDraw::Gizmos().Remove(runtime::Bind<&GizmoBehaviour::OnDrawGizmos>(this));
}

void GizmoHandler::Describe(runtime::TypeInfo<GizmoHandler>& type) {
    type.Name("GizmoHandler").Base<GizmoBehaviour>();
}

void GizmoHandler::OnDrawGizmos() {
    if (Draw) {
        Draw();
    }
}

void ShadowGizmo::Describe(runtime::TypeInfo<ShadowGizmo>& type) {
    type.Name("ShadowGizmo")
        .Base<GizmoBehaviour>()
        .Field("m_size", &ShadowGizmo::m_size)
        .Field("m_useShadow", &ShadowGizmo::m_useShadow)
        .Field("m_offset", &ShadowGizmo::m_offset)
        .Field("m_child", &ShadowGizmo::m_child)
        .Field("m_childsMtrl", &ShadowGizmo::m_childsMtrl)
        .Field("m_mesh", &ShadowGizmo::m_mesh)
        .Field("m_color", &ShadowGizmo::m_color)
        .Field("m_height", &ShadowGizmo::m_height);
}

// The size serves twice, as the node's scale and as the offset's length: 5 puts the light 5 units
// along the node's up axis. A later change of `m_size` moves neither until this runs again.
void ShadowGizmo::Initialization(float sceneHeight) {
    m_color = runtime::kBlack;
    Transform().SetLocalScale({m_size, m_size, m_size});
    m_offset = {0, m_size, 0};
    m_height = sceneHeight;
    if (const auto* filter = GetNode().Get<runtime::MeshFilter>()) {
        m_mesh = filter->SharedMesh();
    }
}

// Replaces the earlier binding. The new materials get the direction at the next draw, but the
// colour only from the next `SetShadowColor`.
void ShadowGizmo::BindWith(runtime::Node* child, std::vector<runtime::Ref<runtime::Material>> childMtrl) {
    m_child = child;
    m_childsMtrl = std::move(childMtrl);
}

void ShadowGizmo::SetShadowColor(runtime::Color value) {
    m_color = value;
    for (const auto& material : m_childsMtrl) {
        if (material) {
            material->SetColor(value);
        }
    }
}

std::string ShadowGizmo::ShaderMessage() const {
    const Vec3 direction = LightDirection();
    return "_Dir:" + FixedTuple({direction.x, direction.y, direction.z}, 1) + "\r\n_Color:RGBA" +
           FixedTuple({m_color.r, m_color.g, m_color.b, m_color.a}, 3) +
           "\r\n_SceneHeight:" + runtime::ToText(m_height);
}

void ShadowGizmo::OnDrawGizmos() {
    constexpr runtime::Color kYellow{1, 0.92f, 0.016f, 1};
    Vec3 position = Transform().Position();
    // This comes first because the light, the mesh and the child below all use the corrected
    // position. Moving the node up or down therefore lasts only until the next draw.
    position.y = m_height;
    Transform().SetPosition(position);

    // The node's scale is left out, so the light keeps its distance. A turn of 90 degrees about x
    // takes the offset (0, 5, 0) to (0, 0, 5), and the direction becomes (0, 0, 1), pointing from
    // the node to the light.
    const Vec3 light = position + Rotation() * m_offset;
    DebugDraw::Marker(light, kYellow);
    DebugDraw::Line(light, position, kYellow);
    if (m_mesh) {
        DebugDraw::WireMesh(*m_mesh, Trs(position, Rotation(), Transform().LocalScale()), {1, 1, 0, 0.05f});
    }

    if (m_child) {
        m_child->Transform().SetPosition(position);
    }
    static const int32_t property = runtime::Shader::Id("_Dir");
    const Vec3 direction = LightDirection();
    for (const auto& material : m_childsMtrl) {
        if (material) {
            material->Values().SetVector(property, {direction.x, direction.y, direction.z, 0});
        }
    }
}

}  // namespace LightQz
