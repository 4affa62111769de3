#include "runtime/particles/Simulation.h"

#include <algorithm>
#include <utility>

#include "runtime/core/Random.h"

namespace runtime::particles {
namespace {

constexpr Vec3 kGravity{0, -9.81f, 0};
/// Longer times are divided into steps of this length, as long as that needs no more steps than the limits below.
constexpr float kLongestStep = 0.05f;
constexpr int32_t kMostStepsInFrame = 8;
constexpr int32_t kMostPrewarmSteps = 64;
/// A particle dies at this distance from the origin, which keeps every later computation finite.
constexpr float kFarthest = 1e9f;

}  // namespace

Simulation::Simulation(const ParticleSettings& settings)
    : settings_(settings), emission_(settings), shape_(settings.shape) {}

void Simulation::AxisTables::Bake(const AxisModule& module) {
    enabled = module.enabled;
    separate = module.values.separateAxes;
    if (enabled && separate) {
        x.Bake(module.values.x);
        y.Bake(module.values.y);
        z.Bake(module.values.z);
    } else if (enabled) {
        x.Bake(module.values.all);
    }
}

void Simulation::Bake() {
    baked_ = true;
    size_.Bake(settings_.sizeOverLifetime);
    spin_.Bake(settings_.rotationOverLifetime);
    velocity_.enabled = settings_.velocityOverLifetime.enabled;
    if (velocity_.enabled) {
        velocity_.x.Bake(settings_.velocityOverLifetime.x);
        velocity_.y.Bake(settings_.velocityOverLifetime.y);
        velocity_.z.Bake(settings_.velocityOverLifetime.z);
    }
    hasColor_ = settings_.colorOverLifetime.enabled;
    if (hasColor_) {
        color_.Bake(settings_.colorOverLifetime.color);
    }
    if (settings_.limitVelocity.enabled) {
        speedLimit_.Bake(settings_.limitVelocity.limit);
    }
}

void Simulation::StopEmitting() {
    starting_ = false;
    emission_.Stop();
}

void Simulation::Resize(std::size_t count) {
    motions_.resize(count);
    looks_.resize(count);
    customData_.resize(count);
}

Bounds Simulation::PositionBounds() const {
    return motions_.empty() ? Bounds() : Bounds::FromMinMax(lowestPosition_, highestPosition_);
}

// Time ----------------------------------------------------------------------------------------------------------

void Simulation::Advance(float seconds, const EmitterPose& pose) {
    pose_ = pose;
    if (!baked_) {
        Bake();
    }
    if (std::exchange(starting_, false)) {
        Begin();
    }
    Run(Within(seconds, 0, kLargestValue), kMostStepsInFrame);
}

void Simulation::Begin() {
    const MainModule& main = settings_.main;
    random_ = RandomStream(main.useAutoRandomSeed ? static_cast<uint32_t>(Random::Range(1, INT32_MAX)) : 0);
    lastPosition_ = pose_.position;
    shape_.Restart();
    if (main.loop && main.prewarm) {
        Clear();
        emission_.Start(0);
        Run(emission_.Duration(), kMostPrewarmSteps);
        emission_.Start(0);  // Rounding may have left the clock just before or after the start of the next cycle.
    } else {
        emission_.Start(main.startDelay.At(0, random_.Next()));
    }
}

void Simulation::Run(float seconds, int32_t mostSteps) {
    const Vec3 path = pose_.position - std::exchange(lastPosition_, pose_.position);
    const int32_t steps = std::min(static_cast<int32_t>(std::ceil(seconds / kLongestStep)), mostSteps);
    const int32_t capacity = std::clamp(settings_.main.maxParticles, 0, kMostParticles);
    for (int32_t stepsLeft = steps - 1; stepsLeft >= 0; --stepsLeft) {
        // Rounding down keeps prewarming from running into the second cycle, whose bursts would then fire twice.
        const float step = steps > 1 ? std::nextafter(seconds / static_cast<float>(steps), 0.0f) : seconds;
        const Vec3 gravity = pose_.fromWorld.Direction(kGravity);
        leastGravity_ = gravity * settings_.main.gravityModifier.At(emission_.CycleTime(), 0);
        mostGravity_ = gravity * settings_.main.gravityModifier.At(emission_.CycleTime(), 1);
        MoveAll(step);

        shape_.Advance(step, emission_.CycleTime(), random_);
        const int32_t room = std::max(capacity - static_cast<int32_t>(motions_.size()), 0);
        for (const Birth& birth : emission_.Advance(step, Length(path) / static_cast<float>(steps), room, random_)) {
            const float sinceBirth = birth.age + static_cast<float>(stepsLeft) * step;
            Spawn(birth, pose_.simulatesInWorld ? path * -std::min(sinceBirth / seconds, 1.0f) : Vec3());
        }
    }
}

// Movement ------------------------------------------------------------------------------------------------------

Vec3 Simulation::AddedVelocity(float life, uint32_t seed) const {
    // Each axis makes its own random choice, so that particles scatter in a volume and not along a line.
    const Vec3 velocity{velocity_.x.At(life, seed, Trait::VelocityX), velocity_.y.At(life, seed, Trait::VelocityY),
                        velocity_.z.At(life, seed, Trait::VelocityZ)};
    const bool inWorld = settings_.velocityOverLifetime.space == ParticleSpace::World;
    return (inWorld ? pose_.fromWorld : pose_.fromEmitter).Direction(velocity);
}

Vec3 Simulation::ExcessVelocity(Vec3 velocity, float life, uint32_t seed) const {
    const float limit = std::max(speedLimit_.At(life, seed, Trait::Limit), 0.0f) * pose_.speedScale;
    if (settings_.limitVelocity.separateAxes) {
        return velocity - Max(Min(velocity, {limit, limit, limit}), {-limit, -limit, -limit});
    }
    const float speed = Length(velocity);
    return speed > limit ? velocity * (1 - limit / speed) : Vec3();
}

float Simulation::Damping(float seconds) const {
    const LimitVelocityModule& limit = settings_.limitVelocity;
    return limit.enabled ? 1 - std::pow(1 - Within(limit.dampen, 0, 1), seconds * 30) : 0;
}

inline bool Simulation::Move(Motion& motion, Look& look, float seconds, float damping) const {
    const float aging = seconds / motion.lifetime;
    const float midLife = motion.life + aging / 2;
    motion.life += aging;
    if (!(motion.life < 1)) {
        return false;
    }
    Vec3 gravity = mostGravity_;
    if (leastGravity_ != mostGravity_) {
        gravity = Lerp(leastGravity_, mostGravity_, RandomOf(look.seed, Trait::Gravity));
    }
    // Using the values in the middle of the step makes the path almost independent of the frame rate.
    Vec3 velocity = motion.velocity + gravity * (seconds / 2);
    motion.velocity += gravity * seconds;
    if (velocity_.enabled) {
        velocity += AddedVelocity(midLife, look.seed);
    }
    if (damping > 0) {
        const Vec3 loss = ExcessVelocity(velocity, midLife, look.seed) * damping;
        velocity -= loss;
        motion.velocity -= loss;
    }
    motion.position += velocity * seconds;
    if (spin_.enabled) {
        const Vec3 spin = spin_.At(midLife, look.seed, Trait::Spin) * seconds;
        look.rotation += spin_.separate ? spin : Vec3{0, 0, spin.z};
    }
    return Dot(motion.position, motion.position) < kFarthest * kFarthest;
}

[[gnu::flatten]] void Simulation::MoveAll(float seconds) {
    const float damping = Damping(seconds);
    Vec3 lowest{kFarthest, kFarthest, kFarthest};
    Vec3 highest = -lowest;
    std::size_t kept = 0;
    for (std::size_t i = 0, count = motions_.size(); i < count; ++i) {
        Motion motion = motions_[i];
        if (!Move(motion, looks_[i], seconds, damping)) {
            continue;
        }
        lowest = Min(lowest, motion.position);
        highest = Max(highest, motion.position);
        motions_[kept] = motion;
        if (kept != i) {
            looks_[kept] = looks_[i];
            customData_[kept] = customData_[i];
        }
        ++kept;
    }
    Resize(kept);
    lowestPosition_ = lowest;
    highestPosition_ = highest;
}

// Birth ---------------------------------------------------------------------------------------------------------

Vec3 Simulation::StartValues(const AxisCurves& curves, float cycleTime) {
    if (curves.separateAxes) {
        return {curves.x.At(cycleTime, random_.Next()), curves.y.At(cycleTime, random_.Next()),
                curves.z.At(cycleTime, random_.Next())};
    }
    const float value = curves.all.At(cycleTime, random_.Next());
    return {value, value, value};
}

void Simulation::Spawn(const Birth& birth, Vec3 offset) {
    const MainModule& main = settings_.main;
    Motion motion;
    motion.lifetime = main.startLifetime.At(birth.cycleTime, random_.Next());
    if (motion.lifetime <= birth.age) {
        return;
    }
    const EmitterShape::Start start = shape_.Place(birth, random_);
    const Vec3 direction = pose_.fromEmitter.Direction(start.direction);
    motion.position = pose_.fromEmitter.AffinePoint(Scale(start.position, pose_.shapeScale)) + offset;
    motion.velocity = direction * main.startSpeed.At(birth.cycleTime, random_.Next());

    Look look;
    look.seed = random_.NextSeed();
    look.color = main.startColor.At(birth.cycleTime, random_.Next());
    look.size = StartValues(main.startSize, birth.cycleTime);
    look.rotation = StartValues(main.startRotation, birth.cycleTime);
    if (!main.startRotation.separateAxes) {
        look.rotation.x = look.rotation.y = 0;
    }
    if (settings_.shape.enabled && settings_.shape.alignToDirection) {
        look.rotation.x -= std::atan2(direction.y, std::hypot(direction.x, direction.z));
        look.rotation.y += std::atan2(direction.x, direction.z);
    }

    if (Move(motion, look, birth.age, Damping(birth.age))) {
        lowestPosition_ = Min(lowestPosition_, motion.position);
        highestPosition_ = Max(highestPosition_, motion.position);
        motions_.push_back(motion);
        looks_.push_back(look);
        customData_.emplace_back();
    }
}

}  // namespace runtime::particles
