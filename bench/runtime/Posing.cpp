// Whole frames that pose characters of 60 bones, against the evaluation of their curves alone.

#include <string>
#include <vector>

#include "bench/Ratio.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Clock.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/scene/Node.h"

using namespace runtime;

namespace {

constexpr int kBones = 60, kKeys = 30, kShown = 80, kShielded = 420, kFrames = 10;
constexpr float kStep = 1 / 60.0f;

/// The bones form chains of ten.
std::string BonePath(int bone) {
    // Bone 12 gives 10/11/12. The parts must equal the node names and the nesting that Character
    // creates, since the curves are set under this path.
    return (bone % 10 == 0 ? "" : BonePath(bone - 1) + "/") + std::to_string(bone);
}

AnimationClip* MakeClip() {
    auto* clip = Make<AnimationClip>();
    clip->wrapMode = WrapMode::Loop;
    for (int bone = 0; bone < kBones; ++bone) {
        for (const char* part : {"m_LocalPosition.x", "m_LocalPosition.y", "m_LocalPosition.z", "m_LocalRotation.x",
                                 "m_LocalRotation.y", "m_LocalRotation.z", "m_LocalRotation.w"}) {
            AnimationCurve curve;
            // The loop includes kKeys, so there are 31 keys from 0 to exactly 1. The clip thus
            // spans one second, the length that WrapTime is given below.
            for (int key = 0; key <= kKeys; ++key) {
                curve.Add({static_cast<float>(key) / kKeys, static_cast<float>((key * 7 + bone) % 5), 0.1f, 0.1f});
            }
            clip->SetCurve(BonePath(bone), TypeOf<Transform>(), part, curve);
        }
    }
    return clip;
}

// Holds plain pointers and destroys nothing, so a growing vector may copy a Character without
// touching its nodes. All characters play the same clip.
struct Character {
    explicit Character(AnimationClip* clip) : player(Node::Create()->Add<ClipPlayer>()) {
        Node* parent = nullptr;
        for (int bone = 0; bone < kBones; ++bone) {
            // The first bone of each chain hangs under the player's node and the others under the
            // bone before. Bone 0 takes the first branch, so the null parent is never used.
            parent = Node::Create(std::to_string(bone), bone % 10 == 0 ? &player->GetNode() : parent);
            bones.push_back(&parent->Transform());
        }
        player->AddClip(clip, "walk");
        player->Play("walk");
    }

    ClipPlayer* player;
    std::vector<Transform*> bones;
};

void MarkAsUsed(float value) {
    // The empty statement takes the value as an input, which forces the compiler to compute it.
    asm volatile("" : : "g"(value));
}

}  // namespace

int main() {
    Time::Freeze();
    const Ref<AnimationClip> clip = MakeClip();
    std::vector<Character> shown, shielded;
    for (int i = 0; i < kShown; ++i) {
        shown.emplace_back(clip.Get());
    }
    // Reading a bone stands for the camera that draws the character.
    const auto pose = [&shown] {
        for (int frame = 0; frame < kFrames; ++frame) {
            Time::Advance(kStep);
            FrameLoop::Frame();
            // Only the shown characters are read. The shielded ones, added later, take part in the
            // frame but nobody asks for their bones.
            for (const Character& character : shown) {
                MarkAsUsed(character.bones.back()->LocalPosition().x);
            }
        }
    };
    float time = 0;
    // One slot for each curve of each shown character, 80 times the 420 curves of 60 bones with 7
    // parts. The pointer starts over in each frame, so a curve of a character meets the same slot
    // every time.
    std::vector<int32_t> segments(kShown * clip->Bindings().size());
    const auto evaluate = [&] {
        for (int frame = 0; frame < kFrames; ++frame) {
            // The time lives outside the lambda and carries on from turn to turn, wrapped to the
            // one second of the clip.
            time = WrapTime(time + kStep, 1, WrapMode::Loop);
            int32_t* segment = segments.data();
            for (int i = 0; i < kShown; ++i) {
                for (const AnimationClip::Binding& binding : clip->Bindings()) {
                    MarkAsUsed(binding.curve.At(time, *segment++));
                }
            }
        }
    };
    // This is measured before the shielded characters exist, so the frames hold only the 80 that
    // are shown.
    bool within = WithinRatio("10 frames of 80 characters", 1.5, pose, evaluate);

    for (int i = 0; i < kShielded; ++i) {
        shielded.emplace_back(clip.Get());
    }
    // The players are switched when the result of a turn is dropped, which is outside its time.
    struct SwitchAfterwards {
        std::vector<Character>& characters;
        bool enabled;
        // Runs when the returned object is dropped and sets the state for the turn that comes
        // next.
        ~SwitchAfterwards() {
            for (const Character& character : characters) {
                character.player->SetEnabled(enabled);
            }
        }
    };
    const auto turn = [&](bool nextEnabled) {
        pose();
        return SwitchAfterwards{shielded, nextEnabled};
    };
    // The first side poses with the shielded players on and then switches them off for the second,
    // which switches them on again. This holds only while the two sides alternate, starting with
    // the first.
    within &= WithinRatio(
        "with 420 more that are shielded", 1.25, [&] { return turn(false); }, [&] { return turn(true); });
    return within ? 0 : 1;
}
