#pragma once

#include <string>
#include <string_view>

namespace ZUroz {

/// Returns the text with the values of "login_token", "purchase_data" and "store_data" replaced by "***", for log lines
/// that quote a post, a response or an SDK result. The names are found in JSON, in JSON that is quoted inside a JSON
/// string, and in form data.
std::string HideSecrets(std::string_view text);

}  // namespace ZUroz
