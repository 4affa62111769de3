// The answers of the speech service to the token request and to a recognition request.

#include "app/voice/SpeechToText.h"
#include "fuzz/Driver.h"

static const FuzzTarget speechAnswersTarget("SpeechAnswers", [](std::span<const uint8_t> bytes) {
    const std::string_view answer(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    ZUroz::SpeechToText::ReadToken(answer);
    ZUroz::SpeechToText::ReadResult(answer);
});
