#pragma once

#include <memory>
#include <set>

#include "fuzz/players/menus/Squares.h"

// The controls of the windows. Each class has the words that make its nodes, the script that listens to it, and the
// model of what it shows and tells.

namespace menus {

/// What the controls must tell the script: the events in their order, and the numbers of those whose value has changed.
struct Told {
    std::vector<std::string> events;
    std::set<int> changed;

    void Add(int number, const std::string& event) { events.push_back(std::to_string(number) + " " + event); }
};

inline Rect Around(Vec2 center, Vec2 size) {
    return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
}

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

    int number = 0;
    Vec2 at, size;  // in units of the UI, from the centre of the window
    bool isActive = true, isEnabled = true;
};

class Ground : public Control {
public:
    static constexpr const char* kWords = R"lua(
        function makers.ground(name, spec)
            return square(name, spec, 0, {collider(unpack(spec.size))})
        end)lua";

    std::string Kind() const override { return "ground"; }
};

/// A call of a function of the script's table `act`.
struct Action {
    std::string name;
    int target = 0, value = 0;
};

/// Its look has a colour for each state.
class Button : public Control {
public:
    static constexpr int kNormal = 1, kHovered = 2, kDisabled = 4;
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
    bool TakesTime() const override { return true; }
    std::string Settings() const override {
        return action.name.empty() ? ""
                                   : "action = {'" + action.name + "', " + std::to_string(action.target) + ", " +
                                         std::to_string(action.value) + "},";
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        picture.Add(number, isEnabled ? kNormal : kDisabled, Around(center + at, {30, 20}));
    }
    void Tap(int, Vec2, Told& told) override { told.Add(number, "click"); }

    Action action;
};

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
    static constexpr const char* kScript = R"lua(
        function listen.toggle(control, id, part, Tell, Callback)
            UI.UIToggleBridge.AddEventHandler(id, part, Callback(function()
                Tell(UI.UIToggleBridge.GetValue(id, part) and "on" or "off")
            end))
        end)lua";

    std::string Kind() const override { return "toggle"; }
    std::string Settings() const override {
        return "group = " + std::to_string(siblings != nullptr ? siblings->front()->number : 0) +
               ", isOn = " + (startsOn ? "true" : "false") + ",";
    }
    void Start(Told& told) override {
        Control::Start(told);
        Set(startsOn, told);
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        if (isOn) {
            picture.Add(number, 1, Around(center + at, {20, 20}));
        }
    }
    void Tap(int, Vec2, Told& told) override {
        if (siblings == nullptr) {
            Set(!isOn, told);
        } else if (!isOn) {
            for (Toggle* other : *siblings) {
                if (other->isOn) {
                    other->Set(false, told);
                }
            }
            Set(true, told);
        }
    }
    void Hear(const std::string& event) override { isOn = event == "on"; }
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
        told.changed.insert(number);
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        const Vec2 low = center + at - Vec2{Track() / 2, 10};
        const float along = static_cast<float>(value) / 100 * Track();
        picture.Add(number, 1, {low.x, low.y, along, 20});
        picture.Add(number, 2, Around({low.x + along, center.y + at.y}, {10, 30}));
    }
    bool IsSure(Vec2 point) const override {
        const float step = ShareAt(point) * static_cast<float>(steps - 1);
        return steps < 2 || std::abs(step - std::floor(step) - 0.5f) > 0.1f;
    }
    void Tap(int, Vec2 point, Told& told) override { Set(point, told); }
    void Drag(int, Vec2 start, Vec2 end, Control*, Told& told) override {
        Set(start, told);
        Set(end, told);
        told.events.pop_back();
    }
    void Hear(const std::string& event) override {
        if (event != "released") {
            value = std::stoi(event);
        }
    }

    /// Percents may be rounded differently.
    bool IsValue(const std::string& told) const override { return std::abs(std::stoi(told) - value) <= 1; }

    float Track() const { return size.x - 20; }
    float ShareAt(Vec2 point) const { return std::clamp((point.x - at.x) / Track() + 0.5f, 0.0f, 1.0f); }
    int startValue = 0, steps = 0, value = 0;

