#include "resources/loaders/MeshLoader.h"

#include <algorithm>
#include <span>
#include <utility>

#include "data/stream/ReadCount.h"

namespace LightQz {
namespace {

using runtime::BoneWeight;
using runtime::Color;
using runtime::Mat4;
using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

constexpr uint32_t kMinBoneWeightSize = 1 + 2 + 4;
constexpr uint32_t kBindPoseFloats = 16;

/// Reads elements that are stored exactly as they lie in memory.
template <class T>
void ReadPackedElements(RuvoStream& stream, std::span<T> elements) {
    stream.ReadWithLen({reinterpret_cast<uint8_t*>(elements.data()), elements.size_bytes()},
                       static_cast<int32_t>(elements.size_bytes()));
}
static_assert(sizeof(Vec2) == 8 && sizeof(Vec3) == 12 && sizeof(Color) == 16);

void ReadUvElements(RuvoStream& stream, std::span<Vec4> uvs) {
    for (Vec4& uv : uvs) {
        uv.x = stream.ReadFloat();
        uv.y = stream.ReadFloat();
    }
}

void ReadBoneWeightElements(RuvoStream& stream, std::span<BoneWeight> weights) {
    for (BoneWeight& weight : weights) {
        const int stored = stream.ReadOneByte() >= 2 ? 2 : 1;  // Files hold two influences at most, whatever the count.
        for (int i = 0; i < stored; ++i) {
            weight.bones[i] = stream.ReadShort();
            weight.weights[i] = stream.ReadFloat();
        }
    }
}

void ReadBindPoseElements(RuvoStream& stream, std::span<Mat4> poses) {
    for (Mat4& pose : poses) {
        for (int row = 0; row < 4; ++row) {
            for (int column = 0; column < 4; ++column) {
                pose.At(row, column) = stream.ReadFloat();
            }
        }
    }
}

/// Reads at most `s_uTimeOut` indexes and returns the largest.
uint16_t ReadIndexElements(RuvoStream& stream, std::span<uint32_t> indexes) {
    std::array<uint16_t, MeshLoader::s_uTimeOut> stored{};
    ReadPackedElements(stream, std::span(stored).first(indexes.size()));
    std::copy_n(stored.begin(), indexes.size(), indexes.begin());
    return std::ranges::max(stored);
}

}  // namespace

MeshLoader::MeshLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce)
    : ResourceLoaderBase(std::move(resourceName), stream), m_bParseAtOnce(parseAtOnce) {}

void MeshLoader::Destroy() {
    ResourceLoaderBase::Destroy();
    runtime::Destroy(m_resultMesh.Get());
    m_resultMesh = nullptr;
}

void MeshLoader::_Parse(int32_t token) {
    switch (token) {
        case FLAG_MESH_NAME_TOKEN: m_sMeshName = m_stream->ReadString(); break;
        case FLAG_STATIC_BOUNDINGBOX: ReadBounds(); break;
        case FLAG_MESH_DEFINE_TOKEN: ReadDefinition(); break;
        case FLAG_MESH_NUM_VERTS_TOKEN: m_inRecord = !ReadVertices(); break;
        case FLAG_MESH_NUM_TRIS_TOKEN: m_inRecord = !ReadTriangles(); break;
        case FLAG_MESH_NUM_BONE_TOKEN: m_inRecord = !ReadBindPoses(); break;
        default: FailOnUnknownToken(token);
    }
    m_bParsePause = m_inRecord;
}

void MeshLoader::ReadBounds() {
    const Vec3 max = ReadVector();
    const Vec3 min = ReadVector();
    m_bound = runtime::Bounds::FromMinMax(min, max);
}

void MeshLoader::ReadDefinition() {
    m_bUpdateMesh = m_stream->ReadBool();
    m_bHasNor = m_stream->ReadBool();
    for (bool& hasUv : m_bHasUV) {
        hasUv = m_stream->ReadBool();
    }
    m_bHasWeight = m_stream->ReadBool();
    m_bHasColor = m_stream->ReadBool();
    m_stream->ReadBool();  // Two more flags are stored and have no meaning here.
    m_stream->ReadBool();
}

