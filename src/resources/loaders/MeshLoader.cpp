/*
 * Parses the records of a mesh section into arrays laid out as the mesh stores them, and then
 * moves these into the mesh. The long records go through `Fill`, which appends in runs and may
 * stop at a check point; `m_inRecord` and the list lengths then hold the position for the next
 * call. The definition record has to come before the vertices, because its flags decide which
 * arrays are read. `FinishProcess` builds the mesh after the end token has been reached and the
 * indexes have been checked.
 */
#include "resources/loaders/MeshLoader.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <utility>

#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"

namespace LightQz {
namespace {

using runtime::BoneWeight;
using runtime::Color;
using runtime::Mat4;
using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

constexpr uint32_t kBindPoseFloats = 16;

/// Returns a view of the next bytes and advances past them. Throws OutOfRanceError if fewer are left.
const uint8_t* TakeMeshBytes(RuvoStream& stream, std::size_t size) {
    stream.CheckRest(static_cast<int64_t>(size));
    return stream.GetBuffer()->Next(static_cast<uint32_t>(size)).data();
}

// Elements as the file stores them, at any address. Vectors are filled straight from these, because `resize` and a copy
// would write their memory twice.
struct [[gnu::packed, gnu::may_alias]] StoredVec3 {
    float x, y, z;
    operator Vec3() const {
        return {x, y, z};
    }
};
struct [[gnu::packed, gnu::may_alias]] StoredUv {
    float u, v;
    operator Vec4() const {
        return {u, v, 0, 0};
    }
};
struct [[gnu::packed, gnu::may_alias]] StoredColor {
    float r, g, b, a;
    operator Color() const {
        return {r, g, b, a};
    }
};
struct [[gnu::packed, gnu::may_alias]] StoredInfluence {
    int16_t bone;
    float weight;
};

template <class T, class Stored>
void AppendElements(RuvoStream& stream, std::vector<T>& list, std::size_t count) {
    // The bytes are claimed before the list grows, so a short stream throws and leaves the list as
    // it was.
    const auto* stored = reinterpret_cast<const Stored*>(TakeMeshBytes(stream, count * sizeof(Stored)));
    list.insert(list.end(), stored, stored + count);
}

/// Each vertex has an influence count and one or two influences, even if its count is 0 or above 2.
void AppendBoneWeights(RuvoStream& stream, std::vector<BoneWeight>& list, std::size_t count) {
    constexpr std::size_t kShort = 1 + sizeof(StoredInfluence), kLong = 1 + 2 * sizeof(StoredInfluence);
    const int64_t start = stream.GetOffset();
    // The records vary in length, 7 or 13 bytes, so the longest possible run is claimed, or
    // whatever is left of the stream if that is less.
    const std::size_t available = std::min<std::size_t>(stream.GetRest(), count * kLong);
    const uint8_t* bytes = TakeMeshBytes(stream, available);
    std::size_t used = 0;
    list.resize(list.size() + count);
    for (BoneWeight& vertex : std::span(list).last(count)) {
        const auto readInfluence = [&](int i) {
            const StoredInfluence& stored = reinterpret_cast<const StoredInfluence*>(bytes + used + 1)[i];
            vertex.bones[i] = stored.bone;
            vertex.weights[i] = stored.weight;
        };
        // The size is tested before the count byte is read, here and in the next branch, so at the
        // end of the bytes neither branch reads past them and the loop throws.
        if (used + kLong <= available && bytes[used] >= 2) {
            readInfluence(0);
            readInfluence(1);
            used += kLong;
        } else if (used + kShort <= available && bytes[used] < 2) {
            readInfluence(0);
            used += kShort;
        } else {
            throw OutOfRanceError("读取字节超出流限制");
        }
    }
    // Gives back the bytes that were claimed but not used. Three vertices with the counts 1, 2 and
    // 1 claim up to 39 bytes and use 7 + 13 + 7 = 27.
    stream.Seek(start + static_cast<int64_t>(used));
}

void AppendBindPoses(RuvoStream& stream, std::vector<Mat4>& list, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i) {
        Mat4& pose = list.emplace_back();
        // The file stores each matrix row by row.
        for (int row = 0; row < 4; ++row) {
            for (int column = 0; column < 4; ++column) {
                pose.At(row, column) = stream.ReadFloat();
            }
        }
    }
}

/// Returns the largest index.
uint16_t AppendIndexes(RuvoStream& stream, std::vector<uint32_t>& list, std::size_t count) {
    const uint8_t* bytes = TakeMeshBytes(stream, count * sizeof(uint16_t));
    list.resize(list.size() + count);
    uint32_t* indexes = &list[list.size() - count];

    // The compiler vectorises only loops of a fixed length, so the indexes are widened in blocks.
    constexpr std::size_t kBlock = 8;
    // Each position in a block has its own maximum, so the steps of the inner loop do not depend
    // on each other. The maxima are combined once at the end.
    std::array<uint16_t, kBlock> largest{};
    const auto widen = [&](std::size_t first, std::size_t size) {
        std::array<uint16_t, kBlock> block;
        std::memcpy(block.data(), bytes + first * sizeof(uint16_t), size * sizeof(uint16_t));
        for (std::size_t i = 0; i < size; ++i) {
            indexes[first + i] = block[i];
            largest[i] = std::max(largest[i], block[i]);
        }
    };
    std::size_t done = 0;
    for (; done + kBlock <= count; done += kBlock) {
        widen(done, kBlock);
    }
    // Handles the remainder: of 20 indexes, two blocks take 16 and this call takes 4. With a
    // remainder of 0 it does nothing.
    widen(done, count % kBlock);
    return std::ranges::max(largest);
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
        // The readers return true when their record is complete. While one is unfinished, the base
        // class repeats its token, so no other record can come in between.
        case FLAG_MESH_NUM_VERTS_TOKEN: m_inRecord = !ReadVertices(); break;
        case FLAG_MESH_NUM_TRIS_TOKEN: m_inRecord = !ReadTriangles(); break;
        case FLAG_MESH_NUM_BONE_TOKEN: m_inRecord = !ReadBindPoses(); break;
        default: FailOnUnknownToken(token);
    }
    m_bParsePause = m_inRecord;
}

