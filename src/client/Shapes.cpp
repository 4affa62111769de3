/*
 * Computes the vertices and triangles of three shapes and returns each as a new mesh. The ring
 * shares vertices between neighbouring faces and brings its own smooth normals, the gem repeats
 * its corners for each face and has its normals calculated, and the ridge is a flat strip without
 * normals. The functions share no state.
 */
#include "client/Shapes.h"

#include <cmath>
#include <vector>

using namespace runtime;

Mesh* MakeRing(float radius, float thickness) {
    constexpr uint32_t kAround = 72, kSection = 20;
    std::vector<Vec3> positions, normals;
    std::vector<uint32_t> triangles;
    for (uint32_t i = 0; i < kAround; ++i) {
        const float turn = 2 * kPi * float(i) / kAround;
        const Vec3 outward{std::cos(turn), std::sin(turn), 0};
        for (uint32_t j = 0; j < kSection; ++j) {
            const float angle = 2 * kPi * float(j) / kSection;
            // `outward` and the z axis are perpendicular unit vectors, so this has length 1 as
            // well. Times `thickness` it leads from the tube's centre line to its surface, and the
            // ring reaches out to `radius + thickness`.
            const Vec3 normal = outward * std::cos(angle) + Vec3{0, 0, std::sin(angle)};
            normals.push_back(normal);
            positions.push_back(outward * radius + normal * thickness);

            // The remainders join the last step to the first, 71 to 0 around and 19 to 0 in the
            // section, so no vertex is needed twice.
            const uint32_t next = (i + 1) % kAround, above = (j + 1) % kSection;
            const uint32_t a = i * kSection + j, b = next * kSection + j;
            const uint32_t c = next * kSection + above, d = i * kSection + above;
            triangles.insert(triangles.end(), {a, b, c, a, c, d});
        }
    }
    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions(std::move(positions));
    mesh->SetNormals(std::move(normals));
    mesh->SetTriangles(std::move(triangles));
    return mesh;
}

Mesh* MakeGem(int32_t sides, float radius, float height) {
    // Every face has corners of its own, so that its light does not run into the next one's.
    std::vector<Vec3> positions;
    std::vector<uint32_t> triangles;
    const auto corner = [&](int32_t i) {
        const float angle = 2 * kPi * float(i) / float(sides);
        return Vec3{radius * std::cos(angle), 0, radius * std::sin(angle)};
    };
    for (int32_t i = 0; i < sides; ++i) {
        // The lower face names its two base corners in the opposite order; mirroring alone would
        // turn its front inwards. Six sides make 12 faces with 36 vertices.
        positions.insert(positions.end(), {corner(i), {0, height, 0}, corner(i + 1)});
        positions.insert(positions.end(), {corner(i + 1), {0, -height, 0}, corner(i)});
    }
    for (uint32_t i = 0; i < positions.size(); ++i) {
        triangles.push_back(i);
    }
    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions(std::move(positions));
    mesh->SetTriangles(std::move(triangles));
    mesh->RecalculateNormals();
    return mesh;
}

Mesh* MakeRidge(float width, float height, float steepness, float place) {
    constexpr uint32_t kSteps = 240;
    std::vector<Vec3> positions;
    std::vector<Vec2> uvs;
    std::vector<uint32_t> triangles;
    // Includes both ends, so 241 columns bound 240 quads.
    for (uint32_t i = 0; i <= kSteps; ++i) {
        const float x = width * (float(i) / kSteps - 0.5f);
        // `place` picks the stretch of the endless outline that is shown, and a larger `steepness`
        // squeezes more hills into the same width.
        const float at = x * steepness + place;
        // Hills upon hills, each half as high and twice as narrow.
        float top = 0, share = 0.5f, wave = 1;
        for (int layer = 0; layer < 7; ++layer, share *= 0.48f, wave *= 2.07f) {
            // The bend of the absolute value at 0 makes the sharp crests. Each layer adds between
            // 0 and its share.
            top += share * (1 - std::abs(std::sin(at * wave + 1.7f * float(layer))));
        }
        // Keeps the outline above the ground where all layers are low. The shares sum to about
        // 0.96, so `top` lies between 0.15 and about 1.11, and a peak can rise a little above
        // `height`.
        top += 0.15f;
        positions.insert(positions.end(), {{x, 0, 0}, {x, height * top, 0}});
        uvs.insert(uvs.end(), {{0, 0}, {0, top}});
        if (i < kSteps) {
            // Column i holds its foot at index 2i and its top at 2i + 1; the quad takes the next
            // column's pair, which the last column does not have.
            const uint32_t a = i * 2;
            triangles.insert(triangles.end(), {a, a + 1, a + 3, a, a + 3, a + 2});
        }
    }
    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions(std::move(positions));
    mesh->SetUvs(0, uvs);
    mesh->SetTriangles(std::move(triangles));
    return mesh;
}
