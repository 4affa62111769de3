/*
 * Turns the plant data of a map into meshes of grass quads, with one material and one root node
 * for each layer. ApplySceneGrass clears the old grass, then creates each layer's material, lets
 * FillMesh build the meshes from the density map and hangs them under a common root. All layers
 * share one budget of quads. The grass textures must have loaded before ApplySceneGrass runs,
 * since a layer without one gets no quads. Update has to follow, because it alone hands the focus
 * and the draw distance to the materials.
 */
#include "scene/world3d/grass/GrassManager.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <utility>

#include "components/option/SceneNodeOption.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"
#include "runtime/graphics/Renderer.h"
#include "scene/world3d/blocks/PlantBlockData.h"

namespace LightQz {

using runtime::Shader;
using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

namespace {

/// Looks up the ground samples of the plant data. Positions beyond the grid take the nearest sample.
class GrassGround {
public:
    // Heights and directions share one square grid, whose side comes from the shorter list so that
    // an index fits both. With 10000 heights and 9999 directions the side is 99, and the entries
    // beyond 99 * 99 are not used. The plant data is held by reference and must outlive this
    // object.
    explicit GrassGround(const PlantData& plants)
        : m_plants(plants),
          m_side(static_cast<int32_t>(std::sqrt(std::min(plants.m_landLevel.size(), plants.m_meshvertices.size())))) {}

    bool Empty() const { return m_side == 0; }
    float Level(float x, float z) const {
        return m_plants.m_grassLevel + (Empty() ? 0 : m_plants.m_landLevel[Index(x, z)]);
    }
    Vec3 Down(Vec3 at) const { return Empty() ? Vec3{0, -1, 0} : m_plants.m_meshvertices[Index(at.x, at.z)]; }

private:
    // Must not be called on an empty grid, where the upper limit would be -1, below the lower one.
    // Level and Down check for that first.
    int32_t Index(float x, float z) const {
        return std::clamp(runtime::ToInt(x), 0, m_side - 1) + std::clamp(runtime::ToInt(z), 0, m_side - 1) * m_side;
    }

    const PlantData& m_plants;
    int32_t m_side;
};

/// Collects quads and starts a new mesh whenever one is full.
class GrassMeshWriter {
public:
    explicit GrassMeshWriter(Vec2 mapSize) : m_mapSize(mapSize) {}

