/*
 * Keeps the particles of one effect in parallel arrays and steps them through time. `Advance` is
 * the way in: it bakes the curves if the settings have changed, carries out a pending start, and
 * hands the time to `Run`, which divides it into steps. A step first moves the old particles and
 * drops the dead, then spawns new ones into the room that is left. Entry i of each array belongs
 * to the same particle, so the arrays must grow, shrink and be reordered together.
 */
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
/// Positions are limited to this, which keeps every later computation finite.
constexpr Float4 kFarthest{1e9f, 1e9f, 1e9f, 1e9f};

}  // namespace

Simulation::Simulation(const ParticleSettings& settings)
    : settings_(settings), emission_(settings), shape_(settings.shape) {}

// Clearing comes first because a module may have been disabled since the last bake, and the
// stepping code skips a module when its table is empty.
void Simulation::Bake() {
    baked_ = true;
    for (LifeTable* table : {&velocity_, &speedLimit_, &color_, &size_, &spin_}) {
        table->Clear();
    }
    if (const VelocityModule& velocity = settings_.velocityOverLifetime; velocity.enabled) {
        velocity_.Bake(velocity.x, velocity.y, velocity.z);
    }
    if (settings_.limitVelocity.enabled) {
        speedLimit_.Bake(settings_.limitVelocity.limit, 0, 0);
    }
    if (settings_.colorOverLifetime.enabled) {
        color_.Bake(settings_.colorOverLifetime.color);
    }
    if (const auto& [enabled, size] = settings_.sizeOverLifetime; enabled) {
        size.separateAxes ? size_.Bake(size.x, size.y, size.z) : size_.Bake(size.all, size.all, size.all);
    }
    if (const auto& [enabled, spin] = settings_.rotationOverLifetime; enabled) {
        // A single spin curve turns the particle about z only, whereas a single size curve above
        // fills all three axes.
        spin.separateAxes ? spin_.Bake(spin.x, spin.y, spin.z) : spin_.Bake(0, 0, spin.all);
    }
}

void Simulation::StopEmitting() {
    // A start that is still pending is cancelled too. Live particles stay and go on ageing.
    starting_ = false;
    emission_.Stop();
}

void Simulation::Resize(std::size_t count) {
    motions_.resize(count);
    looks_.resize(count);
    customData_.resize(count);
}

Bounds Simulation::PositionBounds() const {
    // With no particles the two corners hold no usable values: `MoveAll` then leaves the lowest
    // above the highest.
    return motions_.empty() ? Bounds() : Bounds::FromMinMax(Xyz(lowestPosition_), Xyz(highestPosition_));
}

// Time ----------------------------------------------------------------------------------------------------------

void Simulation::Advance(float seconds, const EmitterPose& pose) {
    // The pose must be stored first, since `Begin` and `Run` read it.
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
    // Without the automatic seed each start uses the seed 0, so the effect draws the same random
    // numbers again.
    random_ = RandomStream(main.useAutoRandomSeed ? static_cast<uint32_t>(Random::Range(1, INT32_MAX)) : 0);
    // Makes the path of the first run 0, so no particles are strewn between an earlier position
    // and this one.
    lastPosition_ = pose_.position;
    shape_.Restart();
    if (main.loop && main.prewarm) {
        Clear();
        emission_.Start(0);
        // Plays one whole cycle at once and ignores the start delay. A duration of 5 s would need
        // 100 steps, so it is cut to 64 steps of about 0.078 s.
        Run(emission_.Duration(), kMostPrewarmSteps);
        emission_.Start(0);  // Rounding may have left the clock just before or after the start of the next cycle.
    } else {
        emission_.Start(main.startDelay.At(0, random_.Next()));
    }
}

