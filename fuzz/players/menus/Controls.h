/*
 * Pairs, for each kind of control, the Lua text that builds and listens to it with a C++ model
 * that predicts what it shows and tells. Kind and Settings lead into the Lua side, while Start
 * puts the model in the state of a freshly made window and has to run before input is applied.
 * Tap, Drag and a few methods of single classes then change that state and note the expected
 * events and changed values in a Told. Draw and DrawPanel turn the same state into squares, so
 * sizes and part numbers must agree between the Lua text and the C++ code. Hear, Forget and Learn
 * bring the model back in step after a time in which it did not follow.
 */
#pragma once

#include <memory>
#include <set>

#include "fuzz/players/menus/Squares.h"
#include "runtime/core/Text.h"

// The controls of the windows. Each class has the Lua code that creates its nodes, the Lua code that listens to it in
// the game, and the model of what it shows and tells.

namespace menus {

/// What the controls must tell the script: the events in their order, and the numbers of those whose value has changed.
struct Told {
    // Order counts here: when one touch causes several events, the models add them in the order in
    // which the script should report them.
    std::vector<std::string> events;
    // A set, because a value that changes several times needs to be checked only once, against its
    // last state. That check is IsValue of the control.
    std::set<int> changed;

    // The text starts with the number of the control, so a click on control 7 becomes "7 click".
    void Add(int number, const std::string& event) { events.push_back(std::to_string(number) + " " + event); }
};

// Converts a centre and a size to a Rect, which starts at its lowest x and y. A centre of {0, 0}
// with the size {30, 20} gives {-15, -10, 30, 20}.
inline Rect Around(Vec2 center, Vec2 size) {
    return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
}

// The defaults describe a control that is one plain square and reacts to nothing, so a class
// overrides only where it differs. An override of Start has to call this one as well, or the flags
// of the previous instance stay.
class Control {
public:
    virtual ~Control() = default;

    /// The name of its functions in `makers` and `listen`.
    virtual std::string Kind() const = 0;
    /// Fields of a Lua table for these functions, each with a comma at its end.
    virtual std::string Settings() const { return ""; }
    /// A new instance of its window appears.
    virtual void Start(Told&) { isActive = isEnabled = true; }
    /// Adds its squares. `center` is that of the window.
    virtual void Draw(Picture& picture, Vec2 center) const {
        // Part 0 is the body of a control. Subclasses use the parts from 1 on for what lies on it,
        // with the same numbers as in their Lua code.
        picture.Add(number, 0, Around(center + at, size), isEnabled);
    }
    /// The same for what lies on a panel of its own, above everything else in the window.
    virtual void DrawPanel(Picture&, Vec2 /*center*/) const {}
    /// Whether the model knows what a touch there does. It may depend on a few pixels.
    virtual bool IsSure(Vec2 /*point*/) const { return true; }
    /// A finger touches one of its squares, at a position in units of the UI from the centre of the window.
    virtual void Tap(int /*part*/, Vec2 /*point*/, Told&) {}
    /// Whether the effects of a touch need more than a few frames.
    virtual bool TakesTime() const { return false; }
    /// A finger moves far from one of its squares and is lifted at `end`, over the control `onto` or none.
    virtual void Drag(int /*part*/, Vec2 /*start*/, Vec2 /*end*/, Control* /*onto*/, Told&) {}
    /// Takes over what it told while the model was not asked.
    virtual void Hear(const std::string& /*event*/) {}
    /// Whether an event belongs to something from before the last `Forget`.
    virtual bool IsLate(const std::string& /*event*/) { return false; }
    /// Anything may have happened to it in the meantime.
    virtual void Forget() {}
    /// Whether a value that it told is the one that the model has.
    virtual bool IsValue(const std::string& /*told*/) const { return false; }
    /// Does an action whose target is the control.
    virtual void Do(const std::string& /*action*/, int /*value*/) {}
    /// Learns from what is drawn what the model cannot know, and returns what is wrong with that.
    virtual std::string Learn(const std::vector<Square>& /*seen*/, const Picture&, Vec2 /*center*/) { return ""; }

    // Identifies the control in events, in squares and in the Lua tables, where the parts of
    // control 7 have names that begin with "c7". It therefore has to be unique among the controls
    // in play.
    int number = 0;
    Vec2 at, size;  // in units of the UI, from the centre of the window
    // Start sets both to true again, so a control that was switched off comes back enabled with
    // the next instance of its window.
    bool isActive = true, isEnabled = true;
};

// It has a collider but no listener, which fits the inherited Tap: a touch on it tells nothing.
class Ground : public Control {
public:
    static constexpr const char* kWords = R"lua(
        function makers.ground(name, spec)
            return square(name, spec, 0, {collider(unpack(spec.size))})
        end)lua";

