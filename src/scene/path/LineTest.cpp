#include "scene/path/LineTest.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Numbers.h"
#include "scene/path/AStar2D.h"
#include "scene/path/AStarSearch.h"
#include "scene/path/TerrainBlockData.h"

namespace LightQz {
namespace {

/// Walks the cells of a segment row by row. The 3D and the 2D line test have one each.
class LineWalk {
public:
    /// On 3D maps a row never goes past the end column, except the first. On 2D maps it may, and the last row starts at
    /// a column that is computed back from the end point.
    enum class Kind { Map3D, Map2D };

    explicit LineWalk(Kind kind) : m_kind(kind) {}

    void Initialization(CanArriveInt canPass, const TerrainGrid& grid) {
        m_canPass = std::move(canPass);
        m_gridSize = grid.m_blockWidth;
        m_revSize = 1 / m_gridSize;
        m_width = grid.m_nW;
        m_height = grid.m_nH;
        m_lastArrival = {-1, -1};
    }
    void Reset() { *this = LineWalk(m_kind); }
    GridCell LastArrival() const { return m_lastArrival; }

    bool Connected(runtime::Vec2 from, runtime::Vec2 to) { return Walk(from, to, m_canPass); }

    template <class CanPass>
    bool Walk(runtime::Vec2 from, runtime::Vec2 to, const CanPass& canPass) {
        const GridCell start{CellOf(from.x), CellOf(from.y)}, end{CellOf(to.x), CellOf(to.y)};
        const int32_t stepX = start.x < end.x ? 1 : -1, stepY = start.y < end.y ? 1 : -1;
        const auto earlier = [stepX](int32_t a, int32_t b) { return stepX > 0 ? std::min(a, b) : std::max(a, b); };
        // Rounding can put `first` past `last`. The row is then tested at `last`, so that no row goes untested.
        const auto walkRow = [&](int32_t y, int32_t first, int32_t last) {
            for (int32_t x = earlier(first, last); IsInRange({x, y}) && canPass(x, y); x += stepX) {
                m_lastArrival = {x, y};
                if (x == last) {
                    return true;
                }
            }
            return false;
        };

        m_lastArrival = start;
        if (start.y == end.y) {
            return walkRow(start.y, start.x, end.x);
        }
        const bool sameColumn = start.x == end.x;
        const auto signX = static_cast<float>(stepX);
        const float slope = std::abs((from.y - to.y) / (from.x - to.x));
        const float xPerRow = m_gridSize / slope;
        float crossing = from.x + signX * DistanceToRowEdge(from.y, start.y, stepY) / slope;
        int32_t first = start.x;
        for (int32_t y = start.y; y != end.y; y += stepY) {
            int32_t last = sameColumn ? start.x : CellOf(crossing);
            if (m_kind == Kind::Map3D && y != start.y) {
                last = earlier(last, end.x);
            }
            // The start cell is tested even if rounding puts the first crossing behind it.
            const bool behindStart = y == start.y && earlier(first, last) != first;
            if (!walkRow(y, first, behindStart ? first : last)) {
                return false;
            }
            first = last;
            crossing += signX * xPerRow;
        }
        if (m_kind == Kind::Map2D && !sameColumn) {
            const float xPerUnit = std::abs((to.x - from.x) / (to.y - from.y));
            first = CellOf(to.x - signX * xPerUnit * DistanceToRowEdge(to.y, end.y, -stepY));
        }
        return walkRow(end.y, first, end.x);
    }

    void OptimizePath(BetterList<runtime::Vec3>& points) {
        if (points.Count < 3) {
            return;
        }
        for (int32_t from = 0; from < points.Count; ++from) {
            int32_t to = points.Count - 1;
            while (to > from && !Connected(OnGround(points[from]), OnGround(points[to]))) {
                --to;
            }
            while (--to > from) {
                points.RemoveAt(to);
            }
        }
    }

private:
    /// Some cell tests pass every cell outside the grid. A walk still fails this many cells away from the grid, so that
    /// it ends soon whatever its coordinates are.
    static constexpr int32_t kMaxCellsOutside = 1024;

    bool IsInRange(GridCell cell) const {
        return cell.x >= -kMaxCellsOutside && cell.x < m_width + kMaxCellsOutside && cell.y >= -kMaxCellsOutside &&
               cell.y < m_height + kMaxCellsOutside;
    }
    int32_t CellOf(float coordinate) const { return runtime::ToInt(coordinate * m_revSize); }
    /// The distance from `y` to the upper edge of `row` if the direction is positive, and to its lower edge otherwise.
    float DistanceToRowEdge(float y, int32_t row, int32_t direction) const {
        return direction > 0 ? static_cast<float>(int64_t{row} + 1) * m_gridSize - y
                             : y - static_cast<float>(row) * m_gridSize;
    }
    runtime::Vec2 OnGround(runtime::Vec3 point) const { return {point.x, m_kind == Kind::Map3D ? point.z : point.y}; }

    Kind m_kind;
    CanArriveInt m_canPass;
    float m_gridSize = 0.5f, m_revSize = 0;  // Both axes use the cell width.
    int32_t m_width = 0, m_height = 0;
    GridCell m_lastArrival{-1, -1};
};

LineWalk& Walk3D() {
    static LineWalk walk(LineWalk::Kind::Map3D);
    return walk;
}

LineWalk& Walk2D() {
    static LineWalk walk(LineWalk::Kind::Map2D);
    return walk;
}

}  // namespace

void LineTestAlgorithm::Initialization(CanArriveInt canPass, const TerrainBlockData& grid) {
    Walk3D().Initialization(std::move(canPass), grid);
}

void LineTestAlgorithm::Reset() {
    Walk3D().Reset();
}

bool LineTestAlgorithm::Connected(float x0, float z0, float x1, float z1) {
    return Walk3D().Connected({x0, z0}, {x1, z1});
}

bool LineTestAlgorithm::ConnectedWithBlockLevel(float x0, float z0, float x1, float z1, uint8_t blockType) {
    return Walk3D().Walk({x0, z0}, {x1, z1},
                         [blockType](int32_t x, int32_t z) { return !AStarSearch::IsBlockWithType(x, z, blockType); });
}

GridCell LineTestAlgorithm::LastArrival() {
    return Walk3D().LastArrival();
}

void LineTestAlgorithm::OptimizePath(BetterList<runtime::Vec3>& points) {
    Walk3D().OptimizePath(points);
}

void LineTest2D::Initialization(CanArriveInt canPass, const TerrainBlock2D& grid) {
    Walk2D().Initialization(std::move(canPass), grid);
}

void LineTest2D::Reset() {
    Walk2D().Reset();
}

bool LineTest2D::Connected(float x0, float y0, float x1, float y1) {
    return Walk2D().Connected({x0, y0}, {x1, y1});
}

bool LineTest2D::CrossesDynamicBlock(float x0, float y0, float x1, float y1) {
    return !Walk2D().Walk({x0, y0}, {x1, y1}, [](int32_t x, int32_t y) { return !AStar2D::IsDynamicBlock(x, y); });
}

GridCell LineTest2D::LastArrival() {
    return Walk2D().LastArrival();
}

void LineTest2D::OptimizePath(BetterList<runtime::Vec3>& points) {
    Walk2D().OptimizePath(points);
}

}  // namespace LightQz
