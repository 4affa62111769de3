// Grid searches on large maps against a textbook A*, and a short search on a large map against one on a small map.

#include <cmath>
#include <limits>
#include <queue>
#include <random>

#include "bench/Ratio.h"
#include "tests/support/PathBlocks.h"

using namespace LightQz;

namespace {

// Generates maps of walled rooms and times searches on them: AStarSearch against TextbookSearch on
// the same trips, and GridSearch against itself on maps of different sizes. MakeRooms carves the
// doors with a fixed seed, so equal arguments give the same map in each run. Besides the time,
// every check records whether the searches found a path, or found none where a wall prevents it.
// The main function runs all checks even after one has missed, since &= does not short-circuit.
constexpr int kSide = 1024;

/// A* as textbooks give it, with the same step costs, corner rule and estimate. Its arrays are allocated only once.
class TextbookSearch {
public:
    explicit TextbookSearch(const TerrainGrid& grid) : cells_(*grid.m_data), parent_(cells_.size()) {}

    // Returns the cells from start to end, both included, as x + y * kSide, or an empty vector if
    // the end can't be reached.
    std::vector<int> Find(GridCell start, GridCell end) {
        using Entry = std::pair<float, int>;
        // With std::greater the entry with the smallest cost plus estimate is on top, and equal
        // sums are ordered by cell index.
        std::priority_queue<Entry, std::vector<Entry>, std::greater<>> open;
        // Costs and closed marks are reset for the whole map in each search. The parents may keep
        // old values, because the walk back only visits cells whose parent this search has
        // written.
        cost_.assign(cells_.size(), std::numeric_limits<float>::infinity());
        closed_.assign(cells_.size(), false);
        const int first = start.x + start.y * kSide, last = end.x + end.y * kSide;
        cost_[first] = 0;
        for (open.push({0, first}); !open.empty();) {
            const int cell = open.top().second, x = cell % kSide, y = cell / kSide;
            open.pop();
            if (cell == last) {
                std::vector<int> path{last};
                while (path.back() != first) {
                    path.push_back(parent_[path.back()]);
                }
                return {path.rbegin(), path.rend()};
            }
            // A cell is pushed again whenever its cost falls, and the older entries stay in the
            // queue. They are dropped here when they surface.
            if (closed_[cell]) {
                continue;
            }
            closed_[cell] = true;
            for (const auto& [dx, dy] : kSteps) {
                const int next = cell + dx + dy * kSide;
                const bool diagonal = dx != 0 && dy != 0;
                // IsFree has to come before closed_[next]: next may lie outside the array, and a
                // step right from x 1023 would give the first cell of the next row. A diagonal
                // step also needs both cells beside it to be free, so paths don't cut corners.
                if (!IsFree(x + dx, y + dy) || closed_[next] ||
                    (diagonal && !(IsFree(x + dx, y) && IsFree(x, y + dy)))) {
                    continue;
                }
                // A diagonal step costs hardly more than a straight one: from (0, 0) to (3, 3) it
                // is 3.003 diagonally and 6 with straight steps.
                const float cost = cost_[cell] + (diagonal ? 1.001f : 1);
                if (cost < cost_[next]) {
                    cost_[next] = cost;
                    parent_[next] = cell;
                    const int restX = end.x - x - dx, restY = end.y - y - dy;
                    open.push({cost + std::sqrt(static_cast<float>(restX * restX + restY * restY)), next});
                }
            }
        }
        return {};
    }

private:
    static constexpr GridCell kSteps[] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}};

    bool IsFree(int x, int y) const {
        return x >= 0 && y >= 0 && x < kSide && y < kSide && cells_[x + y * kSide] != 255;
    }

    // Refers to the grid's own cells, so the grid must outlive the search. It is declared before
    // parent_, whose initialiser reads its size.
    const std::vector<uint8_t>& cells_;
    std::vector<int> parent_;
    std::vector<float> cost_;
    std::vector<bool> closed_;
};

