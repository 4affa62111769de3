#include "runtime/input/ScreenKeyboard.h"

#include "runtime/core/Text.h"
#include "runtime/input/Input.h"

namespace runtime {

namespace {

bool textBox = true;

std::shared_ptr<ScreenKeyboard>& Opened() {
    static std::shared_ptr<ScreenKeyboard> keyboard;
    return keyboard;
}

void RemoveLast(std::string& text) {
    while (!text.empty()) {
        const bool first = (text.back() & 0xC0) != 0x80;  // of the bytes of one character
        text.pop_back();
        if (first) {
            break;
        }
    }
}

}  // namespace

std::shared_ptr<ScreenKeyboard> ScreenKeyboard::Open(std::string_view text, int32_t /*kind*/, bool multiline,
                                                     bool /*secure*/, int32_t limit) {
    if (const auto before = Current()) {
        before->End(State::LostFocus);
    }
    const auto keyboard = std::make_shared<ScreenKeyboard>();
    keyboard->text = text;
    keyboard->multiline_ = multiline;
    keyboard->limit_ = limit;
    Opened() = keyboard;
    Input::SetTextInput(true);
    return keyboard;
}

bool ScreenKeyboard::HandsOn(int32_t key) const {
    return handsOnFieldKeys && (key == Key::Tab || key == Key::Return || key == Key::KeypadEnter);
}

void ScreenKeyboard::SetTextBox(bool shown) {
    textBox = shown;
}

std::shared_ptr<ScreenKeyboard> ScreenKeyboard::Current() {
    return Opened();
}

void ScreenKeyboard::Step() {
    const std::shared_ptr<ScreenKeyboard> keyboard = Current();
    if (keyboard == nullptr) {
        return;
    }
    if (keyboard.use_count() == 2) {  // whoever opened it has dropped it
        keyboard->Close(false);
    } else {
        keyboard->Type();
    }
}

void ScreenKeyboard::Paste(std::string_view pasted) {
    DropComposition();
    for (std::size_t position = 0; position < pasted.size();) {
        const char32_t character = text::Next(pasted, position);
        if (character == '\n') {
            Append(multiline_ ? "\n" : " ");
        } else if (character >= ' ') {
            Append(text::ToUtf8(character));
        }
    }
}

void ScreenKeyboard::Append(std::string_view character) {
    if (limit_ <= 0 || text::Length(text) + text::Length(character) <= limit_) {
        text += character;
    }
}

void ScreenKeyboard::DropComposition() {
    if (text.ends_with(composed_)) {
        text.resize(text.size() - composed_.size());
    }
    composed_.clear();
}

void ScreenKeyboard::Type() {
    DropComposition();
    const std::string& typed = Input::Typed();
    for (std::size_t position = 0; position < typed.size();) {
        const std::size_t begin = position;
        text::Next(typed, position);
        const std::string_view character = std::string_view(typed).substr(begin, position - begin);
        if (character == "\b") {
            RemoveLast(text);
        } else if (character == "\n" && handsOnFieldKeys) {
            continue;
        } else if (character == "\n" &&
                   (!multiline_ || Input::Held(Key::LeftControl) || Input::Held(Key::RightControl))) {
            Close();
            return;
        } else {
            Append(character);
        }
    }
    if (textBox) {
        composed_ = Input::Composing();
        text += composed_;
    }
}

void ScreenKeyboard::End(State state) {
    if (state_ == State::Visible) {
        state_ = state;
        Opened() = nullptr;  // its caller still holds it
        Input::SetTextInput(false);
    }
}

void ScreenKeyboard::Reset() {
    Opened() = nullptr;
    textBox = true;
}

}  // namespace runtime
