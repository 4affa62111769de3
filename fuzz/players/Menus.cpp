/*
 * Plays random input on the client's menus and checks them against a model that follows the same
 * steps. An act takes the squares the model expects on screen, picks points on them, sends
 * touches, keys or script actions to the runtime, and then applies the same step to the model.
 * What the scripts report is read by Hear(), which either collects it for comparison or lets the
 * model take it over. Compare() waits for the UI to rest and then holds picture, field texts and
 * script messages against the model. The usual order is Settle(), Hear(), Learn(): late messages
 * must arrive before they are read, and they can change the model that Learn() uses.
 */
#include <ranges>
#include <sstream>

#include "app/startup/FirstMeet.h"
#include "fuzz/players/Player.h"
#include "fuzz/players/menus/Model.h"
#include "runtime/input/Input.h"

namespace menus {

class MenusPlayer : public Player {
protected:
    // The device takes ownership of the screen, so the raw pointer is fetched before the move;
    // afterwards `screen` is null.
    MenusPlayer() {
        auto screen = std::make_unique<SquareScreen>();
        screen_ = screen.get();
        runtime::GraphicsDevice::Install(std::move(screen));
    }
    // Quits before the device is removed, so that the client still has its screen while it shuts
    // down.
    ~MenusPlayer() override {
        Quit();
        runtime::GraphicsDevice::Install(nullptr);
    }

    void Begin() override {
        // The model draws its random numbers through the player's Below(), so both share one
        // sequence. It must exist before the calls below, which dereference it.
        model_.emplace([this](int limit) { return Below(limit); });
        usesMouse_ = Below(2) == 0;
        Forget();
        SetScreenSize(1280, 720);
        Bake(model_->Content());
        Start();
        RunUntil(&ZUroz::Global::HasEnterSelectServer);
        Settle();
        // Takes in what the scripts reported during the start, so that the first act begins with a
        // model that is up to date.
        Hear();
    }

    // The bounds add up, so the share of an act is the difference to the bound before it. Hurry()
    // has 25 - 5 = 20 of 100, Drag() 38 - 25 = 13, and Tap() gets the remaining 38. A changed
    // bound also changes the share of the next act.
    void Act() override {
        const int choice = Below(100);
        if (choice < 3) {
            Resize();
            Settle();
        } else if (choice < 4) {
            RestartScripts();
        } else if (choice < 5) {
            Sleep();
        } else if (choice < 25) {
            Hurry();
        } else if (choice < 38) {
            Drag();
        } else if (choice < 45) {
            Type();
        } else if (choice < 49) {
            TapWithTwoFingers();
        } else if (choice < 55) {
            Scroll();
        } else if (choice < 62) {
            Refill();
        } else {
            Tap();
        }
    }

    void Compare() override {
        Settle();
        Hear();
        EXPECT_EQ(Learn(), "");
        std::vector<Square> wanted = model_->Drawn();
        // Hover() edits `wanted`, because a button under the mouse looks different. It must
        // therefore run before the picture is taken.
        Hover(wanted);
        const std::vector<Square> seen = Look();
        // The arguments are swapped so that either side is searched for in the other. A large
        // square that is missing or misplaced on one side adds a text with its area, which makes
        // the two texts differ.
        EXPECT_EQ(ToText(seen, wanted), ToText(wanted, seen)) << "The numbers of the squares from back to front.";
        for (const Window* window : model_->ShownWindows()) {
            for (const auto& control : window->controls) {
                if (const auto* field = dynamic_cast<Field*>(control.get())) {
                    const auto shown = Eval<std::string>("Menus.TextOf(" + std::to_string(field->number) + ")");
                    // The hint disappears while the field is selected.
                    EXPECT_EQ(shown == "empty" ? "" : shown, field->text);
                }
            }
        }
        CompareTold();
    }

private:
    /// No window reaches this point.
    static constexpr Vec2 kNowhere{2, 2};

    /// The size of a unit of the UI in pixels.
    float Unit() const { return Picture(model_->screen).ToScreen({0, 0, 1, 1}).width; }