    std::string Kind() const override { return "ground"; }
};

/// A call of one of the script's `actions`.
struct Action {
    // An empty name means that there is no action. Button::Settings then leaves the field out, and
    // the Lua listener finds nil and calls nothing.
    std::string name;
    int target = 0, value = 0;
};

/// The square in its middle has a colour for each state.
class Button : public Control {
public:
    // These serve both as part numbers and as the second argument of colorOf in the Lua code: 2 is
    // the hover colour and 4 the disabled one. The pressed colour, 3, has no constant, as the
    // model does not draw it.
    static constexpr int kNormal = 1, kHovered = 2, kDisabled = 4;
    // The hover scale is 1, so the body keeps its size under a pointer. Pressing shrinks it to 0.9
    // for a moment, and Draw describes the state after that has passed.
    static constexpr const char* kWords = R"lua(
        function makers.button(name, spec)
            spec.bind = {[name] = "UIButton"}
            return square(name, spec, 0, {
                collider(unpack(spec.size)), UIButtonScale{hover = {1, 1, 1}, pressed = {0.9, 0.9, 1}, duration = 0.08},
                UIButton{tweenTarget = here "look", hover = colorOf(spec.number, 2), pressed = colorOf(spec.number, 3),
                         disabledColor = colorOf(spec.number, 4), duration = 0.08},
                square("look", {number = spec.number, size = {30, 20}, depth = spec.depth + 1}, 1),
            })
        end)lua";
    // The click is told before the action runs, so it comes first even if the action causes
    // further events. The returned function removes the handler and needs the same callback id
    // that was registered.
    static constexpr const char* kScript = R"lua(
        function listen.button(control, id, part, Tell, Callback)
            local callbackId = Callback(function()
                Tell("click")
                if control.action then
                    act(unpack(control.action))
                end
            end)
            UI.UIEventListenerBridge.RegistonClick(id, part, callbackId)
            return function() UI.UIEventListenerBridge.RemoveonClick(id, part, callbackId) end
        end)lua";

    std::string Kind() const override { return "button"; }
    // Colour and scale change over a duration of 0.08 after a touch, so the squares match Draw
    // only when that is over.
    bool TakesTime() const override { return true; }
    // A button whose action is "show" with target 5 and value 1 yields action = {'show', 5, 1},
    // with the comma that the surrounding table needs. The name stands between single quotes as it
    // is, so it must not contain one.
    std::string Settings() const override {
        return action.name.empty() ? ""
                                   : "action = {'" + action.name + "', " + std::to_string(action.target) + ", " +
                                         std::to_string(action.value) + "},";
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        // The size has to equal that of "look" in kWords. The part depends on the state because
        // the colour does.
        picture.Add(number, isEnabled ? kNormal : kDisabled, Around(center + at, {30, 20}));
    }
    // Only the click is noted. What the action does to its target is not applied here.
    void Tap(int, Vec2, Told& told) override { told.Add(number, "click"); }

    Action action;
};

// Without siblings a touch flips it. Within a group it works like a radio button: a touch switches
// the others off, and touching the one that is on changes nothing.
class Toggle : public Control {
public:
    static constexpr const char* kWords = R"lua(
        function makers.toggle(name, spec)
            spec.bind = {[name] = "UIToggle"}
            return square(name, spec, 0, {
                collider(unpack(spec.size)),
                UIToggle{group = spec.group, startsActive = spec.isOn, activeSprite = here "mark"},
                square("mark", {number = spec.number, size = {20, 20}, depth = spec.depth + 1}, 1),
            })
        end)lua";
    // The value is read inside the callback, so one handler reports both directions.
    static constexpr const char* kScript = R"lua(
        function listen.toggle(control, id, part, Tell, Callback)
            UI.UIToggleBridge.AddEventHandler(id, part, Callback(function()
                Tell(UI.UIToggleBridge.GetValue(id, part) and "on" or "off")
            end))
        end)lua";

    std::string Kind() const override { return "toggle"; }
    // The number of the first sibling serves as the group id, since all members find the same one:
    // toggles 4, 5 and 6 all get group = 4. A list of siblings must not be empty, and 0 stands for
    // no group.
    std::string Settings() const override {
        return "group = " + std::to_string(siblings != nullptr ? siblings->front()->number : 0) +
               ", isOn = " + (startsOn ? "true" : "false") + ",";
    }
    void Start(Told& told) override {
        Control::Start(told);
        // Goes through Set because a new instance tells its first state, even when that is "off".
        Set(startsOn, told);
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        // The mark has a square only while the toggle is on. When it is off, a mark on the screen
        // is a difference.
        if (isOn) {
            picture.Add(number, 1, Around(center + at, {20, 20}));
        }
    }
    void Tap(int, Vec2, Told& told) override {
        if (siblings == nullptr) {
            Set(!isOn, told);
        } else if (!isOn) {
            // The one that was on must tell "off" before the touched one tells "on". If 4 is on
            // and 5 is touched, the events are "4 off", then "5 on".
            for (Toggle* other : *siblings) {
                if (other->isOn) {
                    other->Set(false, told);
                }
            }
            Set(true, told);
        }
    }
    void Hear(const std::string& event) override { isOn = event == "on"; }
    // Notes an event even if the value stays the same, so callers have to make sure that the
    // toggle would really tell something.
    void Set(bool value, Told& told) {
        isOn = value;
        told.Add(number, isOn ? "on" : "off");
    }

    /// Those of its group, with itself.
    std::shared_ptr<std::vector<Toggle*>> siblings;
    bool startsOn = false, isOn = false;
};