private:
    void Set(Vec2 point, Told& told) {
        float share = ShareAt(point);
        if (steps > 1) {
            share = std::round(share * static_cast<float>(steps - 1)) / static_cast<float>(steps - 1);
        }
        const int before = std::exchange(value, static_cast<int>(std::lround(share * 100)));
        if (std::abs(value - before) > 1) {
            told.changed.insert(number);
        }
        told.Add(number, "released");
    }
};

/// A list that scrolls, with items for the visible entries only. Each entry has a colour of its own.
class List : public Control {
public:
    static constexpr const char* kWords = R"lua(
        -- A scroll view with the node "list", which starts at its top left corner.
        local function scrollView(spec, content)
            local width, height = unpack(spec.size)
            return {
                collider(width, height),
                group("view", {
                    UIPanel{mDepth = spec.depth, mClipping = "eSoftClip", mClipRange = {0, 0, width, height},
                            mClipSoftness = {0, 0}},
                    MyUIScrollView{movement = "eVertical", scale = {0, 0, 0}, disableDragIfFits = spec.staysIfItFits,
                                   verticalScrollBar = spec.hasBar and here("../bar") or nil},
                    group("list", content),
                }),
                spec.hasBar and square("bar", {
                    number = spec.number, at = {width / 2 + 8, 0}, size = {12, height}, depth = spec.depth + 1,
                }, 3000, {
                    collider(12, height), UIScrollBar{mBG = here "", mFG = here "thumb", mFill = "eTopToBottom", mValue = 0},
                    square("thumb", {number = spec.number, size = {12, height}, depth = spec.depth + 2}, 3001),
                }) or {},
            }
        end
        local function makeList(name, spec, component)
            local cell = spec.cell
            view("item" .. spec.number, {
                UIWidget{mWidth = cell[1], mHeight = cell[2], mPivot = "eTopLeft"},
                square("body", {number = spec.number, size = cell, at = {cell[1] / 2, -cell[2] / 2}, depth = 4,
                                bind = "body"}, 0, {collider(unpack(cell)), UIDragScrollView{}}),
            })
            return square(name, spec, 0, scrollView(spec, {
                at = {-spec.size[1] / 2, spec.size[2] / 2}, bind = {[name] = component.type}, component,
            }))
        end
        function makers.list(name, spec)
            return makeList(name, spec, MyReusableGrid{maxPerLine = spec.columns, cellWidth = spec.cell[1],
                                                       cellHeight = spec.cell[2]})
        end)lua";
    static constexpr const char* kScript = R"lua(
        function listen.list(control, id, part, Tell, Callback)
            -- The grid's spare items form a queue, of which this is a copy.
            local spare, shown, indexes = {}, {}, {}
            local body = require("Sample.Parts.item" .. control.number).body
            local isFilled = false
            local onMade = Callback(function(items)
                for i = 0, items.Count - 1 do
                    local item = items[i]
                    table.insert(spare, item)
                    UI.UIEventListenerBridge.RegistonClick(item, body, Callback(function()
                        Tell("entry " .. indexes[item])
                    end))
                end
            end)
            local onShow = Callback(function(_, index)
                local item = table.remove(spare, 1)
                shown[index], indexes[item] = item, index
                UI.UIWidgetBridge.SetColor(item, body, unpack(colorOf(control.number, index + 1)))
            end)
            local onHide = Callback(function(_, index)
                table.insert(spare, shown[index])
                shown[index] = nil
            end)
            local function Return()
                local last = -1
                for index in pairs(shown) do
                    last = math.max(last, index)
                end
                for index = 0, last do
                    table.insert(spare, shown[index])
                end
                shown = {}
            end
            local bridge = UI.MyReusableGridBridge
            local length
            -- Each returns what it did in the end.
            control.act = {
                fill = function(count)
                    Return()
                    length = count
                    bridge.SetData(id, part, length, onMade, onShow, onHide)
                    return length
                end,
                more = function(count)
                    Return()
                    length = math.max(length, count)
                    bridge.AddSomeData(id, part, length)
                    return length
                end,
                less = function(count)
                    Return()
                    length = math.min(length, count)
                    bridge.DeleteSomeData(id, part, length)
                    return length
                end,
                scroll = function(index)
                    index = math.min(index, length)
                    bridge.ScrollTo(id, part, index)
                    return index
                end,
            }
            bridge.SetItemLoadPath(id, part, "item" .. control.number)
            control.act.fill(control.count)
        end)lua";

    std::string Kind() const override { return "list"; }
    std::string Settings() const override {
        return "count = " + std::to_string(startCount) + ", columns = " + std::to_string(columns) + ", cell = {" +
               std::to_string(cell.x) + ", " + std::to_string(cell.y) +
               "}, staysIfItFits = " + (staysIfItFits ? "true" : "false") + ",";
    }
    void Start(Told& told) override {
        Control::Start(told);
        Do("fill", startCount);
    }
    void DrawPanel(Picture& picture, Vec2 center) const override {
        const Rect window = Around(center + at, size);
        for (int index = 0; index < count; ++index) {
            const float x = window.x + static_cast<float>(index % columns) * cell.x;
            const float top = window.Top() + offset - static_cast<float>(index / columns) * cell.y;
            picture.Add(number, index + 1, Intersection(window, {x, top - cell.y, cell.x, cell.y}), true);
        }
    }
    void Tap(int part, Vec2, Told& told) override {
        if (part == kBar) {
            hasMoved = true;
        } else if (part > 0) {
            told.Add(number, "entry " + std::to_string(part - 1));
        }
    }
    void Drag(int part, Vec2, Vec2, Control*, Told&) override { hasMoved |= part > 0; }
    void Forget() override { hasMoved = true; }
    bool IsSure(Vec2) const override { return !hasMoved; }
    void Do(const std::string& action, int value) override {
        if (action == "scroll") {
            offset = std::min(static_cast<float>(value / columns) * cell.y, LastOffset());
        } else {
            count = value;
            const bool showsEntries = offset < Height();
            offset = action == "fill" || !showsEntries ? 0 : std::min(offset, LastOffset());
        }
        hasMoved = offset < 0;
    }
    std::string Learn(const std::vector<Square>& seen, const Picture& picture, Vec2 center) override {
        const float unit = picture.ToScreen({0, 0, 1, 1}).height;
        const auto first = std::ranges::find_if(seen, [&](const Square& square) {
            return square.number == number && square.part > 0 && square.area.height > HeightOf(square.part) * unit - 1;
        });
        if (!std::exchange(hasMoved, false) || first == seen.end()) {
            return "";
        }
        const Rect window = picture.ToScreen(Around(center + at, size));
        offset = TopOf(first->part) - (window.Top() - first->area.Top()) / unit;
        const float tolerance = 1 + 1 / unit;  // a unit and a pixel
        // A finger can put entries that fit anywhere in the window.
        const float lowest = staysIfItFits ? 0 : std::min(Height() - size.y, 0.0f);
        const bool isInside = offset > lowest - tolerance && offset < LastOffset() + tolerance;
        return isInside ? ""
                        : "The list " + std::to_string(number) + " rests at " + std::to_string(offset) +
                              " and ends at " + std::to_string(LastOffset());
    }
    /// How far the entry is below the first one.
    virtual float TopOf(int part) const { return static_cast<float>((part - 1) / columns) * cell.y; }
    virtual float HeightOf(int /*part*/) const { return cell.y; }
    virtual float Height() const { return static_cast<float>((count + columns - 1) / columns) * cell.y; }
    float LastOffset() const { return std::max(Height() - size.y, 0.0f); }

    /// Whether the script can change its length.
    virtual bool IsFixed() const { return false; }

    int startCount = 0, columns = 1;
    Vec2 cell;
    static constexpr int kBar = 3000;
    bool staysIfItFits = false, hasBar = false;
    int count = 0;
    float offset = 0;
    bool hasMoved = false;
};