/// Grows the list to the record's length in runs that end at the check points. `readRun` fills in one run, whose
/// elements start as zeros. Returns false if a time-sliced loader must stop at a check point.
template <class T, class ReadRun>
bool MeshLoader::Fill(std::vector<T>& list, ReadRun readRun, uint32_t elementCost) {
    list.reserve(m_recordLength);
    while (list.size() < m_recordLength) {
        const std::size_t untilCheck = (s_uTimeOut - m_uTimeOutCount + elementCost - 1) / elementCost;
        const std::size_t count = std::min(untilCheck, m_recordLength - list.size());
        list.resize(list.size() + count);
        readRun(*m_stream, std::span(list).last(count));
        m_uTimeOutCount += static_cast<uint32_t>(count) * elementCost;
        if (m_uTimeOutCount >= s_uTimeOut) {
            m_uTimeOutCount = 0;
            if (!m_bParseAtOnce) {
                return false;
            }
        }
    }
    return true;
}

bool MeshLoader::ReadVertices() {
    if (!m_inRecord) {
        const std::size_t minVertexSize = sizeof(Vec3) + (m_bHasNor ? sizeof(Vec3) : 0) +
                                          std::ranges::count(m_bHasUV, true) * sizeof(Vec2) +
                                          (m_bHasWeight ? kMinBoneWeightSize : 0) + (m_bHasColor ? sizeof(Color) : 0);
        m_recordLength = ReadCountOrZero(*m_stream, static_cast<uint32_t>(minVertexSize));
        m_channels = {};
    }
    if (!Fill(m_channels.positions, ReadPackedElements<Vec3>)) {
        return false;
    }
    if (m_bHasNor && !Fill(m_channels.normals, ReadPackedElements<Vec3>)) {
        return false;
    }
    for (int set = 0; set < kUvSets; ++set) {
        if (m_bHasUV[set] && !Fill(m_channels.uvs[set], ReadUvElements)) {
            return false;
        }
    }
    if (m_bHasWeight && !Fill(m_channels.weights, ReadBoneWeightElements)) {
        return false;
    }
    return !m_bHasColor || Fill(m_channels.colors, ReadPackedElements<Color>);
}

bool MeshLoader::ReadTriangles() {
    if (!m_inRecord) {
        m_recordLength = ReadCountOrZero(*m_stream, sizeof(uint16_t));
        m_triangles.clear();
        m_largestIndex = 0;
    }
    return Fill(m_triangles, [this](RuvoStream& stream, std::span<uint32_t> indexes) {
        m_largestIndex = std::max(m_largestIndex, ReadIndexElements(stream, indexes));
    });
}

bool MeshLoader::ReadBindPoses() {
    if (!m_inRecord) {
        m_recordLength = ReadCountOrZero(*m_stream, kBindPoseFloats * sizeof(float));
        m_bindPose.clear();
    }
    return Fill(m_bindPose, ReadBindPoseElements, kBindPoseFloats);
}

/// The indexes are checked at the end, because the triangles may be stored before the vertices.
void MeshLoader::ParseFinish() {
    if (!m_triangles.empty() && m_largestIndex >= m_channels.positions.size()) {
        Fail("A triangle of " + m_sResourceName + " uses vertex " + std::to_string(m_largestIndex) +
             ", but the mesh has " + std::to_string(m_channels.positions.size()) + " vertices");
        return;
    }
    ResourceLoaderBase::ParseFinish();
}

void MeshLoader::FinishProcess() {
    if (!IsComplete() || std::exchange(m_built, true)) {
        return;
    }
    auto* mesh = runtime::Make<runtime::Mesh>();
    m_resultMesh = mesh;
    mesh->SetName(m_sMeshName);
    mesh->SetPositions(std::move(m_channels.positions));
    mesh->SetNormals(std::move(m_channels.normals));
    for (int set = 0; set < kUvSets; ++set) {
        mesh->SetUvs(set, std::move(m_channels.uvs[set]), 2);
    }
    mesh->SetColors(std::move(m_channels.colors));
    if (!m_channels.weights.empty()) {
        mesh->SetBoneWeights(std::move(m_channels.weights));
        mesh->SetBindPoses(std::move(m_bindPose));
    }
    mesh->SetTriangles(std::move(m_triangles));
    mesh->SetBounds(m_bound);
    if (m_bUpdateMesh && mesh->BoneWeights().empty()) {  // Skinning runs on the CPU and needs the copy.
        mesh->DropCpuCopy();
    }
}

}  // namespace LightQz
