#pragma once

#include <string>
#include <string_view>

namespace ZUroz {

/// Returns the text with the values of tokens, passwords, receipts and the like replaced by "***", for log lines that
/// quote an address, a post, a response or an SDK result. Their names are found in JSON, in JSON that is quoted inside
/// a JSON string, and in form data.
std::string HideSecrets(std::string_view text);

}  // namespace ZUroz
