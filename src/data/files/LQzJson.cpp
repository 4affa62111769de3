#include "data/files/LQzJson.h"

#include <algorithm>

#include "kernel/containers/Array.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/core/Types.h"

namespace LightQz {
namespace {

using runtime::Value;

/// More deeply nested values are rejected, because the decoder is recursive and could overflow the stack.
constexpr int kDepthLimit = 1000;
/// Initial capacity of the encoder's output.
constexpr std::size_t BUILDER_CAPACITY = 2000;

// Kept per thread, because several threads may decode at the same time.
thread_local int32_t lastErrorIndex = -1;
thread_local std::string lastDecode;

enum Token {
    TOKEN_NONE,  // the end of the input, or an invalid character
    TOKEN_CURLY_OPEN,
    TOKEN_CURLY_CLOSE,
    TOKEN_SQUARED_OPEN,
    TOKEN_SQUARED_CLOSE,
    TOKEN_COLON,
    TOKEN_COMMA,
    TOKEN_STRING,
    TOKEN_NUMBER,
    TOKEN_TRUE,
    TOKEN_FALSE,
    TOKEN_NULL,
};

/// Reads one value. Each step returns false on failure and leaves the position at the error.
class Decoder {
public:
    explicit Decoder(std::string_view json) : json_(json) {}

    std::size_t Position() const { return position_; }

    bool ParseValue(Value& value, int depth = 0) {
        switch (LookAhead()) {
            case TOKEN_STRING: {
                std::string text;
                if (!ParseString(text)) {
                    return false;
                }
                value = std::move(text);
                return true;
            }
            case TOKEN_NUMBER: value = ParseNumber(); return true;
            case TOKEN_CURLY_OPEN: return depth < kDepthLimit && ParseObject(value, depth + 1);
            case TOKEN_SQUARED_OPEN: return depth < kDepthLimit && ParseArray(value, depth + 1);
            case TOKEN_TRUE: value = true; break;
            case TOKEN_FALSE: value = false; break;
            case TOKEN_NULL: value = nullptr; break;
            default: return false;
        }
        NextToken();
        return true;
    }

private:
    void EatWhitespace() {
        while (position_ < json_.size() && (json_[position_] == ' ' || json_[position_] == '\t' ||
                                            json_[position_] == '\n' || json_[position_] == '\r')) {
            ++position_;
        }
    }

    Token Word(std::string_view word, Token token) {
        if (!json_.substr(position_).starts_with(word)) {
            return TOKEN_NONE;
        }
        position_ += word.size();
        return token;
    }

    Token NextToken() {
        EatWhitespace();
        if (position_ == json_.size()) {
            return TOKEN_NONE;
        }
        switch (json_[position_]) {
            case '{': ++position_; return TOKEN_CURLY_OPEN;
            case '}': ++position_; return TOKEN_CURLY_CLOSE;
            case '[': ++position_; return TOKEN_SQUARED_OPEN;
            case ']': ++position_; return TOKEN_SQUARED_CLOSE;
            case ':': ++position_; return TOKEN_COLON;
            case ',': ++position_; return TOKEN_COMMA;
            case '"': ++position_; return TOKEN_STRING;
            case 't': return Word("true", TOKEN_TRUE);
            case 'f': return Word("false", TOKEN_FALSE);
            case 'n': return Word("null", TOKEN_NULL);
            case '-': ++position_; return TOKEN_NUMBER;
            default:
                if (json_[position_] < '0' || json_[position_] > '9') {
                    return TOKEN_NONE;
                }
                ++position_;
                return TOKEN_NUMBER;
        }
    }

    Token LookAhead() {
        const std::size_t before = position_;
        const Token token = NextToken();
        position_ = before;
        return token;
    }

    bool ParseObject(Value& value, int depth) {
        LQzJson::Object object;
        NextToken();
        for (;;) {
            switch (LookAhead()) {
                case TOKEN_NONE: return false;
                case TOKEN_COMMA: NextToken(); break;
                case TOKEN_CURLY_CLOSE:
                    NextToken();
                    value = Value::Pack(std::move(object));
                    return true;
                default: {
                    std::string key;
                    Value member;
                    if (!ParseString(key) || NextToken() != TOKEN_COLON || !ParseValue(member, depth)) {
                        return false;
                    }
                    object.Set(key, std::move(member));
                }
            }
        }
    }