/// It tells its value, in percent, when it changes, and when it is released.
class Slider : public Control {
public:
    // The track is 20 units shorter than the body, as in Track(). UISlider takes a share from 0 to
    // 1, hence the division of the percents.
    static constexpr const char* kWords = R"lua(
        function makers.slider(name, spec)
            spec.bind = {[name] = "UISlider"}
            local track = {spec.size[1] - 20, 20}
            return square(name, spec, 0, {
                collider(unpack(spec.size)),
                UISlider{mFG = here "fill", thumb = here "thumb", mValue = spec.value / 100, numberOfSteps = spec.steps},
                square("fill", {number = spec.number, size = track, depth = spec.depth + 1}, 1),
                square("thumb", {number = spec.number, size = {10, 30}, depth = spec.depth + 2}, 2),
            })
        end)lua";
    // The value goes to Menus.values, where a later one replaces it, and not into the events. This
    // way the number of steps during a drag does not matter. The release is an event of its own.
    static constexpr const char* kScript = R"lua(
        function listen.slider(control, id, part, Tell, Callback)
            local bridge = UI.UIProgressBarBridge
            local function Value()
                return ("%.0f"):format(bridge.GetValue(id, part) * 100)
            end
            bridge.AddEventHandler(id, part, Callback(function() Menus.values[control.number] = Value() end))
            bridge.RegistonDragFinished(id, part, Callback(function() Tell("released") end))
            return function() bridge.RemoveonDragFinished(id, part, 0) end
        end)lua";

    std::string Kind() const override { return "slider"; }
    std::string Settings() const override {
        return "value = " + std::to_string(startValue) + ", steps = " + std::to_string(steps) + ",";
    }
    void Start(Told& told) override {
        Control::Start(told);
        value = startValue;
        // The first value counts as changed, because the new instance reports it without any
        // touch.
        told.changed.insert(number);
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        // The lower left corner of the track. With a width of 120 the track is 100 long, so at 25
        // percent the fill is 25 wide and the thumb has its centre 25 to the right of this corner.
        const Vec2 low = center + at - Vec2{Track() / 2, 10};
        const float along = static_cast<float>(value) / 100 * Track();
        picture.Add(number, 1, {low.x, low.y, along, 20});
        picture.Add(number, 2, Around({low.x + along, center.y + at.y}, {10, 30}));
    }
    // Near the middle between two steps a pixel decides which one is taken. With 5 steps a share
    // of 0.37 lies at 1.48, only 0.02 from the middle, so the result is not sure. With fewer than
    // 2 steps nothing snaps and each point is sure.
    bool IsSure(Vec2 point) const override {
        const float step = ShareAt(point) * static_cast<float>(steps - 1);
        return steps < 2 || std::abs(step - std::floor(step) - 0.5f) > 0.1f;
    }
    void Tap(int, Vec2 point, Told& told) override { Set(point, told); }
    // The value first jumps to where the finger touches, then follows to the end. Both changes are
    // compared with the value before them, so the slider counts as changed even if it returns to
    // where it was.
    void Drag(int, Vec2 start, Vec2 end, Control*, Told& told) override {
        Set(start, told);
        Set(end, told);
        // Each Set adds "released", but the finger is lifted once, so the second event is taken
        // back.
        told.events.pop_back();
    }
    void Hear(const std::string& event) override {
        // The release carries no number, and std::stoi would throw on it.
        if (event != "released") {
            value = std::stoi(event);
        }
    }

    /// Percents may be rounded differently.
    bool IsValue(const std::string& told) const override { return std::abs(std::stoi(told) - value) <= 1; }

    // The length that the centre of the thumb can travel. The width has to be greater than 20, as
    // ShareAt divides by this.
    float Track() const { return size.x - 20; }
    // The left end of the track gives 0, its middle 0.5. Points on the body beyond the ends are
    // clamped, so touching the margin sets the lowest or highest value.
    float ShareAt(Vec2 point) const { return std::clamp((point.x - at.x) / Track() + 0.5f, 0.0f, 1.0f); }
    int startValue = 0, steps = 0, value = 0;

