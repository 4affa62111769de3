// The frames in which a reusable grid of 100,000 entries scrolls, against the same frames with 100 entries. The device
// draws nothing, so that drawing does not hide the difference.

#include "bench/Ratio.h"
#include "bench/TemporaryFolder.h"
#include "runtime/core/Scope.h"
#include "tests/support/ListFixture.h"
#include "ui/widgets/list/MyReusableGrid.h"
#include "ui/widgets/list/MyUIGridItem.h"

using namespace LightQz;
using namespace runtime;

namespace {

constexpr int kLong = 100000, kShort = 100;

class ScrollingGrid : ListFixture {
public:
    ScrollingGrid() {
        Open();
        grid = Bind<MyReusableGrid>(AddScrollView(200, 550));
        grid->cellWidth = grid->cellHeight = 100;
        grid->maxPerLine = 2;
        lua.Run("function LuaCallBackMgr.CallListLoadComplete() end");
        grid->SetItemLoadPath("item");
        FramesUntil([] { return luaBridge::UIResFacade::IsResLoaded("item"); });
        Fill(kLong);
        Material* material = Make<Material>(Shader::Find("Unlit/Transparent Colored"));
        for (const MyUIGridItem* item : grid->GetNode().GetAllBelow<MyUIGridItem>(true)) {
            WgtTools::AddChild_Wgt<QuadWidget>(&item->GetNode())->SetMaterial(material);
        }
    }

    /// Scrolls through 30 rows. Its result fills the grid for the other side, outside the measured time.
    auto ScrollAndThenFill(int nextCount) {
        for (int frame = 0; frame < 100; ++frame) {
            ScrollBy(30);
        }
        return ScopeExit([this, nextCount] { Fill(nextCount); });
    }

private:
    void TestBody() override {}
    void Fill(int count) {
        grid->SetData(count);
        grid->ScrollTo(count / 10);
        Frames();
    }

    MyReusableGrid* grid;
};

}  // namespace

int main() {
    const TemporaryFolder folder;

    ScrollingGrid grid;
    FrameLoop::SetTargetRate(0);
    const bool ok = WithinRatio(
        "100 frames of scrolling 100,000 entries", 1.2, [&] { return grid.ScrollAndThenFill(kShort); },
        [&] { return grid.ScrollAndThenFill(kLong); });
    return ok ? 0 : 1;
}