/// A list with an item for each entry.
class Grid : public List {
public:
    static constexpr const char* kWords = R"lua(
        function makers.grid(name, spec)
            return makeList(name, spec, MyUIGrid{maxPerLine = spec.columns, cellWidth = spec.cell[1],
                                                 cellHeight = spec.cell[2], isMoveTween = spec.staysIfItFits})
        end)lua";
    static constexpr const char* kScript = R"lua(
        function listen.grid(control, id, part, Tell, Callback)
            local indexes = {}
            local body = require("Sample.Parts.item" .. control.number).body
            local onFilled = Callback(function(items, last)
                for i = 0, last do
                    local item = items[i]
                    if not indexes[item] then
                        UI.UIEventListenerBridge.RegistonClick(item, body, Callback(function()
                            Tell("entry " .. indexes[item])
                        end))
                    end
                    indexes[item] = i
                    UI.UIWidgetBridge.SetColor(item, body, unpack(colorOf(control.number, i + 1)))
                end
            end)
            local function Fill(count)
                UI.MyUIGridBridge.SetData(id, part, onFilled, count)
                return count
            end
            control.act = {fill = Fill, more = Fill, less = Fill, scroll = function() return 0 end}
            UI.MyUIGridBridge.SetItemLoadPath(id, part, "item" .. control.number)
            Fill(control.count)
        end)lua";

    std::string Kind() const override { return "grid"; }
    void Do(const std::string& action, int value) override {
        if (action != "scroll") {
            count = value;
        }
        hasMoved = true;
    }
};

