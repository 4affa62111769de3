#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <vector>

#include "resources/loaders/ResourceLoaderBase.h"
#include "runtime/graphics/Mesh.h"

namespace LightQz {

/// Reads a mesh section for a mesh resource or a template, and builds the mesh, which it owns. Reading may run on a
/// worker thread; `FinishProcess` and `Destroy` belong to the main thread.
class MeshLoader : public ResourceLoaderBase {
public:
    /// The number of elements between two checks of the time budget.
    static constexpr uint32_t s_uTimeOut = 1000;

    MeshLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce);
    /// Also destroys the mesh.
    void Destroy() override;

    /// Builds the mesh, once. It does nothing unless the section was read completely.
    void FinishProcess();
    /// Null before `FinishProcess`.
    runtime::Mesh* GetResult() const { return m_resultMesh.Get(); }

protected:
    int32_t EndToken() const override { return FLAG_MESH_END_TOKEN; }
    bool ParseAtOnce() const override { return m_bParseAtOnce; }
    void _Parse(int32_t token) override;
    void ParseFinish() override;

private:
    static constexpr int kUvSets = 3;

    /// The arrays as the mesh stores them, so that it can take them over without a copy.
    struct Channels {
        std::vector<runtime::Vec3> positions, normals;
        std::array<std::vector<runtime::Vec4>, kUvSets> uvs;
        std::vector<runtime::BoneWeight> weights;
        std::vector<runtime::Color> colors;
    };

    void ReadBounds();
    void ReadDefinition();
    // These return false at a check point, and continue there when they are called again.
    bool ReadVertices();
    bool ReadTriangles();
    bool ReadBindPoses();
    template <class T, class Append>
    bool Fill(std::vector<T>& list, Append append, uint32_t elementCost = 1);

    bool m_bParseAtOnce;
    bool m_inRecord = false;         // The current record stopped at a check point.
    std::size_t m_recordLength = 0;  // The number of vertices, indexes or bind poses in the current record.
    uint32_t m_uTimeOutCount = 0;    // Elements since the last check point. It carries over between records.

    bool m_bUpdateMesh = true;  // Whether the mesh drops its CPU copy after the upload.
    bool m_bHasNor = false, m_bHasWeight = false, m_bHasColor = false;
    std::array<bool, kUvSets> m_bHasUV{};

    std::string m_sMeshName;
    runtime::Bounds m_bound;
    Channels m_channels;
    std::vector<uint32_t> m_triangles;
    uint16_t m_largestIndex = 0;
    std::vector<runtime::Mat4> m_bindPose;
    runtime::Ref<runtime::Mesh> m_resultMesh;
    bool m_built = false;
};

}  // namespace LightQz
