// "ver.txt" and "start_config.txt", as the resource origin sends them.

#include "app/startup/steps/ConfigSteps.h"
#include "fuzz/Driver.h"
#include "host/config/BuildConfig.h"
#include "host/util/StartConfig.h"

// Feeds the same text to both parsers, one after the other, then resets both configurations,
// because one process runs many inputs in turn.
static const FuzzTarget fuzzStartConfigText("StartConfigText", [](std::span<const uint8_t> bytes) {
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    ZUroz::VerConfigStep::ApplyGroups(text);
    ZUroz::StartConfigStep::ApplyLines(text);
    ZUroz::BuildConfig::Reset();
    ZUroz::StartConfig::Reset();
});
