// The updates of ten ribbon trails and of ten lightning bolts, against hand-written loops that compute the same arrays.

#include <array>

#include "bench/Ratio.h"
#include "kernel/config/GlobalConfig.h"
#include "render/effects/trails/LightingBoltBehaviour.h"
#include "render/effects/trails/TrailBehaviour.h"
#include "runtime/core/Clock.h"

using namespace LightQz;
using namespace runtime;

namespace {

constexpr int kEffects = 10, kSteps = 100, kPairs = 41, kLines = 10;

/// Tells the compiler that the memory is read.
void MarkAsRead(const void* memory) {
    asm volatile("" : : "r"(memory) : "memory");
}

/// Returns an enabled effect with a material, after `setUp` has changed its settings.
template <class T, class SetUp>
T* MakeEffect(SetUp setUp) {
    Node* node = Node::Create();
    node->SetActive(false);
    T* effect = node->Add<T>();
    effect->material = Make<Material>(Shader::Find("lightqz/other/trail_add"));
    setUp(*effect);
    node->SetActive(true);
    effect->Start();
    return effect;
}

/// Advances both clocks far enough for every effect to do a full update, and returns a point on a zigzag path.
Vec3 NextStep() {
    static int step = 0;
    Time::Advance(0.05);
    Time::StepFrame();
    GlobalConfig::_UpdateTime();
    ++step;
    return {0.5f * static_cast<float>(std::abs(step % 200 - 100)), 0.1f * static_cast<float>(step % 3), 0};
}

struct PlainTrail {
    void Add(Vec3 point) {
        std::shift_left(points.begin(), points.end(), 1);
        std::shift_left(across.begin(), across.end(), 1);
        across.back() = Normalize(Cross({0, 0, 1}, point - points.back()));
        points.back() = point;
        for (int i = 0; i < kPairs; ++i) {
            const float life = 1 - static_cast<float>(i) / kPairs;
            const float halfWidth = 0.5f * (1 - life * life * (3 - 2 * life));
            normals[2 * i] = normals[2 * i + 1] = points[i];
            tangents[2 * i] = tangents[2 * i + 1] = {across[i].x, across[i].y, across[i].z, halfWidth};
            colors[2 * i] = colors[2 * i + 1] = Lerp(kWhite, kBlack, life);
        }
        MarkAsRead(this);
    }
    std::array<Vec3, kPairs> points, across;
    std::array<Vec3, 2 * kPairs> normals;
    std::array<Vec4, 2 * kPairs> tangents;
    std::array<Color, 2 * kPairs> colors;
};

struct PlainBolt {
    float Next() {
        seed = seed * 6364136223846793005 + 1;
        return static_cast<float>(seed >> 40) / (1 << 24);
    }
    void Randomize(Vec3 direction) {
        for (int i = 0; i < kLines; ++i) {
            rotations[i] = Trs({}, AngleAxis(360 * Next(), direction), {1, 1, 1});
            infos[i] = {20, 1, Next(), Next()};
            vertical[i] = {1, -1, 2, 1 + 9 * Next()};
            sideways[i].x = 2 * Next() - 1;
        }
        MarkAsRead(this);
    }
    uint64_t seed = 1;
    std::array<Mat4, kLines> rotations;
    std::array<Vec4, kLines> infos, vertical, sideways;
};

/// The work of `kSteps` frames, in each of which `update` is called for all the effects.
template <class Effects, class Update>
auto EachFrame(Effects& effects, Update update) {
    return [&effects, update] {
        for (int i = 0; i < kSteps; ++i) {
            const Vec3 point = NextStep();
            for (auto& effect : effects) {
                update(effect, point);
            }
        }
    };
}

}  // namespace

int main() {
    Time::Freeze(1);
    std::vector<TrailBehaviour*> trails;
    std::vector<LightingBoltBehaviour*> bolts;
    for (int i = 0; i < kEffects; ++i) {
        trails.push_back(MakeEffect<TrailBehaviour>([](TrailBehaviour& trail) {
            trail.segementNum = kPairs - 1;
            trail.Time = 10;
            trail.width = AnimationCurve::EaseInOut(0, 1, 1, 0);
            trail.colors.SetColorKeys({{0, kWhite}, {1, kBlack}});
        }));
        bolts.push_back(MakeEffect<LightingBoltBehaviour>([](LightingBoltBehaviour& bolt) {
            bolt.segementNum.assign(kLines, 20);
            bolt.uvSpeed = bolt.height = bolt.randomY = bolt.randomXZ = std::vector(kLines, 1.0f);
            bolt.randomWidth = bolt.randomCenterPos = std::vector(kLines, Vec2{0, 1});
            bolt.randomRotate.assign(kLines, {0, 360});
        }));
    }
    std::vector<PlainTrail> plainTrails(kEffects);
    std::vector<PlainBolt> plainBolts(kEffects);

    const auto moveTrail = [](TrailBehaviour* trail, Vec3 point) {
        trail->Transform().SetPosition(point);
        trail->Update();
    };
    const auto moveBolt = [](LightingBoltBehaviour* bolt, Vec3 point) {
        bolt->destPos = point;
        bolt->Update();
    };
    bool within = WithinRatio("1,000 updates of a trail of 40 segments", 3, EachFrame(trails, moveTrail),
                              EachFrame(plainTrails, [](PlainTrail& trail, Vec3 point) { trail.Add(point); }));
    within &= WithinRatio("1,000 updates of a bolt of 10 lines", 3, EachFrame(bolts, moveBolt),
                          EachFrame(plainBolts, [](PlainBolt& bolt, Vec3 point) { bolt.Randomize(point); }));
    return within ? 0 : 1;
}