    /// The first two corners are the top edge.
    void AddQuad(const std::array<Vec3, 4>& corners, runtime::Color color) {
        constexpr Vec4 kTextureUvs[] = {{1, 1}, {0, 1}, {0, 0}, {1, 0}};
        // Taken before the corners are added, so that the triangles below refer to this quad's own
        // vertices.
        const auto first = static_cast<uint32_t>(m_positions.size());
        for (std::size_t i = 0; i < corners.size(); ++i) {
            m_positions.push_back(corners[i]);
            m_colors.push_back(color);
            m_uvs[0].push_back(kTextureUvs[i]);
            // The position as a fraction of the map's size, so this set runs from 0 to 1 across
            // the whole map rather than across a quad.
            m_uvs[1].push_back({corners[i].x / m_mapSize.x, corners[i].z / m_mapSize.y});
            m_uvs[2].push_back({i < 2 ? 1.0f : 0.0f, 0});  // How much the corner sways.
        }
        // Two triangles share the diagonal from the first corner to the third. For a quad that
        // starts at vertex 4 they are 4, 5, 6 and 4, 6, 7.
        m_triangles.insert(m_triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
        // The test for equality is enough because vertices come in fours and the limit is a
        // multiple of 4: a mesh is full after exactly 2500 quads.
        if (m_positions.size() == GrassManager::s_iMaxVeterxNum) {
            FinishMesh();
        }
    }

    // Closes the last, partly filled mesh. With no quads at all the list is empty. The meshes are
    // moved out, so this is meant to be called once, at the end.
    std::vector<runtime::Mesh*> Finish() {
        if (!m_positions.empty()) {
            FinishMesh();
        }
        return std::move(m_meshes);
    }

private:
    void FinishMesh() {
        auto* mesh = runtime::Make<runtime::Mesh>();
        mesh->SetName("GrassMesh" + std::to_string(m_meshes.size()));
        // Each exchange leaves an empty list behind, so the next mesh counts its vertices from 0
        // again.
        mesh->SetPositions(std::exchange(m_positions, {}));
        mesh->SetColors(std::exchange(m_colors, {}));
        mesh->SetTriangles(std::exchange(m_triangles, {}));
        for (int set = 0; set < 3; ++set) {
            mesh->SetUvs(set, std::exchange(m_uvs[set], {}), 2);
        }
        m_meshes.push_back(mesh);
    }

    Vec2 m_mapSize;
    std::vector<Vec3> m_positions;
    std::vector<runtime::Color> m_colors;
    std::array<std::vector<Vec4>, 3> m_uvs;
    std::vector<uint32_t> m_triangles;
    std::vector<runtime::Mesh*> m_meshes;
};

/// The corners of a quad that stands on `foot`, with its lower edge along the slope of the ground.
std::array<Vec3, 4> GrassQuad(const GrassGround& ground, Vec3 foot, Vec2 direction, float width, float height) {
    Vec3 half{direction.x * width / 2, 0, direction.y * width / 2};
    // The difference in ground level between the two ends of the still level edge gives the slope.
    const float rise = ground.Level(foot.x + half.x, foot.z + half.z) - ground.Level(foot.x - half.x, foot.z - half.z);
    // Scaling back to half the width tilts the edge without stretching it. With width 2 along x
    // and a rise of 2, half becomes about (0.71, 0.71, 0), and the edge is still 2 long.
    half = runtime::Normalize(Vec3{2 * half.x, rise, 2 * half.z}) * (width / 2);
    const Vec3 right = foot + half, left = foot - half;
    // The order must match the texture coordinates in AddQuad: top left, top right, bottom right,
    // bottom left. Each top corner is raised against the down direction at its own foot, so the
    // sides need not be parallel.
    return {left - ground.Down(left) * height, right - ground.Down(right) * height, right, left};
}

}  // namespace

GrassManager& GrassManager::TryGetReference() {
    static GrassManager manager;
    return manager;
}

std::vector<runtime::Mesh*> GrassManager::FillMesh(PlantData& plants, int32_t mapWidth, int32_t mapHeight,
                                                   int32_t layer, int32_t maxQuads) {
    const GrassGround ground(plants);
    // Only a warning, because the grass can still be built: GrassGround then yields a flat ground
    // at m_grassLevel with down along -y.
    if (ground.Empty()) {
        LDebug::Warning("Grass level and vertice data is empty! please check data!", {}, {}, 2);
    }
    const TerrainDataQz& terrain = plants.m_dTerrainDataQz;
    // Not const, because drawing sizes and colours moves the prototype's random walk on. An
    // invalid layer makes at() throw.
    DetailPrototypeQz& prototype = plants.m_dTerrainDataQz.detailPrototypesQz.at(layer);
    const DetailLayerMapQz& density = plants.m_vDetailMap.at(layer);
    const Vec2 mapSize{static_cast<float>(mapWidth), static_cast<float>(mapHeight)};
    const Vec2 cell{mapSize.x / static_cast<float>(terrain.detailWidth),
                    mapSize.y / static_cast<float>(terrain.detailHeight)};

    GrassMeshWriter writer(mapSize);
    // The terrain's stated size and the density map's own size can differ, so the loops stop at
    // the smaller one.
    for (int32_t column = 0; column < std::min(terrain.detailWidth, density.Width()); ++column) {
        for (int32_t row = 0; row < std::min(terrain.detailHeight, density.Height()); ++row) {
            const Vec2 corner{cell.x * static_cast<float>(column), cell.y * static_cast<float>(row)};
            // The budget shrinks from cell to cell. With 5 quads left and counts of 3 and 4, the
            // cells get 3 and 2, and those after them none.
            const int32_t quads = std::min(density.GetGrassNum(column, row), maxQuads);
            maxQuads -= quads;
            for (int32_t i = 0; i < quads; ++i) {
                // Fixed grass stands in the middle of its cell, so several quads of one cell share
                // the same foot point.
                const Vec2 offset = plants.m_bFixedGrass
                                        ? cell / 2
                                        : Vec2{MathEx::RandomMinMax(0, cell.x), MathEx::RandomMinMax(0, cell.y)};
                const float width = prototype.GetWidth(), height = prototype.GetHeight();
                // Only the direction of this vector matters, since it is normalised before use.
                const Vec2 direction = plants.m_bRandomDirection
                                           ? Vec2{MathEx::RandomMinMax(-1, 1), MathEx::RandomMinMax(-1, 1)}
                                           : plants.m_vDirection;
                const Vec3 foot{corner.x + offset.x, ground.Level(corner.x, corner.y), corner.y + offset.y};
                writer.AddQuad(GrassQuad(ground, foot, runtime::Normalize(direction), width, height),
                               prototype.GetColor());
            }
        }
    }
    return writer.Finish();
}

void GrassManager::ApplySceneGrass(PlantData& plants, int32_t mapWidth, int32_t mapHeight) {
    // Comes before the check of m_enable, so that a map without grass also removes that of the
    // previous map.
    ClearSceneGrass();
    if (!plants.m_enable) {
        return;
    }
    if (!m_grassModel) {
        m_grassModel = runtime::Node::Create("GrassModels");
        // The root is created on first use, so a visibility chosen earlier has to be applied here.
        m_grassModel->SetActive(m_bIsVisible);
    }
    // A distance of 30 is kept as 900. Update changes only x and y, so this value stays until the
    // next map.
    m_vPosition.z = static_cast<float>(plants.m_distance) * static_cast<float>(plants.m_distance);

    int32_t quadsLeft = kMaxQuads;
    for (int32_t layer = 0; layer < plants.UsableLayers(); ++layer) {
        runtime::Material* material = CreateMaterial(plants, layer);
        const std::vector<runtime::Mesh*> meshes =
            FillMesh(plants, mapWidth, mapHeight, layer, material->MainTexture() != nullptr ? quadsLeft : 0);
        // FillMesh counts down its own copy of the budget, so the quads used are worked out from
        // the vertices, four to a quad. A full mesh takes off 2500.
        for (const runtime::Mesh* mesh : meshes) {
            quadsLeft -= mesh->VertexCount() / 4;
        }
        AddLayer(layer, meshes, material);
    }
    if (quadsLeft == 0) {
        LDebug::Error("The map has more grass than can be shown. The limit is " + std::to_string(kMaxQuads));
    }
}

runtime::Material* GrassManager::CreateMaterial(PlantData& plants, int32_t layer) {
    auto* lightMap = plants.m_tLightMap.Content<runtime::Texture2D>();
    auto* material = runtime::Make<runtime::Material>(ShaderManager::Inst->GetShader(
        lightMap != nullptr ? ShaderIds::SHADER_GRASS_CUSTOM_MAP : ShaderIds::SHADER_GRASS));
    // Being in this list is what lets Update reach the material and ClearSceneGrass destroy it.
    m_materials.emplace_back(material);

    runtime::PropertyBlock& values = material->Values();
    if (lightMap != nullptr) {
        const int32_t slot = Shader::Id(ShaderManager::s_NameTexTwo);
        values.SetTexture(slot, lightMap);
        values.SetTextureOffset(slot, plants.m_vLightMapOffset);
        values.SetTextureScale(slot, plants.m_vLightMapTiling);
    }
    TerrainDataQz& terrain = plants.m_dTerrainDataQz;
    material->SetMainTexture(terrain.detailPrototypesQz[layer].GrassTexture());
    values.SetVector(Shader::Id("_Wavex"), {0.012f, 0.02f, 0.06f, 0.024f});
    values.SetVector(Shader::Id("_Wavez"), {0.006f, 0.02f, 0.02f, 0.05f});
    values.SetVector(Shader::Id("_Wave"), {0.6f, 1, 0.8f, 2.4f});
    values.SetVector(Shader::Id("_Wind"), {0.5f, terrain.wavingGrassSpeed, 2 * terrain.wavingGrassAmount, 1});
    return material;
}

void GrassManager::AddLayer(int32_t layer, const std::vector<runtime::Mesh*>& meshes, runtime::Material* material) {
    runtime::Node* root = runtime::Node::Create("Grass_Layer" + std::to_string(layer), m_grassModel.Get());
    // Only the layer's root is recorded here, while its meshes are listed one by one below, as
    // ClearSceneGrass destroys nodes and meshes from separate lists.
    m_vPlantObjects.emplace_back(root);
    for (runtime::Mesh* mesh : meshes) {
        runtime::Node* node =
            runtime::Node::Create("Grass_" + std::to_string(layer) + "_" + std::to_string(root->ChildCount()), root);
        node->Add<runtime::MeshFilter>()->SetSharedMesh(mesh);
        node->Add<runtime::MeshRenderer>()->SetSharedMaterial(material);
        m_vPlantMesh.emplace_back(mesh);
    }
    auto* option = root->Add<SceneNodeOption>();
    option->CatchComponent(*root, true);
    option->Optimize();
    // The option gives each renderer a copy of the material, but the focus is written once for the whole layer.
    for (runtime::Renderer* renderer : root->GetAllBelow<runtime::Renderer>(true)) {
        renderer->SetSharedMaterial(material);
    }
}

void GrassManager::ClearSceneGrass() {
    const auto destroyAll = [](auto& objects) {
        // The exchange empties the member before the objects are destroyed, so a repeated call
        // finds nothing to do. The common root m_grassModel is left alone for the next map.
        for (const auto& object : std::exchange(objects, {})) {
            runtime::Destroy(object.Get());
        }
    };
    destroyAll(m_vPlantObjects);
    destroyAll(m_vPlantMesh);
    destroyAll(m_materials);
}

void GrassManager::Update(Vec3 focus) {
    static const int32_t position = Shader::Id("_Posit");
    m_vPosition.x = focus.x;
    // The second component takes the focus's z, because distance is measured on the ground plane.
    m_vPosition.y = focus.z;
    for (const auto& material : m_materials) {
        material->Values().SetVector(position, m_vPosition);
    }
}

void GrassManager::SetGrassVisible(bool visible) {
    // Remembered even while there is no root yet, since ApplySceneGrass reads it when it creates
    // one.
    m_bIsVisible = visible;
    if (m_grassModel) {
        m_grassModel->SetActive(visible);
    }
}

}  // namespace LightQz
