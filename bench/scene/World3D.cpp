// Culling on a large map against the same view on a small one, merging against a plain loop, and reading a scene
// against inflating it.

#include "bench/CountedNew.h"
#include "bench/Ratio.h"
#include "render/camera/CameraFrustum.h"
#include "runtime/graphics/Camera.h"
#include "scene/world3d/SceneEntity.h"
#include "scene/world3d/SceneQuadTreeCuller.h"
#include "scene/world3d/blocks/QuadTreeDataBlock.h"
#include "scene/world3d/blocks/SceneCfg3D.h"
#include "scene/world3d/merge/GroupGeometry.h"
#include "tests/support/PathBlocks.h"
#include "tests/support/ScatteredScene.h"

using namespace LightQz;
using runtime::Vec3;

namespace {

// Times three pieces of scene work: passes of SceneQuadTreeCuller, GroupGeometry::Fill and loading
// with SceneCfg3D. CulledScene writes a scene to bytes, loads it again, gives each entity its
// static info and then hands the tree and the entities to the culler, whose callback counts what
// it is offered. Culling places the camera and updates CameraFrustumCuller once, before the scenes
// are built, so both scenes are seen through the same view. The results are compared as well as
// the times.
class CulledScene {
public:
    explicit CulledScene(const SceneFile& file) : config_(MapRowOfCells(1, 1)), entities_(file.entities.size()) {
        RuvoStream stream = file.Write().Stream();
        config_.Initialize(stream);
        for (std::size_t i = 0; i < entities_.size(); ++i) {
            entities_[i].SetStaticInfo(config_.m_staticInfoData->m_entityInfo.at(i));
        }
        // Created last, once the tree is loaded and the entities have their info. The callback
        // holds this, so a CulledScene must not be copied or moved.
        culler_.emplace(
            config_.m_quadTreeData->m_root, entities_, [this](SceneEntity&) { return ++offered > 0; },
            [](SceneEntity&) {});
    }
    void Cull() {
        for (int pass = 0; pass < 20; ++pass) {
            // Reset in each pass, so after Cull it holds the count of the last pass and not a sum
            // over 20.
            offered = 0;
            culler_->Update();
        }
    }

    int offered = 0;

private:
    SceneCfg3D config_;
    std::vector<SceneEntity> entities_;
    // Declared last and so destroyed first, while the entities and the tree still exist.
    std::optional<SceneQuadTreeCuller> culler_;
};

bool Culling() {
    auto* camera = runtime::Node::Create()->Add<runtime::Camera>();
    camera->farClip = 60;
    camera->Transform().SetPosition({64, 14, 30});
    camera->Transform().SetEuler({35, 0, 0});
    CameraFrustumCuller::Initialization(camera);
    CameraFrustumCuller::Update();
    CulledScene large(ScatteredScene(20000, 1)), small(ScatteredScene(2000, 1));
    const bool fast = WithinRatio(
        "20 culling passes among 20,000 entities", 1.5, [&] { large.Cull(); }, [&] { small.Cull(); });
    std::printf("  %d and %d entities are in view\n", large.offered, small.offered);
    // The allocations are counted after the timed passes, so buffers that grow in the first passes
    // don't count. The lower bound keeps two nearly empty views from passing as equal.
    return fast && AllocationsOf([&] { large.Cull(); }) == 0 && large.offered == small.offered && small.offered > 100;
}

bool Merging() {
    constexpr int kInstances = 200, kVertices = 300, kIndexes = 324, kTotal = kInstances * kVertices;
    std::vector<StaticMeshData> sources(1);
    StaticMeshData& source = sources[0];
    source.m_vertices = source.m_normals = std::vector<Vec3>(kVertices, {1, 2, 3});
    source.m_uv = source.m_uv2 = std::vector<runtime::Vec2>(kVertices, {0.5f, 0.25f});
    // Any index below kVertices would do, as merging only adds the instance's first vertex: in
    // instance 2, 7 becomes 607.
    source.m_triangles.assign(kIndexes, 7);
    MergeGroup group;
    group.m_verticesCount = group.m_normalsCount = group.m_uvCount = kTotal;
    group.m_trianglesCount = kInstances * kIndexes;
    const runtime::Mat4 placement = runtime::Trs({1, 2, 3}, runtime::FromEuler({0, 30, 0}), {2, 2, 2});
    // Both vectors hold a scale in x and y and an offset in z and w. With 1, 1, 0, 0 the texture
    // coordinates stay as they are.
    group.m_meshes.emplace_back().m_instances.assign(kInstances, {placement, {1, 1, 0, 0}, {1, 1, 0, 0}});

    const auto merge = [&] {
        GroupGeometry geometry;
        geometry.Fill(group, sources);
        return geometry;
    };
    const auto plainLoop = [&] {
        struct Arrays {
            std::vector<Vec3> positions, normals;
            std::vector<runtime::Vec2> uvs, lightMapUvs;
            std::vector<uint32_t> indexes;
        } out{std::vector<Vec3>(kTotal), std::vector<Vec3>(kTotal), std::vector<runtime::Vec2>(kTotal),
              std::vector<runtime::Vec2>(kTotal), std::vector<uint32_t>(kInstances * kIndexes)};
        int vertex = 0, index = 0;
        for (const auto& [matrix, light, uv] : group.m_meshes[0].m_instances) {
            // Has to run before the vertex loop, while vertex is still the first one of this
            // instance: 0, 300, 600 and so on.
            for (const uint32_t corner : source.m_triangles) {
                out.indexes[index++] = corner + vertex;
            }
            for (int i = 0; i < kVertices; ++i, ++vertex) {
                out.positions[vertex] = matrix.AffinePoint(source.m_vertices[i]);
                out.normals[vertex] = source.m_normals[i];
                out.uvs[vertex] = {uv.z + uv.x * source.m_uv[i].x, uv.w + uv.y * source.m_uv[i].y};
                out.lightMapUvs[vertex] = {light.z + light.x * source.m_uv2[i].x,
                                           light.w + light.y * source.m_uv2[i].y};
            }
        }
        return out;
    };
    // Positions are compared exactly, without a tolerance, so both sides must round alike.
    return WithinRatio("merging 60,000 vertices", 2, merge, plainLoop) && merge().m_vertices == plainLoop().positions;
}

bool Reading() {
    const Bytes file = ScatteredScene(5000, 1).Write();
    // Compressed once, outside the timing, so that the other side measures inflating alone.
    RuvoStream packer(file.all, false);
    packer.CompressToZip();
    const std::vector<uint8_t> compressed = packer.PopBuffer().Take();
    const auto read = [&] {
        auto config = std::make_unique<SceneCfg3D>(MapRowOfCells(1, 1));
        RuvoStream stream = file.Stream();
        config->Initialize(stream);
        return config;
    };
    const auto inflate = [&] {
        RuvoStream stream(compressed, true);
        stream.UncompressFromZip();
        return stream;
    };
    return WithinRatio("reading a scene of 5,000 entities", 3, read, inflate) && !read()->m_loadError;
}

}  // namespace

int main() {
    // Separate variables let all three checks run and print. Calls joined with && would stop at
    // the first miss.
    const bool culling = Culling(), merging = Merging(), reading = Reading();
    return culling && merging && reading ? 0 : 1;
}