/// A long list that is made of a few rows.
class Wrap : public List {
public:
    static constexpr const char* kWords = R"lua(
        function makers.wrap(name, spec)
            local width, pitch = unpack(spec.cell)
            local rows = {
                at = {0, (spec.size[2] - pitch) / 2}, bind = {[name] = "UIWrapContent"},
                UIWrapContent{itemSize = pitch, minIndex = 1 - spec.count},
            }
            for i = 0, math.ceil(spec.size[2] / pitch) + 1 do
                table.insert(rows, square(("row%02d"):format(i), {
                    number = spec.number, size = spec.cell, at = {0, -i * pitch}, depth = 4, bind = name .. "row" .. i,
                }, 0, {collider(width, pitch), UIDragScrollView{}}))
            end
            return square(name, spec, 0, scrollView(spec, rows))
        end)lua";
    static constexpr const char* kScript = R"lua(
        function listen.wrap(control, id, part, Tell, Callback, parts)
            local indexes = {}
            local function Row(i)
                return rawget(parts, "c" .. control.number .. "row" .. i)
            end
            UI.UIWrapContentBridge.RegOnInitializeItem(id, part, Callback(function(row, realIndex)
                indexes[row] = 0 - realIndex
                UI.UIWidgetBridge.SetColor(id, Row(row), unpack(colorOf(control.number, 1 - realIndex)))
            end))
            local i = 0
            while Row(i) do
                local row = i
                UI.UIEventListenerBridge.RegistonClick(id, Row(row), Callback(function()
                    Tell("entry " .. indexes[row])
                end))
                i = i + 1
            end
            UI.UIWrapContentBridge.SortAlphabetically(id, part)
            return function() UI.UIWrapContentBridge.UnRegOnInitializeItem(id, part) end
        end)lua";

    std::string Kind() const override { return "wrap"; }
    bool IsFixed() const override { return true; }
};

/// A list of choices that opens at a touch. It tells the chosen one.
class Popup : public Control {
public:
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
        value.clear();
    }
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
    bool TakesTime() const override { return true; }
    std::string Settings() const override { return std::string("fades = ") + (fades ? "true" : "false") + ","; }
    void Start(Told& told) override {
        Control::Start(told);
        isForward = false;
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        if (fades && !isForward) {
            picture.Add(number, 1, Around(center + at, {20, 20}));
        } else if (!fades) {
            picture.Add(number, 1, Around(center + at + Vec2{isForward ? 25.0f : -25.0f, 0}, {20, 20}));
        }
    }
    void Tap(int, Vec2, Told& told) override {
        isForward = !isForward;
        mayArriveLate = false;
        told.changed.insert(number);
        told.Add(number, "arrived");
    }
    void Hear(const std::string& event) override {
        if (event != "arrived") {
            isForward = event == "1";
        }
    }
    bool IsValue(const std::string& told) const override { return told == (isForward ? "1" : "0"); }

    /// A tween that was interrupted when its node became inactive ends when that is shown again.
    void Forget() override { mayArriveLate = true; }
    bool IsLate(const std::string& event) override { return event == "arrived" && std::exchange(mayArriveLate, false); }

    bool fades = false, isForward = false, mayArriveLate = false;
};

