/*
 * Builds six primitive shapes as constant tables and turns them into meshes on request. Each maker
 * fills a `Form`, whose array sizes are the expected counts, and a static assertion checks that
 * every form is full. `MakeMesh` copies a form into a new `Mesh`. `NewPrimitive` makes a mesh for
 * the caller alone, while `Primitive` makes one per kind at first use and hands out the same one
 * from then on. Corner order matters throughout, because it decides which side of a triangle is
 * the front.
 */
#include <algorithm>

#include "runtime/graphics/Mesh.h"

namespace runtime {
namespace {

// The numbers below are worked out by the compiler. Content knows these meshes: the order and the count of their
// vertices stay as they are.

/// The channels of a simple form. A wrong count does not compile.
template <int VertexCount, int TriangleCount>
struct Form {
    std::array<Vec3, VertexCount> positions{};
    std::array<Vec3, VertexCount> normals{};
    std::array<Vec2, VertexCount> uvs{};
    std::array<uint32_t, TriangleCount * 3> triangles{};
    uint32_t vertexCount = 0;
    uint32_t indexCount = 0;

    // Appends a vertex and returns its index, for use in triangles.
    constexpr uint32_t Add(Vec3 position, Vec3 normal, Vec2 uv) {
        Put(vertexCount, position, normal, uv);
        return vertexCount++;
    }
    // Writes to a given index without counting it. A caller that fills vertices out of order must
    // raise `vertexCount` itself.
    constexpr void Put(uint32_t index, Vec3 position, Vec3 normal, Vec2 uv) {
        positions[index] = position;
        normals[index] = normal;
        uvs[index] = uv;
    }
    constexpr void Copy(uint32_t index) { Add(positions[index], normals[index], uvs[index]); }
    constexpr void Triangle(uint32_t a, uint32_t b, uint32_t c) {
        for (const uint32_t corner : {a, b, c}) {
            triangles[indexCount++] = corner;
        }
    }
    // The corners go around the square, which is split along the diagonal from a to c.
    constexpr void Square(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        Triangle(a, b, c);
        Triangle(a, c, d);
    }
    // Finds missing entries. Surplus ones would index past an array, which a constant expression
    // does not allow.
    constexpr bool Full() const { return vertexCount == positions.size() && indexCount == triangles.size(); }
};

constexpr Vec3 kX{1, 0, 0}, kY{0, 1, 0}, kZ{0, 0, 1};

constexpr Form<24, 12> MakeCube() {
    struct Face {
        std::array<uint32_t, 4> corners;
        Vec3 up, right;
    };
    // The corners are listed from the lower left, going up first and then right as seen in the
    // texture. The first three faces interleave their indexes, and together the six use each index
    // from 0 to 23 once.
    constexpr Face kFaces[] = {
        {{0, 2, 3, 1}, kY, -kX},     {{8, 4, 5, 9}, -kZ, -kX},    {{10, 6, 7, 11}, -kY, -kX},
        {{12, 13, 14, 15}, kZ, -kX}, {{16, 17, 18, 19}, kY, -kZ}, {{20, 21, 22, 23}, kY, kZ},
    };
    constexpr Vec2 kUvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    Form<24, 12> form;
    for (const Face& face : kFaces) {
        // With corners going up and then right, up x right is also the direction that the
        // triangles face. For the first face, Y x -X gives +Z.
        const Vec3 normal = Cross(face.up, face.right);
        for (int i = 0; i < 4; ++i) {
            const Vec2 uv = kUvs[i];
            // Maps uv from 0..1 to -1..1 along both axes and halves the result. Vertex 0 has uv
            // {0, 0} and lies at (0.5, -0.5, 0.5).
            form.Put(face.corners[i], (normal + face.up * (uv.y * 2 - 1) + face.right * (uv.x * 2 - 1)) * 0.5f, normal,
                     uv);
        }
        form.Square(face.corners[0], face.corners[1], face.corners[2], face.corners[3]);
        form.vertexCount += 4;
    }
    return form;
}

constexpr Form<121, 200> MakePlane() {
    Form<121, 200> form;
    for (int row = 0; row <= 10; ++row) {
        for (int column = 0; column <= 10; ++column) {
            // x and z fall while u and v rise, so vertex 0 is at (5, 0, 5) with uv {0, 0}.
            form.Add({5.0f - float(column), 0, 5.0f - float(row)}, kY, {float(column) / 10, float(row) / 10});
        }
    }
    for (uint32_t row = 0; row < 10; ++row) {
        for (uint32_t column = 0; column < 10; ++column) {
            const uint32_t a = 11 * row + column;
            // A row has 11 vertices, so a + 11 is the same column in the next row. Going there
            // first makes the triangles face up.
            form.Square(a, a + 11, a + 12, a + 1);
        }
    }
    return form;
}

constexpr Form<4, 2> MakeQuad() {
    Form<4, 2> form;
    for (const Vec2 uv : {Vec2{0, 0}, Vec2{1, 1}, Vec2{1, 0}, Vec2{0, 1}}) {
        form.Add({uv.x - 0.5f, uv.y - 0.5f, 0}, -kZ, uv);
    }
    // Vertices 0 and 1 are opposite corners, and both triangles share the diagonal between them.
    // Their order makes them face -z, like the normals.
    form.Triangle(0, 1, 2);
    form.Triangle(1, 0, 3);
    return form;
}

constexpr Form<88, 80> MakeCylinder() {
    constexpr float kLow = 0.000454f, kHigh = 0.999431f;  // v of the side's ends
    constexpr float kSeam = 0.000694f;                    // u
    // In steps of 18 degrees, starting from -162.
    constexpr auto direction = [](int step) {
        constexpr float kCosines[] = {1, 0.95105652f, 0.80901699f, 0.58778525f, 0.30901699f, 0};
        const auto cosine = [&](int steps) {
            // Adding 40 keeps the remainder positive for the negative steps used here. Angles over
            // 180 degrees are then mirrored, and those over 90 take the negated cosine: -9 steps
            // become turn 11, half 9 and -0.951, the cosine of 162 degrees.
            const int turn = (steps + 40) % 20;
            const int half = turn > 10 ? 20 - turn : turn;
            return half > 5 ? -kCosines[10 - half] : kCosines[half];
        };
        // x is the cosine of the angle. Five steps less, or 90 degrees, turn the cosine into the
        // sine for z.
        return Vec3{cosine(step - 9), 0, cosine(step - 14)};
    };
    // The vertices are: 0 to 19 the side's lower ring, 20 to 39 its upper ring, 40 and 41 the cap
    // centres, 42 to 47 the seams, 48 to 67 the bottom cap and 68 to 87 the top cap. The indexes
    // below rely on this order.
    Form<88, 80> form;
    for (const bool top : {false, true}) {
        for (int i = 0; i < 20; ++i) {
            // The texture goes around the side twice. u is close to 1 at steps 9 and 19, which lie
            // at +x and -x, and starts again from there.
            const float u = kSeam + 0.099905f * float(i % 10 + 1);
            form.Add(direction(i) * 0.5f + (top ? kY : -kY), direction(i), {u, top ? kHigh : kLow});
        }
    }
    constexpr Vec2 kMiddle{0.500224f, 0.499944f};
    form.Add(-kY, -kY, kMiddle);
    form.Add(kY, kY, kMiddle);
    // Second vertices at +x and -x, where u restarts near 0. Without them, one square at each
    // place would squeeze the whole texture backwards.
    for (const Vec3 side : {kX, -kX}) {
        form.Add(side * 0.5f - kY, side, {kSeam, kLow});
        form.Add(side * 0.5f + kY, side, {kSeam, kHigh});
    }
    // 46 and 47 repeat the first column of the side, to close the last square.
    form.Copy(20);
    form.Copy(0);
    for (const bool top : {false, true}) {
        const Vec3 up = top ? kY : -kY;
        for (int i = 0; i < 20; ++i) {
            // The caps have vertices of their own because their normals point up or down. The
            // bottom cap stores its first two points in swapped order, which `low` undoes when the
            // triangles are built.
            const Vec3 out = direction(top || i > 1 ? i : 1 - i) * 0.5f;
            const float x = top ? -out.x : out.x;
            form.Add(out + up, up, {kMiddle.x + 0.992233f * x, kMiddle.y - 0.992233f * out.z});
        }
    }

    const auto side = [&](uint32_t from, uint32_t to) {
        for (uint32_t i = from; i < to; ++i) {
            form.Square(i, 20 + i, 21 + i, i + 1);
        }
    };
    side(0, 9);
    form.Square(42, 43, 30, 10);
    side(10, 19);
    form.Square(44, 45, 46, 47);
    const auto low = [](uint32_t i) { return 48 + (i > 1 ? i : 1 - i); };
    for (uint32_t i = 0; i < 20; ++i) {
        // The bottom runs around in the opposite direction to the top, so that both caps face
        // outwards.
        form.Triangle(low((i + 1) % 20), 40, low(i));
    }
    for (uint32_t i = 0; i < 20; ++i) {
        form.Triangle(68 + i, 41, 68 + (i + 1) % 20);
    }
    return form;
}

// Newton's method, usable in constant expressions. Twelve rounds suffice for the small numbers
// used here. For 0 it merely halves the guess down to 1/4096, which affects only the latitude at
// the poles, where v does not use it.
constexpr double Root(double square) {
    double root = 1;
    for (int i = 0; i < 12; ++i) {
        root = (root + square / root) / 2;
    }
    return root;
}

/// From the x axis towards the y axis, -180 to 180 degrees.
constexpr float Angle(double x, double y) {
    // Here the radius and x would cancel out, and the division below would be 0 / 0.
    if (y == 0 && x < 0) {
        return 180;
    }
    double tangent = y / (Root(x * x + y * y) + x);  // of half the angle, then of an eighth
    tangent /= 1 + Root(1 + tangent * tangent);
    tangent /= 1 + Root(1 + tangent * tangent);
    double eighth = 0;
    double power = tangent;
    // The arctangent series. An eighth of the angle is at most 22.5 degrees, so its tangent stays
    // below 0.42 and ten terms are enough. For (0, 1) the tangents are 1, 0.4142 and 0.1989, which
    // is 11.25 degrees, times 8 is 90.
    for (int i = 1; i < 20; i += 2) {
        eighth += power / i;
        power *= -tangent * tangent;
    }
    return static_cast<float>(eighth * 8 * 180 / 3.14159265358979);
}

/// A cube of 8 by 8 cells a side, blown up to a ball. The capsule is the same ball, turned around and cut at its
/// equator, the halves pulled apart.
template <bool IsCapsule, int VertexCount, int TriangleCount>
class BallMaker {
public:
    constexpr Form<VertexCount, TriangleCount> Make() {
        // The order of the sides sets the order of the vertices: bottom, top, +x, +z, -x, -z.
        AddSide(kZ, -kX);
        AddSide(kZ, kX);
        AddSide(-kZ, kY);
        AddSide(kX, kY);
        AddSide(kZ, kY);
        AddSide(-kX, kY);
        if (IsCapsule) {
            // The fifth side's last triangle closes the list.
            std::rotate(form_.triangles.begin() + 687 * 3, form_.triangles.begin() + 688 * 3, form_.triangles.end());
        }
        return form_;
    }

private:
    struct Point {
        int column, row;
    };

