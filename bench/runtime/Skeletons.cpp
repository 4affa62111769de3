// A frame with 200 skeletons of 30 bones, each with a slot and two curves. The floor evaluates the same curves and
// writes the same quads by hand. Neither draws.

#include <cmath>
#include <numbers>

#include "bench/CountedNew.h"
#include "bench/Ratio.h"
#include "runtime/core/Clock.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/skeleton/SkeletonAnimation.h"

using namespace runtime;

namespace {

// Builds the skeletons from a JSON text made in memory, plays them as components through the frame
// loop, and computes the same bones and quad corners from the same parsed data with plain structs.
// Both sides start at the same times and advance by kStep, so after ten frames each the last
// vertex of both can be compared. The exit code is 0 only if these vertices agree, 100 further
// frames allocate nothing and the time ratio holds.
constexpr int kSkeletons = 200, kBones = 30;
constexpr float kStep = 1 / 60.0f;

// Bone i hangs from bone (i - 1) / 2, so bones 1 and 2 hang from 0, and 29 from 14. A parent thus
// comes before its children. Each bone adds a rotation curve and then a y curve, which is the
// order Step counts on when it reads curves 2 * i and 2 * i + 1.
std::string Source() {
    std::string bones, slots, curves;
    for (int i = 0; i < kBones; ++i) {
        const std::string comma = i > 0 ? "," : "", name = "\"" + std::to_string(i) + "\"";
        const std::string parent = i > 0 ? R"(, "parent": ")" + std::to_string((i - 1) / 2) + "\"" : "";
        bones += comma + R"({"x": 20, "name": )" + name + parent + "}";
        slots += comma + R"({"region": "skin", "width": 20, "height": 8, "bone": )" + name + "}";
        curves += comma + R"({"channel": "rotation", "keys": [[0, 0], [0.3, 40], [0.6, -20], [1, 0]], "bone": )" +
                  name + R"(}, {"channel": "y", "keys": [[0, 0], [0.5, 9], [1, 0]], "bone": )" + name + "}";
    }
    return R"({"bones": [)" + bones + R"(], "slots": [)" + slots + R"(], "animations": [{"name": "run", "curves": [)" +
           curves + "]}]}";
}

struct HandMadeSkeleton {
    float time = 0;
    int32_t segments[2 * kBones] = {};
    Vec3 vertices[4 * kBones];

    void Step(const SkeletonData& data) {
        // The last keys lie at time 1 and repeat the first values, so wrapping there loops without
        // a jump.
        time = std::fmod(time + kStep, 1.0f);
        Vec2 axes[kBones], origins[kBones];
        for (int i = 0; i < kBones; ++i) {
            const SkeletonData::BoneCurve* curves = &data.animations[0].curves[2 * i];
            const float angle = curves[0].curve.At(time, segments[2 * i]) * (std::numbers::pi_v<float> / 180);
            const Vec2 position{data.bones[i].setup.x, curves[1].curve.At(time, segments[2 * i + 1])};
            // Turns v by the angle whose cosine and sine are in by, so no angles need to be summed
            // along the chain: {0, 1} turned by {0, 1} gives {-1, 0}, two quarter turns making a
            // half turn.
            const auto turned = [](Vec2 v, Vec2 by) { return Vec2{v.x * by.x - v.y * by.y, v.x * by.y + v.y * by.x}; };
            const int parent = data.bones[i].parent;
            // The root has no parent in the JSON, so its parent index must not reach the arrays.
            const Vec2 parentAxis = i > 0 ? axes[parent] : Vec2{1, 0};
            axes[i] = turned({std::cos(angle), std::sin(angle)}, parentAxis);
            origins[i] = (i > 0 ? origins[parent] : Vec2()) + turned(position, parentAxis);
            for (int corner = 0; corner < 4; ++corner) {
                const Vec2 point = origins[i] + turned(data.slots[i].corners[corner], axes[i]);
                vertices[4 * i + corner] = {point.x, point.y, 0};
            }
        }
    }
};

}  // namespace

int main() {
    Time::Freeze(0);
    const Ref<SkeletonDataAsset> asset = Make<SkeletonDataAsset>();
    asset->SeletonJSON().Settext(Source());
    asset->atlasAssets = {Make<SkeletonAtlasAsset>()};
    asset->atlasAssets[0]->text = "skin 0 0 1 1";
    SkeletonAnimation* last = nullptr;
    std::vector<HandMadeSkeleton> byHand(kSkeletons);
    for (int i = 0; i < kSkeletons; ++i) {
        last = Node::Create("Skeleton")->Add<SkeletonAnimation>();
        last->skeletonDataAsset = asset;
        last->Initialize(true);
        // Spreads the starting times over the loop: skeleton 50 starts at 0.25 and the last one at
        // 0.995, which wraps past the end during the ten frames below.
        byHand[i].time = last->State().SetAnimation(0, "run", true)->trackTime = float(i) / kSkeletons;
    }
    const auto frame = [] {
        Time::Advance(kStep);
        FrameLoop::Frame();
    };
    const auto floor = [&] {
        for (HandMadeSkeleton& skeleton : byHand) {
            skeleton.Step(*asset->Data());
        }
    };

    for (int i = 0; i < 10; ++i) {
        frame();
        floor();
    }
    // Read before the allocation check, whose frames advance only the components. The corner
    // belongs to bone 29 and so depends on bones 14, 6, 2 and 0 as well.
    const Vec3 vertex = last->GetNode().Get<MeshFilter>()->SharedMesh()->Positions().back();
    const bool same = Length(vertex - byHand.back().vertices[4 * kBones - 1]) < 1e-3f;
    const int made = AllocationsOf([&] {
        for (int i = 0; i < 100; ++i) {
            frame();
        }
    });
    std::printf("%d allocations in 100 frames. The floor computes %s pose.\n", made, same ? "the same" : "another");
    return WithinRatio("200 skeletons", 3, frame, floor) && same && made == 0 ? 0 : 1;
}
