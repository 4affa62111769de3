/*
 * Encodes a 2D map in the same slot format as the 3D one, through `SceneFile::WriteSlots`, but
 * with its own ids and block layouts. `Write` encodes the entities in list order and derives the
 * tree from their positions and sizes, while the setters encode their blocks at once.
 */
#pragma once

#include <map>
#include <numeric>
#include <vector>

#include "tests/support/SceneWriter.h"

// The scene configuration of a 2D map, written from the file layout and without the client's writers.

struct PlacedEntity2D {
    static constexpr int kTile = 10, kObject = 11, kBackground = 12;

    std::string name = "thing";
    int resID = 0;
    int kind = kTile;
    runtime::Vec2 position{}, size{1, 1};  // The visible bounds start at the position.
    runtime::Vec3 rotation{};
    int layer = 1;
    bool isStatic = true;
    int delay = 0;  // milliseconds

    Bytes Record() const {
        Bytes out;
        out.Int(1).Float(position.x, position.y, 0, 1, 1, 1).Add(Floats(rotation));
        // The bounds are stored as their low and high corners: position (3, 4) with size (2, 1)
        // gives (3, 4, 0) and (5, 5, 0).
        out.Float(position.x, position.y, 0, position.x + size.x, position.y + size.y, 0);
        out.Byte(0).Byte(0).Byte(0).Byte(0).Byte(1).Int(resID).Text(name).Int(0, 0).Text(name);
        return out.Int(0, kind, 3, 8, 0).Byte(1).Byte(delay > 0).Int(delay, delay, -1, -1, 0);
    }
    Bytes StaticInfo() const { return Bytes().Byte(1).Int(layer).Byte(isStatic); }
};

/// The whole file. The entity blocks and the quadtree are derived from the list.
struct SceneFile2D {
    int size = 64;  // The map is a square.
    std::vector<PlacedEntity2D> entities{};
    std::map<int, SceneFile::Block> blocks{};  // By type id. They replace the derived ones.

    void SetCut(int tilePixels, float unitPixels) {
        blocks[12] = {"SceneCutData", 1, Bytes().Int(tilePixels).Float(unitPixels)};
    }
    void SetBackground(const PlacedEntity2D& entity) {
        // The background lives only in this block. It is not part of `entities`, so the tree does
        // not list it.
        blocks[16] = {"BackgoundImage", 1, Bytes().Byte(1).Add(entity.Record()).Add(entity.StaticInfo())};
    }
    /// The grid has one cell for each world unit.
    template <class IsBlocked>
    void SetGrid(IsBlocked isBlocked) {
        Bytes body = Bytes().Int(size, size);
        // Eight cells share a byte, lowest bit first. In a map of 64 units, cell 67 is x = 3, y =
        // 1 and lands in bit 3 of byte 8. Only whole bytes are written, so `size` should be a
        // multiple of 4.
        for (int first = 0; first + 8 <= size * size; first += 8) {
            int bits = 0;
            for (int bit = 0; bit < 8; ++bit) {
                bits |= isBlocked((first + bit) % size, (first + bit) / size) ? 1 << bit : 0;
            }
            body.Byte(bits);
        }
        blocks[1] = {"Block", 1, body};
    }

    Bytes Write() const {
        std::vector<Bytes> records, infos;
        for (const PlacedEntity2D& entity : entities) {
            records.push_back(entity.Record());
            infos.push_back(entity.StaticInfo());
        }
        std::vector<int> indexes(entities.size());
        std::iota(indexes.begin(), indexes.end(), 0);
        std::map<int, SceneFile::Block> all = blocks;
        all.try_emplace(2, SceneFile::Block{"EntityList", 1, Counted(records)});
        all.try_emplace(5, SceneFile::Block{"EntityStaticInfo", 1, Counted(infos).Int(0)});
        all.try_emplace(7, SceneFile::Block{"Quaddtree", 1, TreeNode(0, {}, static_cast<float>(size), indexes)});
        return SceneFile::WriteSlots("SceneConfig2D", 19, all);
    }

private:
    Bytes TreeNode(int level, runtime::Vec2 corner, float side, const std::vector<int>& indexes) const {
        // Unlike in the 3D tree, inner nodes list their entities too, and the root lists all of
        // them without a test of their bounds.
        Bytes out = Bytes().Int(level).Float(corner.x, corner.y, side, side).Int(indexes.size());
        for (const int index : indexes) {
            out.Short(index);
        }
        const float half = side / 2;
        for (int quarter = 0; quarter < 4; ++quarter) {
            const runtime::Vec2 from = corner + runtime::Vec2{quarter % 2 == 0 ? 0 : half, quarter < 2 ? 0 : half};
            std::vector<int> touching = indexes;
            std::erase_if(touching, [&](int index) {
                const runtime::Vec2 min = entities[index].position, max = min + entities[index].size;
                // Level 4 drops everything, which ends the recursion: with a size of 64, the
                // smallest nodes are 4 units wide. Touching an edge counts, so an entity at (31,
                // 0) of size (2, 1) goes to quarters 0 and 1 of the root.
                return level == 4 || max.x < from.x || max.y < from.y || min.x > from.x + half || min.y > from.y + half;
            });
            out.Byte(!touching.empty());
            if (!touching.empty()) {
                out.Add(TreeNode(level + 1, from, half, touching));
            }
        }
        return out;
    }
};
