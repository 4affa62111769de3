#include <set>
#include <sstream>

#include "app/startup/FirstMeet.h"
#include "fuzz/players/Player.h"
#include "fuzz/players/menus/Controls.h"
#include "fuzz/players/menus/Game.h"
#include "runtime/input/Input.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/LifeCycle.h"

namespace menus {

struct Window {
    int layer = 0;
    Vec2 at;
    bool hasMask = false, slides = false, deactivates = true;
    /// The next touch anywhere is only told to the script.
    bool hasTap = false;
    /// The edge of the screen with which it slides out while a window that slides is shown.
    std::string band = "Default";
    std::vector<std::unique_ptr<Control>> controls;

    bool isLoaded = false;
    bool isOpen = false;   // or hidden
    bool isShown = false;  // Only an open window can be shown.
    int order = 0;         // the number of its last opening
};

class MenusPlayer : public Player {
protected:
    MenusPlayer() {
        auto screen = std::make_unique<SquareScreen>();
        screen_ = screen.get();
        runtime::GraphicsDevice::Install(std::move(screen));
    }
    ~MenusPlayer() override {
        Quit();
        runtime::GraphicsDevice::Install(nullptr);
    }

    void Begin() override {
        MakeWindows();
        usesMouse_ = Below(2) == 0;
        Forget();
        screen_->SetScreenSize(1280, 720, false);
        Bake(Content());
        if (std::getenv("SHOW"))
            puts(Content().c_str());
        Start();
        RunUntil(&ZUroz::Global::HasEnterSelectServer);
        Settle();
        Hear();
    }

    void Act() override {
        const int choice = Below(100);
        if (choice < 3) {
            Resize();
            Settle();
        } else if (choice < 4) {
            RestartScripts();
        } else if (choice < 5) {
            Sleep();
        } else if (choice < 12) {
            Hurry();
        } else if (choice < 25) {
            Drag();
        } else if (choice < 32) {
            Type();
        } else if (choice < 36) {
            TapWithTwoFingers();
        } else if (choice < 42) {
            Scroll();
        } else {
            Tap();
        }
    }

