#include <algorithm>
#include <cmath>
#include <iterator>

#include "fuzz/players/Player.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/input/Input.h"
#include "runtime/platform/Device.h"

namespace {

using runtime::Rect;
using runtime::Vec2;

/// A square of one colour that is drawn on the screen. Each control has such a square in a colour of its own, so that
/// the model can say what is drawn where, and in which order.
struct Square {
    int number = 0;  // that of the control, or `kMask`
    Rect area;       // in pixels from the bottom left
};
constexpr int kMask = -1;
constexpr float kColors = 4096;

/// A screen that can change its size and reads the squares from what is drawn on it.
class SquareScreen final : public runtime::GraphicsDevice {
public:
    std::string Name() const override { return "squares"; }
    Vec2 ScreenSize() const override { return size_; }
    bool SetScreenSize(int32_t width, int32_t height, bool) override {
        size_ = {static_cast<float>(width), static_cast<float>(height)};
        return true;
    }
    void Begin(const runtime::View& view) override { view_ = view; }
    void Clear(bool, bool, runtime::Color) override {}
    runtime::Image Read(runtime::RenderTexture*, int32_t, int32_t, int32_t width, int32_t height) override {
        return {width, height};
    }
    void Draw(const runtime::DrawCall& call) override {
        const std::vector<runtime::Color>& colors = call.mesh->Colors();
        const std::vector<runtime::Vec3>& positions = call.mesh->Positions();
        if (!isWatching || view_.target != nullptr || colors.size() != positions.size()) {
            return;
        }
        const runtime::Mat4 toClip = view_.projection * view_.view * call.world;
        const auto toScreen = [&](runtime::Vec3 position) {
            const runtime::Vec4 clip = toClip * runtime::Vec4{position.x, position.y, position.z, 1};
            return Vec2{(clip.x / clip.w + 1) * size_.x / 2, (clip.y / clip.w + 1) * size_.y / 2};
        };
        for (std::size_t i = 0; i + 3 < positions.size(); i += 4) {
            const runtime::Color color = colors[i];
            const bool isMask = color.r == 0 && color.g == 0 && color.b == 0 && color.a > 0;
            if (isMask || std::abs(color.r + color.g - 1) < 1e-5f) {
                const Vec2 low = toScreen(positions[i]), high = toScreen(positions[i + 2]);
                squares.push_back({isMask ? kMask : static_cast<int>(std::lround(color.r * kColors)),
                                   {low.x, low.y, high.x - low.x, high.y - low.y}});
            }
        }
    }

