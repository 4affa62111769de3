#include "objects/display/features/ViewFeature.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "components/option/SceneNodeOption.h"
#include "objects/display/DisplayObjectQz.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/graphics/Shader.h"
#include "runtime/scene/Node.h"

namespace LightQz {

namespace {

constexpr std::size_t kMaxPooledDiscs = 50;
constexpr auto kDiscLayer = static_cast<int32_t>(eCullLayerDefine::eCL_CustomWorld1);

std::vector<runtime::Ref<runtime::Node>>& PooledDiscs() {
    static std::vector<runtime::Ref<runtime::Node>> discs;
    return discs;
}

// A fan with a diameter of 1 in the xy plane.
runtime::Mesh* DiscMesh() {
    static runtime::Ref<runtime::Mesh> mesh;
    if (!mesh) {
        constexpr uint32_t kSegments = 100;
        std::vector<runtime::Vec3> positions;
        std::vector<uint32_t> triangles;
        for (uint32_t i = 0; i < kSegments; ++i) {
            const float angle = static_cast<float>(i) * 2 * runtime::kPi / kSegments;
            positions.push_back({0.5f * std::sin(angle), 0.5f * std::cos(angle), 0});
            triangles.insert(triangles.end(), {i, (i + 1) % kSegments, kSegments});
        }
        positions.emplace_back();
        mesh = runtime::Make<runtime::Mesh>();
        mesh->SetPositions(std::move(positions));
        mesh->SetTriangles(std::move(triangles));
    }
    return mesh.Get();
}

runtime::Material* DiscMaterial(const runtime::Node& disc) {
    return disc.Get<runtime::Renderer>()->SharedMaterial();
}

}  // namespace

runtime::Node* ViewFeature::_CreateViewObject() {
    for (auto& pool = PooledDiscs(); !pool.empty();) {
        runtime::Node* disc = pool.back().Get();
        pool.pop_back();
        if (disc != nullptr) {
            return disc;
        }
    }
    runtime::Node* disc = runtime::Node::Create("viewRange");
    disc->SetLayer(kDiscLayer);
    disc->Add<runtime::MeshFilter>()->SetSharedMesh(DiscMesh());
    disc->Add<runtime::MeshRenderer>()->SetSharedMaterial(
        runtime::Make<runtime::Material>(runtime::Shader::FindOrStandIn("lightqz/2d/effect/view_mask")));
    return disc;
}

bool ViewFeature::InitSelf() {
    if (!m_ViewObject) {
        m_ViewObject = _CreateViewObject();
    }
    SetActive(false);
    m_bHasAttached = false;
    return true;
}

void ViewFeature::Update(double /*fTime*/, float /*fDTime*/) {
    if (!m_bHasAttached && IsInited()) {
        UpdateViewSize(m_ViewSize, m_FadeSize);
    }
}

void ViewFeature::ResetFeatureEnd(DynamicObject* body, std::shared_ptr<DISPLAYCONFIG> row) {
    Feature::ResetFeatureEnd(body, std::move(row));
    m_bHasAttached = false;
}

void ViewFeature::Destroy() {
    if (m_ViewObject && PooledDiscs().size() < kMaxPooledDiscs) {
        m_ViewObject->SetActive(false);
        m_ViewObject->SetParent(nullptr, runtime::Keep::Local);
        PooledDiscs().push_back(m_ViewObject);
    } else if (m_ViewObject) {
        runtime::Destroy(DiscMaterial(*m_ViewObject));
        runtime::Destroy(m_ViewObject.Get());
    }
    m_ViewObject = nullptr;
    Feature::Destroy();
}

void ViewFeature::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    auto* copy = dynamic_cast<ViewFeature*>(other);
    if (copy == nullptr) {
        return;
    }
    Feature::CloneTo(other, bShallowCopy);
    copy->m_ViewSize = m_ViewSize;
    copy->m_FadeSize = m_FadeSize;
    copy->m_Param = m_Param;

    // A copy whose body is still loading fits its disc in its own update.
    runtime::Node* body = copy->m_object ? copy->m_object->GetObject() : nullptr;
    copy->m_bHasAttached = m_bHasAttached && body != nullptr;
    if (body != nullptr && m_ViewObject && copy->m_ViewObject) {
        const runtime::Transform& from = m_ViewObject->Transform();
        runtime::Transform& to = copy->m_ViewObject->Transform();
        copy->m_ViewObject->SetParent(body, runtime::Keep::Local);
        copy->m_ViewObject->SetLayer(m_ViewObject->Layer());
        to.SetLocalPosition(from.LocalPosition());
        to.SetLocalScale(from.LocalScale());
        to.SetLocalRotation(from.LocalRotation());
        copy->SendParam();
    }
}

void ViewFeature::SetActive(bool active) {
    if (m_ViewObject) {
        m_ViewObject->SetActive(active);
    }
}

void ViewFeature::UpdateViewSize(float viewSize, float fadeSize) {
    m_ViewSize = viewSize;
    m_FadeSize = fadeSize;
    if (!m_object || !m_object->m_voz || !m_ViewObject) {
        return;
    }
    m_ViewObject->SetParent(m_object->GetObject(), runtime::Keep::Local);
    m_ViewObject->SetLayer(kDiscLayer);

    // The lower limits keep a display without extent and an edge without width from dividing by zero.
    const float extent = std::max(displayObject()->GetAbsoluteSize().x, runtime::kNoLength);
    const float fade = std::max(fadeSize, runtime::kNoLength);
    const float diameter = 2 * viewSize + extent;
    runtime::Transform& transform = m_ViewObject->Transform();
    transform.SetLocalPosition({});
    transform.SetLocalScale(displayObject()->GetAbsoluteScale() * (2 / extent * diameter));
    transform.SetLocalRotation(runtime::kNoRotation);
    m_bHasAttached = true;

    const float innerRadius = diameter / 2 - fade;
    m_Param = {innerRadius, 1 / fade, innerRadius / fade, 0};
    SendParam();
}

runtime::Node* ViewFeature::GetViewObject() const {
    return m_ViewObject.Get();
}

void ViewFeature::SendParam() {
    static const int32_t paramId = runtime::Shader::Id("_Param");
    DiscMaterial(*m_ViewObject)->Values().SetVector(paramId, m_Param);
}

}  // namespace LightQz
