#pragma once

#include <string_view>

#include "ui/core/UIEnum.h"

namespace LightQz {

/// Applies a validation mode of `UIInput` to a character that is about to be appended to `text`. Returns the character,
/// possibly in the other case, or 0 if the mode refuses it.
char16_t ValidateInputCharacter(UIEnum::eValidation mode, std::u16string_view text, char16_t ch);

}  // namespace LightQz