    // Compares the four edges instead of position and size. With a unit of 0.5 pixels an edge may
    // be off by less than 1.5 pixels, that of a thumb by less than 4.5. The relation is not
    // transitive, so it cannot serve for sorting or for removing duplicates.
    bool IsSame(const Square& a, const Square& b) const {
        // The UI moves some of its parts to whole units. The thumb of a scroll bar may move further than its list.
        const float most = (1 + Unit()) * (a.part == List::kThumb ? 3 : 1);
        const auto isNear = [most](float x, float y) { return std::abs(x - y) < most; };
        return a.number == b.number && a.part == b.part && isNear(a.area.x, b.area.x) && isNear(a.area.y, b.area.y) &&
               isNear(a.area.Right(), b.area.Right()) && isNear(a.area.Top(), b.area.Top());
    }
    /// The numbers of the squares, and the areas of those that are not the same among `others`.
    std::string ToText(std::vector<Square> squares, const std::vector<Square>& others) const {
        // The items of a list do not overlap, and have no order.
        for (auto first = squares.begin(); first != squares.end();) {
            const auto last =
                std::find_if(first, squares.end(), [&](const Square& next) { return next.number != first->number; });
            // Sorts within a run of neighbours with the same number, so the order of different
            // controls still counts. Parts 7.2, 7.1, 8.0, 7.0 become 7.1, 7.2, 8.0, 7.0. The sort
            // is stable, so squares with equal parts keep their order from back to front.
            std::stable_sort(first, last, [](const Square& a, const Square& b) { return a.part < b.part; });
            first = last;
        }
        std::string text;
        for (const Square& square : squares) {
            const bool isSame = std::ranges::any_of(others, [&](const Square& other) { return IsSame(square, other); });
            // An unmatched square that is not large is dropped, since a small remainder at an edge
            // may be present on one side alone.
            if (!isSame && !IsLarge(square.area)) {
                continue;
            }
            text += std::to_string(square.number) + "." + std::to_string(square.part) +
                    (isSame ? "" : " at " + runtime::ToText(square.area)) + "\n";
        }
        return text;
    }

    // What the scripts are told.
    /// Reads what has happened since the last call. Unless `isExact`, the model takes it over without comparing it.
    void Hear(bool isExact = true) {
        for (const std::string& line : Eval<std::vector<std::string>>("Menus.Take()")) {
            std::istringstream words(line);
            std::string word, event;
            int number = 0, value = 0;
            if (std::isdigit(line[0])) {
                // The blanks are skipped here so that getline() yields the event without a leading
                // space but with the spaces inside it.
                words >> number >> std::ws;
                std::getline(words, event);
                // An event the control regards as late is left out of the comparison, as the model
                // has no matching entry for it.
                if (isExact && model_->Controls().at(number)->IsLate(event)) {
                    continue;
                }
                heard_.push_back(line);
                if (!isExact) {
                    model_->Controls().at(number)->Hear(event);
                }
            } else if (line.starts_with("value")) {
                words >> word >> number >> std::ws;
                std::getline(words, event);
                Control& control = *model_->Controls().at(number);
                if (isExact) {
                    EXPECT_TRUE(control.IsValue(event)) << number << " told the value " << event;
                    // The model notes which controls owe a value. Telling one settles the debt,
                    // and CompareTold() fails if a number is left in the set.
                    model_->told.changed.erase(number);
                } else {
                    control.Hear(event);
                }
            } else if (line.starts_with("closed") || line.starts_with("tapped")) {
                heard_.push_back(line);
                // In exact mode Touch() has already cleared `awaitsTap` when the finger was
                // lifted. After a hurried phase the model has to learn from the script that the
                // tap has happened.
                model_->awaitsTap = line[0] == 't' && !isExact ? 0 : model_->awaitsTap;
            } else {
                // The model repeats what the script says it did. A number or value that is missing
                // from the line stays 0.
                words >> word >> number >> value;
                model_->Do(word, number, value);
            }
        }
    }
    /// No frame may show a window anywhere else than before or after a change.
    void CompareFrames(const std::vector<Square>& before, const std::vector<Square>& after, int touched) {
        for (const Square& seen : screen_->recorded) {
            const auto isSeen = [&](const Square& square) { return IsSame(square, seen); };
            // The touched control and lists are exempt, as are parts other than 0 and squares of
            // which no large piece is on the screen.
            const bool isPlain = IsLarge(Intersection(seen.area, ScreenArea())) && seen.part == 0 &&
                                 seen.number != touched && dynamic_cast<List*>(model_->Find(seen)) == nullptr;
            if (isPlain && std::ranges::none_of(before, isSeen) && std::ranges::none_of(after, isSeen)) {
                ADD_FAILURE() << seen.number << " flashes at " << runtime::ToText(seen.area);
                return;
            }
        }
    }
    // Expects that Hear() has run, or events the model foresaw would seem to be missing. Both
    // sides are emptied afterwards, so the next comparison starts from nothing.
    void CompareTold() {
        EXPECT_EQ(heard_, model_->told.events) << "The left side is what the script was told.";
        EXPECT_EQ(model_->told.changed, std::set<int>{}) << "have told no value.";
        EXPECT_EQ(Errors(), std::vector<std::string>{});
        Forget();
        log.Clear();
    }