    void Compare() override {
        Settle();
        Hear();
        EXPECT_EQ(Learn(), "");
        std::vector<Square> wanted = Drawn();
        Hover(wanted);
        const std::vector<Square> seen = Look();
        EXPECT_EQ(ToText(seen, wanted), ToText(wanted, seen)) << "The numbers of the squares from back to front.";
        for (const Window* window : ShownWindows()) {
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
    /// Lower numbers are those of windows.
    static constexpr int kFirstNumber = 10;
    /// No window reaches this point.
    static constexpr Vec2 kNowhere{2, 2};

    // The content.
    void MakeWindows() {
        constexpr int kWindows = 6, kColumns = 4, kRows = 3;
        constexpr int kLayers[] = {3, 5, 5, 8, 8, 8};
        windows_.clear();
        windows_.resize(kWindows);
        controls_.clear();
        for (int index = 1; index <= kWindows; ++index) {
            Window& window = windows_[index - 1];
            if (index == 1) {  // It has a button for each other window.
                window.layer = 8;
                for (int i = 2; i <= kWindows; ++i) {
                    Add<Button>(window, {static_cast<float>(i) * 150 - 600, -320}, {130, 50}).action = {"open", i};
                }
                continue;
            }
            window.layer = kLayers[Below(6)];
            window.at = {static_cast<float>(Below(600) - 300), static_cast<float>(Below(300) - 150)};
            window.hasMask = Below(4) == 0;
            window.slides = Below(4) == 0;
            window.deactivates = Below(3) != 0;
            window.hasTap = Below(5) == 0;
            if (!window.slides && window.layer != 3 && Below(3) == 0) {
                static constexpr const char* kBands[] = {"Left", "Right", "Up", "Down"};
                window.band = kBands[Below(4)];
            }
            if (Below(2) == 0) {
                Corner& corner = Add<Corner>(window, {}, {30, 30});
                corner.isRight = Below(2);
                corner.level = index * 40 - 140;
            }
            if (Below(4) != 0) {
                Add<Ground>(window, {}, {480, 300});
            }
            // The cells of the last column may be one tall control.
            const bool hasList = Below(2) == 0;
            std::shared_ptr<std::vector<Toggle*>> group;
            for (int cell = 0; cell < kColumns * kRows; ++cell) {
                const int column = cell % kColumns;
                const Vec2 at{static_cast<float>(column) * 120 - 180, static_cast<float>(cell / kColumns) * 100 - 100};
                if (cell == 0) {
                    Add<Button>(window, at, {90, 60}).action = {Below(2) == 0 ? "close" : "destroy", index};
                } else if (column == kColumns - 1 && hasList) {
                    if (cell == column) {
                        AddList(window, {at.x, 0});
                    }
                } else if (const int kind = Below(15); kind < 3) {
                    AddToggle(window, at, group);
                } else if (kind < 5) {
                    Slider& slider = Add<Slider>(window, at, {110, 50});
                    slider.startValue = Below(5) * 25;
                    slider.steps = Below(2) * 5;
                } else if (kind < 6) {
                    Add<Field>(window, at, {110, 50}).takesNumbers = Below(2) == 0;
                } else if (kind < 7) {
                    Add<Popup>(window, at, {110, 50});
                } else if (kind < 8) {
                    Add<Mover>(window, at, {100, 50}).fades = Below(2) == 0;
                } else if (kind < 9) {
                    Add<Tabs>(window, at, {110, 60});
                } else if (kind < 11) {
                    Add<Slot>(window, at, {90, 60}).startGem = Below(3);
                } else if (kind < 14) {
                    Add<Button>(window, at, {90, 60});
                }
            }
        }
        for (const auto& [number, control] : controls_) {
            if (auto* button = dynamic_cast<Button*>(control); button != nullptr && button->action.name.empty()) {
                button->action = AnyAction();
            }
        }
    }
    template <class T>
    T& Add(Window& window, Vec2 at, Vec2 size) {
        auto control = std::make_unique<T>();
        T& added = *control;
        added.number = kFirstNumber + static_cast<int>(controls_.size());
        added.at = at;
        added.size = size;
        controls_[added.number] = &added;
        window.controls.push_back(std::move(control));
        return added;
    }
    void AddToggle(Window& window, Vec2 at, std::shared_ptr<std::vector<Toggle*>>& group) {
        Toggle& toggle = Add<Toggle>(window, at, {90, 60});
        if (Below(2) == 0) {
            toggle.startsOn = Below(2) == 0;
            return;
        }
        if (group == nullptr) {
            group = std::make_shared<std::vector<Toggle*>>();
        }
        group->push_back(&toggle);
        toggle.siblings = group;
    }
    void AddList(Window& window, Vec2 at) {
        const int kind = Below(4);
        List* made = nullptr;
        if (kind == 0) {
            made = &Add<List>(window, at, {96, 260});
        } else if (kind == 1) {
            made = &Add<Grid>(window, at, {96, 260});
        } else if (kind == 2) {
            made = &Add<Wrap>(window, at, {96, 260});
        } else {
            made = &Add<Tree>(window, at, {96, 260});
        }
        List& list = *made;
        list.columns = 1 + Below(3);
        list.cell = {std::floor(list.size.x / static_cast<float>(list.columns)), static_cast<float>(30 + Below(60))};
        list.startCount = AnyCount();
        if (list.IsFixed()) {
            list.columns = 1;
            list.cell.x = list.size.x;
            list.startCount += 20;
        }
        list.staysIfItFits = Below(2) == 0;
        list.hasBar = Below(2) == 0 && dynamic_cast<Wrap*>(made) == nullptr;
    }
    int AnyCount() { return Below(3) == 0 ? Below(4) : Below(60); }
    Action AnyAction() {
        static constexpr const char* kForWindows[] = {"open", "open", "hide", "show", "close", "destroy"};
        static constexpr const char* kForLists[] = {"fill", "more", "less", "scroll"};
        static constexpr const char* kForControls[] = {"enable", "appear"};
        const int choice = Below(10);
        auto target = controls_.begin();
        std::advance(target, Below(static_cast<int>(controls_.size())));
        if (choice == 0) {
            return {};
        } else if (choice < 4) {
            return {kForWindows[Below(6)], 2 + Below(static_cast<int>(windows_.size()) - 1)};
        } else if (auto* list = dynamic_cast<List*>(target->second);
                   choice < 7 && list != nullptr && !list->IsFixed()) {
            return {kForLists[Below(4)], target->first, AnyCount()};
        } else if (choice < 9 && target->first > kFirstNumber + std::ssize(windows_)) {
            return {kForControls[dynamic_cast<Button*>(target->second) == nullptr || Below(2)], target->first,
                    Below(2)};
        }
        return {"open", 2 + Below(static_cast<int>(windows_.size()) - 1)};
    }

    std::string Content() const {
        const auto pair = [](Vec2 value) {
            return "{" + std::to_string(value.x) + ", " + std::to_string(value.y) + "}, ";
        };
        const auto flag = [](bool value) { return value ? "true, " : "false, "; };
        std::string list;
        for (std::size_t i = 0; i < windows_.size(); ++i) {
            const Window& window = windows_[i];
            list += "{name = 'window" + std::to_string(i + 1) + "', layer = " + std::to_string(window.layer) +
                    ", at = " + pair(window.at) + "hasMask = " + flag(window.hasMask) +
                    "slides = " + flag(window.slides) + "deactivates = " + flag(window.deactivates) +
                    "hasTap = " + flag(window.hasTap) + "band = '" + window.band + "', controls = {";
            for (const auto& control : window.controls) {
                list += "{kind = '" + control->Kind() + "', number = " + std::to_string(control->number) +
                        ", at = " + pair(control->at) + "size = " + pair(control->size) + control->Settings() + "},\n";
            }
            list += "}},\n";
        }
        std::string makers, listeners;
        for (const char* words :
             {Ground::kWords, Button::kWords, Toggle::kWords, Slider::kWords, List::kWords, Grid::kWords, Wrap::kWords,
              Popup::kWords, Mover::kWords, Corner::kWords, Tabs::kWords, Tree::kWords, Field::kWords, Slot::kWords}) {
            makers += words;
        }
        for (const char* script :
             {Button::kScript, Toggle::kScript, Slider::kScript, List::kScript, Grid::kScript, Wrap::kScript,
              Popup::kScript, Mover::kScript, Tabs::kScript, Tree::kScript, Field::kScript, Slot::kScript}) {
            listeners += script;
        }
        return kWords + makers + "\nlocal windows = {" + list + "}\n" + kContent +
               "script('Sample.Windows', [==[return {" + list + "}]==]) script('Sample.Game', [==[" + kScript +
               listeners + kStart + "]==])";
    }

    // The model.
    void Do(const std::string& action, int target, int value) {
        if (const auto control = controls_.find(target); action == "enable" || action == "appear") {
            (action == "enable" ? control->second->isEnabled : control->second->isActive) = value == 1;
            return;
        } else if (control != controls_.end()) {
            control->second->Do(action, value);
            return;
        }
        Window& window = windows_[target - 1];
        if (action == "start") {
            window.isLoaded = true;
            for (const auto& control : window.controls) {
                values_.erase(control->number);
                expected_.changed.erase(control->number);
                control->Start(expected_);
            }
        } else if (action == "open") {
            window.isOpen = window.isShown = true;
            window.order = ++openings_;
            awaitsTap_ = window.hasTap ? target : awaitsTap_;
        } else if (action == "show") {
            window.isShown = true;
        } else if (action == "hide") {
            window.isShown = false;
        } else {
            if (action == "close" && window.slides) {
                expected_.events.push_back("closed " + std::to_string(target));
            }
            window.isOpen = window.isShown = false;
            window.isLoaded &= action == "close";
        }
    }

    std::vector<const Window*> ShownWindows() const {
        std::vector<const Window*> shown;
        for (const Window& window : windows_) {
            if (window.isShown) {
                shown.push_back(&window);
            }
        }
        std::ranges::sort(shown, {}, [](const Window* window) { return std::pair(-window->layer, window->order); });
        return shown;
    }

    /// Where the centre of the window is, in units of the UI from the centre of the screen.
    Vec2 CenterOf(const Window& window) const {
        const bool areBandsOut =
            std::ranges::any_of(windows_, [](const Window& other) { return other.isShown && other.slides; });
        if (window.band == "Default" || !areBandsOut) {
            return window.at;
        }
        // As in the sample's screen "uiroot".
        return window.at + (window.band == "Left"    ? Vec2{-640, 0}
                            : window.band == "Right" ? Vec2{640, 0}
                            : window.band == "Up"    ? Vec2{0, 360}
                                                     : Vec2{0, -360});
    }

    /// What must be drawn, from back to front.
    std::vector<Square> Drawn() const {
        Picture picture(screen_->ScreenSize());
        std::ptrdiff_t topMask = -1;
        for (const Window* window : ShownWindows()) {
            if (window->hasMask) {
                topMask = std::ssize(picture.squares);
            }
            for (const auto draw : {&Control::Draw, &Control::DrawPanel}) {
                for (const auto& control : window->controls) {
                    if (control->isActive) {
                        ((*control).*draw)(picture, CenterOf(*window));
                    }
                }
            }
        }
        if (topMask >= 0) {
            const Vec2 screen = screen_->ScreenSize();
            picture.squares.insert(picture.squares.begin() + topMask, {kMask, 0, {0, 0, screen.x, screen.y}, true});
        }
        return picture.squares;
    }

    bool IsSame(const Square& a, const Square& b) const {
        // The UI moves some of its parts to whole units.
        const float most = 1 + Picture(screen_->ScreenSize()).ToScreen({0, 0, 1, 1}).width;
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
            std::stable_sort(first, last, [](const Square& a, const Square& b) { return a.part < b.part; });
            first = last;
        }
        std::string text;
        for (const Square& square : squares) {
            const bool isSame = std::ranges::any_of(others, [&](const Square& other) { return IsSame(square, other); });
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
                words >> number >> std::ws;
                std::getline(words, event);
                if (isExact && controls_.at(number)->IsLate(event)) {
                    continue;
                }
                heard_.push_back(line);
                if (!isExact) {
                    controls_.at(number)->Hear(event);
                }
            } else if (line.starts_with("value")) {
                words >> word >> number >> std::ws;
                std::getline(words, event);
                values_[number] = event;
                if (!isExact) {
                    controls_.at(number)->Hear(event);
                }
            } else if (line.starts_with("closed") || line.starts_with("tapped")) {
                heard_.push_back(line);
                awaitsTap_ = line[0] == 't' && !isExact ? 0 : awaitsTap_;
            } else {
                words >> word >> number >> value;
                Do(word, number, value);
            }
        }
    }
    void CompareTold() {
        EXPECT_EQ(heard_, expected_.events) << "The left side is what the script was told.";
        for (const auto& [number, value] : values_) {
            EXPECT_TRUE(controls_.at(number)->IsValue(value)) << number << " told the value " << value;
            expected_.changed.erase(number);
        }
        EXPECT_EQ(expected_.changed, std::set<int>{}) << "have told no value.";
        EXPECT_EQ(Errors(), std::vector<std::string>{});
        Forget();
        log.Clear();
    }

