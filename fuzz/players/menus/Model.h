/*
 * Builds a random set of windows with controls, writes it out as Lua for the sample, and then
 * predicts what the sample must draw and report. The constructor settles the windows and their
 * controls, and Content turns them into text. After that, Do and Restart follow the script step by
 * step, changing which windows are shown, which layers are hidden and what the controls hold, and
 * Drawn works out the picture anew from that state on each call. Do needs the actions in the order
 * in which the script does them, because the order of openings decides which window covers
 * another. InWindow goes the other way, from a point on the screen back to a window's units.
 */
#pragma once

#include <functional>

#include "fuzz/players/menus/Game.h"
#include "fuzz/players/menus/Lists.h"

namespace menus {

// MakeWindows fills in everything down to the controls once; only isShown and order change
// afterwards, through Do and Restart. Windows are numbered from 1, so window 3 is windows_[2].
struct Window {
    // A higher layer lies further back: a window in layer 3 covers one in layer 8.
    int layer = 0;
    Vec2 at;
    // Model only passes deactivates on to the sample in Content; none of its predictions depend on
    // it.
    bool hasMask = false, slides = false, deactivates = true;
    /// The next touch anywhere is only told to the script.
    bool hasTap = false;
    /// The script destroys it when it has slid out.
    bool isTemporary = false;
    /// The edge of the screen with which it slides out while a window that slides is shown.
    std::string band = "Default";
    // The window owns its controls, and they are drawn in this order, so a later one covers an
    // earlier one.
    std::vector<std::unique_ptr<Control>> controls;

    // This stays true while the window's layer is hidden, so a shown window is not necessarily
    // drawn.
    bool isShown = false;
    int order = 0;  // the number of its last opening
};

/// The windows of a random game, and what is known about them: which are open in which order, what they show, and what
/// their controls must tell the script.
class Model {
public:
    /// `below` returns a random number below its argument.
    explicit Model(std::function<int(int)> below) : below_(std::move(below)) { MakeWindows(); }

    /// Describes the game in the words of the sample.
    std::string Content() const {
        const auto pair = [](Vec2 value) {
            return "{" + std::to_string(value.x) + ", " + std::to_string(value.y) + "}, ";
        };
        // Like pair, this ends with a comma and a space, so the pieces below can be joined without
        // separators. Lua accepts the comma left over before a closing brace.
        const auto flag = [](bool value) { return value ? "true, " : "false, "; };
        std::string list;
        for (std::size_t i = 0; i < windows_.size(); ++i) {
            const Window& window = windows_[i];
            list += "{name = 'window" + std::to_string(i + 1) + "', layer = " + std::to_string(window.layer) +
                    ", at = " + pair(window.at) + "hasMask = " + flag(window.hasMask) +
                    "slides = " + flag(window.slides) + "deactivates = " + flag(window.deactivates) +
                    "hasTap = " + flag(window.hasTap) + "isTemporary = " + flag(window.isTemporary) + "band = '" +
                    window.band + "', controls = {";
            for (const auto& control : window.controls) {
                list += "{kind = '" + control->Kind() + "', number = " + std::to_string(control->number) +
                        ", at = " + pair(control->at) + "size = " + pair(control->size) + control->Settings() + "},\n";
            }
            list += "}},\n";
        }
        // The makers go into the outer script, which builds the windows; the listeners go into the
        // quoted script 'Sample.Game'. Ground and Corner have words but add no listener.
        std::string makers, listeners;
        for (const char* words :
             {Ground::kWords, Button::kWords, Toggle::kWords, Slider::kWords, List::kWords, Grid::kWords, Table::kWords,
              Snap::kWords, Menu::kWords, Pages::kWords, Wrap::kWords, Popup::kWords, Mover::kWords, Corner::kWords,
              Tabs::kWords, Tree::kWords, Field::kWords, Slot::kWords}) {
            makers += words;
        }
        for (const char* script :
             {Button::kScript, Toggle::kScript, Slider::kScript, List::kScript, Grid::kScript, Table::kScript,
              Snap::kScript, Menu::kScript, Pages::kScript, Wrap::kScript, Popup::kScript, Mover::kScript,
              Tabs::kScript, Tree::kScript, Field::kScript, Slot::kScript}) {
            listeners += script;
        }
        // The same list is written twice, as a local table for the outer script and as the module
        // 'Sample.Windows' that returns it. The long brackets with two equals signs let the quoted
        // scripts contain plain quotes and ordinary double brackets.
        return std::string(kColorOf) + kWords + makers + "\nlocal windows = {" + list + "}\n" + kContent +
               "script('Sample.Windows', [==[return {" + list + "}]==]) script('Sample.Game', [==[" + kColorOf +
               kScript + listeners + kStart + "]==])";
    }

