#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "scene/path/GridSearch.h"

/// The grid search written down rule by rule, with no regard for speed. The real search must find the same paths and
/// ask the veto the same questions.
class ReferenceSearch {
public:
    using Cell = LightQz::GridCell;

    int width = 0, height = 0;
    std::vector<uint8_t> cells;
    std::vector<float> entryCosts;
    std::function<bool(int, int)> veto;
    int stepLimit = INT32_MAX;

    /// Returns every cell of the path, or only its corners. The result is empty if there is no path.
    std::vector<Cell> Find(Cell start, Cell end, bool cornersOnly) {
        if (!Solve(start, end)) {
            return {};
        }
        std::vector<Cell> path;
        const Item* item = &items_[{end.x, end.y}];
        const Item* next = item;
        if (cornersOnly) {
            path.push_back(end);
        }
        for (; seen_.contains(item); next = item, item = item->parent) {
            if (!cornersOnly || item->dir != next->dir) {
                path.push_back({item->x, item->y});
            }
        }
        path.push_back({item->x, item->y});
        std::reverse(path.begin(), path.end());
        return path;
    }

    bool IsWall(int x, int y) const {
        return x < 0 || y < 0 || x >= width || y >= height || cells[x + y * width] == 255;
    }

private:
    struct Item {
        float f = 0, g = 0;
        int x = 0, y = 0, dir = 255;
        const Item* parent = nullptr;
    };

    bool IsBlocked(int x, int y) const { return (veto && !veto(x, y)) || IsWall(x, y); }
    static int Sign(int value) { return value >= 0 ? 1 : -1; }

    bool Solve(Cell start, Cell end) {
        constexpr int kDirX[] = {0, 0, -1, 1, -1, -1, 1, 1}, kDirY[] = {-1, 1, 0, 0, -1, 1, -1, 1};
        if (IsWall(end.x, end.y) || start.x < -1 || start.y < -1 || start.x > width || start.y > height) {
            return false;
        }
        seen_.clear();
        Item* first = &(items_[{start.x, start.y}] = {.x = start.x, .y = start.y});
        heap_ = {nullptr, first};
        for (int taken = 0; heap_.size() > 1 && taken < stepLimit; ++taken) {
            const Item* p = Pop();
            for (int d = 0; d < 8; ++d) {
                const int x = p->x + kDirX[d], y = p->y + kDirY[d];
                const bool sideBlocked = d >= 4 && (IsBlocked(x, p->y) || IsBlocked(p->x, y));
                const bool blocked = IsBlocked(x, y);
                if (blocked || sideBlocked) {
                    continue;
                }
                const float cost = (d < 4 ? 1.0f : 1.001f) + (entryCosts.empty() ? 0 : entryCosts[x + y * width]);
                const float g = p->g + cost;
                Item* n = &items_[{x, y}];
                if (seen_.contains(n)) {
                    if (g < n->g) {
                        *n = {n->f, g, x, y, d, p};
                    }
                    continue;
                }
                const int tx = std::min(Sign(x - end.x), std::abs(x - start.x));
                const int ty = std::min(Sign(y - end.y), std::abs(y - start.y));
                const float tie = 0.001f * static_cast<float>(tx + ty);
                const auto distance =
                    static_cast<float>(std::sqrt((x - end.x) * (x - end.x) + (y - end.y) * (y - end.y)));
                const float level = 1 + static_cast<float>(cells[x + y * width]) * 0.003921569f;
                *n = {g + tie + level * distance, g, x, y, d, p};
                seen_.insert(n);
                Push(n);
                if (x == end.x && y == end.y) {
                    seen_.erase(first);
                    return true;
                }
            }
        }
        return false;
    }

    void Push(Item* item) {
        heap_.push_back(item);
        for (std::size_t i = heap_.size() - 1; i > 1 && heap_[i]->f < heap_[i / 2]->f; i /= 2) {
            std::swap(heap_[i], heap_[i / 2]);
        }
    }
    Item* Pop() {
        Item* root = heap_[1];
        heap_[1] = heap_.back();
        heap_.pop_back();
        for (std::size_t i = 1; 2 * i < heap_.size();) {
            const bool right = 2 * i + 1 < heap_.size() && heap_[2 * i + 1]->f < heap_[2 * i]->f;
            const std::size_t child = right ? 2 * i + 1 : 2 * i;
            if (heap_[i]->f < heap_[child]->f) {
                break;
            }
            std::swap(heap_[i], heap_[child]);
            i = child;
        }
        return root;
    }

    std::map<std::pair<int, int>, Item> items_;
    std::set<const Item*> seen_;
    std::vector<Item*> heap_;  // Slot 0 is unused.
};