    // Empties both sides together, as one alone would make the next comparison fail. `awaitsTap`
    // is not part of `told`, so a tap that is still awaited survives this.
    void Forget() {
        model_->told = {};
        heard_.clear();
    }

    // The player.
    std::vector<Square> Look() {
        screen_->squares.clear();
        screen_->isWatching = true;
        RunFrames(1);
        screen_->isWatching = false;
        return screen_->squares;
    }
    /// Lets the model learn from what is drawn. Returns what is wrong with that.
    std::string Learn() {
        const std::vector<Square> seen = Look();
        const Picture picture(model_->screen);
        std::string faults;
        for (const Window* window : model_->ShownWindows()) {
            for (const auto& control : window->controls) {
                faults += control->Learn(seen, picture, model_->CenterOf(*window));
            }
        }
        return faults;
    }
    /// Waits until everything has loaded and nothing moves any more.
    void Settle() {
        RunUntilLua("Menus.loads == 0");
        RunFrames(16);
        constexpr int kMostLooks = 200;
        const int longestPause = model_->LongestPause();
        int pause = 3;
        std::vector<Square> before;
        for (int looks = 0; looks < kMostLooks; ++looks) {
            std::vector<Square> now = Look();
            // exchange() runs only when the pictures match and hands back the pause that has just
            // been waited, not the new one. After a mismatch the pause stays as it is.
            if (now == before && std::exchange(pause, longestPause) == longestPause) {
                return;
            }
            before = std::move(now);
            RunFrames(pause);
        }
        ADD_FAILURE() << "It never comes to rest.";
    }