    constexpr void AddSide(Vec3 right, Vec3 up) {
        right_ = right;
        up_ = up;
        middle_ = Cross(right, up);
        isCap_ = middle_.y != 0;
        // Nine rows of points bound eight rows of cells. The capsule's upright sides have the
        // equator twice, and the cells between the two rows become its straight part.
        rows_ = IsCapsule && !isCap_ ? 10 : 9;
        // Sides do not share vertices, so the table starts empty for each.
        for (auto& row : known_) {
            for (auto& point : row) {
                point[0] = point[1] = kNone;
            }
        }
        for (int row = 0; row + 1 < rows_; ++row) {
            for (int column = 0; column < 8; ++column) {
                const Point a{column, row}, b{column + 1, row}, c{column + 1, row + 1}, d{column, row + 1};
                // Twice the middle of the cell. Only its direction and signs are used, so it is
                // not halved.
                const Vec3 cell = OnCube(a) + OnCube(c);
                AddTriangle(a, b, c, cell);
                AddTriangle(a, c, d, cell);
            }
        }
    }

    constexpr void AddTriangle(Point a, Point b, Point c, Vec3 cell) {
        const bool atPole = IsPole(OnCube(a)) || IsPole(OnCube(b)) || IsPole(OnCube(c));
        const uint32_t first = Vertex(a, cell, atPole);
        const uint32_t second = Vertex(b, cell, atPole);
        const uint32_t third = Vertex(c, cell, atPole);
        form_.Triangle(first, second, third);
    }