    bool ParseArray(Value& value, int depth) {
        LQzJson::List list;
        NextToken();
        for (;;) {
            switch (LookAhead()) {
                case TOKEN_NONE: return false;
                case TOKEN_COMMA: NextToken(); break;
                case TOKEN_SQUARED_CLOSE:
                    NextToken();
                    value = Value::Pack(std::move(list));
                    return true;
                default:
                    if (!ParseValue(list.emplace_back(), depth)) {
                        return false;
                    }
            }
        }
    }

    /// The first character is taken as the opening quote without being checked.
    bool ParseString(std::string& text) {
        EatWhitespace();
        ++position_;
        for (;;) {
            const std::size_t begin = position_;
            while (position_ < json_.size() && json_[position_] != '"' && json_[position_] != '\\') {
                ++position_;
            }
            text.append(json_, begin, position_ - begin);
            if (position_ == json_.size()) {
                return false;
            }
            if (json_[position_++] == '"') {
                return true;
            }
            if (position_ == json_.size() || !ParseEscape(text)) {
                return false;
            }
        }
    }

    bool ParseEscape(std::string& text) {
        switch (runtime::text::Next(json_, position_)) {
            case '"': text += '"'; return true;
            case '\\': text += '\\'; return true;
            case '/': text += '/'; return true;
            case 'b': text += '\b'; return true;
            case 'f': text += '\f'; return true;
            case 'n': text += '\n'; return true;
            case 'r': text += '\r'; return true;
            case 't': text += '\t'; return true;
            case 'u': {
                std::size_t end = position_;
                for (int units = 0; units < 4;) {
                    if (end == json_.size()) {
                        return false;
                    }
                    units += runtime::text::Next(json_, end) > 0xFFFF ? 2 : 1;
                }
                text.append("&#x").append(json_, position_, end - position_) += ';';
                position_ = end;
                return true;
            }
            default: return true;  // an unknown escape is removed
        }
    }

    static bool IsNumberCharacter(char c) {
        return (c >= '0' && c <= '9') || c == '+' || c == '-' || c == '.' || c == 'e' || c == 'E';
    }

    double ParseNumber() {
        EatWhitespace();
        const std::size_t begin = position_;
        while (position_ < json_.size() && IsNumberCharacter(json_[position_])) {
            ++position_;
        }
        const std::string_view run = json_.substr(begin, position_ - begin);
        const std::optional<double> number = runtime::ParseDouble(run);
        if (!number) {
            throw runtime::ParseError("Not a number: " + std::string(run));
        }
        return *number;
    }

    std::string_view json_;
    std::size_t position_ = 0;
};

/// Writes one value. Each step returns false for a value that cannot be encoded.
class Encoder {
public:
    Encoder() { text_.reserve(BUILDER_CAPACITY); }

    std::string Take() { return std::move(text_); }

    bool SerializeValue(const Value& value) {
        if (value.IsNone()) {
            text_ += "null";
        } else if (const std::string* text = value.If<std::string>()) {
            SerializeString(*text);
        } else if (const bool* truth = value.If<bool>()) {
            text_ += *truth ? "true" : "false";
        } else if (double number; value.ToNumber(number)) {
            text_ += runtime::ToText(number);
        } else if (const auto* object = value.If<LQzJson::Object>()) {
            return SerializeObject(*object);
        } else if (const auto* list = value.If<LQzJson::List>()) {
            return SerializeArray(list->size(), [&](std::size_t i) { return SerializeValue((*list)[i]); });
        } else {
            return SerializePacked(value);
        }
        return true;
    }

private:
    /// Encodes the types that callers may pass but the decoder never produces.
    bool SerializePacked(const Value& value) {
        if (const auto* texts = value.If<LQzJson::Texts>()) {
            return SerializeDictionary(*texts);
        }
        if (const auto* array = value.If<Array<Value>>()) {
            return SerializeArray(static_cast<std::size_t>(array->Length()),
                                  [&](std::size_t i) { return SerializeValue((*array)[static_cast<int32_t>(i)]); });
        }
        if (const char16_t* character = value.If<char16_t>()) {
            text_ += '"';
            PutCharacter(*character);
            text_ += '"';
            return true;
        }
        const runtime::Type& type = value.Kind();
        if (type.GetKind() != runtime::Type::Kind::List) {
            return false;
        }
        // `Type` takes pointers that are not const, but these calls only read the list.
        void* list = const_cast<void*>(value.PackedAddress());
        return SerializeArray(type.Count(list),
                              [&](std::size_t i) { return SerializeValue(type.Element().Read(type.At(list, i))); });
    }

