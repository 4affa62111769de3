// Counting and deleting the visible characters of a text with markup.

#include <algorithm>

#include "kernel/core/EngineErrors.h"
#include "runtime/core/Text.h"
#include "ui/text/WgtText.h"

namespace LightQz {
namespace {

constexpr int kEditableTagLengths[] = {3, 4, 5, 6, 8, 10};

}  // namespace

int WgtText::CalculateIgnoreLength(std::u16string_view text, int idx, bool includeURL) {
    if (idx < 0 || idx > std::ssize(text) - 3 || text[idx] != '[') {
        return 0;
    }
    for (const int length : kEditableTagLengths) {
        if (isbbCode(text, idx, length)) {
            return length;
        }
    }
    if (includeURL && text.substr(idx).starts_with(u"[url=")) {
        const std::size_t end = text.find(']', idx);
        return end != text.npos ? static_cast<int>(end) + 1 - idx : 0;
    }
    return 0;
}

int WgtText::CalculateIgnoreReverseLength(std::u16string_view text, int idx) {
    if (idx < 3 || idx > std::ssize(text) || text[idx - 1] != ']') {
        return 0;
    }
    for (const int length : kEditableTagLengths) {
        if (length <= idx && isbbCode(text, idx - length, length)) {
            return length;
        }
    }
    return 0;
}

int WgtText::CalculateTextValidLength(std::u16string_view text) {
    int count = 0;
    for (int p = 0; p < std::ssize(text);) {
        const int tag = CalculateIgnoreLength(text, p, true);
        count += tag == 0;
        p += std::max(tag, 1);
    }
    return count;
}

int WgtText::CalculateTextValidIndex(std::u16string_view text, int len) {
    int p = 0;
    for (int count = 0; p < std::ssize(text) && (p == 0 || count < len);) {
        const int tag = CalculateIgnoreLength(text, p, false);
        count += tag == 0;
        p += std::max(tag, 1);
    }
    return p;
}

int WgtText::FindPreChar(std::u16string_view text, int endIndex) {
    while (const int tag = CalculateIgnoreReverseLength(text, endIndex)) {
        endIndex -= tag;
    }
    if (endIndex < 2) {
        return 0;
    }
    return endIndex - (runtime::text::IsPairAt(text, endIndex - 2) ? 2 : 1);
}

int WgtText::FindNextChar(std::u16string_view text, int startIndex) {
    while (const int tag = CalculateIgnoreLength(text, startIndex, false)) {
        startIndex += tag;
    }
    if (startIndex >= std::ssize(text)) {
        return static_cast<int>(text.size());
    }
    return startIndex + (runtime::text::IsPairAt(text, startIndex) ? 2 : 1);
}

void WgtText::BackTextValue(std::u16string_view text, int endIndex) {
    if (endIndex < 1 || endIndex > std::ssize(text)) {
        throw OutOfRanceError("There is no character before the position " + std::to_string(endIndex));
    }
    searchStartIndex = FindPreChar(text, endIndex);
    searchEndIndex = endIndex;
}

void WgtText::DeleteTextValue(std::u16string_view text, int startIndex) {
    if (startIndex < 0 || startIndex >= std::ssize(text)) {
        throw OutOfRanceError("There is no character at the position " + std::to_string(startIndex));
    }
    searchStartIndex = startIndex;
    searchEndIndex = FindNextChar(text, startIndex);
}

}  // namespace LightQz
