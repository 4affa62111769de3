#include <algorithm>

#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "ui/core/WgtMath.h"
#include "ui/text/WgtText.h"

namespace LightQz {
namespace {

/// A tag that was recognised in a text.
struct MarkupTag {
    enum class Kind : uint8_t {
        None,
        Bold,
        Italic,
        Underline,
        Strike,
        IgnoreColor,
        IgnoreGradient,
        Sub,
        Super,
        Link,
        Alpha,
        Rgb,
        Rgba,
        PopColor,
    };

    Kind kind = Kind::None;
    bool isEnd = false;
    /// The number of characters, with the brackets.
    int length = 0;
    /// The value of the hexadecimal digits.
    uint32_t value = 0;
};

struct NamedTag {
    std::u16string_view lower, upper;
    MarkupTag::Kind kind;
};

constexpr NamedTag kNamedTags[] = {
    {u"b", u"B", MarkupTag::Kind::Bold},        {u"i", u"I", MarkupTag::Kind::Italic},
    {u"u", u"U", MarkupTag::Kind::Underline},   {u"s", u"S", MarkupTag::Kind::Strike},
    {u"c", u"C", MarkupTag::Kind::IgnoreColor}, {u"g", u"G", MarkupTag::Kind::IgnoreGradient},
    {u"sub", u"SUB", MarkupTag::Kind::Sub},     {u"sup", u"SUP", MarkupTag::Kind::Super},
    {u"url", u"URL", MarkupTag::Kind::Link},
};

uint32_t HexValue(std::u16string_view digits) {
    uint32_t value = 0;
    for (const char16_t digit : digits) {
        value = value << 4 | static_cast<uint32_t>(WgtMath::HexToDecimal(digit));
    }
    return value;
}

uint32_t HexValueAt(std::string_view text, int64_t offset, int count) {
    const std::u16string units = runtime::text::ToUtf16(text);
    if (offset < 0 || offset + count > std::ssize(units)) {
        throw runtime::IndexError();
    }
    return HexValue(std::u16string_view(units).substr(offset, count));
}

runtime::Color OpaqueColor(uint32_t rgb) {
    return WgtMath::HexToColor(rgb << 8 | 0xFF);
}

MarkupTag ReadTag(std::u16string_view text, int index, bool knowsGradientTag = false) {
    using Kind = MarkupTag::Kind;
    constexpr std::size_t kLongestFixedTag = 10;
    if (index < 0 || index >= std::ssize(text) || text[index] != '[') {
        return {};
    }
    text.remove_prefix(index);
    if (text.starts_with(u"[url=") && text.size() > 5) {
        // A link without a closing bracket takes the rest of the text.
        return {Kind::Link, false, static_cast<int>(std::min(text.find(']'), text.size() - 1) + 1)};
    }
    const std::size_t close = text.substr(0, kLongestFixedTag).find(']');
    if (close == text.npos) {
        return {};
    }
    const int length = static_cast<int>(close + 1);
    std::u16string_view name = text.substr(1, close - 1);
    if (name == u"-") {
        return {Kind::PopColor, true, length};
    }
    if (std::ranges::all_of(name, WgtText::IsHex)) {
        const Kind kind = length == 4 ? Kind::Alpha : length == 8 ? Kind::Rgb : length == 10 ? Kind::Rgba : Kind::None;
        if (kind != Kind::None) {
            return {kind, false, length, HexValue(name)};
        }
    }
    const bool isEnd = name.starts_with('/');
    name.remove_prefix(isEnd ? 1 : 0);
    for (const NamedTag& named : kNamedTags) {
        if (name == named.lower || name == named.upper) {
            // A link starts only with an address.
            const bool known =
                named.kind == Kind::Link ? isEnd : named.kind != Kind::IgnoreGradient || knowsGradientTag;
            return known ? MarkupTag{named.kind, isEnd, length} : MarkupTag{};
        }
    }
    return {};
}

void ApplyColorTag(const MarkupTag& tag, ColorList& colors, bool premultiplied) {
    if (tag.kind == MarkupTag::Kind::PopColor) {
        if (colors.size() > 1) {
            colors.pop_back();
        }
        return;
    }
    runtime::Color color = WgtMath::HexToColor(tag.value);
    if (tag.kind == MarkupTag::Kind::Rgb) {
        if (colors.empty()) {
            return;
        }
        color = OpaqueColor(tag.value);
        color.a = colors.back().a;
    }
    colors.push_back(premultiplied && color.a != 1 ? runtime::Lerp(WgtText::mInvisible, color, color.a) : color);
}

/// Returns false if there is no tag.
bool ApplyTag(const MarkupTag& tag, int& index, ColorList* colors, bool premultiplied, MarkupStyle& style) {
    using Kind = MarkupTag::Kind;
    using Script = MarkupStyle::Script;
    switch (tag.kind) {
        case Kind::None: return false;
        case Kind::Bold: style.bold = !tag.isEnd; break;
        case Kind::Italic: style.italic = !tag.isEnd; break;
        case Kind::Underline: style.underline = !tag.isEnd; break;
        case Kind::Strike: style.strike = !tag.isEnd; break;
        case Kind::IgnoreColor: style.ignoreColor = !tag.isEnd; break;
        case Kind::IgnoreGradient: style.ignoreGradient = !tag.isEnd; break;
        case Kind::Sub: style.sub = tag.isEnd ? Script::Normal : Script::Sub; break;
        case Kind::Super: style.sub = tag.isEnd ? Script::Normal : Script::Super; break;
        case Kind::Link: break;
        case Kind::Alpha: WgtText::mAlpha = static_cast<float>(tag.value) / 255; break;
        case Kind::Rgb:
        case Kind::Rgba:
        case Kind::PopColor:
            if (colors != nullptr) {
                ApplyColorTag(tag, *colors, premultiplied);
            }
            break;
    }
    index += tag.length;
    return true;
}

}  // namespace

// Tags.

bool WgtText::ParseSymbolDetail(std::u16string_view text, ColorList* colors) {
    const MarkupTag tag = ReadTag(text, pindex);
    if (tag.isEnd) {
        pIsSpeEndFlag = true;
        pHasUrlLabel = pHasUrlLabel || tag.kind == MarkupTag::Kind::Link;
    }
    return ApplyTag(tag, pindex, colors, ppremultiply, pstyle);
}

bool WgtText::ParseSymbol(std::u16string_view text, int index) {
    pindex = index;
    pstyle = {};
    ppremultiply = pHasUrlLabel = pIsSpeEndFlag = false;
    return ParseSymbolDetail(text, nullptr);
}

bool WgtText::ParseSymbol(std::u16string_view text, int& index, ColorList* colors, bool premultiplied,
                          MarkupStyle& style) {
    return ApplyTag(ReadTag(text, index, true), index, colors, premultiplied, style);
}

bool WgtText::isbbCode(std::u16string_view text, int start, int len) {
    using Kind = MarkupTag::Kind;
    const MarkupTag tag = ReadTag(text, start);
    return tag.length == len && tag.kind != Kind::None && tag.kind != Kind::Alpha &&
           (tag.kind != Kind::Link || tag.isEnd);
}

void WgtText::StripSymbols(std::u16string_view text, std::u16string& stripped) {
    stripped.clear();
    std::size_t copied = 0;
    for (std::size_t i = text.find('['); i != text.npos; i = text.find('[', std::max(i + 1, copied))) {
        if (ParseSymbol(text, static_cast<int>(i))) {
            stripped.append(text, copied, i - copied);
            copied = static_cast<std::size_t>(pindex);
        }
    }
    stripped.append(text, copied);
}

std::string WgtText::StripSymbols(std::string_view text) {
    if (text.find('[') == text.npos) {
        return std::string(text);
    }
    std::u16string stripped;
    StripSymbols(runtime::text::ToUtf16(text), stripped);
    return runtime::text::ToUtf8(stripped);
}

// Links.

bool WgtText::ReplaceLink(std::u16string_view text, int& index, std::u16string_view prefix) {
    s_replaceStr = text;
    const std::size_t start = index < 0 ? text.npos : s_replaceStr.find(prefix, index);
    if (start == text.npos) {
        return false;
    }
    const std::size_t domainStart = start + prefix.size();
    const std::size_t domainEnd = s_replaceStr.find_first_of(u"/ ", domainStart);
    if (domainEnd == text.npos || domainEnd == domainStart) {
        index = static_cast<int>(domainStart);
        return true;
    }
    const std::size_t length = std::min(s_replaceStr.find(' ', domainStart), s_replaceStr.size()) - start;
    const std::u16string link = u"[url=" + s_replaceStr.substr(start, length) + u"][u]" +
                                s_replaceStr.substr(domainStart, domainEnd - domainStart) + u"[/u][/url]";
    s_replaceStr.replace(start, length, link);
    index = static_cast<int>(start + link.size());
    return true;
}

std::string WgtText::ReplaceLinks(std::string_view text) {
    runtime::text::ToUtf16(text, s_replaceStr);
    for (const std::u16string_view prefix : {u"http://", u"https://"}) {
        for (int index = 0; ReplaceLink(s_replaceStr, index, prefix);) {
        }
    }
    return runtime::text::ToUtf8(s_replaceStr);
}

// Colours.

bool WgtText::IsHex(char16_t ch) {
    return (ch >= '0' && ch <= '9') || (ch >= 'a' && ch <= 'f') || (ch >= 'A' && ch <= 'F');
}

float WgtText::ParseAlpha(std::string_view text, int index) {
    return static_cast<float>(HexValueAt(text, int64_t{index} + 1, 2)) / 255;
}

runtime::Color WgtText::ParseColor24(std::string_view text, int offset) {
    return OpaqueColor(HexValueAt(text, offset, 6));
}

runtime::Color WgtText::ParseColor32(std::string_view text, int offset) {
    return WgtMath::HexToColor(HexValueAt(text, offset, 8));
}

std::string WgtText::EncodeColor24(runtime::Color c) {
    return WgtMath::DecimalToHex24(WgtMath::ColorToInt(c) >> 8);
}

std::string WgtText::EncodeColor32(runtime::Color c) {
    return WgtMath::DecimalToHex32(WgtMath::ColorToInt(c));
}

std::string WgtText::EncodeAlpha(float a) {
    return WgtMath::DecimalToHex8(std::clamp(runtime::RoundToInt(a * 255), 0, 255));
}

std::string WgtText::EncodeColorText(std::string_view text, runtime::Color c) {
    return "[c][" + EncodeColor24(c) + "]" + std::string(text) + "[-][/c]";
}

}  // namespace LightQz
