#include "runtime/platform/Device.h"

#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <thread>

#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/Settings.h"

namespace runtime {

namespace {

constexpr std::string_view kIdKey = "device.uniqueId";

std::string ReadFact(std::string_view path) {
    try {
        return Files::ReadText(path);
    } catch (const IoError&) {
        return "";  // not every kernel tells
    }
}

/// The value of the first line "name : value".
std::string_view FactNamed(std::string_view text, std::string_view name) {
    const std::size_t line = text.find(name);
    const std::size_t colon = text.find(':', line);
    if (line == std::string_view::npos || colon == std::string_view::npos) {
        return {};
    }
    const std::size_t begin = std::min(text.find_first_not_of(" \t", colon + 1), text.size());
    return text.substr(begin, std::min(text.find('\n', begin), text.size()) - begin);
}

std::string NewId() {
    std::random_device random;
    std::string id;
    for (int i = 0; i < 4; ++i) {
        char part[9];
        std::snprintf(part, sizeof part, "%08x", random());
        id += part;
    }
    return id;
}

/// Returns the name of the language in which the user wants messages, or an empty string if no locale is set.
std::string ReadLanguage() {
    std::string_view locale;
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (value != nullptr && *value != '\0') {
            locale = value;
            break;
        }
    }
    locale = locale.substr(0, locale.find_first_of(".@"));
    const std::string_view code = locale.substr(0, locale.find('_'));
    if (code.empty() || code == "C" || code == "POSIX") {
        return "";
    }
    if (code == "zh") {
        const bool isTraditional = locale == "zh_TW" || locale == "zh_HK" || locale == "zh_MO";
        return isTraditional ? "ChineseTraditional" : "ChineseSimplified";
    }
    static constexpr std::pair<std::string_view, const char*> kNames[] = {
        {"en", "English"}, {"fr", "French"},     {"de", "German"},     {"ja", "Japanese"},
        {"ko", "Korean"},  {"pt", "Portuguese"}, {"ru", "Russian"},    {"es", "Spanish"},
        {"th", "Thai"},    {"tr", "Turkish"},    {"vi", "Vietnamese"},
    };
    const auto* const name = std::ranges::find(kNames, code, &std::pair<std::string_view, const char*>::first);
    return name != std::end(kNames) ? name->second : std::string(code);
}

Device ReadDevice() {
    Device device;
    if (std::string language = ReadLanguage(); !language.empty()) {
        device.language = std::move(language);
    }
    utsname kernel;
    const bool known = ::uname(&kernel) == 0;
    device.operatingSystem = known ? std::string(kernel.sysname) + " " + kernel.release : "Linux";

    const std::string processors = ReadFact("/proc/cpuinfo");
    device.processor = FactNamed(processors, "model name");
    if (device.processor.empty() && known) {
        device.processor = kernel.machine;
    }
    device.processorCount = static_cast<int32_t>(std::max(1u, std::thread::hardware_concurrency()));
    const std::string highest = ReadFact("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq");
    device.processorMhz = highest.empty() ? ToInt(ParseDouble(FactNamed(processors, "cpu MHz")).value_or(0))
                                          : ParseInt(highest).value_or(0) / 1000;
    const int64_t bytes = int64_t{::sysconf(_SC_PHYS_PAGES)} * ::sysconf(_SC_PAGE_SIZE);
    device.memoryMegabytes = static_cast<int32_t>(bytes >> 20);

    device.uniqueId = Settings::Text(kIdKey);
    if (device.uniqueId.empty()) {
        device.uniqueId = NewId();
        if (Settings::IsLoaded()) {  // Otherwise the file may have an id, which must not be replaced.
            Settings::SetText(kIdKey, device.uniqueId);
        }
    }
    return device;
}

}  // namespace

Device& Device::Current() {
    static Device device = ReadDevice();
    return device;
}

void Device::Reset() {
    Current() = ReadDevice();
}

int32_t Screen::Width() {
    return ToInt(GraphicsDevice::Current().ScreenSize().x);
}
int32_t Screen::Height() {
    return ToInt(GraphicsDevice::Current().ScreenSize().y);
}

bool Screen::SetResolution(int32_t width, int32_t height, bool fullScreen) {
    return !Device::Current().keepScreenSize && width > 0 && height > 0 &&
           GraphicsDevice::Current().SetScreenSize(width, height, fullScreen);
}

}  // namespace runtime