private:
    // Moves the value to the step nearest to the point. With 5 steps a share of 0.37 becomes 1.48,
    // rounds to step 1 and ends as 25 percent.
    void Set(Vec2 point, Told& told) {
        float share = ShareAt(point);
        // Snapping divides by steps - 1, so a single step must not get here.
        if (steps > 1) {
            share = std::round(share * static_cast<float>(steps - 1)) / static_cast<float>(steps - 1);
        }
        const int before = std::exchange(value, static_cast<int>(std::lround(share * 100)));
        // A difference of one percent may come from rounding alone, and IsValue accepts it too, so
        // the model does not insist on a change.
        if (std::abs(value - before) > 1) {
            told.changed.insert(number);
        }
        told.Add(number, "released");
    }
};

/// A list of choices that opens at a touch. It tells the chosen one.
class Popup : public Control {
public:
    // Has to match the number of strings that kScript passes to SetItems, which are "0" to "3".
    static constexpr int kItems = 4;
    static constexpr const char* kWords = R"lua(
        function makers.popup(name, spec)
            spec.bind = {[name] = "UIPopupList"}
            return square(name, spec, 0, {
                collider(unpack(spec.size)),
                UIPopupList{
                    atlas = asset "common", backgroundSprite = "white", highlightSprite = "white",
                    trueTypeFont = asset "main", fontSize = 24, padding = {4, 10}, keepValue = true,
                    backgroundColor = colorOf(spec.number, 1), highlightColor = colorOf(spec.number, 2),
                },
            })
        end)lua";
    static constexpr const char* kScript = R"lua(
        function listen.popup(control, id, part, Tell, Callback)
            UI.UIPopupListBridge.SetItems(id, part, {"0", "1", "2", "3"})
            UI.UIPopupListBridge.AddEventHandler(id, part, Callback(function()
                Menus.values[control.number] = UI.UIPopupListBridge.GetValue(id, part)
            end))
        end)lua";

    std::string Kind() const override { return "popup"; }
    void Start(Told& told) override {
        Control::Start(told);
        // Nothing is chosen in a new instance, and the control is not marked as changed, so no
        // report is expected before the first choice.
        value.clear();
    }
    // Stands in for Tap, which is inherited and does nothing here: the opening touch tells
    // nothing, only the choice does. Choosing the present item again is no change.
    void Choose(const std::string& item, Told& told) {
        if (std::exchange(value, item) != item) {
            told.changed.insert(number);
        }
    }
    void Hear(const std::string& event) override { value = event; }
    bool IsValue(const std::string& told) const override { return told == value; }

    std::string value;
};