    /// The corner of a triangle in the cell around `cell`. Triangles of a side share it, except where the texture needs
    /// more than one: at the poles, and at the seam, where it starts and ends.
    constexpr uint32_t Vertex(Point point, Vec3 cell, bool atPole) {
        const Vec3 cube = OnCube(point);
        // At the ball's bottom, the edge towards x is cut as the pole is.
        const bool isCut = !IsCapsule && atPole && middle_.y < 0 && cube.x > 0 && cube.z == 0;
        if (IsPole(cube) || isCut) {
            return Add(point, cell);
        }
        // On the seam, a point has one vertex for the cells with positive z and another for those
        // with negative z, as their u differs by 1.
        uint32_t& vertex = known_[point.row][point.column][IsSeam(cube) && cell.z < 0];
        if (vertex == kNone) {
            vertex = Add(point, cell);
        }
        return vertex;
    }

    constexpr uint32_t Add(Point point, Vec3 cell) {
        const Vec3 cube = OnCube(point);
        // Scaling the point on the cube to length 1 puts it on the unit sphere, which also gives
        // the normal.
        const Vec3 out = cube / static_cast<float>(Root(Dot(cube, cube)));
        // Rows 4 and 5 both lie at the equator. Row 4 belongs to the lower half and row 5 to the
        // upper.
        const bool isUpper = isCap_ ? middle_.y > 0 : point.row > 4;
        // u falls from 0.999 at -90 degrees to -0.001 at 270.
        const float u = 0.749f - Longitude(cube, cell) / 360;
        if constexpr (IsCapsule) {
            const Vec3 half = isUpper ? kY : -kY;
            // Shrinks the ball to a radius of 0.5 and moves each half away by 0.5, so the capsule
            // reaches from -1 to 1 in y.
            const Vec3 position = out * 0.5f + half * 0.5f;
            const Vec3 normal = out.y == 0 ? out * 0.9987f + half * 0.0507f : out;  // the band is not quite flat
            const float v = IsPole(cube) ? (isUpper ? 1.0f : 0.001f) : 0.5f + 0.4926f * position.y;
            // Negating both x and z is a half turn about the y axis. It keeps the front of the
            // triangles outside, which negating only one of them would not.
            return form_.Add({-position.x, position.y, -position.z}, {-normal.x, normal.y, -normal.z}, {u, v});
        } else {
            const float corner = cube.x * cube.y * cube.z;  // 1 at the cube's corners, which lie a little lower
            const float latitude = Angle(Root(out.x * out.x + out.z * out.z), out.y);
            const float v = IsPole(cube) ? (isUpper ? 0.974f : 0.02f) : 0.5f + latitude / 194;
            return form_.Add(out * (0.5f - 0.00148f * corner * corner), out, {u, v});
        }
    }

