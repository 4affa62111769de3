#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "runtime/math/Vectors.h"
#include "tests/support/Bytes.h"

// Sections of the token-stream format, written from the file layout. Tokens are spelled as numbers, so that a wrong
// constant in the client is noticed. `Write` returns a whole section, which is a file or can be added to another one.

/// A mesh section. A channel is stored if it is not empty.
struct MeshSection {
    struct Influences {
        int count = 1;
        int bone0 = 0;
        float weight0 = 1;
        int bone1 = 0;
        float weight1 = 0;
    };

    std::string name = "mesh";
    runtime::Vec3 max{1, 1, 1}, min{-1, -1, -1};
    bool releaseAfterUpload = false;
    std::vector<runtime::Vec3> positions{}, normals{};
    std::array<std::vector<runtime::Vec2>, 3> uvs{};
    std::vector<Influences> weights{};
    std::vector<runtime::Color> colors{};
    std::vector<int> indexes{};
    std::vector<std::array<float, 16>> bindPoses{};  // Row by row.

    /// A square from -1 to 1 in the plane z = 0 that faces -z, with the whole texture on it.
    static MeshSection Quad() {
        MeshSection mesh;
        mesh.positions = {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}};
        mesh.uvs[0] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        mesh.indexes = {0, 1, 2, 0, 2, 3};
        return mesh;
    }

    Bytes Write() const {
        Bytes out;
        out.Int(221).Text(name).Int(222).Float(max.x, max.y, max.z, min.x, min.y, min.z);
        return out.Add(Definition()).Add(Vertices()).Add(Triangles()).Add(BindPoses()).Int(399);
    }
    Bytes Definition() const {
        Bytes out;
        out.Int(223).Byte(releaseAfterUpload).Byte(!normals.empty());
        for (const auto& set : uvs) {
            out.Byte(!set.empty());
        }
        return out.Byte(!weights.empty()).Byte(!colors.empty()).Byte(1).Byte(1);
    }
    Bytes Vertices() const {
        Bytes out;
        out.Int(250, positions.size());
        for (const auto* channel : {&positions, &normals}) {
            for (const runtime::Vec3 v : *channel) {
                out.Float(v.x, v.y, v.z);
            }
        }
        for (const auto& set : uvs) {
            for (const runtime::Vec2 uv : set) {
                out.Float(uv.x, uv.y);
            }
        }
        for (const Influences& vertex : weights) {
            out.Byte(vertex.count).Short(vertex.bone0).Float(vertex.weight0);
            if (vertex.count >= 2) {
                out.Short(vertex.bone1).Float(vertex.weight1);
            }
        }
        for (const runtime::Color c : colors) {
            out.Float(c.r, c.g, c.b, c.a);
        }
        return out;
    }
    Bytes Triangles() const {
        Bytes out;
        out.Int(251, indexes.size());
        for (const int index : indexes) {
            out.Short(index);
        }
        return out;
    }
    Bytes BindPoses() const {
        Bytes out;
        out.Int(253, bindPoses.size());
        for (const auto& pose : bindPoses) {
            for (const float value : pose) {
                out.Float(value);
            }
        }
        return out;
    }
};

/// A joint section. Version 0 has no version token.
struct JointSection {
    struct Bone {
        std::string name;
        int parent = -1;
        runtime::Vec3 position{};
        runtime::Vec3 rotation{};  // x, y and z of the quaternion, divided by its w.
        runtime::Vec3 scale{1, 1, 1};
    };

    int version = 2;
    std::vector<Bone> bones{};

    Bytes Write() const {
        Bytes out;
        if (version != 0) {
            out.Int(16, version);
        }
        out.Int(1000, bones.size());
        for (const Bone& bone : bones) {
            out.Text(bone.name).Int(bone.parent);
            for (const runtime::Vec3 v : {bone.position, bone.rotation, bone.scale}) {
                out.Float(v.x, v.y, v.z);
            }
            for (int i = 0; version <= 1 && i < 16; ++i) {
                out.Float(i);
            }
        }
        return out.Int(1099);
    }
};

/// A texture section. The default is one opaque red pixel.
struct TextureSection {
    std::string name = "texture";
    int width = 1, height = 1;
    bool mipMaps = false;
    int wrapMode = 1, filterMode = 1, format = 4, anisotropy = 1;
    std::vector<uint8_t> pixels{255, 0, 0, 255};

    Bytes Write() const {
        Bytes out;
        out.Int(1200, pixels.size()).Add({pixels});
        out.Int(1201).Text(name).Int(width, height).Byte(mipMaps).Int(wrapMode, filterMode, format, anisotropy);
        return out.Int(1299);
    }
};

/// A material section. Version 0 has no version token. Property ids are the numbers of the shader property table.
struct MaterialSection {
    int version = 3;
    std::string name = "material";
    int shaderId = 0;
    bool disableVertexPass = false;
    int queue = 2000;
    std::vector<Bytes> properties{};

    static Bytes Vector(int id, runtime::Vec4 v) { return Bytes().Int(id, 0).Float(v.x, v.y, v.z, v.w); }
    static Bytes Float(int id, float value) { return Bytes().Int(id, 1).Float(value); }
    /// `reference` is a resource id in a material file, and an index into the texture list in a combined template.
    static Bytes Texture(int id, int reference, runtime::Vec2 scale = {1, 1}, runtime::Vec2 offset = {}) {
        return Bytes().Int(id, 2).Float(scale.x, scale.y, offset.x, offset.y).Int(reference);
    }
    /// The form of combined templates before version 3. An empty section means no texture.
    static Bytes EmbeddedTexture(int id, const Bytes& section) {
        return Bytes().Int(id, 2).Float(1, 1, 0, 0).Byte(!section.all.empty()).Add(section);
    }

    Bytes Write() const {
        Bytes out;
        if (version != 0) {
            out.Int(16, version);
        }
        out.Int(1100).Text(name).Int(shaderId);
        if (version > 1) {
            out.Byte(disableVertexPass);
        }
        out.Int(queue, properties.size());
        for (const Bytes& property : properties) {
            out.Add(property);
        }
        return out.Int(1199);
    }
};
