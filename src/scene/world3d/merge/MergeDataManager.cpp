/*
 * Reads a map's merge data from a stream into plain tables and looks up entries by kind and index.
 * `Load_2` reads the tables one after another, and small readers fill one record each, so the
 * order of the reads is the file format. Counts are compared with the bytes that remain before
 * memory is allocated for them. Groups also get their pool size here, worked out from their stored
 * counts.
 */
#include "scene/world3d/merge/MergeDataManager.h"

#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "scene/core/BlockLists.h"
#include "scene/core/SceneSingleton.h"

namespace LightQz {

namespace {

// The sizes of the smallest stored records.
constexpr int32_t kPlacementSize = 40, kBoundsSize = 24;
constexpr int32_t kGroupSize = 16 + kBoundsSize + LightInfo::kSize;

// The count has 16 bits, so it is at most 65535. `minRecordSize` is a lower bound for records of
// varying length: it stops an impossible count before the caller resizes a list to it, but does
// not prove that the records are complete.
int32_t ReadMergeCount(RuvoStream& stream, int32_t minRecordSize) {
    const int32_t count = stream.ReadUShort();
    stream.CheckRest(int64_t{count} * minRecordSize);
    return count;
}

// Braces evaluate from left to right, so the center is read before the size. The size is halved
// because the bounds hold extents: a stored size of 4 becomes 2.
runtime::Bounds ReadCenterAndSize(RuvoStream& stream) {
    return {stream.ReadVector3(), stream.ReadVector3() * 0.5f};
}

// Position, normal and uv are stored together for each vertex, 12 + 12 + 8 = 32 bytes. The second
// uvs follow with a count of their own, which may be 0 or differ from the number of vertices.
void ReadSourceMesh(RuvoStream& stream, StaticMeshData& mesh) {
    const int32_t vertices = ReadMergeCount(stream, 32);
    mesh.m_vertices.resize(vertices);
    mesh.m_normals.resize(vertices);
    mesh.m_uv.resize(vertices);
    for (int32_t i = 0; i < vertices; ++i) {
        mesh.m_vertices[i] = stream.ReadVector3();
        mesh.m_normals[i] = stream.ReadVector3();
        mesh.m_uv[i] = stream.ReadVector2();
    }
    mesh.m_uv2.resize(ReadMergeCount(stream, RuvoStream::s_Float2Size));
    for (runtime::Vec2& uv : mesh.m_uv2) {
        uv = stream.ReadVector2();
    }
    mesh.m_triangles.resize(ReadMergeCount(stream, RuvoStream::s_ShortSize));
    for (uint32_t& index : mesh.m_triangles) {
        // Stored with 16 bits but held with 32, the type that the group's arrays use once the
        // indexes have been shifted.
        index = stream.ReadUShort();
    }
    mesh.m_bounds = ReadCenterAndSize(stream);
}

void ReadInstances(RuvoStream& stream, MergeDynamicMesh& mesh, bool withUvRectangles) {
    const uint32_t count = stream.ReadUShort();
    mesh.m_meshIndex = stream.ReadUShort();
    // The number of whole instances that the rest of the stream can hold. With 200 bytes left that
    // is 5 flash instances of 40 bytes, or 2 instances of 72 bytes with their rectangles. The
    // check is made here and not in `ReadMergeCount` so that the log can name the map and the
    // mesh.
    const uint32_t stored = stream.GetRest() / (kPlacementSize + (withUvRectangles ? 2 * RuvoStream::s_Float4Size : 0));
    if (stored < count) {
        const int32_t mapId = SceneSingleton::Inst != nullptr ? SceneSingleton::Inst->GetCurTerrainID() : 0;
        LDebug::Error(std::to_string(mapId) +
                      "加载动态网格数据时出现错误 meshIndex:" + std::to_string(mesh.m_meshIndex) + " " +
                      std::to_string(stored) + "/" + std::to_string(count) + "\n" + OutOfRanceError().what());
        throw OutOfRanceError();
    }
    mesh.m_instances.resize(count);
    for (MergeDynamicMesh::Instance& instance : mesh.m_instances) {
        // Position and scale are read in statements of their own, because the order in which a
        // call evaluates its arguments is not fixed. Only the rotation is read inside the call.
        const runtime::Vec3 position = stream.ReadVector3(), scale = stream.ReadVector3();
        instance.m_worldMtx = runtime::Trs(position, stream.ReadQuaternion(), scale);
        if (withUvRectangles) {
            instance.m_lightmapScaleOffset = stream.ReadVector4();
            instance.m_materialData = stream.ReadVector4();
        }
    }
}

void ReadSurface(RuvoStream& stream, MergeSurface& surface) {
    surface.m_textureIndex = stream.ReadUShort();
    surface.m_shaderIndex = stream.ReadUShort();
}

void ReadGroupGeometry(RuvoStream& stream, MergeGroupBase& group, bool withUvRectangles) {
    for (int32_t* count : {&group.m_verticesCount, &group.m_trianglesCount, &group.m_normalsCount, &group.m_uvCount}) {
        *count = stream.ReadUShort();
    }
    // 100 vertices, 100 normals, 100 uvs and 150 triangle indexes give (600 + 400 + 150) * 32 =
    // 36800. With 16-bit counts the result stays below 24 million, so it fits the int.
    group.m_size =
        ((group.m_verticesCount + group.m_normalsCount) * 3 + group.m_uvCount * 4 + group.m_trianglesCount) * 32;
    group.m_bounds = ReadCenterAndSize(stream);
    group.m_meshes.resize(ReadMergeCount(stream, 2 * RuvoStream::s_ShortSize));
    for (MergeDynamicMesh& mesh : group.m_meshes) {
        ReadInstances(stream, mesh, withUvRectangles);
    }
}

void ReadLightInfo(RuvoStream& stream, MergeGroupBase& group) {
    RecordArchive archive(stream, RecordArchive::Read);
    group.m_lightInfo.Fields(archive);
}

void ReadGroup(RuvoStream& stream, MergeGroup& group) {
    group.m_groupIndex = stream.ReadUShort();
    ReadSurface(stream, group);
    group.m_lightmapIndex = stream.ReadUShort();
    ReadGroupGeometry(stream, group, true);
    ReadLightInfo(stream, group);
}

void ReadFlashGroup(RuvoStream& stream, FlashMergeGroup& group) {
    group.m_groupIndex = stream.ReadUShort();
    ReadSurface(stream, group);
    ReadGroupGeometry(stream, group, false);
    // One record is two colors, a rotation and two intensities: 16 + 16 + 12 + 4 + 4 = 52 bytes.
    // Each pass adds one element to all five arrays, so one instance number is valid for all of
    // them.
    const int32_t colors = ReadMergeCount(stream, 52);
    for (int32_t i = 0; i < colors; ++i) {
        group.m_lightColor.push_back(stream.ReadVector4());
        group.m_shadowColor.push_back(stream.ReadVector4());
        const runtime::Vec3 rotation = stream.ReadVector3();
        group.m_rotX.push_back({rotation.x, rotation.y, rotation.z, 0});
        group.m_shadowColorIntensity.push_back(stream.ReadFloat());
        group.m_ambientColorIntensity.push_back(stream.ReadFloat());
    }
    // The rotation is widened to four floats, so an entry holds 14 floats, and 14 * 32 = 448 keeps
    // to the scale used for the vertices. This has to follow `ReadGroupGeometry`, which assigns
    // the size.
    group.m_size += 448 * colors;
    ReadLightInfo(stream, group);
}

void ReadStaticMesh(RuvoStream& stream, MergeStaticMesh& placed) {
    placed.m_meshIndex = stream.ReadUShort();
    ReadSurface(stream, placed);
    placed.m_position = stream.ReadVector3();
    placed.m_scale = stream.ReadVector3();
    placed.m_rotation = stream.ReadQuaternion();
}

template <class Record>
void ReadMergeList(RuvoStream& stream, std::vector<Record>& list, int32_t minSize, void (*read)(RuvoStream&, Record&)) {
    list.resize(ReadMergeCount(stream, minSize));
    for (Record& record : list) {
        read(stream, record);
    }
}

}  // namespace

// The tables have no markers between them, so a reader that takes too much or too little shifts
// everything after it. Texture ids, names and shaders are appended, which calls for an object that
// is still empty. If a count throws, the tables read so far stay filled.
void MergeDataManager::Load_2(RuvoStream& stream) {
    for (int32_t left = ReadMergeCount(stream, 6); left > 0; --left) {
        m_textureID.push_back(stream.ReadInt());
        m_textureName.push_back(stream.ReadString());
    }
    for (int32_t left = ReadMergeCount(stream, RuvoStream::s_ShortSize); left > 0; --left) {
        m_shaderIndecies.push_back(stream.ReadUShort());
    }
    ReadMergeList(stream, m_meshes, 6 + kBoundsSize, &ReadSourceMesh);
    ReadMergeList(stream, m_group, kGroupSize, &ReadGroup);
    ReadMergeList(stream, m_flashGroup, kGroupSize, &ReadFlashGroup);
    ReadMergeList(stream, m_static, 6 + kPlacementSize, &ReadStaticMesh);
}

// The kind may be a number cast from a record, so a value outside the enumerators is possible and
// falls through to the null at the end.
const MergeSurface* MergeDataManager::FindSurface(eMergeKind kind, int32_t index) const {
    switch (kind) {
        case eMergeKind::eStaticMesh: return ElementOrNull(m_static, index);
        case eMergeKind::eGroup: return ElementOrNull(m_group, index);
        case eMergeKind::eFlashGroup: return ElementOrNull(m_flashGroup, index);
    }
    return nullptr;
}

}  // namespace LightQz