/// Each touch sends its mark to the other side, or fades it in or out. It tells when that has ended.
class Mover : public Control {
public:
    // The tween starts disabled, so the mark rests at its first state until a click. The part
    // bound to the name is the tween on the mark, not the body.
    static constexpr const char* kWords = R"lua(
        function makers.mover(name, spec)
            local tween = spec.fades and TweenAlpha{enabled = false, duration = 0.3, from = 1, to = 0}
                or TweenPosition{enabled = false, duration = 0.3, from = {-25, 0, 0}, to = {25, 0, 0}, method = "eEaseInOut"}
            return square(name, spec, 0, {
                collider(unpack(spec.size)),
                square("mark", {number = spec.number, at = {spec.fades and 0 or -25, 0}, size = {20, 20},
                                depth = spec.depth + 1, bind = {[name] = tween.type}}, 1, {tween}),
            })
        end)lua";
    // The click handler belongs to the body, the tween to the mark. The new direction is stored at
    // once, whereas "arrived" comes only when the tween has ended.
    static constexpr const char* kScript = R"lua(
        function listen.mover(control, id, part, Tell, Callback)
            local forward = false
            local callbackId = Callback(function()
                forward = not forward
                UI.UITweenerBridge.Play(id, part, forward)
                Menus.values[control.number] = forward and 1 or 0
            end)
            UI.UITweenerBridge.AddEventHandler(id, part, Callback(function() Tell("arrived") end))
            UI.UIEventListenerBridge.RegistonClick(id, control.node, callbackId)
            return function() UI.UIEventListenerBridge.RemoveonClick(id, control.node, callbackId) end
        end)lua";

    std::string Kind() const override { return "mover"; }
    // A tween has a duration of 0.3, and the mark is where Draw puts it only after that.
    bool TakesTime() const override { return true; }
    std::string Settings() const override { return std::string("fades = ") + (fades ? "true" : "false") + ","; }
    void Start(Told& told) override {
        Control::Start(told);
        isForward = false;
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        // A mark that has faded out has no square at all, while one that fades stays in the middle
        // and never shifts.
        if (fades && !isForward) {
            picture.Add(number, 1, Around(center + at, {20, 20}));
        } else if (!fades) {
            // The offsets are the ends of the TweenPosition, 25 to the left at first and 25 to the
            // right after an odd number of touches.
            picture.Add(number, 1, Around(center + at + Vec2{isForward ? 25.0f : -25.0f, 0}, {20, 20}));
        }
    }
    // Notes the arrival at once, though the script tells it only later, so a comparison has to
    // wait for the end of the tween.
    void Tap(int, Vec2, Told& told) override {
        isForward = !isForward;
        // From here on an arrival belongs to this touch and must not be excused as a late one.
        mayArriveLate = false;
        told.changed.insert(number);
        told.Add(number, "arrived");
    }
    void Hear(const std::string& event) override {
        // An arrival does not say in which direction, so only the stored values "1" and "0" set
        // the state.
        if (event != "arrived") {
            isForward = event == "1";
        }
    }
    bool IsValue(const std::string& told) const override { return told == (isForward ? "1" : "0"); }

    /// A tween that was interrupted when its node became inactive ends when that is shown again.
    void Forget() override { mayArriveLate = true; }
    // The flag is cleared only when the event is an arrival, as && stops before std::exchange
    // otherwise. One Forget thus excuses at most one arrival, and a second one counts as a
    // difference.
    bool IsLate(const std::string& event) override { return event == "arrived" && std::exchange(mayArriveLate, false); }

    bool fades = false, isForward = false, mayArriveLate = false;
};

/// A menu that a touch opens, and that a touch elsewhere closes. Its entries tell that they were touched.
class Menu : public Control {
public:
    // Part 0 is the body, 1 to 3 are the entries, and kBack is 4, the part that kWords gives to
    // the square "back".
    static constexpr int kEntries = 3, kBack = kEntries + 1;
    // The cell size reaches Lua through Settings, but cellHeight = 20 stands in kWords itself and
    // has to change along with kEntryHeight.
    static constexpr float kWidth = 60, kEntryHeight = 20, kHeight = kEntries * kEntryHeight;
    static constexpr const char* kWords = R"lua(
        function makers.menu(name, spec)
            makeItem(spec)
            return square(name, spec, 0, {
                collider(unpack(spec.size)),
                group("menu", {
                    at = {-50, 30}, active = false, bind = {[name] = "MyMenuList"}, UIPanel{mDepth = spec.depth},
                    MyMenuList{myUIGrid = here "entries", targetMenu = here(), BG = here "back", triggerObj = {here ".."},
                               isAutoCreatePos = false},
                    square("back", {number = spec.number, size = {10, 10}, depth = 3}, 4),
                    group("entries", {bind = {[name .. "entries"] = "MyUIGrid"}, MyUIGrid{maxPerLine = 1, cellHeight = 20}}),
                }),
            })
        end)lua";
    // The 3 in the call of the filler is the number of entries and has to equal kEntries. The
    // click handler only opens the menu, so a second touch on the body does not close it.
    static constexpr const char* kScript = R"lua(
        function listen.menu(control, id, part, Tell, Callback, parts)
            fillerOf(control, id, parts["c" .. control.number .. "entries"], 0, Tell, Callback)(3)
            local callbackId = Callback(function() UI.MyMenuListBridge.DoMenuActive(id, part, true) end)
            UI.UIEventListenerBridge.RegistonClick(id, control.node, callbackId)
            return function() UI.UIEventListenerBridge.RemoveonClick(id, control.node, callbackId) end
        end)lua";

    std::string Kind() const override { return "menu"; }
    std::string Settings() const override {
        return "cell = {" + std::to_string(kWidth) + ", " + std::to_string(kEntryHeight) + "},";
    }
    void Start(Told& told) override {
        Control::Start(told);
        isOpen = hasMoved = false;
    }
    void DrawPanel(Picture& picture, Vec2 center) const override {
        if (isOpen) {
            const Vec2 place = center + Corner();
            // The background sticks out by 4.5 at the left and the top and by 0.5 at the right and
            // the bottom: its centre is {28, -28} from the corner, and it measures 65 by 65.
            picture.Add(number, kBack, Around(place + Vec2{kWidth / 2 - 2, 2 - kHeight / 2}, {kWidth + 5, kHeight + 5}),
                        true);
            for (int i = 0; i < kEntries; ++i) {
                // Entries go downwards from the corner while a Rect begins at its lower edge, so
                // the first one spans from 20 below the corner up to it.
                const float top = place.y - static_cast<float>(i) * kEntryHeight;
                picture.Add(number, i + 1, {place.x, top - kEntryHeight, kWidth, kEntryHeight}, true);
            }
        }
    }
    // A touch on the body opens the menu. One on an entry tells its index from 0, so part 2 gives
    // "entry 1", and leaves the menu open.
    void Tap(int part, Vec2, Told& told) override {
        if (part > 0) {
            told.Add(number, "entry " + std::to_string(part - 1));
        }
        isOpen = true;
    }
    /// A finger was lifted that has not moved.
    void Click(Vec2 point) {
        // This can only close the menu. A touch on the body that opens it has to be applied with
        // Tap after this, or a point outside the entries would close it again.
        isOpen = isOpen && Rect{Corner().x, Corner().y - kHeight, kWidth, kHeight}.Contains(point);
    }
    // After Forget the menu may be open or closed, so the effect of a touch is unknown until Learn
    // has looked.
    bool IsSure(Vec2) const override { return !hasMoved; }
    void Forget() override { hasMoved = true; }
    std::string Learn(const std::vector<Square>& seen, const Picture&, Vec2) override {
        const auto sees = [&](int part) {
            return std::ranges::any_of(
                seen, [&](const Square& square) { return square.number == number && square.part == part; });
        };
        // A missing background proves that the menu is closed only if the body itself is seen.
        // While its window is hidden the question stays open.
        if (hasMoved && sees(0)) {
            isOpen = sees(kBack);
            hasMoved = false;
        }
        // Both states are possible after Forget, so there is nothing to complain about.
        return "";
    }
    /// The top left corner of the open menu.
    Vec2 Corner() const { return at + Vec2{-50, 30}; }

    bool isOpen = false, hasMoved = false;
};

