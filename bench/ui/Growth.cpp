// How the time of some UI work grows with the amount of content. Each ratio compares four times the content with the
// content, so work that grows with its square comes out at 16. A drag of a saved slider is compared with one that is
// not saved.

#include "bench/Ratio.h"
#include "bench/TemporaryFolder.h"
#include "components/collision/Collider2DQuick.h"
#include "runtime/core/Scope.h"
#include "runtime/input/Input.h"
#include "runtime/text/Font.h"
#include "tests/support/ListFixture.h"
#include "ui/controls/bar/UISlider.h"
#include "ui/controls/toggle/UISavedOption.h"
#include "ui/text/UILabel.h"
#include "ui/text/special/UITextList.h"
#include "ui/widgets/list/MyUIGrid.h"

using namespace LightQz;
using namespace runtime;

namespace {

// Sets up a list, two chats and two sliders on a test fixture, then changes them under the clock.
// The constructor builds everything once, so the timed methods share state and depend on what the
// previous call left. Those that need undoing return a ScopeExit, which restores the state when
// the caller drops it. List and slider work runs whole frames, so their cost is part of the
// measurement.
class Screens : ListFixture {
public:
    Screens() {
        Open();
        list = AddScrollView(200, 550);
        // Replaces the Lua callback with one that sets a flag, which Fill waits for.
        lua.Run("function LuaCallBackMgr.CallListLoadComplete() reported = true end");
        MakeGrid();
        NewInstance("item");  // It keeps the template loaded while the lists are empty.
        chats[0] = AddChat("short", 625);
        chats[1] = AddChat("long", 2500);
        sliders[0] = AddSlider({0, 0, 0});
        sliders[1] = AddSlider({0, 100, 0});
        sliders[1]->GetNode().Add<UISavedOption>();
        Frames(2);
    }

    /// Its result empties the list again, outside the measured time.
    auto FillList(int count) {
        Fill(count);
        return ScopeExit([this] { Empty(); });
    }
    /// Its result fills the list for the other side.
    auto EmptyListAndThenFill(int nextCount) {
        Empty();
        // Each side leaves the amount that the other side empties next, so the two have to take
        // turns.
        return ScopeExit([this, nextCount] {
            if (nextCount > 0) {
                Fill(nextCount);
            }
        });
    }
    void Fill(int count) {
        grid->SetData(luaBridge::CallbackId(0), count);
        // Cleared after SetData, so only a report from the frames that follow ends the wait.
        lua.Run("reported = false");
        FramesUntil([this] { return lua.Eval<bool>("reported"); });
        Frames();
    }
    void Empty() {
        // Emptying replaces the whole grid, so grid must be set anew before anything uses it.
        Destroy(&grid->GetNode());
        MakeGrid();
        Frames();
    }

    // The flag serves as the index: false picks the chat with 625 paragraphs, true the one with
    // 2,500. The counter makes each text different.
    void AddMessage(bool toLongChat) { chats[toLongChat]->Add("金币 Gold " + std::to_string(++messages)); }

    /// Its result lifts the finger.
    auto DragSlider(bool isSaved) {
        const auto touch = [isSaved](TouchPhase phase, float x) {
            // The touch is aimed at the slider's height: the saved one lies 100 above the other,
            // hence 460 and 360.
            Input::ReportTouch(0, phase, {640 + x, isSaved ? 460.0f : 360.0f});
            Frames();
        };
        touch(TouchPhase::Began, -100);
        for (int step = 0; step < 100; ++step) {
            touch(TouchPhase::Moved, static_cast<float>(step));
        }
        // Holds a copy of touch, which has its own copy of isSaved, so it still works after this
        // method has returned.
        return ScopeExit([touch] { touch(TouchPhase::Ended, 100); });
    }
    bool SlidersMove() {
        { const auto release = DragSlider(true); }
        { const auto release = DragSlider(false); }
        return sliders[0]->Value() > 0.5f && sliders[0]->Value() == sliders[1]->Value();
    }

private:
    // Defined so that Screens can be created directly, without being run as a test.
    void TestBody() override {}

    void MakeGrid() {
        grid = WgtTools::AddChild_Wgt<MyUIGrid>(list);
        grid->cellWidth = grid->cellHeight = 100;
        grid->maxPerLine = 2;
        grid->SetitemLoadPath("item");
    }
    UITextList* AddChat(const char* name, int paragraphs) {
        auto* chat = WgtTools::AddChild_Wgt<UITextList>(instance.Get());
        chat->GetNode().SetName(name);
        chat->paragraphHistory = paragraphs;
        auto* label = WgtTools::AddChild_Wgt<UILabel>(&chat->GetNode());
        label->SetDimensions(300, 200);
        label->SettrueTypeFont(Font::Load("DejaVu Sans"));
        Frames(2);
        // Fills the history to its limit beforehand, so the timed messages meet a full one.
        for (int i = 0; i < paragraphs; ++i) {
            chat->Add("Message " + std::to_string(i));
        }
        return chat;
    }
    UISlider* AddSlider(Vec3 position) {
        auto* slider = WgtTools::AddChild_Wgt<UISlider>(instance.Get());
        slider->Transform().SetLocalPosition(position);
        auto* bar = WgtTools::AddChild_Wgt<UIWidget>(&slider->GetNode());
        bar->SetDimensions(400, 40);
        bar->GetNode().Add<BoxCollider2DQuick>();
        WgtTools::UpdateWidgetCollider(&bar->GetNode());
        slider->SetforegroundWidget(bar);
        slider->SetbackgroundWidget(bar);
        return slider;
    }

    Node* list;
    MyUIGrid* grid = nullptr;
    UITextList* chats[2];
    UISlider* sliders[2];
    int messages = 0;
};

}  // namespace

int main() {
    // Declared before the screens, so it is destroyed after them.
    const TemporaryFolder folder;
    Screens screens;
    FrameLoop::SetTargetRate(0);
    constexpr int kLong = 10000, kShort = kLong / 4;
    // For four times the content, linear work comes out near 4 and quadratic work at 16. A limit
    // of 6 separates them and leaves room for noise.
    constexpr double kLinear = 6;
    bool ok = WithinRatio(
        "filling a list of 10,000 items", kLinear, [&] { return screens.FillList(kLong); },
        [&] { return screens.FillList(kShort); });
    // The first side expects 10,000 items and leaves 2,500 for the second, which leaves 10,000
    // again.
    screens.Fill(kLong);
    ok &= WithinRatio(
        "emptying a list of 10,000 items", kLinear, [&] { return screens.EmptyListAndThenFill(kShort); },
        [&] { return screens.EmptyListAndThenFill(kLong); });
    ok &= WithinRatio(
        "a message in a history of 2,500", 1.5, [&] { screens.AddMessage(true); }, [&] { screens.AddMessage(false); });
    ok &= screens.SlidersMove() &&
          WithinRatio(
              "100 steps of a slider whose value is saved", 1.5, [&] { return screens.DragSlider(true); },
              [&] { return screens.DragSlider(false); });
    return ok ? 0 : 1;
}
