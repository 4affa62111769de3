#include <cmath>

#include "runtime/graphics/Mesh.h"

namespace runtime {
namespace {

/// Collects the corners of a simple form. Everything has normals and one uv set.
struct Builder {
    std::vector<Vec3> positions;
    std::vector<Vec3> normals;
    std::vector<Vec2> uvs;
    std::vector<uint32_t> triangles;

    uint32_t Add(Vec3 position, Vec3 normal, Vec2 uv) {
        positions.push_back(position);
        normals.push_back(normal);
        uvs.push_back(uv);
        return static_cast<uint32_t>(positions.size() - 1);
    }
    void Triangle(uint32_t a, uint32_t b, uint32_t c) { triangles.insert(triangles.end(), {a, b, c}); }

    /// A square around `center`, divided into `steps` by `steps`, for a viewer who sees these directions to the right
    /// and up.
    void Square(Vec3 center, Vec3 right, Vec3 up, int steps = 1) {
        const Vec3 normal = Normalize(Cross(up, right));
        const auto first = static_cast<uint32_t>(positions.size());
        const uint32_t row = steps + 1;
        for (int y = 0; y <= steps; ++y) {
            for (int x = 0; x <= steps; ++x) {
                const Vec2 uv{float(x) / float(steps), float(y) / float(steps)};
                Add(center + right * (uv.x - 0.5f) + up * (uv.y - 0.5f), normal, uv);
            }
        }
        for (int y = 0; y < steps; ++y) {
            for (int x = 0; x < steps; ++x) {
                const uint32_t a = first + y * row + x;
                Triangle(a, a + row, a + row + 1);
                Triangle(a, a + row + 1, a + 1);
            }
        }
    }

    struct Ring {
        float radius, y;
        Vec2 normal;  // outward and up
        float v;
    };
    /// Turns an outline, given from the bottom up, about the y axis.
    void Lathe(const std::vector<Ring>& outline) {
        constexpr int kSegments = 24;
        constexpr uint32_t kRow = kSegments + 1;
        const auto first = static_cast<uint32_t>(positions.size());
        for (const Ring& ring : outline) {
            for (int i = 0; i <= kSegments; ++i) {
                const float angle = 2 * kPi * float(i) / kSegments;
                const float x = std::sin(angle), z = std::cos(angle);
                Add({x * ring.radius, ring.y, z * ring.radius}, {x * ring.normal.x, ring.normal.y, z * ring.normal.x},
                    {float(i) / kSegments, ring.v});
            }
        }
        for (std::size_t r = 0; r + 1 < outline.size(); ++r) {
            for (int i = 0; i < kSegments; ++i) {
                const uint32_t low = first + static_cast<uint32_t>(r) * kRow + i;
                const uint32_t high = low + kRow;
                if (outline[r].radius > 0) {
                    Triangle(low, low + 1, high);
                }
                if (outline[r + 1].radius > 0) {
                    Triangle(low + 1, high + 1, high);
                }
            }
        }
    }

    /// A ball of one unit, its halves `apart` from each other.
    void Ball(float apart) {
        constexpr int kRings = 16;
        std::vector<Ring> outline;
        for (int i = 0; i <= kRings; ++i) {
            const float angle = kPi * (float(i) / kRings - 0.5f);
            const bool pole = i == 0 || i == kRings;
            const Vec2 normal{pole ? 0 : std::cos(angle), std::sin(angle)};
            const float height = 1 + apart;
            const auto add = [&](float shift) {
                const float y = normal.y * 0.5f + shift;
                outline.push_back({normal.x * 0.5f, y, normal, y / height + 0.5f});
            };
            if (i <= kRings / 2) {
                add(-apart / 2);
            }
            if (i > kRings / 2 || (i == kRings / 2 && apart > 0)) {
                add(apart / 2);
            }
        }
        Lathe(outline);
    }
};

Mesh* MakePrimitive(Mesh::Kind kind) {
    constexpr const char* kNames[] = {"Sphere", "Capsule", "Cylinder", "Cube", "Plane", "Quad"};
    constexpr Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    Builder builder;
    switch (kind) {
        case Mesh::Kind::Sphere: builder.Ball(0); break;
        case Mesh::Kind::Capsule: builder.Ball(1); break;
        case Mesh::Kind::Cylinder:
            builder.Lathe({{0, -1, {0, -1}, 0.5f}, {0.5f, -1, {0, -1}, 0}});
            builder.Lathe({{0.5f, -1, {1, 0}, 0}, {0.5f, 1, {1, 0}, 1}});
            builder.Lathe({{0.5f, 1, {0, 1}, 1}, {0, 1, {0, 1}, 0.5f}});
            break;
        case Mesh::Kind::Cube:
            builder.Square(x * 0.5f, z, y);
            builder.Square(x * -0.5f, -z, y);
            builder.Square(y * 0.5f, x, z);
            builder.Square(y * -0.5f, x, -z);
            builder.Square(z * 0.5f, -x, y);
            builder.Square(z * -0.5f, x, y);
            break;
        case Mesh::Kind::Plane: builder.Square({}, x * 10, z * 10, 10); break;
        case Mesh::Kind::Quad: builder.Square({}, x, y); break;
    }
    Mesh* mesh = Make<Mesh>();
    mesh->SetName(kNames[static_cast<int>(kind)]);
    mesh->SetPositions(std::move(builder.positions));
    mesh->SetNormals(std::move(builder.normals));
    mesh->SetUvs(0, builder.uvs);
    mesh->SetTriangles(std::move(builder.triangles));
    return mesh;
}

}  // namespace

Mesh* Mesh::Primitive(Kind kind) {
    static std::array<Ref<Mesh>, 6>& meshes = *new std::array<Ref<Mesh>, 6>;
    Ref<Mesh>& mesh = meshes.at(static_cast<std::size_t>(kind));
    if (!mesh) {
        mesh = MakePrimitive(kind);
    }
    return mesh.Get();
}

}  // namespace runtime