    void Forget() {
        expected_ = {};
        heard_.clear();
        values_.clear();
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
        const Picture picture(screen_->ScreenSize());
        std::string faults;
        for (const Window* window : ShownWindows()) {
            for (const auto& control : window->controls) {
                faults += control->Learn(seen, picture, CenterOf(*window));
            }
        }
        return faults;
    }
    /// Waits until everything has loaded and nothing moves any more.
    void Settle() {
        RunUntilLua("Menus.loads == 0");
        RunFrames(16);
        constexpr int kMostLooks = 200;
        std::vector<Square> before;
        for (int looks = 0; looks < kMostLooks; ++looks) {
            std::vector<Square> now = Look();
            if (now == before) {
                return;
            }
            before = std::move(now);
            RunFrames(3);
        }
        ADD_FAILURE() << "It never comes to rest.";
    }

    Rect ScreenArea() const { return {0, 0, screen_->ScreenSize().x, screen_->ScreenSize().y}; }
    Vec2 AnyPoint() { return {float(Below(runtime::Screen::Width())), float(Below(runtime::Screen::Height()))}; }
    Vec2 AnyPoint(const std::vector<Square>& squares) {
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
        if (awaitsTap_ != 0) {
            return Square{};
        }
        constexpr float kNear = 8;
        Square touched;
        for (const Square& square : squares) {
            const Rect& area = square.area;
            const Rect outer{area.x - kNear, area.y - kNear, area.width + 2 * kNear, area.height + 2 * kNear};
            const Rect inner{area.x + kNear, area.y + kNear, area.width - 2 * kNear, area.height - 2 * kNear};
            if (square.isSolid && outer.Contains(point) != inner.Contains(point)) {
                return std::nullopt;
            }
            if (square.isSolid && inner.Contains(point)) {
                touched = square;
            }
        }
        return touched;
    }
    Control* Find(const Square& square) {
        const auto found = controls_.find(square.number);
        return found != controls_.end() ? found->second : nullptr;
    }
    /// Converts a point on the screen to units of the UI from the centre of the control's window.
    Vec2 InWindow(Vec2 point, const Control& control) const {
        const auto isIn = [&](const Window& window) {
            return std::ranges::any_of(window.controls, [&](const auto& other) { return other.get() == &control; });
        };
        const Picture picture(screen_->ScreenSize());
        const Rect unit = picture.ToScreen({0, 0, 1, 1});
        return Vec2{(point.x - unit.x) / unit.width, (point.y - unit.y) / unit.width} -
               CenterOf(*std::ranges::find_if(windows_, isIn));
    }
    /// On a desktop, the mouse takes the place of the first finger.
    void Report(int finger, runtime::TouchPhase phase, Vec2 point) const {
        using runtime::Input;
        if (finger != 0 || !usesMouse_) {
            Input::ReportTouch(finger, phase, point);
            return;
        }
        Input::ReportMouse(point);
        if (phase == runtime::TouchPhase::Canceled) {
            Input::ReportInterruption();
        } else if (phase != runtime::TouchPhase::Moved) {
            Input::ReportKey(runtime::Key::Mouse0, phase == runtime::TouchPhase::Began);
        }
    }
    /// Moves the mouse to some control. A button shows that.
    void Hover(std::vector<Square>& squares) {
        const Vec2 point = AnyPoint(squares);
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
            if (touched && square.number == touched->number && square.part == Button::kNormal &&
                dynamic_cast<Button*>(Find(square)) != nullptr) {
                square.part = Button::kHovered;
            }
        }
    }
    void Touch(runtime::TouchPhase phase, Vec2 point) {
        Report(0, phase, point);
        if (phase == runtime::TouchPhase::Ended && awaitsTap_ != 0) {
            expected_.events.push_back("tapped " + std::to_string(std::exchange(awaitsTap_, 0)));
        }
    }

