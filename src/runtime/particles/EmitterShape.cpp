#include "runtime/particles/EmitterShape.h"

#include <algorithm>

namespace runtime::particles {
namespace {

Vec3 RandomDirection(RandomStream& random) {
    const float z = 2 * random.Next() - 1;
    const float angle = 2 * kPi * random.Next();
    const float radius = std::sqrt(1 - z * z);
    return {radius * std::cos(angle), radius * std::sin(angle), z};
}

// These return a fraction of the radius that fills the outer `thickness` of a disc or a ball evenly.
float RadiusInDisc(float thickness, RandomStream& random) {
    const float inner = 1 - Within(thickness, 0, 1);
    return std::sqrt(Lerp(inner * inner, 1.0f, random.Next()));
}

float RadiusInBall(float thickness, RandomStream& random) {
    const float inner = 1 - Within(thickness, 0, 1);
    return std::cbrt(Lerp(inner * inner * inner, 1.0f, random.Next()));
}

/// Chooses an axis with a probability in proportion to its weight.
int WeightedAxis(Vec3 weights, RandomStream& random) {
    const float choice = random.Next() * (weights.x + weights.y + weights.z);
    return choice < weights.x ? 0 : choice < weights.x + weights.y ? 1 : 2;
}

/// A point in the unit cube, on its faces or on its edges. Points are spread evenly once the cube has the given size.
Vec3 PointOfBox(ShapeModule::Kind kind, Vec3 size, RandomStream& random) {
    float point[] = {random.Next() - 0.5f, random.Next() - 0.5f, random.Next() - 0.5f};
    const auto moveToFace = [&point](int axis) { point[axis] = std::copysign(0.5f, point[axis]); };
    if (kind == ShapeModule::Kind::BoxShell) {
        moveToFace(WeightedAxis({size.y * size.z, size.x * size.z, size.x * size.y}, random));
    } else if (kind == ShapeModule::Kind::BoxEdge) {
        const int along = WeightedAxis(size, random);
        moveToFace((along + 1) % 3);
        moveToFace((along + 2) % 3);
    }
    return {point[0], point[1], point[2]};
}

}  // namespace

const ShapeModule::Sweep& EmitterShape::Sweep() const {
    return shape_.kind == ShapeModule::Kind::SingleSidedEdge ? shape_.radiusSweep : shape_.arcSweep;
}

void EmitterShape::Advance(float seconds, float cycleTime, RandomStream& random) {
    sweepSpeed_ = Sweep().speed.At(cycleTime, random.Next());
    sweepPasses_ = std::fmod(sweepPasses_ + static_cast<double>(sweepSpeed_) * seconds, 2.0);
}

float EmitterShape::SweepFraction(const Birth& birth, bool closed, RandomStream& random) const {
    using Mode = ShapeModule::Sweep::Mode;
    const Mode mode = Sweep().mode;
    const float spread = Within(Sweep().spread, 0, 1);
    const bool snaps = spread > 0.0001f;
    const double passes = sweepPasses_ - static_cast<double>(sweepSpeed_) * birth.age;
    float fraction = 0;
    if (mode == Mode::Loop) {
        fraction = static_cast<float>(passes - std::floor(passes));
    } else if (mode == Mode::PingPong) {
        fraction = static_cast<float>(std::abs(passes - 2 * std::round(passes / 2)));
    } else if (mode == Mode::BurstSpread && birth.burstSize > 0) {
        const int32_t gaps = std::max(closed ? birth.burstSize : birth.burstSize - 1, 1);
        fraction = static_cast<float>(birth.burstIndex) / static_cast<float>(gaps);
    } else {
        // The longer range gives the far end of an open arc or edge the same chance as the other snap points.
        fraction = random.Next() * (snaps && !closed ? (std::floor(1 / spread + 0.001f) + 1) * spread : 1);
    }
    // The small offset keeps an exact multiple from being rounded down to the previous one.
    return std::min(snaps ? std::floor(fraction / spread + 0.001f) * spread : fraction, 1.0f);
}

Vec3 EmitterShape::AlongArc(const Birth& birth, RandomStream& random) const {
    const float arc = Within(shape_.arc, 0, 360);
    const float angle = arc * kDegToRad * SweepFraction(birth, arc == 360, random);
    return {std::cos(angle), std::sin(angle), 0};
}

EmitterShape::Start EmitterShape::PlaceOnShape(const Birth& birth, RandomStream& random) const {
    using enum ShapeModule::Kind;
    const float radius = Within(shape_.radius, 0, kLargestValue);
    switch (shape_.kind) {
        case Sphere:
        case Hemisphere: {
            Vec3 direction = RandomDirection(random);
            if (shape_.kind == Hemisphere) {
                direction.z = std::abs(direction.z);
            }
            return {direction * (radius * RadiusInBall(shape_.radiusThickness, random)), direction};
        }
        case Cone:
        case ConeVolume: {
            // The direction leans outwards with the distance from the axis, and reaches the cone's angle at the rim.
            const Vec3 outwards = AlongArc(birth, random);
            const float distance = RadiusInDisc(shape_.radiusThickness, random);
            const float angle = Within(shape_.angle, 0, 90) * kDegToRad * distance;
            const Vec3 direction = outwards * std::sin(angle) + Vec3{0, 0, std::cos(angle)};
            const float along = shape_.kind == ConeVolume ? Bounded(shape_.length) * random.Next() : 0;
            return {outwards * (radius * distance) + direction * along, direction};
        }
        case Box:
        case BoxShell:
        case BoxEdge: return {PointOfBox(shape_.kind, Abs(Bounded(shape_.scale)), random)};
        case Circle: {
            const Vec3 outwards = AlongArc(birth, random);
            return {outwards * (radius * RadiusInDisc(shape_.radiusThickness, random)), outwards};
        }
        case SingleSidedEdge: return {{radius * (2 * SweepFraction(birth, false, random) - 1), 0, 0}, {0, 1, 0}};
    }
    return {};
}

EmitterShape::Start EmitterShape::Place(const Birth& birth, RandomStream& random) const {
    if (!shape_.enabled) {
        return {};
    }
    Start start = PlaceOnShape(birth, random);
    start.position = Scale(start.position, Bounded(shape_.scale));
    const auto turnTowards = [&start](Vec3 direction, float amount) {
        start.direction = DirectionOr(Lerp(start.direction, direction, amount), direction);
    };
    if (shape_.randomDirectionAmount > 0) {
        turnTowards(RandomDirection(random), shape_.randomDirectionAmount);
    }
    if (shape_.sphericalDirectionAmount > 0) {
        turnTowards(DirectionOr(start.position, start.direction), shape_.sphericalDirectionAmount);
    }
    return start;
}

}  // namespace runtime::particles
