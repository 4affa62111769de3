/*
 * Turns plain values that a test fills in into the bytes of a map file. The setters of `SceneFile`
 * encode their block at once and keep it under its type id, whereas entities stay plain structs
 * until `Write`, so they can change up to that call. `Write` adds the blocks that it can derive
 * and hands everything to `WriteSlots`. The light map records and the tree name an entity by its
 * index, so the order of the list matters.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <string>
#include <vector>

#include "runtime/math/Vectors.h"
#include "tests/support/TemplateWriter.h"

// The scene configuration of a 3D map, written from the file layout and without the client's writers.

inline Bytes Floats(runtime::Vec3 v) {
    return Bytes().Float(v.x, v.y, v.z);
}

/// A placed object with its static information.
struct PlacedEntity {
    std::string name = "thing";
    int resID = 0;
    runtime::Vec3 position{}, scale{1, 1, 1}, rotation{};
    int kind = 7;
    float radius = 1;  // of its visible bounds
    int quality = 0;
    int mergeKind = -1, mergeIndex = 0;
    int lightMap = -1;  // of the model's root node
    int delay = 0;      // milliseconds

    // A `delay` of 0 clears the flag in front of the two delays but still writes both, so only the
    // length of `name`, which is stored twice, changes the size of a record.
    Bytes Record() const {
        Bytes out;
        out.Int(1).Add(Floats(position)).Add(Floats(scale)).Add(Floats(rotation)).Float(0, 0, 0, 1, 1, 1);
        out.Byte(0).Byte(0).Byte(0).Byte(0).Byte(1).Int(resID).Text(name).Int(0, 0).Text(name);
        return out.Int(0, kind, 3, 8, 0).Byte(1).Byte(delay > 0).Int(delay, delay, -1, -1, 0);
    }
    Bytes StaticInfo() const {
        Bytes out;
        out.Byte(1).Byte(mergeKind >= 0);
        // The two merge fields follow only if the flag before them is set. With the default
        // `mergeKind` of -1, the quality comes right after the flag.
        if (mergeKind >= 0) {
            out.Int(mergeIndex).Short(mergeKind);
        }
        return out.Int(quality).Byte(1).Add(Floats(position)).Float(radius, radius, radius);
    }
    /// The root's material also reacts to scene lights.
    Bytes LightMapRecords(int index) const {
        Bytes out;
        out.Int(index, 1).Byte(1).Byte(0).Byte(0).Int(1).Add(Floats(position));
        return out.Int(lightMap).Float(1, 1, 0, 0).Int(0, -1).Byte(1).Text(name).Byte(1).Byte(0);
    }
};

/// Merge data with one texture, two shaders and one source mesh: an upright square of two units that faces -z.
struct MergeSection {
    int textureID = 0;
    std::string textureName = "merged";
    int shaderID = 33005, flashShaderID = 33005;
    std::vector<runtime::Vec3> group{}, flashGroup{};  // The positions of the instances. An empty group is not stored.
    std::vector<runtime::Vec3> staticMeshes{};
    int lightMap = 65535;

    Bytes Write() const {
        Bytes out;
        // Each table starts with its count: one texture, two shaders, then one mesh, which starts
        // with its four vertices.
        out.Short(1).Int(textureID).Text(textureName).Short(2).Short(shaderID).Short(flashShaderID).Short(1).Short(4);
        constexpr runtime::Vec2 kCorners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        for (const runtime::Vec2 corner : kCorners) {
            // A corner maps 0 and 1 to x = -1 and 1 and to y = 0 and 2. The corner (1, 0) gives
            // the position (1, 0, 0), the normal (0, 0, -1) and the texture coordinates (1, 0).
            out.Float(2 * corner.x - 1, 2 * corner.y, 0, 0, 0, -1, corner.x, corner.y);
        }
        out.Short(4).Float(0, 0, 0, 1, 1, 1, 1, 0).Short(6);
        for (const int index : {0, 1, 2, 0, 2, 3}) {
            out.Short(index);
        }
        // Centre and size of the square above: x from -1 to 1, y from 0 to 2, no depth. These
        // constants have to follow any change to the corners.
        out.Float(0, 1, 0, 2, 2, 0).Short(!group.empty());
        // The number of groups, 0 or 1, is written either way, but `Instances` reads the first
        // position and so must not get an empty list.
        if (!group.empty()) {
            out.Short(0).Short(0).Short(0).Short(lightMap).Add(
                Instances(group, Bytes().Float(0.5, 0.5, 0.25, 0, 1, 1, 0, 0)));
            out.Add(NoLightInfo());
        }
        out.Short(!flashGroup.empty());
        if (!flashGroup.empty()) {
            out.Short(0).Short(0).Short(1).Add(Instances(flashGroup, {})).Short(static_cast<int>(flashGroup.size()));
            for (std::size_t i = 0; i < flashGroup.size(); ++i) {
                // The second value alternates between 0 and 1, so that neighbouring instances
                // differ.
                out.Float(1, i % 2, 0.2, 1, 0, 0, 0, 1, 0, 0, -1, 1, 0);
            }
            out.Add(NoLightInfo());
        }
        out.Short(static_cast<int>(staticMeshes.size()));
        for (const runtime::Vec3 position : staticMeshes) {
            out.Short(0).Short(0).Short(0).Add(Placement(position));
        }
        return out;
    }

private:
    static Bytes Placement(runtime::Vec3 position) { return Floats(position).Float(1, 1, 1, 0, 0, 0, 1); }
    static Bytes NoLightInfo() { return Bytes().Byte(0).Byte(0).Byte(0).Int(0).Float(0, 0, 0); }
    // The totals come first: an instance repeats the square's 4 vertices and 6 indices, so three
    // instances give 12 and 18. The first position is also stored for the whole group, followed by
    // a fixed 20, 4, 20 however far away the others are.
    static Bytes Instances(const std::vector<runtime::Vec3>& positions, const Bytes& uvRectangles) {
        const int count = static_cast<int>(positions.size());
        Bytes out;
        out.Short(4 * count).Short(6 * count).Short(4 * count).Short(4 * count);
        out.Add(Floats(positions.front())).Float(20, 4, 20).Short(1).Short(count).Short(0);
        for (const runtime::Vec3 position : positions) {
            out.Add(Placement(position)).Add(uvRectangles);
        }
        return out;
    }
};

/// One layer of grass on level ground.
struct PlantSection {
    int textureID = 0, lightMapID = 0;
    int columns = 1, rows = 1;
    // Needs `columns * rows` entries, since `Write` stores the list without checking its length.
    // With 2 columns and 3 rows, `counts[4]` is column 1, row 1.
    std::vector<int> counts{1};  // All cells of column 0 come first.
    bool fixed = false;
    float minSize = 1, maxSize = 1;

    Bytes Write() const {
        Bytes out;
        out.Byte(1).Int(0, 40, 1).Float(0).Byte(fixed).Byte(!fixed).Float(1, 0);
        out.Text("").Int(lightMapID).Float(1, 1, 0, 0).Int(1).Float(0, 0, -1, 0).Int(80).Float(1);
        // The grid size is stored twice in opposite orders: rows first here, columns first just
        // before the counts.
        out.Int(0, 0, 0).Float(0, 0, 0, 0, 0, 0).Int(rows, columns).Float(0.5, 0.5, 0.5, 1, 1, 1, 1).Int(1);
        out.Text("grass").Int(textureID).Float(minSize, maxSize, minSize, maxSize, 0.2, 0);
        out.Float(0.3, 0.8, 0.2, 1, 0.7, 0.7, 0.2, 1).Int(0).Int(columns, rows);
        for (const int count : counts) {
            out.Int(count);
        }
        return out;
    }
};

/// The whole file. The entity blocks and the quadtree are derived from the two lists.
struct SceneFile {
    struct Block {
        std::string name;
        int version = 1;
        Bytes body{};
    };

    int size = 64;  // The map is a square.
    int treeDepth = 3;
    std::vector<PlacedEntity> entities{}, farEntities{};
    std::map<int, Block> blocks{};  // By type id. They replace the derived ones.

    /// The camera looks down by `pitch`, from this distance, along +z or turned from there by `yaw`.
    void SetCamera(float pitch = 40, float distance = 20, float far = 50, float yaw = 0) {
        // At a distance of 20, yaw 0 puts the camera at (0, 9, -20) and yaw 90 at (-20, 9, 0). The
        // height stays 9 whatever the pitch is.
        const float x = -distance * std::sin(yaw * runtime::kDegToRad);
        const float z = -distance * std::cos(yaw * runtime::kDegToRad);
        Bytes body;
        body.Float(45, far, 0.5).Int(0).Float(0, 0, 0, 0).Int(0).Byte(0).Int(0xFF102030).Byte(0).Byte(0).Float(0, 0);
        body.Byte(0).Byte(0).Float(0).Byte(0).Float(6, pitch, yaw, 0, x, 9, z).Byte(0).Byte(1);
        blocks[5] = {"CameraData", 2, body};
    }
    void SetLinearFog(uint32_t color, float start, float end) {
        blocks[8] = {"RenderSetting", 1,
                     Bytes().Int(0, 0xFFB0B0B0).Float(1).Int(3, 1, 0, 0).Byte(1).Int(color).Float(0, start, end)};
    }
    void SetSky(int materialID) { blocks[24] = {"SkyBox", 2, Bytes().Int(materialID).Text("sky").Int(1)}; }
    void SetLightMap(int textureID) { blocks[22] = {"LightMap", 2, Bytes().Int(1, textureID).Text("light").Int(0)}; }
    /// The position is relative to the character that carries the light.
    void SetHeadLight(uint32_t color, float range, runtime::Vec3 position) {
        blocks[31] = {"SceneLight", 1, Bytes().Byte(1).Int(color).Float(range, 1).Add(Floats(position))};
    }
    void SetPlants(const PlantSection& plants) { blocks[19] = {"Plant", 4, plants.Write()}; }
    void SetMergeData(const MergeSection& merge) {
        blocks[34] = {"SceneMergeData", 3, Bytes().Byte(1).Add(merge.Write())};
    }
    /// The grid has one cell for each world unit.
    template <class IsBlocked>
    void SetGrid(IsBlocked isBlocked) {
        // Cells go row by row along x: in a map of 64 units, cell 130 asks for `isBlocked(2, 2)`.
        // The number of cells is fixed now, so `size` has to be set before this call.
        Bytes body;
        for (int cell = 0; cell < size * size; ++cell) {
            body.Byte(isBlocked(cell % size, cell / size) ? 255 : 0);
        }
        blocks[10] = {"Block", 2, body};
    }

    Bytes Write() const {
        // `try_emplace` leaves an id that is already taken alone, which is how a block set by the
        // test wins over the derived one.
        std::map<int, Block> all = blocks;
        all.try_emplace(6, Block{"EntityList", 3, EntityList(entities)});
        all.try_emplace(13, Block{"FarEntityList", 3, EntityList(farEntities)});
        all.try_emplace(26, Block{"EntityStaticInfo", 5, StaticInfos(entities).Add(StaticInfos(farEntities))});
        std::vector<int> indexes(entities.size());
        std::iota(indexes.begin(), indexes.end(), 0);
        all.try_emplace(14, Block{"Quaddtree", 2, TreeNode(0, 0, 0, static_cast<float>(size), indexes)});

        return WriteSlots("SceneConfig", 35, all);
    }

    // An empty slot is a single 0 byte. Ids from `slots` on are not looked up, so a block with a
    // higher id needs a larger count: 35 covers the ids 0 to 34.
    static Bytes WriteSlots(const std::string& name, int slots, const std::map<int, Block>& all) {
        Bytes file = Bytes().Int(1001).Text(name).Int(2, slots, 0);
        for (int slot = 0; slot < slots; ++slot) {
            const auto block = all.find(slot);
            file.Byte(block != all.end());
            if (block != all.end()) {
                file.Int(slot).Text(block->second.name).Int(block->second.version).Add(Blob(block->second.body));
            }
        }
        return file;
    }

private:
    static Bytes EntityList(const std::vector<PlacedEntity>& list) {
        std::vector<Bytes> records, lightMaps;
        for (const PlacedEntity& entity : list) {
            // The index is taken before the record is appended, so it is the entity's own place.
            // If only the third entity has a light map, the second list holds one record with
            // index 2.
            if (entity.lightMap != -1) {
                lightMaps.push_back(entity.LightMapRecords(static_cast<int>(records.size())));
            }
            records.push_back(entity.Record());
        }
        return Counted(records).Add(Counted(lightMaps));
    }
    static Bytes StaticInfos(const std::vector<PlacedEntity>& list) {
        Bytes out = Bytes().Int(list.size());
        for (const PlacedEntity& entity : list) {
            out.Add(entity.StaticInfo());
        }
        return out;
    }
    /// A leaf lists every entity whose bounds touch it.
    Bytes TreeNode(int level, float x, float z, float side, std::vector<int> indexes) const {
        // `x` and `z` are the low corner of the node; height is ignored. With a size of 64 and a
        // `treeDepth` of 2, leaves are 16 wide. An entity of radius 1 at x = 16, z = 8 is 8 from
        // the centres of two leaves, within 8 + 1, so both list it.
        const float half = side / 2;
        std::erase_if(indexes, [&](int index) {
            const PlacedEntity& entity = entities[index];
            return std::max(std::abs(entity.position.x - x - half), std::abs(entity.position.z - z - half)) >
                   half + entity.radius;
        });
        const bool leaf = level == treeDepth;
        // Inner nodes store no indexes. Empty branches are still written down to `treeDepth`, so a
        // depth of 3 gives 64 leaves.
        Bytes out = Bytes().Int(level).Byte(leaf).Int(leaf ? indexes.size() : 0);
        for (std::size_t i = 0; leaf && i < indexes.size(); ++i) {
            out.Short(indexes[i]);
        }
        out.Float(x + half, 2, z + half, side, 6, side).Int(leaf ? 0 : 4);
        for (int child = 0; !leaf && child < 4; ++child) {
            out.Add(TreeNode(level + 1, child % 2 == 0 ? x : x + half, child < 2 ? z : z + half, half, indexes));
        }
        return out;
    }
};