    Rect ScreenArea() const { return {0, 0, screen_->ScreenSize().x, screen_->ScreenSize().y}; }
    // One time in eight the point may be anywhere, otherwise it lies on a square at half its
    // height. For x = 100 and a width of 200 it falls between 120 and 280, in steps of 20.
    // `squares` must not be empty.
    Vec2 AnyPointOn(const std::vector<Square>& squares) {
        if (Below(8) == 0) {
            return AnyPoint();
        }
        const Rect area = squares[Below(static_cast<int>(squares.size()))].area;
        return {area.x + area.width * static_cast<float>(1 + Below(9)) / 10, area.Center().y};
    }
    /// What a finger touches at the point. Nothing if that depends on a few pixels.
    std::optional<Square> Touched(const std::vector<Square>& squares, Vec2 point) const {
        if (!ScreenArea().Contains(point)) {
            return std::nullopt;
        }
        // While the model awaits a tap, the next touch is taken by that and reaches no control.
        if (model_->awaitsTap != 0) {
            return Square{};
        }
        constexpr float kNear = 8;
        // Goes from front to back and stops at the first solid square that decides. One from x =
        // 100 to 150 is hit between 108 and 142, and the point is unclear from 92 to 108 and from
        // 142 to 158. Squares that are not solid let the search pass on.
        for (const Square& square : std::views::reverse(squares)) {
            const Rect& area = square.area;
            const Rect outer{area.x - kNear, area.y - kNear, area.width + 2 * kNear, area.height + 2 * kNear};
            const Rect inner{area.x + kNear, area.y + kNear, area.width - 2 * kNear, area.height - 2 * kNear};
            if (square.isSolid && inner.Contains(point)) {
                return square;
            }
            if (square.isSolid && outer.Contains(point)) {
                return std::nullopt;
            }
        }
        return Square{};
    }
    /// On a desktop, the mouse takes the place of the first finger.
    void Report(int finger, runtime::TouchPhase phase, Vec2 point) {
        using runtime::Input;
        if (phase == runtime::TouchPhase::Began) {
            pressed_[finger] = point;
        } else if (phase == runtime::TouchPhase::Ended && pressed_[finger] == point) {
            model_->Click(point);
        }
        if (finger != 0 || !usesMouse_) {
            Input::ReportTouch(finger, phase, point);
            return;
        }
        // The position goes first, so that the button changes at the new place. A mouse has no
        // canceled phase, so an interruption stands in for it.
        Input::ReportMouse(point);
        if (phase == runtime::TouchPhase::Canceled) {
            Input::ReportInterruption();
        } else if (phase != runtime::TouchPhase::Moved) {
            Input::ReportKey(runtime::Key::Mouse0, phase == runtime::TouchPhase::Began);
        }
    }
    /// Moves the mouse to some control. A button shows that.
    void Hover(std::vector<Square>& squares) {
        const Vec2 point = AnyPointOn(squares);
        const std::optional<Square> touched = Touched(squares, point);
        if (!usesMouse_) {
            return;
        }
        Step("hover over " + runtime::ToText(touched ? point : kNowhere));
        runtime::Input::ReportMouse(kNowhere);  // A mouse that does not move is not noticed after a restart.
        RunFrames(2);
        runtime::Input::ReportMouse(touched ? point : kNowhere);
        RunFrames(15);
        for (Square& square : squares) {
            // Only a button in its normal state changes its look; one that shows another part
            // keeps it.
            if (touched && square.number == touched->number && square.part == Button::kNormal &&
                dynamic_cast<Button*>(model_->Find(square)) != nullptr) {
                square.part = Button::kHovered;
            }
        }
    }
    // Acts as the first finger. Lifting it ends an awaited tap, so "tapped" enters the expected
    // events here, ahead of what the caller adds for the control.
    void Touch(runtime::TouchPhase phase, Vec2 point) {
        if (usesMouse_ && phase == runtime::TouchPhase::Began) {  // A mouse is at the place before it presses.
            runtime::Input::ReportMouse(point);
            RunFrames(1);
        }
        Report(0, phase, point);
        if (phase == runtime::TouchPhase::Ended && model_->awaitsTap != 0) {
            model_->told.events.push_back("tapped " + std::to_string(std::exchange(model_->awaitsTap, 0)));
        }
    }

    void SetScreenSize(int width, int height) {
        screen_->SetScreenSize(width, height, false);
        // The size is read back from the screen, so that both sides compute with the same value.
        model_->screen = screen_->ScreenSize();
    }
    void Resize() {
        // On a screen of odd size, what is anchored to its edges is moved by about a pixel.
        const int width = 400 + 2 * Below(800), height = 300 + 2 * Below(450);
        Step("resize to " + std::to_string(width) + "x" + std::to_string(height));
        // Unit() depends on the screen size, so the old value must be taken before the change.
        const float oldUnit = Unit();
        SetScreenSize(width, height);
        for (const auto& [number, control] : model_->Controls()) {
            // A pixel of the smaller screen was several units, so its positions are not exact enough.
            if (dynamic_cast<List*>(control) != nullptr && Unit() > oldUnit) {
                control->Forget();
            }
        }
    }

