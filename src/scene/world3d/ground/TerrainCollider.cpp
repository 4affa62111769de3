/*
 * Finds where a screen ray meets uneven ground, using a tree of boxes in which each parent has
 * four child slots. The builder makes one leaf per cell and joins the nodes level by level until a
 * single root is left, which the proxy keeps in a static pointer. A query tests the root's box
 * first and then goes down one branch, without coming back to try another. `Initialization` must
 * therefore have run before a query can succeed.
 */
#include "scene/world3d/ground/TerrainCollider.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "components/collision/colliders/BoundsEx.h"
#include "kernel/core/LDebug.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"
#include "scene/core/MapCsv.h"
#include "scene/world3d/blocks/SceneCfg3D.h"
#include "scene/world3d/blocks/TerrainBlocks.h"

namespace LightQz {

namespace {

using ColliderNodePtr = std::shared_ptr<TerrainColliderNode>;

/// Creates the parent of four nodes, and stretches each of them to its corner of the map.
ColliderNodePtr CreateUpperNode(std::array<ColliderNodePtr, 4> children, runtime::Vec2 mapSize) {
    float height = children[0]->m_data.Max().y;
    for (const ColliderNodePtr& child : children) {
        height = std::max(height, child->m_data.Max().y);
    }
    const runtime::Vec3 corner = children[0]->m_data.Min();
    auto parent = std::make_shared<TerrainColliderNode>();
    parent->m_min = false;
    // The parent's box is made from the children's boxes before the loop below stretches them. In
    // the other order, every parent would cover the whole map and the next level would lose the
    // true corners.
    parent->m_data = runtime::Bounds::FromMinMax({corner.x, 0, corner.z},
                                                 {children[1]->m_data.Max().x, height, children[2]->m_data.Max().z});
    for (std::size_t i = 0; i < children.size(); ++i) {
        runtime::Vec3 min = children[i]->m_data.Min(), max = children[i]->m_data.Max();
        (i % 2 == 0 ? min.x : max.x) = i % 2 == 0 ? 0 : mapSize.x;
        (i < 2 ? min.z : max.z) = i < 2 ? 0 : mapSize.y;
        children[i]->m_data = runtime::Bounds::FromMinMax(min, max);
    }
    parent->m_children = std::move(children);
    return parent;
}

}  // namespace

float TerrainColliderNode::RayCastBox(const runtime::Ray& ray) const {
    return BoundProxy::IntersectRay(ray, m_data.center, m_data.extents, 1024);
}

float TerrainColliderNode::RayCast(const runtime::Ray& ray) const {
    // Reached only when the call starts at a leaf, as with the root of a 1 by 1 map; otherwise the
    // parent of the leaves answers for them.
    if (m_min) {
        return RayCastBox(ray);
    }
    const TerrainColliderNode* nearest = nullptr;
    float nearestDistance = -1;
    for (const ColliderNodePtr& child : m_children) {
        const float distance = child->RayCastBox(ray);
        // The null check lets the first hit replace the starting -1. On a tie the earlier child
        // stays.
        if (distance >= 0 && (nearest == nullptr || distance < nearestDistance)) {
            nearest = child.get();
            nearestDistance = distance;
        }
    }
    // The four children come from the same level, so the first one speaks for all. If none was
    // hit, the distance is still -1.
    if (m_children[0]->m_min) {
        return nearestDistance;
    }
    if (nearest == nullptr) {
        LDebug::Error("没能搜索到最小节点高度 请联系引擎部");
        return RayCastBox(ray);
    }
    return nearest->RayCast(ray);
}

ColliderNodePtr TerrainColliderBuilder::BuildColliderTree(const MAPCSV_STRUCT& row, const SceneCfg3D& config) {
    int32_t width = row.iSize_W, height = row.iSize_H;
    if (config.m_terrainHeightData == nullptr || width <= 0 || height <= 0) {
        return nullptr;
    }
    const runtime::Vec2 mapSize{static_cast<float>(width), static_cast<float>(height)};
    std::vector<ColliderNodePtr> level;
    for (int32_t z = 0; z < height; ++z) {
        for (int32_t x = 0; x < width; ++x) {
            // A box is stored as centre and half size: a height of 6 gives centre 3 and half size
            // 3, so the column reaches from 0 to 6.
            const float half = config.m_terrainHeightData->GetTerrainHeight(x, z) / 2;
            level.emplace_back(std::make_shared<TerrainColliderNode>())->m_data = {
                {static_cast<float>(x) + 0.5f, half, static_cast<float>(z) + 0.5f}, {0.5f, half, 0.5f}};
        }
    }
    // Each round halves both sides, rounding up: 5 by 3 becomes 3 by 2, then 2 by 1, then 1 by 1.
    // The check for empty sizes above ensures that there is a node to return.
    while (level.size() > 1) {
        std::vector<ColliderNodePtr> upper;
        for (int32_t z = 0; z < height; z += 2) {
            for (int32_t x = 0; x < width; x += 2) {
                // In the last column `right` is 0, so one node fills the left and the right slot.
                // With a width of 3, x = 2 and z = 0 in a taller grid, the slots take the entries
                // 2, 2, 5 and 5.
                const std::size_t first = std::size_t(z) * width + x, right = x + 1 < width ? 1 : 0;
                const bool lastRow = z + 1 == height;
                upper.push_back(
                    CreateUpperNode({level[first], level[first + right], level[lastRow ? first : first + width],
                                     level[lastRow ? first : first + width + right]},
                                    mapSize));
            }
        }
        level = std::move(upper);
        width = (width + 1) / 2;
        height = (height + 1) / 2;
    }
    return level.front();
}

void TerrainColliderProxy::Initialization(const MAPCSV_STRUCT& row, const SceneCfg3D& config) {
    s_root = TerrainColliderBuilder::BuildColliderTree(row, config);
}

bool TerrainColliderProxy::GetMatchedPosition(runtime::Vec2 screenPosition, runtime::Vec3& position) {
    position = {};
    if (s_root == nullptr) {
        return false;
    }
    const runtime::Ray ray = runtime::Required(RenderSingleton::Inst->GetMainCamera()).ScreenRay(screenPosition);
    if (s_root->RayCastBox(ray) < 0) {
        return false;
    }
    const float distance = s_root->RayCast(ray);
    // A distance of -1 also yields a point, so the position counts only when the result is true.
    position = ray.At(distance);
    return distance >= 0;
}

}  // namespace LightQz
