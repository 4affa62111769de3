#include "render/effects/trails/LinkLinesBehaviour.h"

#include <algorithm>

#include "kernel/core/CloneTarget.h"
#include "kernel/math/MathEx.h"
#include "kernel/math/Matrix3DUtils.h"
#include "runtime/core/Clock.h"

namespace LightQz {
namespace {

using runtime::Vec2;
using runtime::Vec3;

constexpr float kMinLinkUpdateTime = 0.02f;

/// Smaller movements of an end point are ignored.
bool EndPointIsNear(Vec3 a, Vec3 b) {
    const auto near = [](float difference) { return std::abs(difference) <= 0.03f; };
    return near(a.x - b.x) && near(a.y - b.y) && near(a.z - b.z);
}

int32_t LinkDirectionId() {
    static const int32_t id = runtime::Shader::Id("_Direction");
    return id;
}

}  // namespace

void LinkLinesBehaviour::Describe(runtime::TypeInfo<LinkLinesBehaviour>& type) {
    type.Name("LightQz.RenderSystem.SpeEffect.LinkLinesBehaviour")
        .Base<EffectMaterilBehaviour>()
        .Field("srcPos", &LinkLinesBehaviour::srcPos)
        .Field("destPos", &LinkLinesBehaviour::destPos)
        .Field("segementNum", &LinkLinesBehaviour::segementNum)
        .Field("uvSpeed", &LinkLinesBehaviour::uvSpeed)
        .Field("randomCenterPos", &LinkLinesBehaviour::randomCenterPos)
        .Field("randomWidth", &LinkLinesBehaviour::randomWidth)
        .Field("randomRotate", &LinkLinesBehaviour::randomRotate)
        .Field("randomInterval", &LinkLinesBehaviour::randomInterval);
}

void LinkLinesBehaviour::CloneTo(RuvoBehaviour* other) const {
    auto& copy = CloneTarget<LinkLinesBehaviour>(other);
    RuvoBehaviour::CloneTo(other);
    copy.srcPos = srcPos;
    copy.destPos = destPos;
    copy.segementNum = segementNum;
    copy.uvSpeed = uvSpeed;
    copy.randomCenterPos = randomCenterPos;
    copy.randomWidth = randomWidth;
    copy.randomRotate = randomRotate;
}

// Life cycle.

void LinkLinesBehaviour::OnEnable() {
    if (!material) {
        return;
    }
    Transform().SetRotation(runtime::kNoRotation);
    InitRenderer();
    if (GetNode().GetOrAdd<runtime::MeshFilter>()->SharedMesh() == nullptr) {
        CreateMesh(m_placement);
    }
    if (!m_meshMateril || !m_mesh) {
        return;
    }
    if (randomInterval <= 0) {
        randomInterval = 0.03f;
    }
    for (int32_t& segments : segementNum) {
        segments = std::clamp(segments, 0, m_maxSegments);
    }
    m_shaderValRotateMatrix.fill(runtime::kIdentity);
    m_meshMateril->Values().SetVector(LinkDirectionId(), {});
    UpdateDirection();
    Randomize();
    InitMeshStream();
    m_inited = true;
}

void LinkLinesBehaviour::OnDisable() {
    srcPos = destPos = m_preSrcPos = m_preDestPos = {};
    m_inited = false;
}

void LinkLinesBehaviour::InitMeshStream() {
    std::size_t vertexCount = 0;
    for (const int32_t segments : segementNum) {
        vertexCount += 2 * (segments + 1);
    }
    if (vertexCount == m_mesh->Positions().size()) {
        return;
    }
    std::vector<Vec3> vertices;
    std::vector<Vec2> uvs;
    std::vector<uint32_t> triangles;
    for (std::size_t line = 0; line < segementNum.size(); ++line) {
        const int32_t segments = segementNum[line];
        AddStripTriangles(triangles, vertices.size(), segments);
        for (int32_t pair = 0; pair <= segments; ++pair) {
            const auto x = static_cast<float>(line), y = static_cast<float>(pair);
            const float v = y / static_cast<float>(std::max(segments, 1));
            vertices.insert(vertices.end(), {{x, y, -0.5f}, {x, y, 0.5f}});
            uvs.insert(uvs.end(), {{0, v}, {1, v}});
        }
    }
    m_mesh->SetPositions(std::move(vertices));
    m_mesh->SetTriangles(std::move(triangles));
    m_mesh->SetUvs(0, uvs);
    CompleteMesh();
}

// Updates.

void LinkLinesBehaviour::Update() {
    const double now = runtime::Time::Now();
    if (!m_inited || !m_meshMateril || now - m_preUpdateTime < kMinLinkUpdateTime) {
        return;
    }
    UpdateDirection();
    if (now - m_preRandomHeightTime >= randomInterval) {
        Randomize();
    }
    m_preUpdateTime = now;
}

void LinkLinesBehaviour::UpdateDirection() {
    if (EndPointIsNear(srcPos, m_preSrcPos) && EndPointIsNear(destPos, m_preDestPos)) {
        return;
    }
    m_preSrcPos = srcPos;
    m_preDestPos = destPos;
    m_directVec = destPos - srcPos;
    Transform().SetPosition(srcPos);

    static const int32_t upId = runtime::Shader::Id("_UpDir");
    const Vec3 side = Normalize(Vec3{-m_directVec.z, 0, m_directVec.x});
    runtime::PropertyBlock& values = m_meshMateril->Values();
    values.SetVector(LinkDirectionId(), {m_directVec.x, m_directVec.y, m_directVec.z, 1});
    values.SetVector(upId, {side.x, m_directVec.y, side.z, 0});
}

void LinkLinesBehaviour::Randomize() {
    static const int32_t infoId = runtime::Shader::Id("_LineInfo");
    static const int32_t rotationId = runtime::Shader::Id("_RotMatrix");
    m_shaderValLineInfo.fill({1, 0, 0, 0.5f});
    GetRandomValue();
    m_meshMateril->Values().SetVectors(infoId, m_shaderValLineInfo);
    m_meshMateril->Values().SetMatrices(rotationId, m_shaderValRotateMatrix);
    m_preRandomHeightTime = runtime::Time::Now();
}

std::size_t LinkLinesBehaviour::LinkNum() const {
    return std::min<std::size_t>(segementNum.size(), S_MAX_LINK_NUM);
}

void LinkLinesBehaviour::RandomizeRotation(std::size_t line) {
    Matrix3DUtils::MatrixFromAxisAngle(m_shaderValRotateMatrix[line], m_directVec,
                                       RandomIn(randomRotate, line) * runtime::kDegToRad);
}

void LinkLinesBehaviour::SetLineInfo(std::size_t line, float size, float center) {
    m_shaderValLineInfo[line] = {static_cast<float>(segementNum[line]), EntryOf(uvSpeed, line), size, center};
}

float LinkLinesBehaviour::RandomIn(const std::vector<Vec2>& ranges, std::size_t line) {
    const Vec2 range = EntryOf(ranges, line);
    return MathEx::LerpNumber(range.x, range.y, MathEx::RandomMinMax(0, 1));
}

}  // namespace LightQz