    /// From z towards x, -90 to 270 degrees. The poles have that of the triangle.
    static constexpr float Longitude(Vec3 cube, Vec3 cell) {
        if (IsPole(cube)) {
            // A pole has no longitude of its own. The sphere takes that of the cell, the capsule
            // just 0 or 180 degrees by the sign of z.
            cube = IsCapsule ? Vec3{0, 0, cell.z} : cell;
        }
        const float longitude = Angle(cube.z, cube.x);
        // On the seam the angle is -90 for both sides, so the cell decides which end of the
        // texture applies.
        const bool isBehind = IsSeam(cube) ? cell.z < 0 : longitude < -90;
        return isBehind ? longitude + 360 : longitude;
    }

    /// Both rows at the equator of a capsule are in the same place.
    constexpr Vec3 OnCube(Point point) const {
        // The tangents of -45 to 45 degrees in steps of 11.25, which spaces the points evenly by
        // angle along the middle lines of a side. The middle entry must be exactly 0, since
        // `IsPole` and `IsSeam` compare with 0.
        constexpr float kTangents[] = {
            -1, -0.66817864f, -0.41421356f, -0.19891237f, 0, 0.19891237f, 0.41421356f, 0.66817864f, 1};
        const int row = rows_ == 10 && point.row > 4 ? point.row - 1 : point.row;
        return middle_ + right_ * kTangents[point.column] + up_ * kTangents[row];
    }
    static constexpr bool IsPole(Vec3 cube) { return cube.x == 0 && cube.z == 0; }
    static constexpr bool IsSeam(Vec3 cube) { return cube.x < 0 && cube.z == 0; }

