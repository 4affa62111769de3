/*
 * Decides by mode whether one typed character may be appended, and in which case, by looking at
 * the text before it.
 */
#include "ui/controls/field/InputValidation.h"

namespace LightQz {

char16_t ValidateInputCharacter(UIEnum::eValidation mode, std::u16string_view text, char16_t ch) {
    using enum UIEnum::eValidation;
    constexpr std::u16string_view kNotInFileNames = u"\t\n\"*/:;<>\\^`|";
    const bool isDigit = ch >= '0' && ch <= '9';
    // ASCII letters differ between the cases only in the bit 0x20: 'A' is 0x41 and 'a' is 0x61.
    // Both values have a meaning only if `isLetter` holds.
    const char16_t lower = ch | 0x20, upper = ch & ~0x20;
    const bool isLetter = lower >= 'a' && lower <= 'z';
    const bool isSign = ch == '-' && text.empty();
    const auto hasPoint = [text] { return text.find('.') != text.npos; };
    const auto acceptIf = [ch](bool accepted) { return accepted ? ch : u'\0'; };

    switch (mode) {
        case eNone: return ch;
        case eInteger: return acceptIf(isDigit || isSign);
        case eFloat: return acceptIf(isDigit || isSign || (ch == '.' && !hasPoint()));
        case eAlphanumeric: return acceptIf(isDigit || isLetter);
        case eUsername: return isLetter ? lower : acceptIf(isDigit);
        case eFilename: return acceptIf(kNotInFileNames.find(ch) == kNotInFileNames.npos);
        case eName: {
            const char16_t previous = text.empty() ? u' ' : text.back();
            if (isLetter) {
                // Words get a capital, and a letter after an apostrophe stays as typed: "mcDONALD
                // o'Neil" becomes "Mcdonald O'Neil". Empty text counts as a space, so a leading
                // space is refused.
                return previous == ' ' ? upper : previous == '\'' ? ch : lower;
            }
            return acceptIf(previous != ' ' && previous != '\'' && (ch == ' ' || (ch == '\'' && !hasPoint())));
        }
    }
    return 0;
}

}  // namespace LightQz