/// It keeps its distance to an edge of the screen, wherever its window is.
class Corner : public Control {
public:
    // Both sides hang on the same edge of the screen. With isRight = 1 the offsets are 10 - 50 =
    // -40 and 40 - 50 = -10, with 0 they are 10 and 40, so the width is 30 either way.
    static constexpr const char* kWords = R"lua(
        function makers.corner(name, spec)
            local function side(relative, absolute)
                return {target = "", relative = relative, absolute = absolute}
            end
            local made = square(name, spec, 0)
            local fields = made.components[1].fields
            fields.mIsAnchored, fields.mAnchorType, fields.updateAnchors = true, 1, "eOnUpdate"
            fields.leftAnchor, fields.rightAnchor = side(spec.isRight, 10 - spec.isRight * 50), side(spec.isRight, 40 - spec.isRight * 50)
            fields.bottomAnchor, fields.topAnchor = side(0.5, spec.level - 15), side(0.5, spec.level + 15)
            return made
        end)lua";

    std::string Kind() const override { return "corner"; }
    std::string Settings() const override {
        return "isRight = " + std::to_string(isRight) + ", level = " + std::to_string(level) + ",";
    }
    // The centre of the window is ignored, since the anchors refer to the screen. With a half
    // width of 400 the square spans 360 to 390 at the right and -390 to -360 at the left.
    void Draw(Picture& picture, Vec2) const override {
        const float edge = picture.HalfWidth();
        picture.Add(number, 0, {isRight ? edge - 40 : 10 - edge, static_cast<float>(level - 15), 30, 30});
    }

    // isRight is a number, 0 or 1, because the Lua code calculates with it.
    int isRight = 0, level = 0;
};

