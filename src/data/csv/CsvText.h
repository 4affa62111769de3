#pragma once

#include <concepts>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

class RuvoStream;

/// An immutable string whose copies share storage. Records of large tables use it so that equal cells are stored once;
/// std::string is fine for small tables. A default-constructed one is empty.
class CsvText {
public:
    CsvText() = default;
    CsvText(std::string_view text);
    CsvText(const std::string& text) : CsvText(std::string_view(text)) {}
    CsvText(const char* text) : CsvText(std::string_view(text)) {}

    operator std::string_view() const { return At(chars_.get()); }
    std::string_view View() const { return *this; }
    std::string ToString() const { return std::string(View()); }
    bool Empty() const { return View().empty(); }
    template <std::convertible_to<std::string_view> Text>
    friend bool operator==(const CsvText& a, const Text& b) {
        return a.View() == std::string_view(b);
    }

private:
    friend class CsvStringPool;

    /// Returns the string that starts at `chars`. Its size is stored in the four bytes before it.
    static std::string_view At(const char* chars) {
        uint32_t size = 0;
        if (chars != nullptr) {
            std::memcpy(&size, chars - sizeof(size), sizeof(size));
        }
        return {chars, size};
    }

    std::shared_ptr<const char> chars_;
};

/// The distinct strings of a table pack, stored once at the start of the pack; string cells are indexes into it. A
/// `CsvText` taken from the pool stays valid after the pool is destroyed.
class CsvStringPool {
public:
    CsvStringPool() = default;
    explicit CsvStringPool(std::span<const std::string> texts);
    /// Reads a count, then the strings. Throws OutOfRanceError if they extend past the end of the stream.
    static CsvStringPool Read(RuvoStream& stream);

    int32_t Count() const { return static_cast<int32_t>(starts_.size()); }
    /// Returns an empty string for an index out of range.
    std::string_view operator[](int32_t index) const { return CsvText::At(Chars(index)); }
    CsvText Share(int32_t index) const {
        CsvText text;
        if (const char* chars = Chars(index)) [[likely]] {
            text.chars_ = std::shared_ptr<const char>(chars_, chars);
        }
        return text;
    }

private:
    const char* Chars(int32_t index) const {
        return static_cast<uint32_t>(index) < starts_.size() ? chars_->data() + starts_[index] : nullptr;
    }
    template <class Text>
    void Append(std::string& all, const Text& text);

    std::shared_ptr<const std::string> chars_;  // each string is preceded by its size
    std::vector<uint32_t> starts_;
};

}  // namespace LightQz
