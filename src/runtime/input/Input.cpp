#include "runtime/input/Input.h"

#include <SDL.h>

#include <algorithm>
#include <bitset>
#include <utility>

#include "runtime/core/Clock.h"
#include "runtime/input/ScreenKeyboard.h"
#include "runtime/platform/Desktop.h"

namespace runtime {

namespace {

// A touch is a tap if it stays within this time and distance. The next touch increases the tap count if it begins
// within the same time and distance of the tap.
constexpr double kTapSeconds = 0.35;
constexpr float kTapPixels = 40;
constexpr float kAxisPerNotch = 0.1f;
constexpr int32_t kMouseDevice = INT32_MIN;

struct Report {
    enum class Kind { Touch, Key, Mouse, Scroll, Interruption, Text, Paste, Composing };
    Kind kind;
    int32_t code = 0;  // the touching device, or the key
    bool down = false;
    bool repeats = false;  // a held key's text
    TouchPhase phase = TouchPhase::Began;
    Vec2 position{};
    float notches = 0;
    double time = 0;
    std::string text{};
};

/// Internal state of a touch that is not part of `Touch`.
struct Contact {
    int32_t device = 0;
    Vec2 start;
    double began = 0;
    bool tap = true;  // it has stayed near its start
};

struct State {
    std::vector<Report> reports;
    std::bitset<Key::Count> reported;  // down according to the latest event, even if it is still queued

    std::vector<Touch> touches;
    std::vector<Contact> contacts;  // parallel to the touches
    Vec2 lastTapPosition;
    double lastTapTime = 0;
    int32_t lastTapCount = 0;

