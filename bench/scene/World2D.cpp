// Culling on a crowded 2D map against the same view on a map with a tenth of the entities.

#include "bench/CountedNew.h"
#include "bench/Ratio.h"
#include "scene/world2d/SceneCuller2D.h"
#include "scene/world2d/blocks/QuadTree2D.h"
#include "scene/world2d/blocks/SceneCfg2D.h"
#include "tests/support/PathBlocks.h"
#include "tests/support/SceneWriter2D.h"

using namespace LightQz;

namespace {

/// A map on which 2,000 entities lie around the point (64, 64) and all further ones far from it.
SceneFile2D CrowdedScene2D(int count) {
    constexpr int kNear = 2000;
    SceneFile2D file{.size = 512};
    for (int i = 0; i < count; ++i) {
        const runtime::Vec2 near{static_cast<float>(i % 45) * 2.8f, static_cast<float>(i / 45) * 2.8f};
        const runtime::Vec2 far{160 + static_cast<float>(i % 140) * 2.5f, static_cast<float>(i / 140) * 3.5f};
        file.entities.push_back({.resID = 1, .position = i < kNear ? near : far});
    }
    return file;
}

class CulledScene2D {
public:
    explicit CulledScene2D(int entities) : config_(MapRowOfCells(1, 1)), culler_(config_.m_quadTree->m_root, entities) {
        RuvoStream stream = CrowdedScene2D(entities).Write().Stream();
        config_.Initialize(stream);
    }
    /// The view moves to the right, so entities enter and leave it.
    std::size_t Cull() {
        for (int pass = 0; pass < 20; ++pass) {
            culler_.Culling({20 + 3 * static_cast<float>(pass), 50, 35, 20});
        }
        return culler_.Visible().size();
    }

private:
    SceneCfg2D config_;
    SceneCuller2D culler_;
};

}  // namespace

int main() {
    CulledScene2D large(20000), small(2000);
    const bool fast = WithinRatio(
        "20 culling passes among 20,000 2D entities", 1.5, [&] { return large.Cull(); }, [&] { return small.Cull(); });
    std::printf("  %zu and %zu entities are in view\n", large.Cull(), small.Cull());
    const int allocations = AllocationsOf([&] { large.Cull(); });
    return fast && allocations == 0 && large.Cull() == small.Cull() && small.Cull() > 100 ? 0 : 1;
}
