#pragma once

#include <gmock/gmock.h>

#include "runtime/graphics/Graphics.h"
#include "runtime/particles/ParticleSystem.h"
#include "tests/support/SceneFixture.h"

namespace runtime {

MATCHER_P(IsNear, wanted, "is near " + ToText(wanted)) {
    *result_listener << "it is " << ToText(arg);
    return Length(arg - wanted) < 0.002f;
}

/// One particle system at the origin, seen along z by the main camera. It emits nothing until a test says so; particles
/// rest at the origin for 5 seconds.
class ParticleFixture : public SceneFixture {
protected:
    ParticleFixture() {
        camera = Node::Create("Camera")->Add<Camera>();
        camera->GetNode().SetTag("MainCamera");
        camera->Transform().SetLocalPosition({0, 0, -10});
        Frames(1);  // The first frame has no length.
        NewSystem();
    }
    ~ParticleFixture() override { GraphicsDevice::Install(nullptr); }

    void NewSystem() {
        Destroy(node.Get());
        node = Node::Create("Effect");
        system = &ParticleSystem::AddTo(*node);
        renderer = system->GetRenderer();
        renderer->SetSharedMaterial(Make<Material>(Shader::Find("lightqz/particle/particle_alpha_color")));
        Edit().main.useAutoRandomSeed = false;
        Edit().main.startSpeed = 0;
        Edit().emission.rateOverTime = 0;
        Edit().shape.enabled = false;
    }
    ParticleSettings& Edit() { return system->EditSettings(); }
    /// Emits a burst at time 0 and runs for a time that is too short to move anything.
    void Burst(int32_t count = 1) {
        Edit().emission.bursts = {{0, count, count}};
        Frames(1, 1e-6);
    }
    std::vector<Particle> Live() const {
        std::vector<Particle> particles(system->ParticleCount());
        system->GetParticles(particles);
        return particles;
    }

    static MinMaxCurve Between(float least, float most) {
        MinMaxCurve curve(most);
        curve.mode = MinMaxCurve::Mode::TwoConstants;
        curve.constantMin = least;
        return curve;
    }
    static MinMaxCurve Ramp(float first, float last) {
        MinMaxCurve curve;
        curve.mode = MinMaxCurve::Mode::Curve;
        curve.curveMax = AnimationCurve::Linear(0, first, 1, last);
        return curve;
    }

    Camera* camera = nullptr;
    Ref<Node> node;
    ParticleSystem* system = nullptr;
    ParticleRenderer* renderer = nullptr;
};

}  // namespace runtime