    static constexpr uint32_t kNone = ~0u;

    Form<VertexCount, TriangleCount> form_;
    // The side at work.
    Vec3 right_, up_, middle_;
    bool isCap_ = false;
    int rows_ = 0;
    uint32_t known_[10][9][2] = {};  // the vertices of its points; the second is behind the seam
};

template <class Form>
Mesh* MakeMesh(const char* name, const Form& form) {
    Mesh* mesh = Make<Mesh>();
    mesh->SetName(name);
    mesh->SetPositions({form.positions.begin(), form.positions.end()});
    mesh->SetTriangles({form.triangles.begin(), form.triangles.end()});
    // Selects the overload for pairs, which stores them with a width of 2.
    mesh->SetUvs(0, form.uvs);
    mesh->SetNormals({form.normals.begin(), form.normals.end()});
    return mesh;
}

// Six sides of 64 cells give 768 triangles. The vertices are 6 * 81, plus 9 for the seam on the -x
// side, 9 on each of top and bottom for pole and seam, and 2 for the cut at the bottom.
constexpr auto kSphere = BallMaker<false, 515, 768>().Make();
// Two caps of 128 triangles and four sides of 144 give 832.
constexpr auto kCapsule = BallMaker<true, 550, 832>().Make();
constexpr auto kCylinder = MakeCylinder();
constexpr auto kCube = MakeCube();
constexpr auto kPlane = MakePlane();
constexpr auto kQuad = MakeQuad();
static_assert(kSphere.Full() && kCapsule.Full() && kCylinder.Full() && kCube.Full() && kPlane.Full() && kQuad.Full());

}  // namespace

Mesh* Mesh::NewPrimitive(Kind kind) {
    switch (kind) {
        case Kind::Sphere: return MakeMesh("Sphere", kSphere);
        case Kind::Capsule: return MakeMesh("Capsule", kCapsule);
        case Kind::Cylinder: return MakeMesh("Cylinder", kCylinder);
        case Kind::Cube: return MakeMesh("Cube", kCube);
        case Kind::Plane: return MakeMesh("Plane", kPlane);
        case Kind::Quad: return MakeMesh("Quad", kQuad);
    }
    // Reached only if a number outside the enum was cast to `Kind`.
    throw IndexError();
}

Mesh* Mesh::Primitive(Kind kind) {
    // The array is never destroyed, so the references in it last until the process ends. Its size
    // must match the number of kinds, as `at` throws for anything beyond it.
    static std::array<Ref<Mesh>, 6>& meshes = *new std::array<Ref<Mesh>, 6>;
    Ref<Mesh>& mesh = meshes.at(static_cast<std::size_t>(kind));
    if (!mesh) {
        mesh = NewPrimitive(kind);
    }
    return mesh.Get();
}

}  // namespace runtime