void Simulation::Run(float seconds, int32_t mostSteps) {
    const Vec3 path = pose_.position - std::exchange(lastPosition_, pose_.position);
    // For example, 0.12 s gives 3 steps of 0.04 s, but 1 s would need 20 and gets 8 of 0.125 s. A
    // time of 0 gives no steps, so the divisions by `seconds` in the loop are never reached with
    // 0.
    const int32_t steps = std::min(static_cast<int32_t>(std::ceil(seconds / kLongestStep)), mostSteps);
    const int32_t capacity = std::clamp(settings_.main.maxParticles, 0, kMostParticles);
    for (int32_t stepsLeft = steps - 1; stepsLeft >= 0; --stepsLeft) {
        // Rounding down keeps prewarming from running into the second cycle, whose bursts would then fire twice.
        const float step = steps > 1 ? std::nextafter(seconds / static_cast<float>(steps), 0.0f) : seconds;
        UpdateGravity();
        // Moving comes before spawning: the dead make room for new particles, and `Spawn` itself
        // moves a new particle by its age, which would otherwise be counted twice.
        MoveAll(step);

        shape_.Advance(step, emission_.CycleTime(), random_);
        // If `maxParticles` is lowered below the number alive, the room is 0 rather than negative,
        // and the surplus dies naturally.
        const int32_t room = std::max(capacity - static_cast<int32_t>(motions_.size()), 0);
        for (const Birth& birth : emission_.Advance(step, Length(path) / static_cast<float>(steps), room, random_)) {
            // The time from the birth to the end of the whole run. With 3 steps of 0.04 s, a
            // particle of age 0.01 s in the first step was born 0.09 s before the end, so it
            // starts 0.09 / 0.12 = 75% of the path back.
            const float sinceBirth = birth.age + static_cast<float>(stepsLeft) * step;
            Spawn(birth, pose_.simulatesInWorld ? path * -std::min(sinceBirth / seconds, 1.0f) : Vec3());
        }
    }
}

// Movement ------------------------------------------------------------------------------------------------------

void Simulation::UpdateGravity() {
    const Float4 gravity = Wide(pose_.fromWorld.Direction(kGravity));
    // The modifier is taken at both ends of its random range, once per step. With 0.5 and 2, a
    // particle whose random number is 0.4 gets 0.5 + 1.5 * 0.4 = 1.1 times gravity.
    const float least = settings_.main.gravityModifier.At(emission_.CycleTime(), 0);
    const float most = settings_.main.gravityModifier.At(emission_.CycleTime(), 1);
    leastGravity_ = gravity * least;
    gravityRange_ = gravity * (most - least);
    gravityVaries_ = least != most;
}

Float4 Simulation::AddedVelocity(float life, uint32_t seed) const {
    const bool inWorld = settings_.velocityOverLifetime.space == ParticleSpace::World;
    // The curves give the velocity along the axes of the world or of the emitter, and it is turned
    // into the simulation space here.
    return Wide((inWorld ? pose_.fromWorld : pose_.fromEmitter).Direction(Xyz(velocity_.At(life, seed))));
}

Vec3 Simulation::ExcessVelocity(Vec3 velocity, float life, uint32_t seed) const {
    // Called only when `Damping` is above 0, which requires the limit module to be enabled and its
    // table to be filled.
    const float limit = Within(speedLimit_.At(life, seed)[0], 0, kLargestValue) * pose_.speedScale;
    if (settings_.limitVelocity.separateAxes) {
        // The same limit holds for each axis: with a limit of 3, (5, -1, 0) has an excess of (2,
        // 0, 0).
        return velocity - Max(Min(velocity, {limit, limit, limit}), {-limit, -limit, -limit});
    }
    const float speed = Length(velocity);
    // The direction is kept: a speed of 5 with a limit of 3 has an excess of 2. As the limit is
    // not negative, the speed divided by is above 0.
    return speed > limit ? velocity * (1 - limit / speed) : Vec3();
}

float Simulation::Damping(float seconds) const {
    const LimitVelocityModule& limit = settings_.limitVelocity;
    // `dampen` is the fraction lost in 1/30 s. The power makes the result independent of the step
    // length: 0.5 loses half in 1/30 s and 0.75 in 1/15 s, the same as two short steps.
    return limit.enabled ? 1 - std::pow(1 - Within(limit.dampen, 0, 1), seconds * 30) : 0;
}

