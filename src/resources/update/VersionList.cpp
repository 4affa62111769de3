#include "resources/update/VersionList.h"

#include <algorithm>

#include "kernel/core/LDebug.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace LightQz {
namespace {

template <class Number>
Number ListNumber(std::optional<Number> parsed) {
    if (!parsed) {
        throw runtime::ParseError("A field of the version list is not a number");
    }
    return *parsed;
}

int32_t ListKilobytes(std::string_view bytes) {
    return static_cast<int32_t>(std::clamp<int64_t>(ListNumber(runtime::ParseInt64(bytes)) / 1024, 0, INT32_MAX));
}

std::optional<VersionItem> ParseVersionLine(const std::string& line) {
    constexpr std::size_t MIN_PART_SIZE = 4;
    const std::vector<std::string> fields = runtime::text::Split(line, " ");
    if (fields.size() < MIN_PART_SIZE) {
        LDebug::Warning("parse version line " + line + " len_part only ", runtime::ToText(fields.size()), {}, 2);
        return std::nullopt;
    }
    try {
        VersionItem item;
        item.src_v = ListNumber(runtime::ParseInt(fields[0]));
        item.dest_v = ListNumber(runtime::ParseInt(fields[1]));
        item.size_kb = ListKilobytes(fields[2]);
        const int64_t needed = int64_t{MIN_PART_SIZE} + int64_t{2} * ListNumber(runtime::ParseInt(fields[3]));
        if (needed != std::ssize(fields)) {
            LDebug::Warning("parse version line " + line + ", need_part_len (" + runtime::ToText(needed),
                            ") > real_part_len (" + runtime::ToText(fields.size()), ")", 2);
            return std::nullopt;
        }
        for (std::size_t i = MIN_PART_SIZE; i < fields.size(); i += 2) {
            item.parts.push_back({fields[i], ListKilobytes(fields[i + 1])});
        }
        return item;
    } catch (const runtime::ParseError& failure) {
        LDebug::Warning(failure.what(), " : ", line, 2);
        return std::nullopt;
    }
}

}  // namespace

bool VersionItem::CheckMD5(int32_t packet_i, std::string_view newMD5) const {
    using runtime::ToText;
    if (packet_i < 0 || packet_i >= std::ssize(parts)) {
        runtime::Log::Error("update CheckMD5 index out of array " + ToText(parts.size()) + " , " + ToText(packet_i));
        return false;
    }
    const std::string& expected = parts[static_cast<std::size_t>(packet_i)].md5;
    if (newMD5.empty() || !runtime::text::EqualNoCase(expected, newMD5)) {
        runtime::Log::Error("diff packet " + ToText(packet_i) + " MD5验证失败, 正确MD5=" + expected +
                            ",文件MD5=" + std::string(newMD5));
        return false;
    }
    return true;
}

std::optional<VersionItem> VersionList::ChooseDiff(std::string_view text, int32_t curResVersion) {
    const std::vector<std::string> lines = runtime::text::Split(text, "\n");
    LDebug::Log("version list:", text);
    LDebug::Log("item_lines.len = ", runtime::ToText(lines.size()));
    LDebug::Log("cur_res_version is ", curResVersion);

    std::optional<VersionItem> chosen, fallback;
    std::string fallbackLine;
    for (const std::string& line : lines) {
        const std::optional<VersionItem> item = ParseVersionLine(line);
        if (!item) {
            continue;
        }
        if (!fallback || item->src_v < fallback->src_v) {
            fallback = item;
            fallbackLine = line;
        }
        if (item->src_v == curResVersion) {
            LDebug::Log("src_v == cur_res_version) ", curResVersion);
            if (!chosen || item->dest_v > chosen->dest_v) {
                LDebug::Log("m_destVersionItem ", curResVersion);
                chosen = item;
            }
        }
    }
    if (chosen || !fallback) {
        return chosen;
    }
    LDebug::Log("找不到原版本diff信息 采用最小版本号的来diff: ", fallbackLine);
    if (curResVersion < fallback->dest_v) {
        LDebug::Warning("Diff配置找不到源版本", curResVersion,
                        ",采用当前最小版本" + fallbackLine + "到最新版本的Diff包更新", 2);
    }
    return fallback;
}

}  // namespace LightQz