    std::bitset<Key::Count> held, down, up;
    std::bitset<Key::Count> swallowed;  // went down for the on-screen keyboard and are not up yet
    bool anyDown = false;
    Vec2 mouse, mouseDelta;
    float notches = 0;
    std::string typed;
    std::string composing;
    int32_t framesUntilTextStops = 0;  // 0 if it goes on, or has stopped
};

State& Get() {
    static State state;
    return state;
}

bool Near(Vec2 a, Vec2 b) {
    return Length(a - b) <= kTapPixels;
}

void BeginTouch(State& state, int32_t device, Vec2 position, double time) {
    Touch touch;
    while (std::ranges::find(state.touches, touch.finger, &Touch::finger) != state.touches.end()) {
        ++touch.finger;
    }
    touch.position = position;
    if (state.lastTapCount > 0 && time - state.lastTapTime <= kTapSeconds && Near(position, state.lastTapPosition)) {
        touch.tapCount = state.lastTapCount + 1;
    }
    state.touches.push_back(touch);
    state.contacts.push_back({device, position, time});
    state.anyDown = true;
}

void EndTouch(State& state, const Touch& touch, const Contact& contact, double time) {
    const bool tap = touch.phase == TouchPhase::Ended && contact.tap && time - contact.began <= kTapSeconds;
    state.lastTapCount = tap ? touch.tapCount : 0;
    state.lastTapPosition = touch.position;
    state.lastTapTime = time;
}

// Each Take function returns false if the event must be deferred to the next frame.

bool TakeTouch(State& state, int32_t device, TouchPhase phase, Vec2 position, double time) {
    const auto found = std::ranges::find(state.contacts, device, &Contact::device);
    if (found == state.contacts.end()) {
        if (phase == TouchPhase::Began) {
            BeginTouch(state, device, position, time);
        }
        return true;
    }
    Touch& touch = state.touches[found - state.contacts.begin()];
    const bool moved = touch.phase == TouchPhase::Moved;
    if (!moved && touch.phase != TouchPhase::Stationary) {
        return false;
    }
    if (phase == TouchPhase::Began) {  // the report of its end was lost
        touch.phase = TouchPhase::Canceled;
        return false;
    }
    const bool ends = phase == TouchPhase::Ended || phase == TouchPhase::Canceled;
    if (ends && moved) {
        return false;  // or a quick swipe would look like a tap
    }
    if (position != touch.position) {
        touch.delta += position - touch.position;
        touch.position = position;
        touch.phase = TouchPhase::Moved;
        found->tap = found->tap && Near(found->start, touch.position);
    }
    if (ends) {
        touch.phase = phase;
        EndTouch(state, touch, *found, time);
    }
    return true;
}

bool TakeKey(State& state, const Report& report) {
    const int32_t key = report.code;
    if (!report.down && state.swallowed[key]) {
        state.swallowed[key] = false;
        return true;
    }
    const auto keyboard = ScreenKeyboard::Current();
    if (report.down && keyboard != nullptr && key < Key::RightShift && !keyboard->HandsOn(key)) {
        state.swallowed[key] = true;
        state.anyDown = true;
        if (key == Key::Escape) {
            keyboard->Close(false);
        }
        return true;
    }
    if (report.down ? state.up[key] : state.down[key]) {
        return false;
    }
    if (key == Key::Mouse0 && !TakeTouch(state, kMouseDevice, report.down ? TouchPhase::Began : TouchPhase::Ended,
                                         state.mouse, report.time)) {
        return false;
    }
    state.held[key] = report.down;
    (report.down ? state.down : state.up)[key] = true;
    state.anyDown = state.anyDown || report.down;
    return true;
}

bool TakeMouse(State& state, const Report& report) {
    if (report.position == state.mouse) {
        return true;  // The events of a button repeat the position.
    }
    if (!TakeTouch(state, kMouseDevice, TouchPhase::Moved, report.position, report.time)) {
        return false;
    }
    state.mouseDelta += report.position - state.mouse;
    state.mouse = report.position;
    return true;
}

bool TakeText(State& state, const Report& report) {
    const bool edits = report.text == "\b" || report.text == "\n";
    if (edits && !state.composing.empty()) {
        return true;  // the input method consumed that key
    }
    // Text fields poll once per frame and must see backspace and return separately from letters. Key repeats are not
    // deferred, so that they stop when the key is released.
    if (!state.typed.empty() && (edits || state.typed == "\b" || state.typed == "\n")) {
        return report.repeats;
    }
    state.typed += report.text;
    if (!edits) {
        state.composing.clear();
    }
    return true;
}

bool TakePaste(State& state, const Report& report) {
    if (!state.typed.empty()) {
        return false;  // The text that was typed before must arrive first.
    }
    if (const auto keyboard = ScreenKeyboard::Current()) {
        keyboard->Paste(report.text);
    } else {
        state.typed = report.text;
    }
    return true;
}

bool TakeComposing(State& state, const Report& report) {
    if (!report.text.empty() && !state.typed.empty()) {
        return false;  // text fields take typed text only while nothing is composed
    }
    state.composing = report.text;
    return true;
}

bool TakeInterruption(State& state) {
    if (state.down.any() || std::ranges::find(state.touches, TouchPhase::Began, &Touch::phase) != state.touches.end()) {
        return false;
    }
    for (std::size_t i = 0; i < state.touches.size(); ++i) {
        Touch& touch = state.touches[i];
        if (touch.phase != TouchPhase::Ended) {
            touch.phase = TouchPhase::Canceled;
            EndTouch(state, touch, state.contacts[i], Time::Real());
        }
    }
    state.up |= state.held;
    state.held.reset();
    state.swallowed.reset();
    return true;
}

/// Whether the event is something typed. It waits until Tab has been released, because only that moves on to the text
/// field for which it is meant.
bool WaitsForTab(const State& state, const Report& report) {
    return report.kind >= Report::Kind::Text && (state.held[Key::Tab] || state.up[Key::Tab]);
}

bool Take(State& state, const Report& report) {
    switch (report.kind) {
        case Report::Kind::Touch: return TakeTouch(state, report.code, report.phase, report.position, report.time);
        case Report::Kind::Key: return TakeKey(state, report);
        case Report::Kind::Mouse: return TakeMouse(state, report);
        case Report::Kind::Scroll: state.notches += report.notches; return true;
        case Report::Kind::Interruption: return TakeInterruption(state);
        case Report::Kind::Text: return TakeText(state, report);
        case Report::Kind::Paste: return TakePaste(state, report);
        case Report::Kind::Composing: return TakeComposing(state, report);
    }
    return true;
}

void BeginFrame(State& state) {
    for (std::size_t i = state.touches.size(); i-- > 0;) {
        Touch& touch = state.touches[i];
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled) {
            state.touches.erase(state.touches.begin() + i);
            state.contacts.erase(state.contacts.begin() + i);
        } else {
            touch.phase = TouchPhase::Stationary;
            touch.delta = {};
        }
    }
    state.down.reset();
    state.up.reset();
    state.anyDown = false;
    state.mouseDelta = {};
    state.notches = 0;
    state.typed.clear();
}

bool Known(int32_t key) {
    return key > 0 && key < Key::Count;
}

}  // namespace