void MeshLoader::ReadBounds() {
    // The maximum is stored before the minimum. Separate statements fix the order of the reads,
    // which function arguments would not.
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

/// Grows the list to the record's length in runs that end at the check points. `append` reads one run.
/// Returns false if a time-sliced loader must stop at a check point.
template <class T, class Append>
bool MeshLoader::Fill(std::vector<T>& list, Append append, uint32_t elementCost) {
    // Reserving the full length keeps the later runs from reallocating the list. On a resumed call
    // this changes nothing.
    list.reserve(m_recordLength);
    while (list.size() < m_recordLength) {
        // Rounds up, so that a run ends at or just past the check point. A fresh budget of 1000
        // gives 63 bind poses of cost 16, which count as 1008. The counter is below the limit
        // here, so the result is at least 1.
        const std::size_t untilCheck = (s_uTimeOut - m_uTimeOutCount + elementCost - 1) / elementCost;
        const std::size_t count = std::min(untilCheck, m_recordLength - list.size());
        append(*m_stream, list, count);
        m_uTimeOutCount += static_cast<uint32_t>(count) * elementCost;
        if (m_uTimeOutCount >= s_uTimeOut) {
            // The stop may fall exactly at the end of a list, as with 1000 vertices. The next call
            // then finds the list full, skips the loop and returns true.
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
        // The least size of one vertex with the declared channels. Normals and one UV set give 12
        // + 12 + 8 = 32 bytes; weights add 7, for a single influence.
        const std::size_t minVertexSize =
            sizeof(Vec3) + (m_bHasNor ? sizeof(Vec3) : 0) + std::ranges::count(m_bHasUV, true) * sizeof(Vec2) +
            (m_bHasWeight ? 1 + sizeof(StoredInfluence) : 0) + (m_bHasColor ? sizeof(Color) : 0);
        m_recordLength = ReadCountOrZero(*m_stream, static_cast<uint32_t>(minVertexSize));
        // `Fill` measures its progress by the list sizes, so elements left from an earlier record
        // would count as already read.
        m_channels = {};
    }
    // The channels are stored one after another, not interleaved. A resumed call runs through them
    // from the start again, and those already full return true at once.
    if (!Fill(m_channels.positions, AppendElements<Vec3, StoredVec3>)) {
        return false;
    }
    if (m_bHasNor && !Fill(m_channels.normals, AppendElements<Vec3, StoredVec3>)) {
        return false;
    }
    for (int set = 0; set < kUvSets; ++set) {
        if (m_bHasUV[set] && !Fill(m_channels.uvs[set], AppendElements<Vec4, StoredUv>)) {
            return false;
        }
    }
    if (m_bHasWeight && !Fill(m_channels.weights, AppendBoneWeights)) {
        return false;
    }
    return !m_bHasColor || Fill(m_channels.colors, AppendElements<Color, StoredColor>);
}

bool MeshLoader::ReadTriangles() {
    if (!m_inRecord) {
        m_recordLength = ReadCountOrZero(*m_stream, sizeof(uint16_t));
        m_triangles.clear();
        // Has to be reset with the list, because it covers the whole record and not just one run.
        m_largestIndex = 0;
    }
    return Fill(m_triangles, [this](RuvoStream& stream, std::vector<uint32_t>& list, std::size_t count) {
        m_largestIndex = std::max(m_largestIndex, AppendIndexes(stream, list, count));
    });
}

bool MeshLoader::ReadBindPoses() {
    if (!m_inRecord) {
        m_recordLength = ReadCountOrZero(*m_stream, kBindPoseFloats * sizeof(float));
        m_bindPose.clear();
    }
    return Fill(m_bindPose, AppendBindPoses, kBindPoseFloats);
}

/// The indexes are checked at the end, because the triangles may be stored before the vertices.
void MeshLoader::ParseFinish() {
    // Checking the largest index covers them all: 100 vertices allow 0 to 99. Without triangles
    // the largest index is still 0, which must not fail a mesh without vertices.
    if (!m_triangles.empty() && m_largestIndex >= m_channels.positions.size()) {
        Fail("A triangle of " + m_sResourceName + " uses vertex " + std::to_string(m_largestIndex) +
             ", but the mesh has " + std::to_string(m_channels.positions.size()) + " vertices");
        return;
    }
    ResourceLoaderBase::ParseFinish();
}

void MeshLoader::FinishProcess() {
    // The flag is set only if the section is complete, so an early call does not use up the one
    // build. A second build would find the arrays already moved out.
    if (!IsComplete() || std::exchange(m_built, true)) {
        return;
    }
    auto* mesh = runtime::Make<runtime::Mesh>();
    m_resultMesh = mesh;
    mesh->SetName(m_sMeshName);
    mesh->SetPositions(std::move(m_channels.positions));
    mesh->SetNormals(std::move(m_channels.normals));
    for (int set = 0; set < kUvSets; ++set) {
        // Only two components come from the file; the other two were filled with zeros.
        mesh->SetUvs(set, std::move(m_channels.uvs[set]), 2);
    }
    mesh->SetColors(std::move(m_channels.colors));
    // Bind poses without weights are not passed on.
    if (!m_channels.weights.empty()) {
        mesh->SetBoneWeights(std::move(m_channels.weights));
        mesh->SetBindPoses(std::move(m_bindPose));
    }
    mesh->SetTriangles(std::move(m_triangles));
    mesh->SetBounds(m_bound);
    // Asks the mesh for the weights, because the loader's own list has been moved away by now.
    if (m_bUpdateMesh && mesh->BoneWeights().empty()) {  // Skinning runs on the CPU and needs the copy.
        mesh->DropCpuCopy();
    }
}

}  // namespace LightQz