    // Sends a tap to the client first and to the model after it. A point on no control is tapped
    // as well, and then the model expects no event from a control. Unclear points are skipped,
    // because the model could not say what follows.
    void Tap() {
        const std::vector<Square> squares = model_->Drawn();
        const Vec2 point = AnyPointOn(squares);
        const std::optional<Square> touched = Touched(squares, point);
        if (!touched) {
            return;
        }
        Control* control = model_->Find(*touched);
        if (control != nullptr && !control->IsSure(model_->InWindow(point, *control))) {
            return;
        }
        Step("tap " + runtime::ToText(point) + ", on " + std::to_string(touched->number));
        // Must be read before the touch, since the tap itself can bring the bands out. The frames
        // are compared only if they are in at both times.
        const bool wereBandsOut = model_->AreBandsOut();
        screen_->recorded.clear();
        screen_->isRecording = dynamic_cast<Button*>(control) != nullptr;
        Touch(runtime::TouchPhase::Began, point);
        RunFrames(Below(3));
        Touch(runtime::TouchPhase::Ended, point);
        RunFrames(6);
        if (control != nullptr) {
            control->Tap(touched->part, model_->InWindow(point, *control), model_->told);
            if (auto* popup = dynamic_cast<Popup*>(control)) {
                // The list that the tap opened has to be dealt with before anything waits or
                // compares, as the model does not draw it.
                Choose(*popup);
            }
            if (control->TakesTime()) {
                Settle();
            }
        }
        Hear();
        if (control != nullptr && control->TakesTime()) {
            EXPECT_EQ(Learn(), "");
        }
        // exchange() stands first so that recording ends in any case, even if the frames are not
        // compared. `squares` is the state before the tap, Drawn() the one after it.
        if (std::exchange(screen_->isRecording, false) && !wereBandsOut && !model_->AreBandsOut()) {
            CompareFrames(squares, model_->Drawn(), touched->number);
        }
    }

    /// Taps an item of the list that has just opened, or elsewhere.
    void Choose(Popup& popup) {
        RunFrames(15);
        const std::string item = std::to_string(Below(Popup::kItems));
        const runtime::Ref<runtime::Node> label = runtime::Node::Find("Drop-down List/" + item);
        // A failed assertion leaves this method only; Tap() goes on after it.
        ASSERT_NE(label, nullptr) << "The list of " << popup.number << " does not open.";
        const runtime::Vec3 corner = LightQz::UICamera::mainCamera()->WorldToScreen(label->Transform().Position());
        const Rect unit = Picture(model_->screen).ToScreen({0, 0, 1, 1});
        // The point lies 8 units to the right of the label's position and 12 below it. With a unit
        // of 0.5 pixels, a label at (400, 300) is touched at (404, 294).
        const Vec2 place{corner.x + 8 * unit.width, corner.y - 12 * unit.height};
        // A window that has slid out takes the list along.
        const bool isChosen = Below(4) != 0 && ScreenArea().Contains(place);
        const Vec2 point = isChosen ? place : kNowhere;
        Step((isChosen ? "choose " + item : "choose nothing") + " at " + runtime::ToText(point));
        Touch(runtime::TouchPhase::Began, point);
        Touch(runtime::TouchPhase::Ended, point);
        RunFrames(20);
        // A tap on kNowhere closes the list without a choice, so the model is told nothing.
        if (isChosen) {
            popup.Choose(item, model_->told);
        }
    }

