/*
 * Measures the playing of clips in steps: the curves alone, one sampled clip, two mixed clips, and
 * the binding of a clip to its bones. Each benchmark builds its own Character, which creates the
 * bones and fills both clips with curves under the paths of those bones. The timed loops set the
 * clip time through Next and call Sample themselves, so no frame loop takes part in the figures.
 */
#include <benchmark/benchmark.h>

#include "runtime/animation/ClipPlayer.h"

// The pose of one character: 60 bones, each with a position and a rotation of 30 keys a curve. The floor is the
// evaluation of the same curves alone.

namespace runtime {
namespace {

constexpr int kBones = 60;
constexpr int kKeys = 30;
constexpr const char* kParts[] = {"m_LocalPosition.x", "m_LocalPosition.y", "m_LocalPosition.z", "m_LocalRotation.x",
                                  "m_LocalRotation.y", "m_LocalRotation.z", "m_LocalRotation.w"};

struct Character {
    // The root is declared before the player because members are initialised in this order and the
    // player is added to the root.
    Node* root = Node::Create("root");
    AnimationClip* clips[2] = {Make<AnimationClip>(), Make<AnimationClip>()};
    ClipPlayer* player = root->Add<ClipPlayer>();

    Character() {
        std::string path;
        Node* parent = root;
        for (int bone = 0; bone < kBones; ++bone) {
            // Every tenth bone starts a new chain under the root, and the path starts afresh with
            // it. Bone 12 thus has the path bone10/bone11/bone12, which has to match its place in
            // the node tree.
            if (bone % 10 == 0) {
                path.clear();
                parent = root;
            }
            const std::string name = "bone" + std::to_string(bone);
            path += (path.empty() ? "" : "/") + name;
            parent = Node::Create(name, parent);
            // Both clips get the same curves, so in the mixed case each property has a value from
            // both.
            for (AnimationClip* clip : clips) {
                for (const char* part : kParts) {
                    AnimationCurve curve;
                    for (int key = 0; key < kKeys; ++key) {
                        curve.Add({key / 30.0f, static_cast<float>((key * 7 + bone) % 5), 0.1f, 0.1f});
                    }
                    clip->SetCurve(path, TypeOf<Transform>(), part, curve);
                }
            }
        }
        player->AddClip(clips[0], "a");
        player->AddClip(clips[1], "b");
    }
    ~Character() { Destroy(root); }
};

// The keys end at 29/30, about 0.967. A time of at most 0.95 grows to at most 0.966, so the curves
// are not asked for a time past their last key.
float Next(float time) {
    return time > 0.95f ? 0 : time + 0.016f;
}

void CurvesAlone(benchmark::State& state) {
    Character character;
    float time = 0;
    for (auto _ : state) {
        time = Next(time);
        for (const AnimationClip::Binding& binding : character.clips[0]->Bindings()) {
            benchmark::DoNotOptimize(binding.curve.At(time));
        }
    }
}
BENCHMARK(CurvesAlone);

void OneClip(benchmark::State& state) {
    Character character;
    character.player->Play("a");
    for (auto _ : state) {
        // The reference changes the player's own state, so Sample sees the new time. The lookup by
        // name is part of the measured time.
        double& time = character.player->Find("a")->time;
        time = Next(time);
        character.player->Sample();
    }
}
BENCHMARK(OneClip);

void TwoClipsMixed(benchmark::State& state) {
    Character character;
    character.player->Play("a");
    character.player->Blend("b", 1, 0);
    for (auto _ : state) {
        double& time = character.player->Find("a")->time;
        time = Next(time);
        // Both clips are kept at the same moment, so neither runs past its keys.
        character.player->Find("b")->time = time;
        character.player->Sample();
    }
}
BENCHMARK(TwoClipsMixed);

void Binding(benchmark::State& state) {
    Character character;
    for (auto _ : state) {
        // A fresh Pose for each turn makes Bind start from nothing. Its construction and
        // destruction are timed too.
        Pose pose;
        benchmark::DoNotOptimize(pose.Bind(*character.clips[0], *character.root));
    }
}
BENCHMARK(Binding);

}  // namespace
}  // namespace runtime

BENCHMARK_MAIN();