    bool SerializeObject(const LQzJson::Object& object) {
        return SerializeMembers(object, [this](const Value& value) { return SerializeValue(value); });
    }

    bool SerializeDictionary(const LQzJson::Texts& texts) {
        return SerializeMembers(texts, [this](const std::optional<std::string>& value) {
            return SerializeValue(value ? Value(*value) : Value());
        });
    }

    template <class Map, class Put>
    bool SerializeMembers(const Map& map, Put put) {
        text_ += '{';
        bool first = true;
        for (const auto& [key, value] : map) {
            if (!first) {
                text_ += ", ";
            }
            first = false;
            SerializeString(key);
            text_ += ':';
            if (!put(value)) {
                return false;
            }
        }
        text_ += '}';
        return true;
    }

    template <class Put>
    bool SerializeArray(std::size_t count, Put put) {
        text_ += '[';
        for (std::size_t i = 0; i < count; ++i) {
            if (i > 0) {
                text_ += ", ";
            }
            if (!put(i)) {
                return false;
            }
        }
        text_ += ']';
        return true;
    }

    void SerializeString(std::string_view text) {
        text_ += '"';
        for (std::size_t i = 0; i < text.size();) {
            const std::size_t begin = i;
            while (i < text.size() && IsPlain(text[i])) {
                ++i;
            }
            text_.append(text.data() + begin, i - begin);
            if (i < text.size()) {
                const char32_t character = runtime::text::Next(text, i);
                if (character > 0xFFFF) {
                    PutCharacter(static_cast<char16_t>(0xD7C0 + (character >> 10)));
                    PutCharacter(static_cast<char16_t>(0xDC00 + (character & 0x3FF)));
                } else {
                    PutCharacter(static_cast<char16_t>(character));
                }
            }
        }
        text_ += '"';
    }

    static bool IsPlain(char character) {
        return character >= ' ' && character <= '~' && character != '"' && character != '\\';
    }

    void PutCharacter(char16_t character) {
        switch (character) {
            case '"': text_ += "\\\""; return;
            case '\\': text_ += "\\\\"; return;
            case '\b': text_ += "\\b"; return;
            case '\f': text_ += "\\f"; return;
            case '\n': text_ += "\\n"; return;
            case '\r': text_ += "\\r"; return;
            case '\t': text_ += "\\t"; return;
        }
        if (character < 0x80 && IsPlain(static_cast<char>(character))) {
            text_ += static_cast<char>(character);
            return;
        }
        text_ += "\\u";
        for (int shift = 12; shift >= 0; shift -= 4) {
            text_ += "0123456789abcdef"[(character >> shift) & 0xF];
        }
    }

    std::string text_;
};

}  // namespace

Value LQzJson::JsonDecode(std::optional<std::string_view> json) {
    lastDecode = json.value_or("");
    if (!json) {
        return {};
    }
    Decoder decoder(*json);
    Value value;
    const bool success = decoder.ParseValue(value);
    lastErrorIndex = success ? -1 : runtime::text::Length(json->substr(0, decoder.Position()));
    return value;
}

std::optional<std::string> LQzJson::JsonEncode(const Value& value) {
    Encoder encoder;
    return encoder.SerializeValue(value) ? std::optional(encoder.Take()) : std::nullopt;
}

int32_t LQzJson::GetLastErrorIndex() {
    return lastErrorIndex;
}

std::string LQzJson::GetLastErrorSnippet() {
    if (lastErrorIndex == -1) {
        return "";
    }
    const int32_t begin = std::max(0, lastErrorIndex - 5);
    const int32_t end = std::min(lastErrorIndex + 16, runtime::text::Length(lastDecode));
    return begin < end ? runtime::text::Cut(lastDecode, begin, end - begin) : "";
}

}  // namespace LightQz