    void Drag() {
        const std::vector<Square> squares = model_->Drawn();
        const Vec2 start = AnyPointOn(squares), end = AnyPointOn(squares);
        const std::optional<Square> from = Touched(squares, start), onto = Touched(squares, end);
        // Short drags are skipped. From 60 pixels on, start and end surely differ, so Report()
        // does not take the drag for a click.
        if (!from || !onto || Length(end - start) < 60) {
            return;
        }
        Control* control = model_->Find(*from);
        if (control != nullptr &&
            !(control->IsSure(model_->InWindow(start, *control)) && control->IsSure(model_->InWindow(end, *control)))) {
            return;
        }
        Step("drag " + runtime::ToText(start) + ", on " + std::to_string(from->number) + ", to " +
             runtime::ToText(end) + ", on " + std::to_string(onto->number));
        Touch(runtime::TouchPhase::Began, start);
        const auto* list = dynamic_cast<List*>(control);
        // In half of the drags on a list that is not fixed, the script changes the list under the
        // finger.
        const bool isRefilled = list != nullptr && !list->IsFixed() && Below(2) == 0;
        const int moves = 1 + Below(5);
        for (int i = 1; i <= moves; ++i) {
            RunFrames(1 + Below(3));
            if (isRefilled && Below(3) == 0) {
                Run(model_->AnyAction(*list));
            }
            // The way is cut into equal steps, and the last one lands on `end`. From x = 100 to
            // 300 in 4 moves the finger passes 150, 200, 250 and 300.
            Touch(runtime::TouchPhase::Moved,
                  start + (end - start) * (static_cast<float>(i) / static_cast<float>(moves)));
        }
        RunFrames(1 + Below(10));
        Touch(runtime::TouchPhase::Ended, end);
        RunFrames(6);
        if (isRefilled && Below(2) == 0) {
            Run(model_->AnyAction(*list));
        }
        if (control != nullptr) {
            // The model gets the whole drag at once, after the finger is up; the moves in between
            // are not passed on to it.
            control->Drag(from->part, model_->InWindow(start, *control), model_->InWindow(end, *control),
                          model_->Find(*onto), model_->told);
        }
        Settle();
        Hear();
        // Where the list stops depends on when the changes fell into the drag, which the model
        // does not follow. It forgets the list, and Learn() then works from the picture.
        if (isRefilled) {
            control->Forget();
        }
        EXPECT_EQ(Learn(), "");
    }

    /// The script changes a list several times, perhaps while that still moves.
    void Refill() {
        std::vector<const List*> lists;
        for (const Window* window : model_->ShownWindows()) {
            for (const auto& control : window->controls) {
                if (const auto* list = dynamic_cast<List*>(control.get()); list != nullptr && !list->IsFixed()) {
                    lists.push_back(list);
                }
            }
        }
        if (lists.empty()) {
            return;
        }
        const List& list = *lists[Below(static_cast<int>(lists.size()))];
        for (int count = 1 + Below(8); count > 0; --count) {
            Run(model_->AnyAction(list));
            // Two times in three at most 2 frames pass, so changes can fall into the same frame or
            // into a movement. Otherwise it is up to 19.
            RunFrames(Below(3) == 0 ? Below(20) : Below(3));
        }
        Settle();
        Hear();
        EXPECT_EQ(Learn(), "");
    }
    // Sends the action to the script and leaves the model alone. The model catches up when Hear()
    // passes the reported actions to Do(), so callers must get there before they compare.
    void Run(const Action& action) {
        const std::string arguments = std::to_string(action.target) + ", " + std::to_string(action.value);
        Step("the script does " + action.name + " " + arguments);
        RunLua("Menus.act('" + action.name + "', " + arguments + ")");
    }

    // Types into at most one field. Each field that can be touched is passed over one time in
    // three, so a call may also do nothing.
    void Type() {
        static constexpr const char* kTexts[] = {"a", "-12", "4x", "lamp", " ", "0", "灯湖", "😀"};
        const std::vector<Square> squares = model_->Drawn();
        for (const Square& square : squares) {
            auto* field = dynamic_cast<Field*>(model_->Find(square));
            // The point is 8% of the width away from the right end, 24 pixels for a field of 300.
            // Below a width of 100 that is less than the 8 pixels Touched() asks for, so such a
            // narrow field is skipped.
            const Vec2 point{square.area.Right() - square.area.width * 0.08f, square.area.Center().y};
            const std::optional<Square> touched = Touched(squares, point);
            if (field == nullptr || !touched || *touched != square || Below(3) == 0) {
                continue;
            }
            const std::string text = kTexts[Below(8)];
            Step("type '" + text + "' into " + std::to_string(field->number));
            Touch(runtime::TouchPhase::Began, point);
            Touch(runtime::TouchPhase::Ended, point);
            RunFrames(6);
            if (Below(3) == 0) {  // with an input method
                // The unfinished input is not passed to the model, so it must leave no trace in
                // the text of the field.
                runtime::Input::ReportComposing("deng");
                RunFrames(1 + Below(5));
                runtime::Input::ReportComposing("");
            }
            runtime::Input::ReportText(text);
            RunFrames(2);
            field->Type(text, model_->told);
            for (int erased = Below(3); erased > 0; --erased) {
                runtime::Input::ReportKey(runtime::Key::Backspace, true);
                runtime::Input::ReportKey(runtime::Key::Backspace, false);
                RunFrames(2);
                field->Erase(model_->told);
            }
            if (Below(2) == 0) {
                runtime::Input::ReportKey(runtime::Key::Return, true);
                runtime::Input::ReportKey(runtime::Key::Return, false);
                // The event carries the text as it is after the erasing, so this has to follow the
                // loop above.
                model_->told.Add(field->number, "submit " + field->text);
            }
            RunFrames(6);
            Hear();
            return;
        }
    }

