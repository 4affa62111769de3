#include "host/util/Secrets.h"

#include <algorithm>
#include <optional>

namespace ZUroz {
namespace {

/// A name that contains one of these, in any case, has a secret value. Some count only as whole words, because names
/// such as "passage" and "author" contain them too.
struct SecretWord {
    std::string_view text;
    bool isWhole = false;
};
constexpr SecretWord kSecretWords[] = {{"token"},      {"password"},   {"passwd"},   {"pwd"},
                                       {"secret"},     {"session"},    {"ticket"},   {"purchase_data"},
                                       {"store_data"}, {"pass", true}, {"pw", true}, {"auth", true}};

bool IsLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

/// Whether a word can begin or end before this character: "user_pass", "userPass" and "user%5Bpass%5D" have two words.
bool IsWordBoundary(std::string_view text, std::size_t at) {
    return at == 0 || at == text.size() || !IsLetter(text[at - 1]) || !IsLetter(text[at]) ||
           (text[at - 1] >= 'a' && text[at] <= 'Z') || (at >= 3 && text[at - 3] == '%');
}

/// The bytes of a value, without the quotes of a string.
struct SecretRange {
    std::size_t begin;
    std::size_t end;
};

/// Reads JSON in which every quote is written with `escapes` backslashes before it: none in plain JSON, one in JSON
/// that is quoted in a JSON string, and so on. A value that is cut short extends to the end of the text.
struct EscapedJson {
    std::string_view text;
    std::size_t escapes;

    /// Whether the character starts or ends a string. A quote inside a string has more backslashes.
    bool IsQuote(std::size_t at) const {
        return at < text.size() && text[at] == '"' &&
               (at - 1 - text.find_last_not_of('\\', at - 1)) % (2 * escapes + 2) == escapes;
    }

    std::size_t NextQuote(std::size_t at) const {
        while (at < text.size() && !IsQuote(at)) {
            ++at;
        }
        return at;
    }

    SecretRange ValueAt(std::size_t begin) const {
        if (IsQuote(begin + escapes)) {
            const std::size_t close = NextQuote(begin + escapes + 1);
            return {begin + escapes + 1, close < text.size() ? close - escapes : close};
        }
        int depth = 0;
        for (std::size_t at = begin; at < text.size(); ++at) {
            const char c = text[at];
            if (IsQuote(at)) {
                at = NextQuote(at + 1);
            } else if (c == '{' || c == '[') {
                ++depth;
            } else if (c == '}' || c == ']' ? depth-- == 0 : c == ',' && depth == 0) {
                return {begin, at};
            }
        }
        return {begin, text.size()};
    }
};

/// Returns the end of the name that contains the position. Names in form data may be URL-encoded.
std::size_t EndOfName(std::string_view text, std::size_t at) {
    const std::string_view rest = text.substr(at, text.find_first_of("=&\"\\ \t\r\n,;:?/(){}<>", at) - at);
    return at + std::min(rest.find("%22"), rest.size());
}

/// Finds the value of the name that ends at `at`. Returns nothing when the name is not used as a key there.
std::optional<SecretRange> FindSecretValue(std::string_view text, std::size_t at) {
    const auto skip = [text](std::string_view characters, std::size_t from) {
        return std::min(text.find_first_not_of(characters, from), text.size());
    };
    // Form data, whose values may be URL-encoded JSON.
    for (const std::string_view separator : {"=", "%22%3A", "%22%3a"}) {
        if (text.substr(at).starts_with(separator)) {
            return SecretRange{at + separator.size(), std::min(text.find_first_of("&\n", at), text.size())};
        }
    }
    const std::size_t quote = skip("\\", at);
    if (!text.substr(quote).starts_with('"')) {
        return std::nullopt;
    }
    const std::size_t colon = skip(" \t\r\n", quote + 1);
    if (!text.substr(colon).starts_with(':')) {
        return std::nullopt;
    }
    return EscapedJson{text, quote - at}.ValueAt(skip(" \t\r\n", colon + 1));
}

}  // namespace

std::string HideSecrets(std::string_view text) {
    std::string lower(text);
    std::ranges::transform(text, lower.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c; });
    // Every logged error passes through here, and few name a secret.
    const auto isInText = [&](std::string_view word) { return lower.find(word) != lower.npos; };
    if (std::ranges::none_of(kSecretWords, isInText, &SecretWord::text)) {
        return std::string(text);
    }
    std::string result;
    std::size_t copied = 0;
    for (std::size_t at = 0; at < text.size();) {
        const auto isHere = [&](const SecretWord& word) {
            return std::string_view(lower).substr(at).starts_with(word.text) &&
                   (!word.isWhole || (IsWordBoundary(text, at) && IsWordBoundary(text, at + word.text.size())));
        };
        if (std::ranges::none_of(kSecretWords, isHere)) {
            ++at;
            continue;
        }
        at = EndOfName(text, at);
        if (const std::optional<SecretRange> value = FindSecretValue(text, at)) {
            result.append(text.substr(copied, value->begin - copied)).append("***");
            at = copied = value->end;
        }
    }
    return result.append(text.substr(copied));
}

}  // namespace ZUroz