    bool isWatching = false;
    std::vector<Square> squares;

private:
    Vec2 size_{1280, 720};
    runtime::View view_;
};

/// What the controls look like, and the game that opens their screens. It does what a touched control says, and keeps a
/// list of what it was told.
constexpr const char* kGame = R"lua(
local UIToggle = toolkit "Interaction.UIToggle"

local function square(name, number, spec, parts)
    for i, part in ipairs(parts or {}) do
        spec[i] = part
    end
    spec.sprite, spec.color, spec.fields = "white", {number / 4096, 1 - number / 4096, 1, 1}, {mType = "eSimple"}
    return sprite(name, spec)
end

local makers = {}
function makers.ground(name, spec)
    spec.bind = name
    return square(name, spec.number, spec, {collider(unpack(spec.size))})
end
function makers.button(name, spec)
    spec.bind = name
    return square(name, spec.number, spec, {collider(unpack(spec.size)), UIButtonScale{hover = {1, 1, 1}}})
end
function makers.toggle(name, spec)
    spec.bind = {[name] = "UIToggle"}
    return square(name, spec.number, spec, {
        collider(unpack(spec.size)), UIToggle{group = spec.group, startsActive = spec.isOn, activeSprite = here "mark"},
        square("mark", spec.number + 1, {size = {20, 20}, depth = spec.depth + 1}),
    })
end

function menu(name, controls)
    local members = {UIPanel{}}
    for i, control in ipairs(controls) do
        control.depth = i * 2
        members[i + 1] = makers[control.kind]("c" .. i, control)
    end
    view(name, members)
end

script("Sample.Game", [[
    local UI = luaBridge.UIBridge
    local UIResFacade, UIShowFacade = luaBridge.load.UIResFacade, luaBridge.load.UIShowFacade
    local windows = require("Sample.Windows")
    Menus = {told = {}, loads = 0}

    function Menus.Take()
        local told = Menus.told
        Menus.told = {}
        return told
    end

    -- The bridges of a control's events, with the part that has them.
    local act = {}
    local function Listen(window, i, control)
        local id, part = window.id, window.parts["c" .. i]
        local function Callback(callback)
            local callbackId = LuaCallBackMgr.Register(callback)
            table.insert(window.callbacks, callbackId)
            return callbackId
        end
        local function Tell(what)
            table.insert(Menus.told, ("%d %s"):format(control.number, what))
        end
        if control.kind == "button" then
            local callbackId = Callback(function()
                Tell("click")
                if control.action then
                    act[control.action](control.target)
                end
            end)
            UI.UIEventListenerBridge.RegistonClick(id, part, callbackId)
            table.insert(window.closing, function()
                UI.UIEventListenerBridge.RemoveonClick(id, part, callbackId)
            end)
        elseif control.kind == "toggle" then
            UI.UIToggleBridge.AddEventHandler(id, part, Callback(function()
                Tell(UI.UIToggleBridge.GetValue(id, part) and "on" or "off")
            end))
        end
    end

    local function Show(index)
        local window = windows[index]
        window.isOpen = true
        local custom, isLocal, hidesWorld, active, keptBand, tapCallback, hasGuide = 0, true, false, true, -1, 0, false
        UIShowFacade.OpenView(index, window.id, window.layer, custom, window.at[1], window.at[2], isLocal, window.hasMask,
                              "Default", window.slides, hidesWorld, active, window.deactivates, window.slides, 0.5,
                              keptBand, tapCallback, hasGuide)
    end

    function act.open(index)
        local window = windows[index]
        if window.id then
            Show(index)
        elseif not window.isLoading then
            window.isLoading, Menus.loads = true, Menus.loads + 1
            UIResFacade.LoadByPath(0, LuaCallBackMgr.RegisterOnce(function(id)
                window.isLoading, Menus.loads = false, Menus.loads - 1
                window.id, window.callbacks, window.closing = id, {}, {}
                window.parts = require("Sample.Parts." .. window.name)
                for i, control in ipairs(window.controls) do
                    Listen(window, i, control)
                end
                Show(index)
            end), false, {window.name}, false, 0)
        end
    end

    -- It stays loaded.
    function act.close(index)
        if windows[index].id then
            windows[index].isOpen = false
            UIShowFacade.CloseView(windows[index].id, false, false)
        end
    end
    function act.destroy(index)
        local window = windows[index]
        if window.id then
            for _, action in ipairs(window.closing) do
                action()
            end
            for _, id in ipairs(window.callbacks) do
                LuaCallBackMgr.Remove(id)
            end
            UIShowFacade.CloseView(window.id, false, true)
            UIResFacade.DestroyObject(window.id)
            window.id, window.isOpen = nil, false
        end
    end
    function act.hide(index)
        if windows[index].isOpen then
            UIShowFacade.HideView(windows[index].id)
        end
    end
    function act.show(index)
        if windows[index].isOpen then
            UIShowFacade.ReShowView(windows[index].id)
        end
    end
    return function()
        function UIShowMgr.CallControlDestroyById(index)
            table.insert(Menus.told, "closed " .. index)
        end
        act.open(1)
        luaBridge.EngineBridge.CommonBridge.UnloadFirstLoading()
    end
]])
)lua";

struct Control {
    std::string kind{};  // one of the makers above
    int number = 0;      // its mark has the next one
    Vec2 at{}, size{};   // in units of the UI, from the centre of the window
    std::string action{};
    int target = 0;  // the window for the action, counted from 1
    int group = 0;
    bool startsOn = false;
    bool isOn = false;
};

struct Window {
    int layer = 0;
    Vec2 at;
    bool hasMask = false, slides = false, deactivates = true;
    std::vector<Control> controls;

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
        windows_ = MakeWindows();
        expected_.clear();
        screen_->SetScreenSize(1280, 720, false);
        Bake(kGame + Describe(windows_));
        Start();
        RunUntil(&ZUroz::Global::HasEnterSelectServer);
        Do("open", 1);
        Settle();
    }

    void Act() override {
        const int choice = Below(100);
        if (choice < 3) {
            const int width = 400 + Below(1600), height = 300 + Below(900);
            Step("resize to " + std::to_string(width) + "x" + std::to_string(height));
            screen_->SetScreenSize(width, height, false);
            Settle();
        } else {
            Tap();
        }
    }

    void Compare() override {
        Settle();
        const std::vector<Square> wanted = Drawn(), seen = Look();
        EXPECT_EQ(ToText(seen, wanted), ToText(wanted, seen)) << "The numbers of the squares from back to front.";
        EXPECT_EQ(Told(), std::exchange(expected_, {})) << "by the scripts";
        EXPECT_EQ(Errors(), std::vector<std::string>{});
        log.Clear();
    }

