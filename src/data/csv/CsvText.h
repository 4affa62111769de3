#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

class RuvoStream;

/// An immutable text that its copies share. Records of large tables keep their texts in it, so that equal cells take
/// the place of one; a std::string does for small tables. Reads as empty until it is set.
class CsvText {
public:
    CsvText() = default;
    CsvText(std::string_view text);
    CsvText(const std::string& text) : CsvText(std::string_view(text)) {}
    CsvText(const char* text) : CsvText(std::string_view(text)) {}

    operator std::string_view() const { return {chars_.get(), size_}; }
    std::string_view View() const { return *this; }
    std::string ToString() const { return std::string(View()); }
    bool Empty() const { return size_ == 0; }
    friend bool operator==(const CsvText& a, std::string_view b) { return a.View() == b; }
    friend bool operator==(const CsvText& a, const CsvText& b) { return a.View() == b.View(); }

private:
    friend class CsvStringPool;

    std::shared_ptr<const char> chars_;
    uint32_t size_ = 0;
};

/// The distinct texts of a pack of tables, stored once at its head; the tables' cells are indexes into it. Texts taken
/// from it stay when the pool goes.
class CsvStringPool {
public:
    CsvStringPool() = default;
    explicit CsvStringPool(std::span<const std::string> texts);
    /// A count, then the texts. Throws OutOfRanceError where they pass the end.
    static CsvStringPool Read(RuvoStream& stream);

    int32_t Count() const { return static_cast<int32_t>(ends_.size()); }
    /// Empty for an index outside the pool.
    std::string_view operator[](int32_t index) const {
        if (static_cast<uint32_t>(index) >= ends_.size()) [[unlikely]] {
            return {};
        }
        const std::size_t begin = index == 0 ? 0 : ends_[index - 1];
        return {chars_->data() + begin, ends_[index] - begin};
    }
    CsvText Share(int32_t index) const {
        CsvText text;
        if (const std::string_view view = (*this)[index]; !view.empty()) {
            text.chars_ = std::shared_ptr<const char>(chars_, view.data());
            text.size_ = static_cast<uint32_t>(view.size());
        }
        return text;
    }

private:
    std::shared_ptr<const std::string> chars_;  // all texts, one after the other
    std::vector<std::size_t> ends_;
};

}  // namespace LightQz
