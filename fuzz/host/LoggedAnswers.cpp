// Answers of servers and of the SDK on their way into the log.

#include "fuzz/Driver.h"
#include "host/util/Secrets.h"

static const FuzzTarget fuzzLoggedAnswers("LoggedAnswers", [](std::span<const uint8_t> bytes) {
    ZUroz::HideSecrets("login_token" + std::string(bytes.begin(), bytes.end()));
});
