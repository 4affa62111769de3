/*
 * Finds the height and the normal of the ground at any point by casting a ray straight down on the
 * grid cell below it. Corner supplies the cell's corner points and CastDown tests the two
 * triangles between them. GetHeight and GetNormal each cast anew.
 */
#include "scene/world3d/ground/HeightProcess.h"

#include <utility>

#include "components/collision/RayCastProxy.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"
#include "scene/core/BlockLists.h"

namespace LightQz {

using runtime::Vec3;

HeightProcess::HeightProcess(int32_t width, float defaultHeight, std::vector<float> heights)
    : m_width(width), m_defaultHeight(defaultHeight), m_heightMap(std::move(heights)) {}

float HeightProcess::GetHeight(float x, float z) const {
    return CastDown(x, z).height;
}

Vec3 HeightProcess::GetNormal(float x, float z) const {
    return CastDown(x, z).normal;
}

Vec3 HeightProcess::Corner(int64_t x, int64_t z) const {
    // Grid positions count from 1, so with a width of 4 the corner (2, 3) is entry 9. Without the
    // check of x, a position past the edge would read a neighbouring row.
    const float* height = x >= 1 && x <= m_width ? ElementOrNull(m_heightMap, (z - 1) * m_width + x - 1) : nullptr;
    return {static_cast<float>(x), height != nullptr ? *height : m_defaultHeight, static_cast<float>(z)};
}

HeightProcess::Hit HeightProcess::CastDown(float x, float z) const {
    const int64_t column = runtime::ToInt(x), row = runtime::ToInt(z);
    const Vec3 topLeft = Corner(column, row), bottomRight = Corner(column + 1, row + 1);
    // In each pair, the cross product of the edges from the top left corner points up.
    const std::pair<Vec3, Vec3> triangles[] = {{bottomRight, Corner(column + 1, row)},
                                               {Corner(column, row + 1), bottomRight}};
    for (const auto& [first, second] : triangles) {
        const float distance = RayCastProxy::IntersectTriangleV3({x, m_rayTop, z}, {0, -1, 0}, topLeft, first, second);
        if (distance > 0) {
            // The normal is not scaled to length 1; it grows longer on steeper ground.
            return {m_rayTop - distance, runtime::Cross(first - topLeft, second - topLeft)};
        }
    }
    LDebug::Error("地形高度拾取错误 请联系引擎部 参数坐标" + runtime::ToText(x) + " " + runtime::ToText(z));
    return {m_defaultHeight, {0, 1, 0}};
}

}  // namespace LightQz