/// It keeps its distance to an edge of the screen, wherever its window is.
class Corner : public Control {
public:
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
    void Draw(Picture& picture, Vec2) const override {
        const float edge = picture.HalfWidth();
        picture.Add(number, 0, {isRight ? edge - 40 : 10 - edge, static_cast<float>(level - 15), 30, 30});
    }

    int isRight = 0, level = 0;
};

/// A row of tabs, of which the selected one cannot be touched and shows its content.
class Tabs : public Control {
public:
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
            const Vec2 place = center + at + Vec2{static_cast<float>(i) * 36 - 36, 10};
            picture.Add(number, i + 1, Around(place, {30, 25}), i != selected);
        }
        picture.Add(number, kTabs + 1 + selected, Around(center + at - Vec2{0, 16}, {100, 10}));
    }
    void Tap(int part, Vec2, Told& told) override {
        if (part > 0) {
            selected = part - 1;
            told.Add(number, "tab " + std::to_string(selected));
        }
    }
    void Hear(const std::string& event) override { selected = event.back() - '0'; }

    int selected = 0;
};

/// Titles that open and close at a touch. Below an open one are its entries.
class Tree : public List {
public:
    static constexpr int kTitles = 4;
    static constexpr float kTitleHeight = 50, kEntryHeight = 40;
    static constexpr const char* kWords = R"lua(
        function makers.tree(name, spec)
            local width = spec.size[1]
            for kind, row in pairs{title = {50, MyTreeTitleItem{}}, entry = {40, MyTreeItem{}}} do
                view(kind .. spec.number, {
                    UIWidget{mWidth = width, mHeight = row[1], mPivot = "eTopLeft"}, row[2],
                    square("body", {number = spec.number, size = {width, row[1]}, at = {width / 2, -row[1] / 2}, depth = 4,
                                    bind = "body"}, 0, {collider(width, row[1]), UIDragScrollView{}}),
                })
            end
            return square(name, spec, 0, scrollView(spec, {
                at = {-width / 2, spec.size[2] / 2}, bind = {[name] = "MyTree"},
                MyTree{itemTitleHeight = 50, itemHeight = 40, uiScrollView = here("..")},
            }))
        end)lua";
    static constexpr const char* kScript = R"lua(
        function listen.tree(control, id, part, Tell, Callback)
            local isOpen, entries = {}, {}
            local body = require("Sample.Parts.title" .. control.number).body
            local function Build()
                local offsets, ids, parents, expanded = {}, {}, {}, {}
                local function Add(name, parent)
                    local i = #ids + 1
                    offsets[i], ids[i], parents[i], expanded[i] = 0, name, parent, isOpen[name] == true
                end
                for title = 1, 4 do
                    Add(title .. "", "0")
                    for entry = 1, title do
                        Add(title .. "." .. entry, title .. "")
                    end
                end
                local rows = UI.MyTreeBridge.SetData(id, part, offsets, ids, parents, ids, expanded)
                local next = 6
                local function Show(row, entry)
                    if not entries[row] then
                        UI.UIEventListenerBridge.RegistonClick(row, body, Callback(function()
                            local index = entries[row]
                            Tell("entry " .. index)
                            if index % 10 == 0 then
                                local title = index / 10 .. ""
                                isOpen[title] = not isOpen[title]
                                Build()
                            end
                        end))
                    end
                    entries[row] = entry
                    UI.UIWidgetBridge.SetColor(row, body, unpack(colorOf(control.number, entry + 1)))
                end
                for title = 1, 4 do
                    Show(rows[title], title * 10)
                    for entry = 1, isOpen[title .. ""] and title or 0 do
                        Show(rows[next], title * 10 + entry)
                        next = next + 1
                    end
                end
            end
            local kinds = {"title" .. control.number, "entry" .. control.number}
            Menus.loads = Menus.loads + 1
            UIResFacade.LoadByPath(0, LuaCallBackMgr.RegisterOnce(function(unused)
                Menus.loads = Menus.loads - 1
                UIResFacade.DestroyObject(unused)
                if control.window.id == id then
                    UI.MyTreeBridge.SetTitleAndItemName(id, part, unpack(kinds))
                    Build()
                end
            end), false, kinds, false, id)
            return function() UIResFacade.DestroyResourcesByUid(id) end
        end)lua";

    std::string Kind() const override { return "tree"; }
    bool TakesTime() const override { return true; }
    bool IsFixed() const override { return true; }
    void Start(Told& told) override {
        Control::Start(told);
        open.clear();
        offset = 0;
        hasMoved = false;
    }
    void DrawPanel(Picture& picture, Vec2 center) const override {
        const Rect window = Around(center + at, size);
        float top = window.Top() + offset;
        const auto add = [&](int entry, float height) {
            top -= height;
            picture.Add(number, entry + 1, Intersection(window, {window.x, top, size.x, height}), true);
        };
        for (int title = 1; title <= kTitles; ++title) {
            add(title * 10, kTitleHeight);
            for (int entry = 1; entry <= (open.contains(title) ? title : 0); ++entry) {
                add(title * 10 + entry, kEntryHeight);
            }
        }
    }
    void Tap(int part, Vec2 point, Told& told) override {
        List::Tap(part, point, told);
        if (part > 0 && part < kBar && (part - 1) % 10 == 0) {
            const int title = (part - 1) / 10;
            if (open.erase(title) == 0) {
                open.insert(title);
            }
            hasMoved = true;  // The entries may have to come back into view.
        }
    }
    void Hear(const std::string& event) override {
        Told none;
        Tap(std::stoi(event.substr(6)) + 1, {}, none);
    }
    float TopOf(int part) const override {
        float top = 0;
        for (int title = 1; title <= kTitles; ++title) {
            const int first = title * 10 + 1;
            if (part >= first && part <= first + title) {
                return top + (part > first ? kTitleHeight + static_cast<float>(part - first - 1) * kEntryHeight : 0);
            }
            top += kTitleHeight + (open.contains(title) ? static_cast<float>(title) * kEntryHeight : 0);
        }
        return top;
    }
    float HeightOf(int part) const override { return (part - 1) % 10 == 0 ? kTitleHeight : kEntryHeight; }
    float Height() const override { return TopOf(0); }

    std::set<int> open;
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
    void Type(const std::string& typed, Told& told) {
        for (const char ch : typed) {
            const bool isAccepted = !takesNumbers || std::isdigit(ch) || (ch == '-' && text.empty());
            if (isAccepted && text.size() < kLimit) {
                text += ch;
            }
        }
        told.changed.insert(number);
    }
    void Erase(Told& told) {
        if (!text.empty()) {
            text.pop_back();
            told.changed.insert(number);
        }
    }
    void Hear(const std::string& event) override {
        if (event[0] == '\'') {
            text = event.substr(1);
        }
    }
    bool IsValue(const std::string& told) const override { return told == "'" + text; }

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
        told.changed.insert(number);
    }
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        if (gem > 0) {
            picture.Add(number, gem, Around(center + at, {30, 30}));
        }
    }
    void Drag(int, Vec2, Vec2, Control* onto, Told& told) override {
        if (gem == 0) {
            return;
        }
        if (auto* slot = dynamic_cast<Slot*>(onto)) {
            told.Add(slot->number, "takes from " + std::to_string(number));
            std::swap(gem, slot->gem);
            told.changed.insert({number, slot->number});
        } else {
            told.Add(number, "missed");
        }
    }

    void Hear(const std::string& event) override {
        if (std::isdigit(event[0])) {
            gem = std::stoi(event);
        }
    }
    bool IsValue(const std::string& told) const override { return told == std::to_string(gem); }

    int startGem = 0, gem = 0;
};

}  // namespace menus