    /// Something that the script can do.
    Action AnyAction() {
        static constexpr const char* kForWindows[] = {"open", "open", "hide", "show", "close", "destroy"};
        static constexpr const char* kForControls[] = {"enable", "appear"};
        // Of ten choices, 0 does nothing or acts on a layer, 1 to 3 act on a window, 4 to 6 on a
        // list and 7 to 8 on a control. Whenever the control picked doesn't suit the choice, the
        // later branches are tried, ending with opening a window.
        const int choice = below_(10);
        auto target = controls_.begin();
        std::advance(target, below_(static_cast<int>(controls_.size())));
        if (choice == 0) {
            // Only layers 5 and 8 are picked, so the first window in layer 10, with the buttons
            // that open the others, is never hidden this way.
            return below_(2) == 0 ? Action{} : Action{"layer", below_(2) == 0 ? 5 : 8};
        } else if (choice < 4) {
            // Adding 2 leaves out window 1: with six windows the target is 2 to 6.
            return {kForWindows[below_(6)], 2 + below_(static_cast<int>(windows_.size()) - 1), below_(2)};
        } else if (auto* list = dynamic_cast<List*>(target->second);
                   choice < 7 && list != nullptr && !list->IsFixed()) {
            return AnyAction(*list);
        } else if (choice < 9 && target->first > kFirstNumber + std::ssize(windows_)) {
            // The index is 1, "appear", for whatever is not a button; a button gets "enable" or
            // "appear" with equal chance. With six windows only numbers above 16 come here, so the
            // first window's buttons, 10 to 14, can't be switched off.
            return {kForControls[dynamic_cast<Button*>(target->second) == nullptr || below_(2)], target->first,
                    below_(2)};
        }
        return {"open", 2 + below_(static_cast<int>(windows_.size()) - 1)};
    }

    Action AnyAction(const List& list) {
        // The list must offer at least one action, since the count is the bound of the random
        // index.
        const std::vector<const char*> actions = list.Actions();
        return {actions[below_(static_cast<int>(actions.size()))], list.number, AnyCount()};
    }

    /// The script has done it.
    void Do(const std::string& action, int target, int value) {
        if (action == "layer") {
            // Erasing first makes value 1 show the layer and value 0 hide it, whatever its state
            // was.
            hiddenLayers_.erase(target);
            if (value == 0) {
                hiddenLayers_.insert(target);
            }
            return;
        }
        // For these two actions the target must be the number of a control, as the iterator is
        // used without a check. Other actions go to the control if the number is known, and else
        // to a window; the two ranges of numbers don't overlap.
        if (const auto control = controls_.find(target); action == "enable" || action == "appear") {
            (action == "enable" ? control->second->isEnabled : control->second->isActive) = value == 1;
            return;
        } else if (control != controls_.end()) {
            control->second->Do(action, value);
            return;
        }
        Window& window = windows_[target - 1];
        if (action == "start") {
            for (const auto& control : window.controls) {
                // What was told about the control before is dropped first, so that Start begins
                // without an old entry.
                told.changed.erase(control->number);
                control->Start(told);
            }
        } else if (action == "open") {
            window.isShown = true;
            // A fresh, higher number brings the window to the front of its layer, even if it was
            // open already. "show" below keeps the old number and so the old place.
            window.order = ++openings_;
            // Opening a window without hasTap leaves an earlier window waiting for its tap.
            awaitsTap = window.hasTap ? target : awaitsTap;
        } else if (action == "show") {
            window.isShown = true;
        } else if (action == "hide") {
            window.isShown = false;
        } else {
            // Only "close" on a sliding window is reported, such as "closed 3" for window 3;
            // "destroy" is silent. Either way the window counts as hidden at once, without waiting
            // for the slide.
            if (action == "close" && window.slides) {
                told.events.push_back("closed " + std::to_string(target));
            }
            window.isShown = false;
        }
    }

