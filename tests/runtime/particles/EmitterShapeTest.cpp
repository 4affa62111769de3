/*
 * Emits particles from the emitter's shapes and checks where they start and which way they fly.
 * Emit builds a fresh system through Use, fires one burst over a negligible time and returns the
 * live particles, so their positions are still the starting points. With a start speed of 1, their
 * velocities double as unit directions. Angles reads the system that was built last, so it has to
 * follow Emit or Use.
 */
#include <set>

#include "runtime/core/Numbers.h"
#include "tests/runtime/particles/ParticleFixture.h"

namespace runtime {
namespace {

class EmitterShapeTest : public ParticleFixture {
protected:
    using Kind = ShapeModule::Kind;
    using SweepMode = ShapeModule::Sweep::Mode;

    static ShapeModule Shape(Kind kind, float thickness = 1) {
        ShapeModule shape;
        shape.kind = kind;
        shape.radius = 2;
        shape.radiusThickness = thickness;
        return shape;
    }
    void Use(const ShapeModule& shape) {
        // NewSystem has to come first, as it replaces the system that Edit changes. Assigning the
        // whole shape also overwrites the disabled flag that NewSystem leaves.
        NewSystem();
        Edit().shape = shape;
        Edit().main.startSpeed = 1;
    }
    std::vector<Particle> Emit(const ShapeModule& shape, int32_t count = 1000) {
        Use(shape);
        Burst(count);
        return Live();
    }
    /// The directions of the live particles about z, in whole degrees.
    std::vector<int32_t> Angles() const {
        std::vector<int32_t> angles;
        for (const Particle& particle : Live()) {
            // atan2 gives -180 to 180 degrees; adding 360 before the remainder maps -90 to 270 and
            // keeps 180.
            angles.push_back((RoundToInt(std::atan2(particle.velocity.y, particle.velocity.x) * kRadToDeg) + 360) %
                             360);
        }
        return angles;
    }
};

TEST_F(EmitterShapeTest, RoundShapesFillTheirThicknessEvenlyAndEmitOutwards) {
    // The median radius halves the volume or area between the inner and the outer radius. The full
    // sphere gives the cube root of 8 / 2, 1.587; the circle of thickness 0.5 has the inner radius
    // 1 and gives the square root of (1 + 4) / 2, 1.581.
    const struct {
        Kind kind;
        float thickness, medianRadius, leastZ, mostZ;
    } cases[] = {{Kind::Sphere, 1, 1.587f, -2, 2},
                 {Kind::Sphere, 0, 2, -2, 2},
                 {Kind::Hemisphere, 0.5f, 1.651f, 0, 2},
                 {Kind::Circle, 1, 1.414f, 0, 0},
                 {Kind::Circle, 0.5f, 1.581f, 0, 0}};
    for (const auto& one : cases) {
        std::vector<float> radii, heights;
        for (const Particle& particle : Emit(Shape(one.kind, one.thickness))) {
            ASSERT_THAT(particle.velocity, IsNear(Normalize(particle.position)));
            radii.push_back(Length(particle.position));
            heights.push_back(particle.position.z);
        }
        std::ranges::sort(radii);
        EXPECT_GE(radii.front(), 2 * (1 - one.thickness) - 0.001f);
        EXPECT_NEAR(radii[500], one.medianRadius, 0.06f);
        EXPECT_NEAR(radii.back(), 2, 0.01f);
        EXPECT_NEAR(std::ranges::min(heights), one.leastZ, 0.2f);
        EXPECT_NEAR(std::ranges::max(heights), one.mostZ, 0.2f);
    }
}

TEST_F(EmitterShapeTest, ConesOpenByTheirAngle) {
    for (const Kind kind : {Kind::Cone, Kind::ConeVolume}) {
        float farthest = 0;
        for (const Particle& particle : Emit(Shape(kind, 0))) {
            ASSERT_NEAR(std::acos(particle.velocity.z) * kRadToDeg, 25, 0.01f);
            // Going back along the direction to z = 0 must end on the rim of the base, as the
            // thickness is 0.
            const float along = particle.position.z / particle.velocity.z;
            ASSERT_NEAR(Length(particle.position - particle.velocity * along), 2, 0.001f);
            farthest = std::max(farthest, along);
        }
        EXPECT_NEAR(farthest, kind == Kind::Cone ? 0 : 5, 0.05f);
    }
}

TEST_F(EmitterShapeTest, BoxesEmitFromVolumeFacesOrEdges) {
    for (const auto& [kind, wanted] : {std::pair{Kind::Box, 0}, {Kind::BoxShell, 1}, {Kind::BoxEdge, 2}}) {
        ShapeModule shape = Shape(kind);
        shape.scale = {2, 4, 6};
        for (const Particle& particle : Emit(shape, 100)) {
            int faces = 0;
            // The half extents are 1, 2 and 3, so the divisions bring each coordinate into -1 to
            // 1. The number of coordinates at a limit tells volume (0), face (1) and edge (2)
            // apart.
            for (const float part : {particle.position.x, particle.position.y / 2, particle.position.z / 3}) {
                ASSERT_LT(std::abs(part), 1.00001f);
                faces += std::abs(part) > 0.99999f ? 1 : 0;
            }
            ASSERT_EQ(faces, wanted);
            ASSERT_EQ(particle.velocity, (Vec3{0, 0, 1}));
        }
    }
}

TEST_F(EmitterShapeTest, SweepsMoveAlongTheArc) {
    using testing::ElementsAre;
    ShapeModule shape = Shape(Kind::Circle);
    shape.arcSweep.mode = SweepMode::BurstSpread;
    Emit(shape, 4);
    // A full circle leaves out its end, where 360 degrees would repeat 0; the arc of 90 below
    // includes both ends.
    EXPECT_THAT(Angles(), ElementsAre(0, 90, 180, 270));
    shape.arc = 90;
    Emit(shape, 4);
    EXPECT_THAT(Angles(), ElementsAre(0, 30, 60, 90));

    shape.arcSweep = {SweepMode::Random, 1, 0.5f};
    Emit(shape, 50);
    const std::vector<int32_t> snapped = Angles();
    EXPECT_THAT(std::set(snapped.begin(), snapped.end()), ElementsAre(0, 45, 90));

    for (const SweepMode mode : {SweepMode::Loop, SweepMode::PingPong}) {
        shape.arcSweep = {mode, 4, 0};
        Use(shape);
        Edit().emission.rateOverTime = 10;
        Frames(3, 0.15);
        // The particles start at 0.1, 0.2, 0.3 and 0.4 seconds, whatever the frame ends. At speed
        // 4 they are 0.4, 0.8, 1.2 and 1.6 arcs along: Loop wraps 1.2 to 0.2, or 18 degrees, and
        // PingPong reflects it to 0.8, or 72.
        EXPECT_THAT(Angles(), mode == SweepMode::Loop ? ElementsAre(36, 72, 18, 54) : ElementsAre(36, 72, 72, 36));
    }
}

TEST_F(EmitterShapeTest, AnEdgeUsesTheRadiusSweepAndDirectionsCanBeBent) {
    ShapeModule shape = Shape(Kind::SingleSidedEdge);
    shape.radiusSweep.mode = SweepMode::BurstSpread;
    std::vector<Particle> live = Emit(shape, 3);
    EXPECT_THAT(live[0].position, IsNear(Vec3{-2, 0, 0}));
    EXPECT_THAT(live[2].position, IsNear(Vec3{2, 0, 0}));
    EXPECT_THAT(Angles(), testing::Each(90));

    shape.sphericalDirectionAmount = 0.5f;
    Emit(shape, 2);
    // This is halfway between the edge's own 90 degrees and the direction away from the centre,
    // which is 180 at the left end and 0 at the right.
    EXPECT_THAT(Angles(), testing::ElementsAre(135, 45));

    shape.sphericalDirectionAmount = 0;
    shape.randomDirectionAmount = 1;
    Vec3 sum;
    for (const Particle& particle : Emit(shape)) {
        ASSERT_NEAR(Length(particle.velocity), 1, 0.001f);
        sum += particle.velocity;
    }
    // Evenly spread directions nearly cancel out: the mean of 1000 unit vectors is about 0.03
    // long.
    EXPECT_LT(Length(sum) / 1000, 0.1f);
}

}  // namespace
}  // namespace runtime