private:
    // The content.
    std::vector<Window> MakeWindows() {
        constexpr int kWindows = 6, kColumns = 4, kRows = 3;
        constexpr int kLayers[] = {3, 5, 5, 8, 8, 8};
        static constexpr const char* kActions[] = {"open", "open", "hide", "show", "close", "destroy"};
        std::vector<Window> windows(kWindows);
        int number = 10;
        for (int index = 1; index <= kWindows; ++index) {
            Window& window = windows[index - 1];
            const bool isDesk = index == 1;
            const auto add = [&](Control control) {
                control.number = number;
                number += 2;
                window.controls.push_back(std::move(control));
            };
            window.layer = isDesk ? 8 : kLayers[Below(6)];
            if (isDesk) {
                for (int i = 2; i <= kWindows; ++i) {
                    add({.kind = "button",
                         .at = {i * 150.0f - 600, -320},
                         .size = {130, 50},
                         .action = "open",
                         .target = i});
                }
                continue;
            }
            window.at = {Below(600) - 300.0f, Below(300) - 150.0f};
            window.hasMask = Below(4) == 0;
            window.slides = Below(4) == 0;
            window.deactivates = Below(3) != 0;
            if (Below(4) != 0) {
                add({.kind = "ground", .size = {480, 300}});
            }
            for (int cell = 0; cell < kColumns * kRows; ++cell) {
                Control control{.at = {cell % kColumns * 120 - 180.0f, cell / kColumns * 100 - 100.0f},
                                .size = {90, 60}};
                if (cell == 0) {
                    control.kind = "button", control.action = Below(2) == 0 ? "close" : "destroy",
                    control.target = index;
                } else if (Below(4) == 0) {
                    continue;
                } else if (Below(3) == 0) {
                    control.kind = "toggle", control.group = Below(2) * index,
                    control.startsOn = control.group == 0 && Below(2) == 0;
                } else {
                    control.kind = "button";
                    if (Below(2) == 0) {
                        control.action = kActions[Below(6)], control.target = 2 + Below(kWindows - 1);
                    }
                }
                add(control);
            }
        }
        return windows;
    }

    static std::string Describe(const std::vector<Window>& windows) {
        std::string lua, list;
        const auto pair = [](Vec2 value) {
            return "{" + std::to_string(value.x) + ", " + std::to_string(value.y) + "}";
        };
        const auto flag = [](bool value) { return value ? "true" : "false"; };
        for (std::size_t i = 0; i < windows.size(); ++i) {
            const Window& window = windows[i];
            std::string controls;
            for (const Control& control : window.controls) {
                controls += "{kind = '" + control.kind + "', number = " + std::to_string(control.number) +
                            ", at = " + pair(control.at) + ", size = " + pair(control.size) +
                            ", target = " + std::to_string(control.target) +
                            ", group = " + std::to_string(control.group) + ", isOn = " + flag(control.startsOn) +
                            (control.action.empty() ? "" : ", action = '" + control.action + "'") + "}, ";
            }
            const std::string name = "window" + std::to_string(i + 1);
            lua += "menu('" + name + "', {" + controls + "}) ";
            list += "{name = '" + name + "', layer = " + std::to_string(window.layer) + ", at = " + pair(window.at) +
                    ", hasMask = " + flag(window.hasMask) + ", slides = " + flag(window.slides) +
                    ", deactivates = " + flag(window.deactivates) + ", controls = {" + controls + "}}, ";
        }
        return lua + "script('Sample.Windows', [[return {" + list + "}]])";
    }

    // The model.
    void Do(const std::string& action, int target) {
        Window& window = windows_[target - 1];
        if (action == "open") {
            if (!window.isLoaded) {
                TellFirstStates(window);
            }
            window.isOpen = window.isShown = true;
            window.order = ++openings_;
            window.isLoaded = true;
        } else if (action == "show") {
            window.isShown |= window.isOpen;
        } else if (action == "hide") {
            window.isShown = false;
        } else {
            if (action == "close" && window.isLoaded && window.slides) {
                expected_.push_back("closed " + std::to_string(target));
            }
            window.isOpen = window.isShown = false;
            window.isLoaded &= action == "close";
        }
    }

    /// Each toggle of a new window tells its state.
    void TellFirstStates(Window& window) {
        for (Control& control : window.controls) {
            if (control.kind == "toggle") {
                control.isOn = control.startsOn;
                expected_.push_back(std::to_string(control.number) + (control.isOn ? " on" : " off"));
            }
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

    /// What must be drawn, from back to front.
    std::vector<Square> Drawn() const {
        const Vec2 screen = screen_->ScreenSize();
        const float scale = std::min(screen.x / 1280, screen.y / 720);
        const auto place = [&](int number, Vec2 at, Vec2 size) {
            const Vec2 low = screen * 0.5f + (at - size * 0.5f) * scale;
            return Square{number, {low.x, low.y, size.x * scale, size.y * scale}};
        };
        std::vector<Square> squares;
        std::ptrdiff_t topMask = -1;
        for (const Window* window : ShownWindows()) {
            if (window->hasMask) {
                topMask = std::ssize(squares);
            }
            for (const Control& control : window->controls) {
                squares.push_back(place(control.number, window->at + control.at, control.size));
                if (control.isOn) {
                    squares.push_back(place(control.number + 1, window->at + control.at, {20, 20}));
                }
            }
        }
        if (topMask >= 0) {
            squares.insert(squares.begin() + topMask, Square{kMask, {0, 0, screen.x, screen.y}});
        }
        return squares;
    }

    static bool IsSame(const Square& a, const Square& b) {
        constexpr float kPixels = 1.5f;
        const auto isNear = [](float x, float y) { return std::abs(x - y) < kPixels; };
        return a.number == b.number && isNear(a.area.x, b.area.x) && isNear(a.area.y, b.area.y) &&
               isNear(a.area.Right(), b.area.Right()) && isNear(a.area.Top(), b.area.Top());
    }
    /// The numbers of the squares, and the areas of those that are not the same among `others`.
    static std::string ToText(const std::vector<Square>& squares, const std::vector<Square>& others) {
        std::string text;
        for (const Square& square : squares) {
            const bool isSame = std::ranges::any_of(others, [&](const Square& other) { return IsSame(square, other); });
            text += std::to_string(square.number) + (isSame ? "" : " at " + runtime::ToText(square.area)) + "\n";
        }
        return text;
    }

    // The player.
    std::vector<Square> Look() {
        screen_->squares.clear();
        screen_->isWatching = true;
        RunFrames(1);
        screen_->isWatching = false;
        return screen_->squares;
    }
    /// Waits until everything is loaded, open and closed.
    void Settle() {
        RunUntilLua("Menus.loads == 0");
        RunFrames(25);
    }
    static std::vector<std::string> Told() { return Eval<std::vector<std::string>>("Menus.Take()"); }

    void Tap() {
        const std::vector<Square> squares = Drawn();
        const Rect& area = squares[Below(static_cast<int>(squares.size()))].area;
        const Vec2 point = Below(8) == 0
                               ? Vec2{float(Below(runtime::Screen::Width())), float(Below(runtime::Screen::Height()))}
                               : area.Center();
        // A finger also touches what is very near.
        constexpr float kNear = 8;
        int number = 0;
        for (const Square& square : squares) {
            const Rect& area = square.area;
            const Rect outer{area.x - kNear, area.y - kNear, area.width + 2 * kNear, area.height + 2 * kNear};
            const Rect inner{area.x + kNear, area.y + kNear, area.width - 2 * kNear, area.height - 2 * kNear};
            if (outer.Contains(point) != inner.Contains(point) && square.number % 2 == 0) {
                return;
            }
            if (inner.Contains(point)) {
                number = square.number & ~1;
            }
        }
        Step("tap " + runtime::ToText(point) + ", on " + std::to_string(number));
        runtime::Input::ReportTouch(0, runtime::TouchPhase::Began, point);
        runtime::Input::ReportTouch(0, runtime::TouchPhase::Ended, point);
        RunFrames(6);
        Click(number);
    }

    void Click(int number) {
        for (Window& window : windows_) {
            for (Control& control : window.controls) {
                if (control.number == number && control.kind == "button") {
                    expected_.push_back(std::to_string(number) + " click");
                    if (!control.action.empty()) {
                        Do(control.action, control.target);
                        Settle();
                    }
                    return;
                }
                if (control.number == number && control.kind == "toggle") {
                    Toggle(window, control);
                    return;
                }
            }
        }
    }
    void Toggle(Window& window, Control& control) {
        if (control.group != 0 && control.isOn) {
            return;
        }
        for (Control& other : window.controls) {
            if (control.group != 0 && other.group == control.group && other.isOn) {
                other.isOn = false;
                expected_.push_back(std::to_string(other.number) + " off");
            }
        }
        control.isOn = !control.isOn;
        expected_.push_back(std::to_string(control.number) + (control.isOn ? " on" : " off"));
    }

    SquareScreen* screen_;
    std::vector<Window> windows_;
    std::vector<std::string> expected_;
    int openings_ = 0;
};

TEST_F(MenusPlayer, SeesWhatTheModelSays) {
    Play();
}

}  // namespace
