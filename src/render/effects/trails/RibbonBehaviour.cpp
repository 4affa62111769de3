#include "render/effects/trails/RibbonBehaviour.h"

#include <algorithm>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/CloneTarget.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

void RibbonBehaviour::Describe(runtime::TypeInfo<RibbonBehaviour>& type) {
    type.Name("LightQz.RenderSystem.SpeEffect.RibbonBehaviour")
        .Base<EffectMaterilBehaviour>()
        .Field("billBoard", &RibbonBehaviour::billBoard)
        .Field("minVertexDistance", &RibbonBehaviour::minVertexDistance)
        .Field("Time", &RibbonBehaviour::Time)
        .Field("segementNum", &RibbonBehaviour::segementNum)
        .Field("width", &RibbonBehaviour::width)
        .Field("colors", &RibbonBehaviour::colors)
        .Field("AutoDestruct", &RibbonBehaviour::AutoDestruct)
        .Field("UVForceExpand", &RibbonBehaviour::UVForceExpand)
        .Field("AutoResetDistance", &RibbonBehaviour::AutoResetDistance);
}

void RibbonBehaviour::CloneTo(RuvoBehaviour* other) const {
    auto& copy = CloneTarget<RibbonBehaviour>(other);
    RuvoBehaviour::CloneTo(other);
    copy.billBoard = billBoard;
    copy.minVertexDistance = minVertexDistance;
    copy.Time = Time;
    copy.segementNum = segementNum;
    copy.width = width;
    copy.colors = colors;
    copy.AutoDestruct = AutoDestruct;
    copy.UVForceExpand = UVForceExpand;
}

// Life cycle.

void RibbonBehaviour::Start() {
    m_autoResetDistancePow2 = AutoResetDistance > 0 ? AutoResetDistance * AutoResetDistance : 4;
    m_minVertexDistancePow2 = minVertexDistance * minVertexDistance;
    if (billBoard) {
        GetCamera();
    }
}

void RibbonBehaviour::OnEnable() {
    m_drawEnable = m_limits.s_hasDrawNumSceneNode < m_limits.s_MaxDrawNumSceneNode;
    if (!m_drawEnable) {
        LDebug::Log(m_limits.refusal, m_limits.s_MaxDrawNumSceneNode);
        return;
    }
    ++m_limits.s_hasDrawNumSceneNode;
    InitBehaviour();
}

void RibbonBehaviour::OnDisable() {
    Reset();
    if (m_drawEnable) {
        --m_limits.s_hasDrawNumSceneNode;
    }
}

void RibbonBehaviour::InitBehaviour() {
    if (!material) {
        return;
    }
    InitRenderer();
    if (!m_meshMateril) {
        return;
    }
    CreateMesh(runtime::VertexPlacement::Ribbon);
    m_startRunTime = GlobalConfig::Time();
    CheckSafe();
    InitStream();
    if (!billBoard || m_cameraTf) {
        Itterate(0);  // This point expires at once. It is the position from which the first motion is measured.
    }
    m_inited = true;
}

void RibbonBehaviour::CheckSafe() {
    if (Time < 0) {
        Time = 0.1f;
    }
    if (minVertexDistance < 0) {
        minVertexDistance = 0.1f;
    }
    segementNum = segementNum < 0 ? 1 : std::min(segementNum, m_limits.maxSegments);
    const float segmentTime = Time / static_cast<float>(segementNum);
    m_minLifeTime = segmentTime < 0.035f ? segmentTime : 1.0f / 60;
}

void RibbonBehaviour::InitStream() {
    std::vector<Vec3> vertices;
    std::vector<Vec2> uvs;
    for (int32_t pair = 0; pair <= segementNum; ++pair) {
        const auto x = static_cast<float>(pair);
        const float u = x / static_cast<float>(std::max(segementNum, 1));
        vertices.insert(vertices.end(), {{x, -1, 0}, {x, 1, 0}});
        uvs.insert(uvs.end(), {{u, 0}, {u, 1}});
    }
    std::vector<uint32_t> triangles;
    AddStripTriangles(triangles, 0, segementNum);

    sections.reserve(segementNum + 2);  // A new point is added before the oldest one is dropped.
    m_points.assign(vertices.size(), {});
    m_drawWidthDirs.assign(vertices.size(), {});
    m_meshColors.resize(vertices.size());
    m_mesh->SetPositions(std::move(vertices));
    m_mesh->SetUvs(0, uvs);
    m_mesh->SetTriangles(std::move(triangles));
    m_mesh->SetNormals(m_points);
    UpdateUVColor();
}