    /// Holds a finger on one control while another one taps elsewhere.
    void TapWithTwoFingers() {
        const std::vector<Square> squares = model_->Drawn();
        const Vec2 points[] = {AnyPointOn(squares), AnyPointOn(squares)};
        Button* buttons[2] = {};
        for (int i = 0; i < 2; ++i) {
            const std::optional<Square> touched = Touched(squares, points[i]);
            // A point that is unclear or not on a button gives null, and the act is dropped below.
            buttons[i] = touched ? dynamic_cast<Button*>(model_->Find(*touched)) : nullptr;
        }
        // What the first click does could cancel the second.
        const int first = Below(2), second = 1 - first;
        if (buttons[0] == nullptr || buttons[1] == nullptr || buttons[0] == buttons[1] ||
            !buttons[first]->action.name.empty()) {
            return;
        }
        Step("hold " + std::to_string(buttons[0]->number) + " and " + std::to_string(buttons[1]->number));
        // Finger 0 always goes down first, but the lifting starts with `first`. So either finger
        // can be the one that is held longer.
        for (int i = 0; i < 2; ++i) {
            Report(i, runtime::TouchPhase::Began, points[i]);
            RunFrames(1 + Below(5));
        }
        for (const int i : {first, second}) {
            Report(i, runtime::TouchPhase::Ended, points[i]);
            RunFrames(1 + Below(5));
            buttons[i]->Tap(0, {}, model_->told);
        }
        RunFrames(6);
        Settle();
        Hear();
    }

    /// The client stands still for some minutes, as on a phone in a pocket.
    void Sleep() {
        // One time in four the sleep lasts up to 300 seconds, otherwise up to 10. The model is not
        // told of it, so nothing is expected to change.
        const int seconds = 1 + Below(Below(4) == 0 ? 300 : 10);
        Step("sleep for " + std::to_string(seconds) + " seconds");
        runtime::LifeCycle::Pause(true);
        runtime::Time::Advance(seconds);
        RunFrames(1);
        runtime::LifeCycle::Pause(false);
        if (Below(2) == 0) {
            runtime::FrameLoop::ReportLowMemory();
        }
        Settle();
        Hear();
    }

    void RestartScripts() {
        // Compares before the restart, so that a difference from earlier steps is not blamed on
        // it.
        CompareTold();
        Step("restart the scripts");
        RunLua("luaBridge.EngineBridge.CommonBridge.ReloadProcess(false)");
        // The flag must be seen to fall before it rises. Waiting for true alone could end at once
        // on the value from before the restart.
        RunUntil([] { return !ZUroz::FirstMeet::IsDestory; });
        RunUntil([] { return ZUroz::FirstMeet::IsDestory; });
        model_->Restart();
        Settle();
        Hear();
    }

