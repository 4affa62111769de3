// The registry's frame with 500 walking displays, against a loop that moves as many transforms and makes as many
// virtual calls; and creating a display from the cache of dead objects, against creating it for the first time.

#include <cstdio>
#include <memory>
#include <vector>

#include "bench/CountedNew.h"
#include "bench/Ratio.h"
#include "bench/TemporaryFolder.h"
#include "runtime/core/Scope.h"
#include "tests/support/ObjectFixture.h"

using namespace LightQz;
using namespace runtime;

namespace {

constexpr int kWalkers = 500;
// For each display, the registry's frame makes two virtual calls into the display, nine into its features and two into
// its body, which makes three more to walk.
constexpr int kCallsPerWalker = 16;

struct Step {
    virtual ~Step() = default;
    virtual void Update(float seconds) = 0;
};
template <int kKind>  // Several kinds keep the compiler from resolving the calls.
struct IdleStep : Step {
    void Update(float seconds) override { elapsed += seconds * kKind; }
    float elapsed = 0;
};
struct MovingStep : Step {
    void Update(float seconds) override { transform.SetLocalPosition(transform.LocalPosition() + Vec3{seconds, 0, 0}); }
    Transform& transform = Node::Create()->Transform();
};

class DisplayBench : ObjectFixture {
public:
    DisplayBench() {
        // A character has a skeleton of 60 bones.
        TemplateSection character = Figure({1, 1, 1, 1});
        while (character.bones.size() < 60) {
            const auto count = static_cast<int>(character.bones.size());
            character.bones.push_back({"bone" + std::to_string(count), count / 2});
        }
        AddTemplate(kCharacter, "character", "model", character);
        Start();
        AddDisplayRow(kCharacterDisplay, kCharacter)._nAnimTree = 1;
        FrameLoop::SetTargetRate(0);
    }

    bool MeasureWalking() {
        const runtime::ScopedAssign limit(EngineQualitySet::s_MaxShowComplexObjectNums, kWalkers);
        std::vector<std::unique_ptr<Step>> steps;
        for (int i = 0; i < kWalkers; ++i) {
            const Vec3 farAway[] = {{1e6f, 0, 0}};
            ReadyDisplay().GotoPath(farAway, 1, 0.1f);
            steps.push_back(std::make_unique<MovingStep>());
            for (int call = 1; call < kCallsPerWalker; ++call) {
                steps.push_back(call % 2 == 0 ? std::unique_ptr<Step>(new IdleStep<1>)
                                              : std::make_unique<IdleStep<2>>());
            }
        }
        Frames(10);

        const auto frame = [] { Registry().SingletonUpdate(1, 0.02f); };
        const bool fast = WithinRatio("a frame of 500 walking displays", 3, frame, [&steps] {
            for (const auto& step : steps) {
                step->Update(0.02f);
            }
        });
        const int allocations = AllocationsOf(frame);
        std::printf("allocations in that frame: %d\n", allocations);
        const bool ok = fast && allocations == 0;
        Registry().ForEachDisplay(
            [](DisplayObjectQz& walker) { Registry().DeleteDisplayObject(walker.GetDisplayHandle()); });
        FramesUntil([] { return Registry().WaitingDisplayNums() == 0; });
        return ok;
    }

    /// The template is loaded in both cases. Each deletes its display outside the measured time, and leaves the cache
    /// as the other one needs it.
    bool MeasureCreation() {
        const auto loaded = Load(kCharacter);
        const auto create = [](bool keepBody) {
            DisplayObjectQz& display = *Registry().GetDisplayObject(CreateDisplay(kCharacterDisplay));
            while (!display.IsShowing()) {
                ObjectWrapper::ResetInitNum();
                Registry().SingletonUpdate(1, 0.02f);
            }
            return ScopeExit([&display, keepBody] {
                display.m_dirty = !keepBody;
                Registry().DeleteDisplayObject(display.GetDisplayHandle());
                Frames();
            });
        };
        create(true);
        return WithinRatio(
            "creating a display from the cache", 0.25, [&] { return create(false); }, [&] { return create(true); });
    }

private:
    static constexpr int kCharacter = 20000010, kCharacterDisplay = 10;

    void TestBody() override {}
};

}  // namespace

int main() {
    const TemporaryFolder folder;

    DisplayBench bench;
    const bool creation = bench.MeasureCreation();
    const bool walking = bench.MeasureWalking();
    return creation && walking ? 0 : 1;
}