/// A row of tabs, of which the selected one cannot be touched and shows its content.
class Tabs : public Control {
public:
    // The loops in the Lua code run to 3 and have to follow this. Parts 1 to 3 are the buttons,
    // and 4 to 6 their contents.
    static constexpr int kTabs = 3;
    static constexpr const char* kWords = R"lua(
        function makers.tabs(name, spec)
            local members = {collider(unpack(spec.size)), MyUITab{}}
            for i = 1, 3 do
                table.insert(members, square("button" .. i, {
                    number = spec.number, at = {i * 36 - 72, 10}, size = {30, 25}, depth = spec.depth + 1,
                    bind = {[name .. "button" .. i] = "UIButton"},
                }, i, {collider(30, 25), UIButton{}}))
                table.insert(members, square("content" .. i, {
                    number = spec.number, at = {0, -16}, size = {100, 10}, depth = spec.depth + 1,
                    bind = name .. "content" .. i,
                }, i + 3))
            end
            spec.bind = {[name] = "MyUITab"}
            return square(name, spec, 0, members)
        end)lua";
    // The first tab is selected before the handler is set, so that selection is not told. Start
    // accordingly adds no event.
    static constexpr const char* kScript = R"lua(
        function listen.tabs(control, id, part, Tell, Callback, parts)
            local bridge, name = UI.MyUITabBridge, "c" .. control.number
            for i = 1, 3 do
                bridge.SetTab(id, part, id, parts[name .. "button" .. i], -1)
                bridge.SetTabContent(id, part, id, parts[name .. "content" .. i], -1)
            end
            bridge.SetSelectIndex(id, part, 0, true)
            bridge.SetSelectHandler(id, part, Callback(function(index) Tell("tab " .. index) end))
        end)lua";

    std::string Kind() const override { return "tabs"; }
    void Start(Told& told) override {
        Control::Start(told);
        selected = 0;
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        for (int i = 0; i < kTabs; ++i) {
            // Here i counts from 0, in Lua from 1, so i * 36 - 36 and i * 36 - 72 both give -36, 0
            // and 36.
            const Vec2 place = center + at + Vec2{static_cast<float>(i) * 36 - 36, 10};
            picture.Add(number, i + 1, Around(place, {30, 25}), i != selected);
        }
        // Only the content of the selected tab has a square, so content of another tab that stays
        // visible shows up as a difference.
        picture.Add(number, kTabs + 1 + selected, Around(center + at - Vec2{0, 16}, {100, 10}));
    }
    // A touch on the body beside the buttons has part 0 and selects nothing.
    void Tap(int part, Vec2, Told& told) override {
        if (part > 0) {
            selected = part - 1;
            told.Add(number, "tab " + std::to_string(selected));
        }
    }
    // Takes the last character as the index, so "tab 2" gives 2. This holds while the indices have
    // a single digit.
    void Hear(const std::string& event) override { selected = event.back() - '0'; }

    int selected = 0;
};

/// A text field. It tells each text that is typed, and each that is submitted.
class Field : public Control {
public:
    static constexpr const char* kWords = R"lua(
        function makers.field(name, spec)
            spec.bind = {[name] = "UIInput"}
            return square(name, spec, 0, {
                collider(unpack(spec.size)),
                UIInput{label = here "text", validation = spec.accepts, characterLimit = spec.limit,
                        selectAllTextOnFocus = false},
                label("text", {text = "empty", at = {0, 0}, size = {spec.size[1] - 4, 30}, fontSize = 12,
                               fields = {mMaxLineCount = 1}, bind = name .. "text"}),
            })
        end)lua";
    // The apostrophe in front marks a value, so that Hear can tell it from a "submit" event, and
    // an empty text is still a non-empty string.
    static constexpr const char* kScript = R"lua(
        function listen.field(control, id, part, Tell, Callback, parts)
            UI.UIInputBridge.AddChangeEventHandler(id, part, Callback(function()
                Menus.values[control.number] = "'" .. UI.UIInputBridge.GetValue(id, part)
            end))
            UI.UIInputBridge.AddSubmitEventHandler(id, part, Callback(function()
                Tell("submit " .. UI.UIInputBridge.GetValue(id, part))
            end))
            control.text = parts["c" .. control.number .. "text"]
        end)lua";

    std::string Kind() const override { return "field"; }
    std::string Settings() const override {
        return std::string("accepts = '") + (takesNumbers ? "eInteger" : "eNone") +
               "', limit = " + std::to_string(kLimit) + ",";
    }
    void Start(Told& told) override {
        Control::Start(told);
        text.clear();
    }
    // Each character is judged alone, and a refused one does not stop those after it. A field for
    // numbers turns "1-2a" into "12", since a minus is taken only while the text is empty. With 5
    // of 6 units used, a character that counts twice is dropped, but a later simple one still
    // fits.
    void Type(const std::string& typed, Told& told) {
        for (std::size_t position = 0; position < typed.size();) {
            const char32_t ch = runtime::text::Next(typed, position);
            const bool isAccepted = !takesNumbers || (ch >= '0' && ch <= '9') || (ch == '-' && text.empty());
            // A character outside the basic plane counts twice.
            const std::size_t length = runtime::text::ToUtf16(text).size() + (ch > 0xffff ? 2 : 1);
            if (isAccepted && length <= kLimit) {
                text += runtime::text::ToUtf8(ch);
            }
        }
        told.changed.insert(number);
    }
    // Removes one whole character, which can be several bytes: for a two-byte one the loop takes
    // the second byte and the last pop_back the first. The text has to be valid UTF-8, so that the
    // loop meets a first byte. In an empty text nothing changes and nothing is told.
    void Erase(Told& told) {
        if (text.empty()) {
            return;
        }
        while ((text.back() & 0xc0) == 0x80) {  // the bytes after the first of a character
            text.pop_back();
        }
        text.pop_back();
        told.changed.insert(number);
    }
    void Hear(const std::string& event) override {
        // Submit events leave the text as it is. Only values with the apostrophe replace it.
        if (event[0] == '\'') {
            text = event.substr(1);
        }
    }
    bool IsValue(const std::string& told) const override { return told == "'" + text; }

    // Counted in UTF-16 units, not in bytes or characters, and handed to Lua as the limit of the
    // real field.
    static constexpr std::size_t kLimit = 6;
    bool takesNumbers = false;
    std::string text;
};