    /// Does several things without waiting for their effects. The model only follows what the script does.
    void Hurry() {
        CompareTold();
        const std::vector<Square> squares = model_->Drawn();
        // Holds the fingers that are down, with their last positions. lift() needs its finger to
        // be in here.
        std::map<int, Vec2> fingers;
        const auto lift = [&](int finger) {
            const bool isCanceled = Below(8) == 0;
            Step("finger " + std::to_string(finger) + (isCanceled ? " is canceled" : " is lifted"));
            Report(finger, isCanceled ? runtime::TouchPhase::Canceled : runtime::TouchPhase::Ended, fingers[finger]);
            fingers.erase(finger);
        };
        for (int count = 4 + Below(20); count > 0; --count) {
            const int choice = Below(100);
            // A choice below 75 concerns the finger: one that is up goes down, one that is down is
            // lifted below 45 and moved from there on. At 98 and 99 nothing but frames passes.
            if (const int finger = Below(4) == 0 ? 1 : 0; choice < 75 && !fingers.contains(finger)) {
                fingers[finger] = AnyPointOn(squares);
                Step("finger " + std::to_string(finger) + " touches " + runtime::ToText(fingers[finger]));
                Report(finger, runtime::TouchPhase::Began, fingers[finger]);
            } else if (choice < 45) {
                lift(finger);
            } else if (choice < 75) {
                // Half of the moves jump to a new point, the others shift the finger by up to 30
                // pixels on each axis.
                fingers[finger] = Below(2) == 0 ? AnyPointOn(squares)
                                                : fingers[finger] + Vec2{static_cast<float>(Below(61) - 30),
                                                                         static_cast<float>(Below(61) - 30)};
                Step("finger " + std::to_string(finger) + " moves to " + runtime::ToText(fingers[finger]));
                Report(finger, runtime::TouchPhase::Moved, fingers[finger]);
            } else if (choice < 87) {
                const Action action = model_->AnyAction();
                if (action.name.empty()) {
                    continue;
                }
                Run(action);
            } else if (choice < 92) {
                Step("type");
                runtime::Input::ReportText("5");
            } else if (choice < 95) {
                Resize();
            } else if (choice < 98) {
                Step("the client loses the focus");
                VisitBackground();
            }
            RunFrames(Below(3) == 0 ? Below(20) : Below(3));
        }
        // No finger may stay down, or it would disturb the next act.
        while (!fingers.empty()) {
            lift(fingers.begin()->first);
        }
        RunFrames(2);
        Touch(runtime::TouchPhase::Began, kNowhere);  // A list of choices may be open.
        Touch(runtime::TouchPhase::Ended, kNowhere);
        Settle();
        Hear(false);
        for (const auto& [number, control] : model_->Controls()) {
            control->Forget();
        }
        EXPECT_EQ(Learn(), "");
        // The events of this phase were taken over, not foreseen, so both sides are dropped before
        // Compare() can see them.
        Forget();
    }

    /// Turns the wheel over some control.
    void Scroll() {
        const std::vector<Square> squares = model_->Drawn();
        const Vec2 point = AnyPointOn(squares);
        const std::optional<Square> touched = Touched(squares, point);
        if (!usesMouse_ || !touched) {
            return;
        }
        // From -4 to 4 notches; 0 is possible and should turn nothing.
        const int notches = Below(9) - 4;
        Step("turn the wheel by " + std::to_string(notches) + " over " + std::to_string(touched->number));
        runtime::Input::ReportMouse(point);
        RunFrames(1 + Below(4));
        runtime::Input::ReportScroll(static_cast<float>(notches));
        if (Control* control = model_->Find(*touched)) {
            // The model does not compute how far the wheel moves a list, so it has to learn the
            // new position once the UI rests.
            control->Forget();
        }
        RunFrames(6);
        Settle();
        EXPECT_EQ(Learn(), "");
    }

    // Owned by the graphics device since the constructor, so it must not be deleted here.
    SquareScreen* screen_;
    // Drawn once in Begin() and kept for the whole run.
    bool usesMouse_ = false;
    /// Where the two fingers have touched the screen.
    Vec2 pressed_[2];
    // Empty until Begin() builds it, as the model needs the random numbers of a player that has
    // started.
    std::optional<Model> model_;
    // Script lines in the order of their arrival. They must equal `told.events` in content and
    // order.
    std::vector<std::string> heard_;
};

TEST_F(MenusPlayer, SeesWhatTheModelSays) {
    Play();
}

}  // namespace menus