/// Square rooms, `pitch` cells apart with their walls. Doors join them as a random spanning tree, and a share of the
/// other walls has a door too. A pitch of 2 without further doors is a maze.
std::unique_ptr<TerrainBlockData> MakeRooms(int side, int pitch, unsigned extraDoorPercent) {
    auto grid = std::make_unique<TerrainBlockData>(MapRowOfCells(side, side));
    std::vector<uint8_t>& cells = *grid->m_data;
    for (int i = 0; i < side * side; ++i) {
        // The last column and row of each room are wall: with a pitch of 32, cells 0 to 30 are
        // open and 31 is wall. With a pitch of 2, a room is a single cell at even coordinates.
        cells[i] = i % side % pitch == pitch - 1 || i / side % pitch == pitch - 1 ? 255 : 0;
    }
    std::mt19937 random(1);
    const int rooms = side / pitch;
    std::vector<bool> joined(rooms * rooms);
    joined[0] = true;
    // A depth-first walk with its own stack instead of recursion, as the trail through the maze's
    // 262,144 rooms can get very long.
    for (std::vector<GridCell> trail{{0, 0}}; !trail.empty();) {
        const GridCell room = trail.back();
        GridCell steps[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
        std::shuffle(steps, steps + 4, random);
        const std::size_t depth = trail.size();
        for (const GridCell step : steps) {
            const GridCell next{room.x + step.x, room.y + step.y};
            // Once a new room is on the trail, the other steps are skipped. This room tries them
            // again when the walk comes back to it.
            if (trail.size() > depth || next.x < 0 || next.y < 0 || next.x >= rooms || next.y >= rooms) {
                continue;
            }
            const bool isNew = !joined[next.x + next.y * rooms];
            if (isNew || random() % 100 < extraDoorPercent) {
                // Leaves out the corner of the wall, where a door would lead nowhere. The pitch
                // must be at least 2, or this divides by zero.
                const int along = static_cast<int>(random() % (pitch - 1));
                // The smaller room coordinate names the wall, whichever way the step goes: between
                // rooms 0 and 1 with a pitch of 32, the door is at x 31.
                const int x = std::min(room.x, next.x) * pitch + (step.x != 0 ? pitch - 1 : along);
                const int y = std::min(room.y, next.y) * pitch + (step.y != 0 ? pitch - 1 : along);
                cells[x + y * side] = 0;
            }
            if (isNew) {
                joined[next.x + next.y * rooms] = true;
                trail.push_back(next);
            }
        }
        if (trail.size() == depth) {
            trail.pop_back();
        }
    }
    return grid;
}

bool BeatsTheTextbook(const char* what, const TerrainBlockData& grid) {
    // All coordinates are even, so they are open cells in the maze, and none leaves 31 when
    // divided by 32, so none lies in a wall of the larger rooms.
    constexpr std::pair<GridCell, GridCell> kTrips[] = {
        {{0, 0}, {1022, 1022}}, {{1022, 0}, {0, 1022}}, {{512, 512}, {10, 900}}, {{300, 700}, {900, 650}}};
    AStarSearch::Initialization(grid, DynamicBlock(), false);
    TextbookSearch textbook(grid);
    bool found = true;
    const bool fast = WithinRatio(
        what, 1,
        [&] {
            for (const auto& [from, to] : kTrips) {
                found &= AStarSearch::FindPathByBlock(from.x, from.y, to.x, to.y) > 0;
            }
        },
        [&] {
            for (const auto& [from, to] : kTrips) {
                found &= !textbook.Find(from, to).empty();
            }
        });
    return fast && found;
}

bool ShortSearchesIgnoreTheMapSize() {
    const auto small = MakeRooms(64, 16, 30), large = MakeRooms(kSide, 16, 30);
    for (int y = 0; y < 64; ++y) {  // The large map has the small one in its corner.
        // The small map's outer walls have no doors, and copying them closes any doors the large
        // map had there. Both searches therefore face the same enclosed 64 by 64 cells.
        std::copy_n(small->m_data->begin() + y * 64, 64, large->m_data->begin() + y * kSide);
    }
    GridSearch onSmall, onLarge;
    onSmall.Initialization(*small);
    onLarge.Initialization(*large);
    bool found = true;
    const auto search = [&found](GridSearch& grid) {
        for (int i = 0; i < 100; ++i) {
            found &= grid.FindPath({i % 10, i / 10}, {20, 24}, {.useCostLevels = true}, GridSearch::Keep::Corners) > 0;
        }
    };
    const bool fast = WithinRatio(
        "100 short searches on 1024x1024 against 64x64", 2, [&] { search(onLarge); }, [&] { search(onSmall); });
    return fast && found;
}

/// A start behind a wall, on maps of different sizes.
bool UnreachableEndsIgnoreTheMapSize() {
    const auto prepare = [](GridSearch& grid, int side) {
        const auto cells = MakeRooms(side, 16, 30);
        // Fills the middle column, doors included, so nothing connects the start on the left with
        // the end on the right.
        for (int i = 0; i < side; ++i) {
            (*cells->m_data)[side / 2 + i * side] = 255;
        }
        grid.Initialization(*cells);
        return grid.FindPath({0, 0}, {side - 2, side - 2}, {}, GridSearch::Keep::Corners) ==
               0;  // It numbers the regions.
    };
    GridSearch onSmall, onLarge;
    bool refused = prepare(onSmall, 512) && prepare(onLarge, 1024);
    const auto search = [&refused](GridSearch& grid, int side) {
        for (int i = 0; i < 10; ++i) {
            refused &= grid.FindPath({i, 0}, {side - 2, side - 2}, {}, GridSearch::Keep::Corners) == 0;
        }
    };
    const bool fast = WithinRatio(
        "10 unreachable ends on 1024x1024 against 512x512", 2, [&] { search(onLarge, 1024); },
        [&] { search(onSmall, 512); });
    return fast && refused;
}

}  // namespace

int main() {
    bool met = BeatsTheTextbook("4 searches through 1024x1024 rooms", *MakeRooms(kSide, 32, 15));
    met &= BeatsTheTextbook("4 searches through a 1024x1024 maze", *MakeRooms(kSide, 2, 0));
    met &= ShortSearchesIgnoreTheMapSize();
    met &= UnreachableEndsIgnoreTheMapSize();
    return met ? 0 : 1;
}
