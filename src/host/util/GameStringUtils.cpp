/*
 * Computes a weighted name length from UTF-16 units: "Ab中" counts 2 + 2 + 3 = 7.
 */
#include "host/util/GameStringUtils.h"

#include "runtime/core/Text.h"

namespace ZUroz {

int32_t GameStringUtils::GetNameLength(std::string_view content) {
    int32_t length = 0;
    for (const char16_t unit : runtime::text::ToUtf16(content)) {
        length += unit >= 0x800 ? 3 : 2;
    }
    return length;
}

}  // namespace ZUroz