void RibbonBehaviour::Reset() {
    runtime::Destroy(m_mesh.Get());
    sections.clear();
    m_preAddNodeTime = 0;
    m_startRunTime = 0;
    m_inited = false;
}

// Updates.

bool RibbonBehaviour::PrepareUpdate() {
    if (m_drawEnable && !m_inited) {
        InitBehaviour();
    }
    return m_inited && m_mesh && m_meshMateril;
}

void RibbonBehaviour::Step(double time) {
    m_sectionIsChange = false;
    if (Itterate(time) && UpdateTrail(time)) {
        UpdateUVColor();
    }
}

bool RibbonBehaviour::Itterate(double time) {
    const Vec3 position = Transform().Position();
    if (!sections.empty()) {
        m_trueDir = position - m_preTruePos;
        const float distancePow2 = Dot(m_trueDir, m_trueDir);
        if (distancePow2 < m_minVertexDistancePow2) {
            return true;
        }
        if (distancePow2 >= m_autoResetDistancePow2) {
            Reset();
            return false;
        }
    }
    m_preTruePos = position;
    m_preAddNodeTime = time;
    TronTrailSection section;
    section.point = position;
    section.time = time;
    TryShakeWidth(section);
    if (!sections.empty()) {
        section.drawWidthDir = AcrossMotion(FixedWidthDir(), Transform().Right());
    }
    sections.push_back(section);
    m_sectionIsChange = true;
    return true;
}

Vec3 RibbonBehaviour::AcrossMotion(Vec3 fixed, Vec3 fallback) {
    Vec3 across = fixed;
    if (billBoard && (m_cameraTf || GetCamera())) {
        across = Cross(m_cameraTf->Forward(), m_trueDir);
        fallback = m_cameraTf->Right();
    }
    return Normalize(across != Vec3() ? across : fallback);
}

bool RibbonBehaviour::UpdateTrail(double time) {
    const std::size_t pairs = m_points.size() / 2;
    std::size_t dropped = 0;
    while (dropped < sections.size() && (time >= sections[dropped].time + Time || sections.size() - dropped > pairs)) {
        ++dropped;
    }
    if (dropped == 0 && !m_sectionIsChange) {
        return false;
    }
    sections.erase(sections.begin(), sections.begin() + static_cast<std::ptrdiff_t>(dropped));

    // The pairs beyond the newest point repeat it, so their segments have no length.
    const std::size_t count = sections.size();
    constexpr TronTrailSection kNone;
    for (std::size_t pair = 0; pair < pairs; ++pair) {
        const TronTrailSection& source = count == 0 ? kNone : sections[std::min(pair, count - 1)];
        const Vec3 across = source.drawWidthDir;
        m_points[2 * pair] = m_points[2 * pair + 1] = source.point;
        m_drawWidthDirs[2 * pair] = m_drawWidthDirs[2 * pair + 1] = {across.x, across.y, across.z, 0};
    }
    if (pairs > 1) {  // The first point of a trail has no width direction of its own.
        m_drawWidthDirs[0] = m_drawWidthDirs[1] = m_drawWidthDirs[2];
    }
    m_mesh->SetNormals(m_points);

    if (count >= 2) {
        m_params.x = UVForceExpand ? static_cast<float>(pairs - 1) / static_cast<float>(count - 1) : 1;
        m_params.y = 1;
    }
    static const int32_t paramsId = runtime::Shader::Id("_Params");
    m_meshMateril->Values().SetVector(paramsId, m_params);
    return true;
}

void RibbonBehaviour::UpdateUVColor() {
    const std::size_t count = sections.size();
    for (std::size_t pair = 0; pair < count; ++pair) {
        const float life = 1 - static_cast<float>(pair) / static_cast<float>(count);
        m_meshColors[2 * pair] = m_meshColors[2 * pair + 1] = colors.At(life);
        m_drawWidthDirs[2 * pair].w = m_drawWidthDirs[2 * pair + 1].w = width.At(life) * 0.5f;
    }
    const float headHalfWidth = width.At(0) * 0.5f;
    for (std::size_t vertex = 2 * count; vertex < m_drawWidthDirs.size(); ++vertex) {
        m_drawWidthDirs[vertex].w = headHalfWidth;
    }
    AdjustStrip(m_meshColors, m_drawWidthDirs);
    m_mesh->SetColors(m_meshColors);
    m_mesh->SetTangents(m_drawWidthDirs);
}

}  // namespace LightQz
