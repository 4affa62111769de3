// "buildconfig.txt", loaded for either service area, and the rotation through the addresses that it names.

#include "fuzz/Driver.h"
#include "fuzz/host/ScratchInstallation.h"

static const FuzzTarget fuzzBuildConfigText("BuildConfigText", [](std::span<const uint8_t> bytes) {
    using ZUroz::BuildConfig;
    const ScratchInstallation installation;
    runtime::Files::WriteWithoutSync(BuildConfig::cachePath(), bytes);
    BuildConfig::SetAreaType(1 + bytes.size() % 2);
    BuildConfig::LoadComplete(nullptr);
    BuildConfig::UpdateVersionStr();
    BuildConfig::ReplaceNextResUrl(BuildConfig::CdnUrl);
});
