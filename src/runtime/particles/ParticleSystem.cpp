/*
 * Wraps a Simulation in the controls of a node component. Playback depends on two things: the
 * paused flag kept here, and whether the simulation still emits or has live particles. Step
 * advances the simulation only while IsPlaying holds, so pausing needs no call into it. The public
 * controls walk the node tree, while enabling and disabling affect this system alone.
 */
#include "runtime/particles/ParticleSystem.h"

#include <algorithm>

#include "runtime/core/Clock.h"
#include "runtime/particles/Simulation.h"

namespace runtime {

template const Type& TypeOf<ParticleSystem>();

namespace {

const Described<ParticleSystem> describedParticleSystem;

template <class Action>
void ForSystemsBelow(const Node& node, const Action& action) {
    for (const Node* child : node.Children()) {
        if (ParticleSystem* system = child->Get<ParticleSystem>()) {
            action(*system);
        }
        // The descent goes on below children without a system, so that systems under plain nodes
        // are reached as well.
        ForSystemsBelow(*child, action);
    }
}

template <class Action>
void ForSystemAndBelow(ParticleSystem& system, const Action& action) {
    action(system);
    ForSystemsBelow(system.GetNode(), action);
}

}  // namespace

// settings_ must stay declared before simulation_, because members are constructed in that order
// and the simulation receives it here.
ParticleSystem::ParticleSystem() : simulation_(std::make_unique<particles::Simulation>(settings_)) {}

ParticleSystem::~ParticleSystem() = default;

ParticleSystem& ParticleSystem::AddTo(Node& node) {
    ParticleSystem& system = *node.Add<ParticleSystem>();
    node.GetOrAdd<ParticleRenderer>();
    return system;
}

ParticleRenderer* ParticleSystem::GetRenderer() const {
    return GetNode().Get<ParticleRenderer>();
}

ParticleSettings& ParticleSystem::EditSettings() {
    // The notice comes before the caller writes, so it cannot see the new values. Writing later
    // through a kept reference would give no notice at all.
    simulation_->SettingsChanged();
    return settings_;
}

void ParticleSystem::PlayAlone() {
    // A paused system with live particles only continues, even if its emission has ended: 12
    // remaining particles live out their time without a restart. Otherwise it starts anew unless
    // it is still emitting.
    const bool resumes = paused_ && ParticleCount() > 0;
    paused_ = false;
    if (!resumes && !simulation_->Emitting()) {
        simulation_->Start();
    }
}

void ParticleSystem::Play() {
    ForSystemAndBelow(*this, [](ParticleSystem& system) { system.PlayAlone(); });
}

void ParticleSystem::Pause() {
    ForSystemAndBelow(*this, [](ParticleSystem& system) { system.paused_ = true; });
}

void ParticleSystem::Stop() {
    ForSystemAndBelow(*this, [](ParticleSystem& system) {
        // Without this a paused system would stay frozen, and its remaining particles would never
        // die out.
        system.paused_ = false;
        system.simulation_->StopEmitting();
    });
}

void ParticleSystem::Clear() {
    ForSystemAndBelow(*this, [](ParticleSystem& system) { system.simulation_->Clear(); });
}

bool ParticleSystem::IsPlaying() const {
    return !paused_ && (simulation_->Emitting() || ParticleCount() > 0);
}

int32_t ParticleSystem::ParticleCount() const {
    return static_cast<int32_t>(simulation_->Motions().size());
}

int32_t ParticleSystem::GetParticles(std::span<Particle> particles) const {
    const std::size_t count = std::min(particles.size(), simulation_->Motions().size());
    for (std::size_t i = 0; i < count; ++i) {
        const auto& motion = simulation_->Motions()[i];
        const auto& look = simulation_->Looks()[i];
        // Life is the elapsed fraction of the lifetime: at 0.25 of a lifetime of 4 seconds, (1 -
        // 0.25) * 4 leaves 3 seconds.
        particles[i] = {particles::Xyz(motion.position), simulation_->VelocityOf(motion, look),
                        (1 - motion.Life()) * look.lifetime, look.lifetime, simulation_->ColorOf(motion, look)};
    }
    return static_cast<int32_t>(count);
}

std::span<Vec4> ParticleSystem::CustomData() {
    return simulation_->CustomData();
}

void ParticleSystem::Step(float seconds) {
    if (IsPlaying()) {
        const MainModule& main = settings_.main;
        simulation_->Advance((main.useUnscaledTime ? Time::UnscaledDelta() : seconds) * main.simulationSpeed,
                             particles::EmitterPose(Transform(), main));
    }
}

void ParticleSystem::OnEnable() {
    Animated::OnEnable();
    if (settings_.main.playOnAwake) {
        PlayAlone();
    }
}

void ParticleSystem::OnDisable() {
    Animated::OnDisable();
    paused_ = false;
    // PlayAlone does not call Start while the simulation emits, so emission has to end here for
    // the next enabling to begin afresh.
    simulation_->StopEmitting();
    simulation_->Clear();
}

void ParticleSystem::Describe(TypeInfo<ParticleSystem>& type) {
    type.Name("NativeEngine.ParticleSystem")
        .Base<Animated>()
        .Property("settings", &ParticleSystem::Settings, [](ParticleSystem& system, ParticleSettings settings) {
            system.EditSettings() = std::move(settings);
        });
}

}  // namespace runtime
