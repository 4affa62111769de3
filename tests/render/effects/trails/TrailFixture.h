#pragma once

#include "render/effects/trails/ChainBehaviour.h"
#include "render/effects/trails/LightingBoltBehaviour.h"
#include "render/effects/trails/LinkTargetBehaviour.h"
#include "render/effects/trails/SmokeTrailBehaviour.h"
#include "render/effects/trails/TrailBehaviour.h"
#include "runtime/core/Random.h"
#include "tests/render/effects/trails/EffectRecords.h"
#include "tests/resources/loaders/templates/TemplateFixture.h"

namespace LightQz {

/// Creates trails, bolts, beams and chains from template records. The engine clock starts at 10 seconds.
class TrailFixture : public TemplateFixture {
protected:
    using Vec3 = runtime::Vec3;
    using Vec4 = runtime::Vec4;

    /// No template has this material, so effects get their fallback material.
    static constexpr int kMissing = 5;
    /// This is exact as a float, and longer than the time that effects wait between two steps.
    static constexpr double kStep = 1.0 / 32;

    TrailFixture() {
        runtime::Random::Seed(1);
        Frames(1, 10);
    }

    /// The effect of an active instance of a template with one node.
    template <class T>
    T& Spawn(const Bytes& record, Vec3 position = {}) {
        runtime::Node& node = Instantiate({.nodes = {{1, "effect", -1, record, position}}});
        node.SetActive(true);
        return *node.Get<T>();
    }
    /// Moves the effect's node by `step` in each of some frames.
    static void Move(runtime::Component& effect, Vec3 step, int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            effect.Transform().SetPosition(effect.Transform().Position() + step);
            Frames(1, kStep);
        }
    }

    static runtime::Mesh* MeshOf(const runtime::Component& effect) {
        const auto* filter = effect.GetNode().Get<runtime::MeshFilter>();
        return filter != nullptr ? filter->SharedMesh() : nullptr;
    }
    static runtime::Material& MaterialOf(const runtime::Component& effect) {
        return *effect.GetNode().Get<runtime::MeshRenderer>()->SharedMaterial();
    }
    static Vec4 VectorOf(const runtime::Component& effect, std::string_view name) {
        return MaterialOf(effect).Vector(runtime::Shader::Id(name));
    }
    template <class T = Vec4>
    static std::vector<T> ArrayOf(const runtime::Component& effect, std::string_view name) {
        const auto* array = MaterialOf(effect).Values().Find<std::vector<T>>(runtime::Shader::Id(name));
        return array != nullptr ? *array : std::vector<T>();
    }
    template <class V>
    static testing::AssertionResult Near(V actual, V expected) {
        return Length(actual - expected) < 0.001f ? testing::AssertionSuccess()
                                                  : testing::AssertionFailure() << "It is " << ToText(actual);
    }
};

}  // namespace LightQz