const std::vector<Touch>& Input::Touches() {
    return Get().touches;
}

bool Input::Down(int32_t key) {
    return Known(key) && Get().down[key];
}

bool Input::Held(int32_t key) {
    return Known(key) && Get().held[key];
}

bool Input::Up(int32_t key) {
    return Known(key) && Get().up[key];
}

bool Input::AnyDown() {
    return Get().anyDown;
}

Vec2 Input::MousePosition() {
    return Get().mouse;
}

float Input::Axis(std::string_view name) {
    const State& state = Get();
    const auto direction = [&state](int32_t more, int32_t alsoMore, int32_t less, int32_t alsoLess) {
        return float(state.held[more] || state.held[alsoMore]) - float(state.held[less] || state.held[alsoLess]);
    };
    if (name == "Horizontal") {
        return direction(Key::Right, 'd', Key::Left, 'a');
    }
    if (name == "Vertical") {
        return direction(Key::Up, 'w', Key::Down, 's');
    }
    if (name == "Mouse ScrollWheel") {
        return state.notches * kAxisPerNotch;
    }
    if (name == "Mouse X") {
        return state.mouseDelta.x;
    }
    return name == "Mouse Y" ? state.mouseDelta.y : 0;
}

const std::string& Input::Typed() {
    return Get().typed;
}

const std::string& Input::Composing() {
    return Get().composing;
}

void Input::SetTextInput(bool on, Vec2 cursor) {
    if (SDL_WasInit(SDL_INIT_VIDEO) == 0) {
        return;  // there is no window; input is scripted
    }
    int32_t& framesUntilStop = Get().framesUntilTextStops;
    if (!on) {
        framesUntilStop = 2;  // The next text field may begin in the next frame, and needs what is typed until then.
        return;
    }
    if (std::exchange(framesUntilStop, 0) > 0) {
        SDL_StopTextInput();  // Otherwise the composition of the last text field would go on in this one.
    }
    const SDL_Rect rect{int(cursor.x), int(cursor.y), 1, 1};
    SDL_SetTextInputRect(&rect);
    SDL_StartTextInput();
}

void Input::Snapshot() {
    State& state = Get();
    BeginFrame(state);
    if (state.framesUntilTextStops > 0 && --state.framesUntilTextStops == 0) {
        SDL_StopTextInput();
    }
    bool defers = false;
    std::erase_if(state.reports, [&](const Report& report) {
        if (defers || WaitsForTab(state, report)) {
            return false;
        }
        defers = !Take(state, report);
        return !defers;
    });
    ScreenKeyboard::Step();
}

void Input::ReportTouch(int32_t device, TouchPhase phase, Vec2 position) {
    Get().reports.push_back(
        {.kind = Report::Kind::Touch, .code = device, .phase = phase, .position = position, .time = Time::Real()});
}

void Input::ReportKey(int32_t key, bool down) {
    if (!Known(key)) {
        return;
    }
    State& state = Get();
    const bool repeats = state.reported[key] == down;
    state.reported[key] = down;
    if (!repeats) {
        state.reports.push_back({.kind = Report::Kind::Key, .code = key, .down = down, .time = Time::Real()});
    }
    if (down && (key == Key::Backspace || key == Key::Return || key == Key::KeypadEnter)) {
        state.reports.push_back(
            {.kind = Report::Kind::Text, .repeats = repeats, .text = key == Key::Backspace ? "\b" : "\n"});
    }
    if (down && !repeats && key == 'v' && (state.reported[Key::LeftControl] || state.reported[Key::RightControl])) {
        state.reports.push_back({.kind = Report::Kind::Paste, .text = Desktop::Clipboard()});
    }
}

void Input::ReportMouse(Vec2 position) {
    Get().reports.push_back({.kind = Report::Kind::Mouse, .position = position, .time = Time::Real()});
}

void Input::ReportScroll(float notches) {
    Get().reports.push_back({.kind = Report::Kind::Scroll, .notches = notches});
}

void Input::ReportText(std::string_view typed) {
    Get().reports.push_back({.kind = Report::Kind::Text, .text = std::string(typed)});
}

void Input::ReportComposing(std::string_view text) {
    Get().reports.push_back({.kind = Report::Kind::Composing, .text = std::string(text)});
}

void Input::ReportInterruption() {
    Get().reported.reset();
    Get().reports.push_back({.kind = Report::Kind::Interruption});
}

void Input::Reset() {
    ScreenKeyboard::Reset();
    Get() = State();
}

}  // namespace runtime