/// A place for a gem, which the player can drag to another place. That one tells where it comes from.
class Slot : public Control {
public:
    static constexpr const char* kWords = R"lua(
        function makers.slot(name, spec)
            spec.bind = {[name] = "UISprite"}
            return square(name, spec, 0, {
                collider(unpack(spec.size)),
                square("gem", {number = spec.number, size = {30, 30}, depth = spec.depth + 1, bind = name .. "gem"}, 1),
            })
        end)lua";
    // Gem 0 means an empty place, which is transparent and cannot be dragged. The drop handler
    // keeps its own gem in a local before the first Show overwrites it. It swaps only if the
    // window of the source still has an id. The drag component is added before the first Show,
    // because Show sets whether it is interactable.
    static constexpr const char* kScript = R"lua(
        function listen.slot(control, id, part, Tell, Callback, parts)
            local gemPart = parts["c" .. control.number .. "gem"]
            function control.Show(gem)
                control.gem, Menus.values[control.number] = gem, gem
                local r, g, b = unpack(colorOf(control.number, gem))
                UI.UIWidgetBridge.SetColor(id, gemPart, r, g, b, gem > 0 and 1 or 0)
                UI.UIDragDropItemBridge.SetInteractable(id, part, gem > 0 and 1 or 0)
            end
            local dropped = Callback(function(from)
                Tell("takes from " .. from)
                local source = controls[from]
                if source.window.id then
                    local gem = control.gem
                    control.Show(source.gem)
                    source.Show(gem)
                end
            end)
            local missed = Callback(function() Tell("missed") end)
            UI.UIDragDropItemBridge.AddComponent(id, part, id, gemPart, control.number, dropped, missed)
            control.Show(control.startGem)
        end)lua";

    std::string Kind() const override { return "slot"; }
    std::string Settings() const override { return "startGem = " + std::to_string(startGem) + ","; }
    void Start(Told& told) override {
        Control::Start(told);
        gem = startGem;
        // The first Show stores a value even for an empty place, so a report is always due.
        told.changed.insert(number);
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        // The gem doubles as the part, so a wrong gem on the screen appears as a wrong part.
        if (gem > 0) {
            picture.Add(number, gem, Around(center + at, {30, 30}));
        }
    }
    void Drag(int, Vec2, Vec2, Control* onto, Told& told) override {
        if (gem == 0) {
            return;
        }
        // The cast also gives null when there is no control under the finger, so empty ground and
        // controls of other kinds both end as "missed".
        if (auto* slot = dynamic_cast<Slot*>(onto)) {
            // The receiving slot tells, not the dragged one. If slot 3 with gem 2 is dropped on
            // the empty slot 8, the event is "8 takes from 3", and slot 3 is left with 0.
            told.Add(slot->number, "takes from " + std::to_string(number));
            std::swap(gem, slot->gem);
            // The script stores both values again during the swap, even when the two gems are
            // equal.
            told.changed.insert({number, slot->number});
        } else {
            told.Add(number, "missed");
        }
    }

    void Hear(const std::string& event) override {
        // Values are plain numbers, whereas "takes from 3" and "missed" begin with a letter and
        // are passed over.
        if (std::isdigit(event[0])) {
            gem = std::stoi(event);
        }
    }
    bool IsValue(const std::string& told) const override { return told == std::to_string(gem); }

    int startGem = 0, gem = 0;
};

}  // namespace menus