bool Simulation::Move(Motion& motion, Look& look, float seconds, float damping) const {
    // The fourth value of the velocity is 1 / lifetime, as set in `Spawn`.
    const float aging = motion.velocity[3] * seconds;
    // Written as a negation so that a life that is not a number also counts as dead.
    if (!(motion.Life() + aging < 1)) {
        return false;
    }
    Float4 gravity = leastGravity_;
    if (gravityVaries_) {
        gravity += gravityRange_ * RandomOf(look.seed, Trait::Gravity);
    }
    // Using the values in the middle of the step makes the path almost independent of the frame rate.
    const float midLife = motion.Life() + aging / 2;
    Float4 velocity = motion.velocity + gravity * (seconds / 2);
    motion.velocity += gravity * seconds;
    if (!velocity_.Empty()) {
        velocity += AddedVelocity(midLife, look.seed);
    }
    if (damping > 0) {
        // The excess is measured on the full velocity, but the loss is also taken from the stored
        // one, so that the slowdown lasts beyond this step.
        const Float4 loss = Wide(ExcessVelocity(Xyz(velocity), midLife, look.seed) * damping);
        velocity -= loss;
        motion.velocity -= loss;
    }
    if (!spin_.Empty()) {
        look.rotation += Xyz(spin_.At(midLife, look.seed) * seconds);
    }
    // This addition also advances the life, which is below 1 and so not affected by the limit.
    motion.position = Most(Least(motion.position + velocity * seconds, kFarthest), -kFarthest);
    return true;
}

// Closes the gaps of the dead in one pass without changing the order: if particle 1 of 4 dies, 2
// and 3 move to the places 1 and 2. The corners of the bounds are found anew here, and `Spawn`
// then widens them.
[[gnu::flatten]] void Simulation::MoveAll(float seconds) {
    const float damping = Damping(seconds);
    const std::span motions(motions_);
    const std::span looks(looks_);
    const std::span customData(customData_);
    Float4 lowest = kFarthest, highest = -kFarthest;
    std::size_t kept = 0;
    for (std::size_t i = 0; i < motions.size(); ++i) {
        Motion motion = motions[i];
        if (!Move(motion, looks[i], seconds, damping)) {
            continue;
        }
        lowest = Least(lowest, motion.position);
        highest = Most(highest, motion.position);
        motions[kept] = motion;
        if (kept != i) {
            looks[kept] = looks[i];
            customData[kept] = customData[i];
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
        // Values in braces are evaluated from left to right, so the random numbers are drawn in
        // the order x, y, z.
        return {curves.x.At(cycleTime, random_.Next()), curves.y.At(cycleTime, random_.Next()),
                curves.z.At(cycleTime, random_.Next())};
    }
    const float value = curves.all.At(cycleTime, random_.Next());
    return {value, value, value};
}

void Simulation::Spawn(const Birth& birth, Vec3 offset) {
    const MainModule& main = settings_.main;
    Look look;
    look.lifetime = main.startLifetime.At(birth.cycleTime, random_.Next());
    // Such a particle would have died before the step ended.
    if (look.lifetime <= birth.age) {
        return;
    }
    const EmitterShape::Start start = shape_.Place(birth, random_);
    const Vec3 direction = pose_.fromEmitter.Direction(start.direction);
    Motion motion{Wide(pose_.fromEmitter.AffinePoint(Scale(start.position, pose_.shapeScale)) + offset),
                  Wide(direction * main.startSpeed.At(birth.cycleTime, random_.Next()), 1 / look.lifetime)};

    look.seed = random_.NextSeed();
    look.color = main.startColor.At(birth.cycleTime, random_.Next());
    look.size = StartValues(main.startSize, birth.cycleTime);
    look.rotation = StartValues(main.startRotation, birth.cycleTime);
    // A single start angle turns about z only, but `StartValues` has put it on all three axes.
    if (!main.startRotation.separateAxes) {
        look.rotation.x = look.rotation.y = 0;
    }
    if (settings_.shape.enabled && settings_.shape.alignToDirection) {
        // Tilts about x and turns about y so that the particle's z axis follows the direction. For
        // (1, 0, 0) this adds a quarter turn about y and no tilt.
        look.rotation.x -= std::atan2(direction.y, std::hypot(direction.x, direction.z));
        look.rotation.y += std::atan2(direction.x, direction.z);
    }

    // Brings the particle from its birth to the end of the step, with damping for its own age
    // instead of the whole step.
    if (Move(motion, look, birth.age, Damping(birth.age))) {
        lowestPosition_ = Least(lowestPosition_, motion.position);
        highestPosition_ = Most(highestPosition_, motion.position);
        motions_.push_back(motion);
        looks_.push_back(look);
        customData_.emplace_back();
    }
}

}  // namespace runtime::particles