    void Resize() {
        // On a screen of odd size, what is anchored to its edges is moved by about a pixel.
        const int width = 400 + 2 * Below(800), height = 300 + 2 * Below(450);
        Step("resize to " + std::to_string(width) + "x" + std::to_string(height));
        screen_->SetScreenSize(width, height, false);
    }

    void Tap() {
        const std::vector<Square> squares = Drawn();
        const Vec2 point = AnyPoint(squares);
        const std::optional<Square> touched = Touched(squares, point);
        if (!touched) {
            return;
        }
        Control* control = Find(*touched);
        if (control != nullptr && !control->IsSure(InWindow(point, *control))) {
            return;
        }
        Step("tap " + runtime::ToText(point) + ", on " + std::to_string(touched->number));
        Touch(runtime::TouchPhase::Began, point);
        RunFrames(Below(3));
        Touch(runtime::TouchPhase::Ended, point);
        RunFrames(6);
        if (control != nullptr) {
            control->Tap(touched->part, InWindow(point, *control), expected_);
            if (auto* popup = dynamic_cast<Popup*>(control)) {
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
    }

    /// Taps an item of the list that has just opened, or elsewhere.
    void Choose(Popup& popup) {
        RunFrames(15);
        const std::string item = std::to_string(Below(Popup::kItems));
        const runtime::Ref<runtime::Node> label = runtime::Node::Find("Drop-down List/" + item);
        ASSERT_NE(label, nullptr) << "The list of " << popup.number << " does not open.";
        const runtime::Vec3 corner = LightQz::UICamera::mainCamera()->WorldToScreen(label->Transform().Position());
        const Rect unit = Picture(screen_->ScreenSize()).ToScreen({0, 0, 1, 1});
        const Vec2 place{corner.x + 8 * unit.width, corner.y - 12 * unit.height};
        // A window that has slid out takes the list along.
        const bool isChosen = Below(4) != 0 && ScreenArea().Contains(place);
        const Vec2 point = isChosen ? place : kNowhere;
        Step((isChosen ? "choose " + item : "choose nothing") + " at " + runtime::ToText(point));
        Touch(runtime::TouchPhase::Began, point);
        Touch(runtime::TouchPhase::Ended, point);
        RunFrames(20);
        if (isChosen) {
            popup.Choose(item, expected_);
        }
    }

    void Drag() {
        const std::vector<Square> squares = Drawn();
        const Vec2 start = AnyPoint(squares), end = AnyPoint(squares);
        const std::optional<Square> from = Touched(squares, start), onto = Touched(squares, end);
        if (!from || !onto || Length(end - start) < 60) {
            return;
        }
        Control* control = Find(*from);
        if (control != nullptr &&
            !(control->IsSure(InWindow(start, *control)) && control->IsSure(InWindow(end, *control)))) {
            return;
        }
        Step("drag " + runtime::ToText(start) + ", on " + std::to_string(from->number) + ", to " +
             runtime::ToText(end) + ", on " + std::to_string(onto->number));
        Touch(runtime::TouchPhase::Began, start);
        const int moves = 1 + Below(5);
        for (int i = 1; i <= moves; ++i) {
            RunFrames(1 + Below(3));
            Touch(runtime::TouchPhase::Moved,
                  start + (end - start) * (static_cast<float>(i) / static_cast<float>(moves)));
        }
        RunFrames(1 + Below(10));
        Touch(runtime::TouchPhase::Ended, end);
        RunFrames(6);
        if (control != nullptr) {
            control->Drag(from->part, InWindow(start, *control), InWindow(end, *control), Find(*onto), expected_);
        }
        Settle();
        Hear();
        EXPECT_EQ(Learn(), "");
    }

    void Type() {
        static constexpr const char* kTexts[] = {"a", "-12", "4x", "lamp", " ", "0"};
        const std::vector<Square> squares = Drawn();
        for (const Square& square : squares) {
            auto* field = dynamic_cast<Field*>(Find(square));
            const Vec2 point{square.area.Right() - square.area.width * 0.08f, square.area.Center().y};
            const std::optional<Square> touched = Touched(squares, point);
            if (field == nullptr || !touched || *touched != square || Below(3) == 0) {
                continue;
            }
            const std::string text = kTexts[Below(6)];
            Step("type '" + text + "' into " + std::to_string(field->number));
            Touch(runtime::TouchPhase::Began, point);
            Touch(runtime::TouchPhase::Ended, point);
            RunFrames(6);
            runtime::Input::ReportText(text);
            RunFrames(2);
            field->Type(text, expected_);
            for (int erased = Below(3); erased > 0; --erased) {
                runtime::Input::ReportKey(runtime::Key::Backspace, true);
                runtime::Input::ReportKey(runtime::Key::Backspace, false);
                RunFrames(2);
                field->Erase(expected_);
            }
            if (Below(2) == 0) {
                runtime::Input::ReportKey(runtime::Key::Return, true);
                runtime::Input::ReportKey(runtime::Key::Return, false);
                expected_.Add(field->number, "submit " + field->text);
            }
            RunFrames(6);
            Hear();
            return;
        }
    }

    /// Holds a finger on one control while another one taps elsewhere.
    void TapWithTwoFingers() {
        const std::vector<Square> squares = Drawn();
        const Vec2 points[] = {AnyPoint(squares), AnyPoint(squares)};
        Button* buttons[2] = {};
        for (int i = 0; i < 2; ++i) {
            const std::optional<Square> touched = Touched(squares, points[i]);
            buttons[i] = touched ? dynamic_cast<Button*>(Find(*touched)) : nullptr;
        }
        // What the first click does could cancel the second.
        const int first = Below(2), second = 1 - first;
        if (buttons[0] == nullptr || buttons[1] == nullptr || buttons[0] == buttons[1] ||
            !buttons[first]->action.name.empty()) {
            return;
        }
        Step("hold " + std::to_string(buttons[0]->number) + " and " + std::to_string(buttons[1]->number));
        for (int i = 0; i < 2; ++i) {
            Report(i, runtime::TouchPhase::Began, points[i]);
            RunFrames(1 + Below(5));
        }
        for (const int i : {first, second}) {
            Report(i, runtime::TouchPhase::Ended, points[i]);
            RunFrames(1 + Below(5));
            buttons[i]->Tap(0, {}, expected_);
        }
        RunFrames(6);
        Settle();
        Hear();
    }

    /// The client stands still for some minutes, as on a phone in a pocket.
    void Sleep() {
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
        CompareTold();
        Step("restart the scripts");
        RunLua("luaBridge.EngineBridge.CommonBridge.ReloadProcess(false)");
        RunUntil([] { return !ZUroz::FirstMeet::IsDestory; });
        RunUntil([] { return ZUroz::FirstMeet::IsDestory; });
        awaitsTap_ = 0;
        for (Window& window : windows_) {
            window.isLoaded = window.isOpen = window.isShown = false;
        }
        Settle();
        Hear();
    }

    /// Does several things without waiting for their effects. The model only follows what the script does.
    void Hurry() {
        CompareTold();
        const std::vector<Square> squares = Drawn();
        std::map<int, Vec2> fingers;
        const auto lift = [&](int finger) {
            const bool isCanceled = Below(8) == 0;
            Step("finger " + std::to_string(finger) + (isCanceled ? " is canceled" : " is lifted"));
            Report(finger, isCanceled ? runtime::TouchPhase::Canceled : runtime::TouchPhase::Ended, fingers[finger]);
            fingers.erase(finger);
        };
        for (int count = 4 + Below(20); count > 0; --count) {
            const int choice = Below(100);
            if (const int finger = Below(4) == 0 ? 1 : 0; choice < 75 && !fingers.contains(finger)) {
                fingers[finger] = AnyPoint(squares);
                Step("finger " + std::to_string(finger) + " touches " + runtime::ToText(fingers[finger]));
                Report(finger, runtime::TouchPhase::Began, fingers[finger]);
            } else if (choice < 45) {
                lift(finger);
            } else if (choice < 75) {
                fingers[finger] = Below(2) == 0 ? AnyPoint(squares)
                                                : fingers[finger] + Vec2{static_cast<float>(Below(61) - 30),
                                                                         static_cast<float>(Below(61) - 30)};
                Step("finger " + std::to_string(finger) + " moves to " + runtime::ToText(fingers[finger]));
                Report(finger, runtime::TouchPhase::Moved, fingers[finger]);
            } else if (choice < 87) {
                const auto [name, target, value] = AnyAction();
                if (name.empty()) {
                    continue;
                }
                Step("the script does " + name + " " + std::to_string(target) + " " + std::to_string(value));
                RunLua("Menus.act('" + name + "', " + std::to_string(target) + ", " + std::to_string(value) + ")");
            } else if (choice < 92) {
                Step("type");
                runtime::Input::ReportText("5");
            } else if (choice < 95) {
                Resize();
            } else if (choice < 98) {
                Step("the client loses the focus");
                runtime::LifeCycle::Focus(false);
                runtime::LifeCycle::Pause(true);
                RunFrames(Below(5));
                runtime::LifeCycle::Pause(false);
                runtime::LifeCycle::Focus(true);
            }
            RunFrames(Below(3) == 0 ? Below(20) : Below(3));
        }
        while (!fingers.empty()) {
            lift(fingers.begin()->first);
        }
        RunFrames(2);
        Touch(runtime::TouchPhase::Began, kNowhere);  // A list of choices may be open.
        Touch(runtime::TouchPhase::Ended, kNowhere);
        Settle();
        Hear(false);
        for (const auto& [number, control] : controls_) {
            control->Forget();
        }
        EXPECT_EQ(Learn(), "");
        Forget();
    }

    /// Turns the wheel over some control.
    void Scroll() {
        const std::vector<Square> squares = Drawn();
        const Vec2 point = AnyPoint(squares);
        const std::optional<Square> touched = Touched(squares, point);
        if (!usesMouse_ || !touched) {
            return;
        }
        const int notches = Below(9) - 4;
        Step("turn the wheel by " + std::to_string(notches) + " over " + std::to_string(touched->number));
        runtime::Input::ReportMouse(point);
        RunFrames(1 + Below(4));
        runtime::Input::ReportScroll(static_cast<float>(notches));
        if (Control* control = Find(*touched)) {
            control->Forget();
        }
        RunFrames(6);
        Settle();
        EXPECT_EQ(Learn(), "");
    }

    SquareScreen* screen_;
    bool usesMouse_ = false;
    std::vector<Window> windows_;
    std::map<int, Control*> controls_;
    Told expected_;
    std::vector<std::string> heard_;
    std::map<int, std::string> values_;
    int openings_ = 0;
    /// The window that gets the next touch, or 0.
    int awaitsTap_ = 0;
};

TEST_F(MenusPlayer, SeesWhatTheModelSays) {
    Play();
}

}  // namespace menus