    /// The scripts start again.
    void Restart() {
        // openings_ runs on, which does no harm since only the relation between two orders
        // matters. The controls aren't touched here; they are set when Do gets "start" for their
        // window.
        awaitsTap = 0;
        hiddenLayers_.clear();
        for (Window& window : windows_) {
            window.isShown = false;
        }
    }

    /// From back to front.
    std::vector<const Window*> ShownWindows() const {
        std::vector<const Window*> shown;
        for (const Window& window : windows_) {
            if (window.isShown) {
                shown.push_back(&window);
            }
        }
        // The negated layer puts high layers first, and the order decides within a layer. Layer
        // 10, layer 8 opened second and layer 8 opened fourth come out in just that sequence, the
        // last one in front.
        std::ranges::sort(shown, {}, [](const Window* window) { return std::pair(-window->layer, window->order); });
        return shown;
    }

    /// The number of frames for which a list may look as if it were at rest, while entries out of view slide in.
    int LongestPause() const {
        const auto slidesIn = [](const auto& control) {
            const auto* grid = dynamic_cast<const Grid*>(control.get());
            return grid != nullptr && grid->SlidesIn();
        };
        const auto hasSlides = [&](const Window* window) { return std::ranges::any_of(window->controls, slidesIn); };
        // With a shown grid that slides its entries in, this is 2 * 60 = 120 frames, otherwise 3.
        return std::ranges::any_of(ShownWindows(), hasSlides) ? 2 * kMostEntries : 3;
    }
    /// Whether the windows at the edges have slid out.
    bool AreBandsOut() const {
        return std::ranges::any_of(windows_, [](const Window& window) { return window.isShown && window.slides; });
    }
    /// Where the centre of the window is, in units of the UI from the centre of the screen.
    Vec2 CenterOf(const Window& window) const {
        // Sliding windows keep the band "Default", as MakeWindows gives other bands only to
        // windows that don't slide. So a sliding window never pushes itself out. A "Left" window
        // at {100, 50} moves to {-540, 50} while one is shown.
        if (window.band == "Default" || !AreBandsOut()) {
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
        Picture picture(screen);
        // The index of the first square of the frontmost window with a mask, or -1 for none; 0 is
        // a valid place.
        std::ptrdiff_t topMask = -1;
        for (const Window* window : ShownWindows()) {
            // This comes before the test for hidden layers, so a window in a hidden layer still
            // places the mask.
            if (window->hasMask) {
                topMask = std::ssize(picture.squares);
            }
            if (hiddenLayers_.contains(window->layer)) {
                continue;
            }
            // All controls of a window draw first and all their panels after, so a panel also
            // covers controls that were added later than its own.
            for (const auto draw : {&Control::Draw, &Control::DrawPanel}) {
                for (const auto& control : window->controls) {
                    if (control->isActive) {
                        ((*control).*draw)(picture, CenterOf(*window));
                    }
                }
            }
        }
        // The mask goes in after the loop, so there is only one, however many windows ask for it.
        // If the window's squares begin at index 12, the mask takes 12 and they move up behind it.
        if (topMask >= 0) {
            picture.squares.insert(picture.squares.begin() + topMask, {kMask, 0, {0, 0, screen.x, screen.y}, true});
        }
        return picture.squares;
    }

    /// A finger was lifted that has not moved.
    void Click(Vec2 point) {
        for (const Window& window : windows_) {
            for (const auto& control : window.controls) {
                if (auto* menu = dynamic_cast<Menu*>(control.get())) {
                    const bool isShown = window.isShown && menu->isActive && !hiddenLayers_.contains(window.layer);
                    // Menus that can't be seen forget instead of getting the point, whether their
                    // window, their layer or the menu itself is hidden.
                    isShown ? menu->Click(InWindow(point, *menu)) : menu->Forget();
                }
            }
        }
    }

    const std::map<int, Control*>& Controls() const { return controls_; }
    /// Returns null for a square of no control.
    Control* Find(const Square& square) const {
        const auto found = controls_.find(square.number);
        return found != controls_.end() ? found->second : nullptr;
    }
    /// Converts a point on the screen to units of the UI from the centre of the control's window.
    Vec2 InWindow(Vec2 point, const Control& control) const {
        const auto isIn = [&](const Window& window) {
            // Compared by address, so the control must be one of this model's; otherwise there is
            // no window to dereference below.
            return std::ranges::any_of(window.controls, [&](const auto& other) { return other.get() == &control; });
        };
        const Picture picture(screen);
        // Where the unit square lands gives both the origin and the scale of the UI on the screen.
        // Subtracting the one and dividing by the other undoes ToScreen; the width serves for both
        // axes.
        const Rect unit = picture.ToScreen({0, 0, 1, 1});
        return Vec2{(point.x - unit.x) / unit.width, (point.y - unit.y) / unit.width} -
               CenterOf(*std::ranges::find_if(windows_, isIn));
    }

    // Drawn and InWindow read this on each call, so a changed size takes effect at once.
    Vec2 screen{1280, 720};
    Told told;
    /// The window that gets the next touch, or 0.
    int awaitsTap = 0;

private:
    /// Lower numbers are those of windows.
    static constexpr int kFirstNumber = 10;
    // Bounds the random counts from AnyCount and also sets the long pause in LongestPause, so the
    // two grow together.
    static constexpr int kMostEntries = 60;

    void MakeWindows() {
        constexpr int kWindows = 6, kColumns = 4, kRows = 3;
        constexpr int kLayers[] = {3, 5, 5, 8, 8, 8};
        // All windows exist before any control is added, so references to them stay valid while
        // the loop runs.
        windows_.resize(kWindows);
        for (int index = 1; index <= kWindows; ++index) {
            Window& window = windows_[index - 1];
            if (index == 1) {  // It has a button for each other window.
                window.layer = 10;
                for (int i = 2; i <= kWindows; ++i) {
                    // The x runs from -300 for window 2 to 300 for window 6, in steps of 150.
                    Add<Button>(window, {static_cast<float>(i) * 150 - 600, -320}, {130, 50}).action = {"open", i};
                }
                continue;
            }
            window.layer = kLayers[below_(6)];
            window.at = {static_cast<float>(below_(600) - 300), static_cast<float>(below_(300) - 150)};
            window.hasMask = below_(4) == 0;
            window.slides = below_(4) == 0;
            window.deactivates = below_(3) != 0;
            window.hasTap = below_(5) == 0;
            window.isTemporary = below_(2) == 0;
            if (!window.slides && window.layer != 3 && below_(3) == 0) {
                static constexpr const char* kBands[] = {"Left", "Right", "Up", "Down"};
                window.band = kBands[below_(4)];
            }
            if (below_(2) == 0) {
                Corner& corner = Add<Corner>(window, {}, {30, 30});
                corner.isRight = below_(2);
                // Each window gets a level of its own, from -60 for window 2 to 100 for window 6.
                corner.level = index * 40 - 140;
            }
            // Added before the cells, so that it is drawn behind them.
            if (below_(4) != 0) {
                Add<Ground>(window, {}, {480, 300});
            }
            // The cells of the last column may be one tall control.
            const bool hasList = below_(3) != 0;
            // Declared per window, so toggles of different windows never share a group.
            std::shared_ptr<std::vector<Toggle*>> group;
            for (int cell = 0; cell < kColumns * kRows; ++cell) {
                const int column = cell % kColumns;
                // Four columns at x -180, -60, 60 and 180, and three rows at y -100, 0 and 100.
                // Cell 7 is column 3 of row 1, at {180, 0}.
                const Vec2 at{static_cast<float>(column) * 120 - 180, static_cast<float>(cell / kColumns) * 100 - 100};
                if (cell == 0) {
                    // The first cell is always a button that closes or destroys its own window, so
                    // each of these windows has a way out.
                    Add<Button>(window, at, {90, 60}).action = {below_(2) == 0 ? "close" : "destroy", index, below_(2)};
                } else if (column == kColumns - 1 && hasList) {
                    // Cells 3, 7 and 11 all come here, but only cell 3 adds the list; at y 0 it is
                    // centred on the three rows.
                    if (cell == column) {
                        AddList(window, {at.x, 0});
                    }
                } else if (const int kind = below_(16); kind < 3) {
                    AddToggle(window, at, group);
                } else if (kind < 5) {
                    Slider& slider = Add<Slider>(window, at, {110, 50});
                    slider.startValue = below_(5) * 25;
                    slider.steps = below_(2) * 5;
                } else if (kind < 6) {
                    Add<Field>(window, at, {110, 50}).takesNumbers = below_(2) == 0;
                } else if (kind < 7) {
                    Add<Popup>(window, at, {110, 50});
                } else if (kind < 8) {
                    Add<Mover>(window, at, {100, 50}).fades = below_(2) == 0;
                } else if (kind < 9) {
                    Add<Tabs>(window, at, {110, 60});
                } else if (kind < 11) {
                    Add<Slot>(window, at, {90, 60}).startGem = below_(3);
                } else if (kind < 14) {
                    Add<Button>(window, at, {90, 60});
                } else if (kind < 15) {
                    Add<Menu>(window, at, {110, 70});
                }
            }
        }
        // The remaining buttons wait until now because AnyAction chooses among all windows and
        // controls. Buttons with an action keep it, and an empty one may be drawn, which leaves
        // the button without effect.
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
        // Numbers run on from 10 across all windows, and stay unique because no control is ever
        // removed.
        added.number = kFirstNumber + static_cast<int>(controls_.size());
        added.at = at;
        added.size = size;
        // This pointer doesn't own the control, and it stays valid when the vector of controls
        // grows, because the control itself lives on the heap.
        controls_[added.number] = &added;
        window.controls.push_back(std::move(control));
        return added;
    }
    void AddToggle(Window& window, Vec2 at, std::shared_ptr<std::vector<Toggle*>>& group) {
        Toggle& toggle = Add<Toggle>(window, at, {90, 60});
        if (below_(2) == 0) {
            toggle.startsOn = below_(2) == 0;
            return;
        }
        if (group == nullptr) {
            group = std::make_shared<std::vector<Toggle*>>();
        }
        // All siblings hold the same vector, so the first toggle also sees those that join later.
        group->push_back(&toggle);
        toggle.siblings = group;
    }
    void AddList(Window& window, Vec2 at) {
        const Vec2 size{96, 260};
        List* made = nullptr;
        switch (below_(9)) {
            case 0: made = &Add<List>(window, at, size); break;
            case 1: made = &Add<Wrap>(window, at, size); break;
            case 2: made = &Add<Tree>(window, at, size); break;
            case 3: made = &Add<Grid>(window, at, size); break;
            case 4: made = &Add<Table>(window, at, size); break;
            case 5:
            case 6: made = &Add<Snap>(window, at, size); break;
            default: made = &Add<Pages>(window, at, size);
        }
        if (auto* grid = dynamic_cast<Grid*>(made)) {
            grid->isSmooth = below_(2) == 0;
        }
        List& list = *made;
        auto* snap = dynamic_cast<Snap*>(made);
        // Fixed lists and Snap lists have one column; the others have one to three.
        list.columns = list.IsFixed() || snap != nullptr ? 1 : 1 + below_(3);
        list.isHorizontal = !list.IsFixed() && dynamic_cast<Table*>(made) == nullptr && below_(3) == 0;
        // Rounded down so that the columns fit: three columns get 32 each of the width 96, and 86
        // each of the height 260 in a horizontal list.
        const auto share = [&](float length) { return std::floor(length / static_cast<float>(list.columns)); };
        list.cell = list.isHorizontal ? Vec2{static_cast<float>(20 + below_(25)), share(size.y)}
                                      : Vec2{share(size.x), static_cast<float>(30 + 2 * below_(30))};
        // Doubles the cell along the direction of scrolling only, so a vertical one is 60 to 176
        // high.
        if (snap != nullptr) {
            (list.isHorizontal ? list.cell.x : list.cell.y) *= 2;
            snap->threshold = below_(2) * 40;
        }
        // A fixed list gets 20 more entries, so it never starts with fewer than 20.
        list.startCount = AnyCount() + (list.IsFixed() ? 20 : 0);
        list.staysIfItFits = below_(2) == 0;
        list.hasBar = below_(2) == 0 && dynamic_cast<Wrap*>(made) == nullptr;
    }
    // A third of the counts are 0 to 3, so that empty and nearly empty lists turn up often; the
    // rest are 0 to 59.
    int AnyCount() { return below_(3) == 0 ? below_(4) : below_(kMostEntries); }

    const std::function<int(int)> below_;
    std::vector<Window> windows_;
    // Ordered by number, which is also the order in which the controls were made.
    std::map<int, Control*> controls_;
    std::set<int> hiddenLayers_;
    int openings_ = 0;
};

}  // namespace menus
