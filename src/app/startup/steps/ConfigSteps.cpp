/*
 * Downloads "ver.txt" and then the start configuration, and turns their text into the static
 * values of `BuildConfig` and `StartConfig`. `Start` asks the loader for the file,
 * `OnLoadComplete` gathers the answers, and the `ParseConfig` of the derived step decides whether
 * the step may end. The flags that `ApplyGroups` sets link the two steps: `StartConfigStep` picks
 * its file name by them, so the version step has to come first. A failed download or a malformed
 * text leaves the step open until the dialog's button runs `Start` again.
 */
#include "app/startup/steps/ConfigSteps.h"

#include <algorithm>

#include "app/startup/FirstMeet.h"
#include "app/startup/screen/FirstLoadingView.h"
#include "host/config/BuildConfig.h"
#include "host/util/CLog.h"
#include "host/util/StartConfig.h"
#include "kernel/config/GlobalConfigIP.h"
#include "kernel/data/StringProxy.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/net/WebRequest.h"

namespace ZUroz {

using runtime::ToText;
using runtime::text::Split;

namespace {

constexpr int32_t kConfigTimeoutSeconds = 3;

/// Stores one value of the start configuration. Returns false if it must be an integer and is not.
bool ApplyStartConfigValue(const std::string& key, const std::string& value) {
    // A value that is not a number does not make the line malformed for these keys. Whatever
    // `String2Int` returns is stored.
    static const std::pair<std::string_view, int32_t*> lenientIntegers[] = {
        {"codeVersion", &StartConfig::codeVersion},
        {"csvVersion", &StartConfig::csvVersion},
        {"resVersion", &StartConfig::resVersion},
        {"download_no_alert_size", &BuildConfig::DOWNLOAD_NO_ALERT_SIZE},
    };
    // For these keys a bad number is refused: "tag=x" keeps the previous tag and returns false.
    static const std::pair<std::string_view, int32_t*> strictIntegers[] = {
        {"luaVersion", &StartConfig::luaVersion},
        {"tag", &StartConfig::tag},
        {"nlib_code_v", &StartConfig::nlibVersion},
    };
    static const std::pair<std::string_view, std::string*> strings[] = {
        {"serverVersion", &StartConfig::serverVersion},
        {"appVersionStr", &StartConfig::appVersionStr},
        {"language", &StartConfig::language},
        {"minAppVersion", &StartConfig::minAppVersion},
    };
    // Yields the address of the variable to fill, or null if the table lacks the key, so that the
    // chain below moves on to the next table.
    const auto find = [&key](const auto& table) {
        const auto row = std::ranges::find_if(table, [&key](const auto& entry) { return entry.first == key; });
        return row != std::end(table) ? row->second : nullptr;
    };

    if (int32_t* lenient = find(lenientIntegers)) {
        *lenient = LightQz::StringProxy::String2Int(value);
    } else if (int32_t* strict = find(strictIntegers)) {
        const std::optional<int32_t> number = runtime::ParseInt(value);
        *strict = number.value_or(*strict);
        return number.has_value();
    } else if (std::string* text = find(strings)) {
        *text = value;
    }
    // Unknown keys end here as well, so the file may contain keys that this client does not read.
    return true;
}

}  // namespace

void ConfigDownloadStep::Start() {
    const std::vector<std::string>& origins = LightQz::GlobalConfigIP::s_sourceAddress;
    // The dialog's button enters here again, so the counters and the clock must restart with each
    // attempt.
    failCount = 0;
    totalCount = origins.size();
    startTime = runtime::Time::Real();
    CLog::Info(m_name + " Start, hotload:" + ToText(BuildConfig::hotload));
    // Without hot loading nothing is requested or parsed, and the configuration keeps the values
    // it already has.
    if (!BuildConfig::hotload) {
        End();
        return;
    }

    fileName = ChooseFileName();
    const OnFirstLoaderHandler handler = Callback<&ConfigDownloadStep::OnLoadComplete>();
    // With no known addresses, a single request goes to `ZLUrl`. `totalCount` is 0 then, and its
    // one failure is still reported, because 1 >= 0.
    if (origins.empty()) {
        FirstMeet::Instance().StartLoader(BuildConfig::ZLUrl + "/" + fileName, handler, kConfigTimeoutSeconds, true);
        return;
    }
    std::vector<std::string> urls;
    for (const std::string& origin : origins) {
        urls.push_back(origin + "/" + fileName);
    }
    FirstMeet::Instance().StartLoaderWithMultiRequest(std::move(urls), handler, kConfigTimeoutSeconds, true);
}

void ConfigDownloadStep::OnLoadComplete(runtime::WebRequest& request) {
    if (const std::string error = request.Error(); request.Failed() || !error.empty()) {
        // With three addresses, the first two failures are only counted, since another request may
        // still succeed. The third clears the loader and opens the dialog.
        if (++failCount >= totalCount) {
            FirstMeet::Instance().ClearLoader();
            OnDownloadFailed(error);
        }
        return;
    }
    // The text is copied out before the loader is cleared, and the request is not touched after
    // that.
    const std::string text = request.Text();
    FirstMeet::Instance().ClearLoader();
    if (ParseConfig(text)) {
        // The time is cut to whole seconds before it is logged: 2750 ms appear as 2000.
        const int32_t wholeSeconds = MillisecondsSince(startTime) / 1000;
        CLog::Info(m_name + " Finish 时间差:" + ToText(wholeSeconds * 1000) + "毫秒");
        End();
    }
}

void ConfigDownloadStep::ShowRetry(std::string_view text, std::string_view okText) {
    FirstAlert::Show(text, Callback<&ConfigDownloadStep::Start>(), {}, "Notice", okText);
}

void ConfigDownloadStep::ShowDownloadFailure(const std::string& shownName, const std::string& error, int32_t code) {
    FirstMeet::Instance().ShowLoading(shownName + "Failure to download. Please check your internet status.", true);
    runtime::Log::Error("下载" + fileName + "失败！！" + error);
    ShowRetry("Internet error. Verify internet connection and try again.\nerror code：" + ToText(code), "Try again");
}

bool VerConfigStep::ParseConfig(const std::string& text) {
    BuildConfig::verConfigContent = text;
    // An empty text is logged but accepted. The review and test flags stay as they were, and the
    // step ends.
    if (text.empty()) {
        runtime::Log::Error("ver.txt 内容为null");
        return true;
    }
    // The format is exactly one line, so even a line break at its end is refused.
    if (text.find('\n') != std::string::npos) {
        ShowRetry("ver settings format error. Verify your internet status.\n error code：1002", "Confirm");
        return false;
    }
    ApplyGroups(text);
    CLog::Info("ParseConfig ver.txt \n" + text + " \n审核开关：" + ToText(BuildConfig::StartConfigShenHe));
    return true;
}

// For version 1.3, the line "1.0|1.1;1.2;1.3" clears the review flag, because group 0 does not
// list it. Group 2 does, which sets the test flag and index 1, and `ChooseFileName` then returns
// "start_config_ceshi1.txt". Group 1 would give index 0 and a name without a number. If several
// test groups list the version, the last one counts.
void VerConfigStep::ApplyGroups(std::string_view line) {
    const std::vector<std::string> groups = Split(runtime::text::Replace(line, " ", ""), ";");
    for (std::size_t group = 0; group < groups.size(); ++group) {
        const bool listed = std::ranges::count(Split(groups[group], "|"), BuildConfig::appVersionStr) > 0;
        if (group == 0) {
            BuildConfig::StartConfigShenHe = listed;
        } else if (listed) {
            BuildConfig::StartConfigCeshi = true;
            BuildConfig::StartConfigCeshiIndex = static_cast<int32_t>(group) - 1;
        }
    }
}

std::string StartConfigStep::ChooseFileName() const {
    // The test flag is checked first, so a version listed as both test and review gets the test
    // file.
    if (BuildConfig::StartConfigCeshi) {
        const int32_t index = BuildConfig::StartConfigCeshiIndex;
        return "start_config_ceshi" + (index != 0 ? ToText(index) : "") + ".txt";
    }
    return BuildConfig::StartConfigShenHe ? "start_config_shenhe.txt" : "start_config.txt";
}

bool StartConfigStep::ParseConfig(const std::string& text) {
    CLog::Info("startconfig:" + text);
    StartConfig::content = text;
    if (const auto malformed = ApplyLines(text)) {
        runtime::Log::Error(fileName + "格式不正确 行：" + std::to_string(*malformed));
        ShowRetry("Format error. Verify your internet status.\n error code：1003", "Try again");
        return false;
    }
    FirstMeet::Instance().loadingview->ShowConfiguredStyle();
    return true;
}

std::optional<std::size_t> StartConfigStep::ApplyLines(std::string_view text) {
    const std::vector<std::string> lines = Split(text, "\n");
    std::vector<std::string_view> missing = {"luaVersion", "resVersion"};
    for (std::size_t number = 0; number < lines.size(); ++number) {
        if (lines[number].empty()) {
            continue;
        }
        const std::vector<std::string> pieces = Split(lines[number], "=");
        // With Windows line ends, "luaVersion=12\r" would not be a plain number, hence the
        // removal. Only the part between the first and the second "=" is used as the value.
        if (pieces.size() < 2 || !ApplyStartConfigValue(pieces[0], runtime::text::Replace(pieces[1], "\r", ""))) {
            return number;
        }
        // Only an accepted line gets this far, so a required key counts as present once its value
        // is stored.
        std::erase(missing, pieces[0]);
    }
    // If "resVersion" is absent from a text of four lines, the result is 4. The last index is 3,
    // so this cannot be mistaken for a bad line.
    return missing.empty() ? std::nullopt : std::optional(lines.size());
}

}  // namespace ZUroz
