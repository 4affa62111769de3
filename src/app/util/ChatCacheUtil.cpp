#include "app/util/ChatCacheUtil.h"

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "host/config/BuildConfig.h"
#include "kernel/data/RuvoLong.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/lua/Module.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/RandomAccessFile.h"
#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {
namespace {

using runtime::Files;

/// The number of messages that have been counted for each conversation in this run.
std::map<std::string, int32_t>& cacheDic() {
    static std::map<std::string, int32_t> counts;
    return counts;
}

std::string RoleText(ChatCacheUtil::RoleId id) {
    return LightQz::RuvoLong(id[0], id[1]).ToStringByRadix(10);
}

std::string ConversationFolder() {
    return BuildConfig::GetWritePath().append(ChatCacheUtil::CachePath);
}

std::string ChannelFile(ChatCacheUtil::RoleId player) {
    return BuildConfig::GetWritePath() + "/cchannel/" + RoleText(player);
}

std::string ReadChatFile(const std::string& path) {
    return Files::Exists(path) ? Files::ReadText(path) : "";
}

/// Text after the last line feed is left out: it is an append that a kill cut short.
std::vector<std::string> ReadChatLines(const std::string& path) {
    std::vector<std::string> lines = runtime::text::Split(ReadChatFile(path), "\n");
    lines.pop_back();
    return lines;
}

/// Whether a kill has cut the last append short.
bool EndsInsideALine(const std::string& path) {
    if (!Files::Exists(path) || Files::Size(path) == 0) {
        return false;
    }
    runtime::RandomAccessFile file(path, runtime::RandomAccessFile::Access::Read);
    uint8_t last = 0;
    file.Seek(file.Length() - 1);
    file.Read({&last, 1});
    return last != '\n';
}

std::optional<std::string> DecodeStoredLine(std::string_view line, const std::string& path) {
    try {
        return ChatCacheUtil::DecodeStr(line);
    } catch (const runtime::ParseError&) {
        runtime::Log::Caught(path);
        return std::nullopt;
    }
}

}  // namespace

void ChatCacheUtil::LoadCache(RoleId player, RoleId other) {
    const std::string key = ToKey(player, other);
    if (cacheDic().contains(key)) {
        return;
    }
    const std::string path = ConversationFolder() + key;
    const std::vector<std::string> lines = ReadChatLines(path);
    const auto count = static_cast<int32_t>(lines.size());
    for (int32_t i = std::max(0, count - CacheLineMax); i < count; ++i) {
        if (const std::optional<std::string> json = DecodeStoredLine(lines[i], path)) {
            CsCallLuaMgr::AddPrivateByJson(*json);
        }
    }
    cacheDic()[key] = count;
}

void ChatCacheUtil::AddCache(RoleId player, RoleId other, std::string_view json) {
    const std::string key = ToKey(player, other);
    const int32_t count = ++cacheDic()[key];
    AddCacheToFile(ConversationFolder(), key, EecodeStr(json));
    if (count > 2 * CacheLineMax) {
        exchangeLines(key);
    }
}

void ChatCacheUtil::DeleteCache(RoleId player, RoleId other) {
    const std::string key = ToKey(player, other);
    Files::Delete(ConversationFolder() + key);
    cacheDic().erase(key);
}

void ChatCacheUtil::ClearCache() {
    cacheDic().clear();
}

void ChatCacheUtil::AddChannelCache(RoleId player, int32_t channel, int32_t wifi, int32_t mobile) {
    const std::string settings = std::to_string(channel) + "," + std::to_string(wifi) + "," + std::to_string(mobile);
    try {
        Files::WriteText(ChannelFile(player), EecodeStr(settings) + "\n");
    } catch (const runtime::IoError& error) {
        runtime::Log::Error(error.what());
    }
}

std::string ChatCacheUtil::GetChannelCache(RoleId player) {
    const std::string path = ChannelFile(player);
    const std::string text = ReadChatFile(path);
    const auto settings = text.empty() ? std::nullopt : DecodeStoredLine(text.substr(0, text.find('\n')), path);
    return settings.value_or("31,15,6");
}

std::string ChatCacheUtil::EecodeStr(std::string_view text) {
    std::string line;
    for (const unsigned char byte : text) {
        line.append(line.empty() ? "" : ",").append(std::to_string(byte));
    }
    return line;
}

std::string ChatCacheUtil::DecodeStr(std::string_view line) {
    std::string text;
    for (const std::string& piece : runtime::text::Split(line, ",")) {
        const std::optional<int32_t> byte = runtime::ParseInt(piece);
        if (!byte) {
            throw runtime::ParseError("A line of the chat cache is not a list of numbers!");
        }
        text.push_back(static_cast<char>(*byte));
    }
    return text;
}

std::string ChatCacheUtil::ToKey(RoleId player, RoleId other) {
    return RoleText(player) + "_" + RoleText(other);
}

bool ChatCacheUtil::AddCacheToFile(std::string_view folder, std::string_view fileName, std::string_view line) {
    const std::string path = std::string(folder).append(fileName);
    try {
        if (EndsInsideALine(path)) {  // It would spoil the new line.
            const std::string text = Files::ReadText(path);
            Files::WriteText(path, text.substr(0, text.rfind('\n') + 1));
        }
        Files::Append(path, std::string(line) + "\n");
        return true;
    } catch (const runtime::IoError& error) {
        runtime::Log::Error(error.what());
        return false;
    }
}

void ChatCacheUtil::exchangeLines(const std::string& key) {
    const std::string path = ConversationFolder() + key;
    try {
        // The file may have fewer lines than were counted, if something else has emptied it meanwhile.
        const std::vector<std::string> lines = ReadChatLines(path);
        const int64_t first = std::clamp<int64_t>(std::ssize(lines) - CacheLineMax, 0, CacheLineMax);
        std::string kept;
        for (auto i = static_cast<std::size_t>(first); i < lines.size(); ++i) {
            kept.append(lines[i]).append("\n");
        }
        Files::WriteText(path, kept);
        cacheDic()[key] = CacheLineMax;
    } catch (const runtime::IoError& error) {
        runtime::Log::Error(error.what());
    }
}

namespace {

const runtime::lua::Module kChatCacheModule =
    runtime::lua::Module("ZUroz.ChatCacheUtil")
        .Function("LoadCache", [](ChatCacheUtil::RoleId player, ChatCacheUtil::RoleId other,
                                  std::optional<int32_t> /*callbackId*/) { ChatCacheUtil::LoadCache(player, other); })
        .Function("AddCache", &ChatCacheUtil::AddCache)
        .Function("DeleteCache", &ChatCacheUtil::DeleteCache)
        .Function("ClearCache", &ChatCacheUtil::ClearCache)
        .Function("AddChannelCache", &ChatCacheUtil::AddChannelCache)
        .Function("GetChannelCache", &ChatCacheUtil::GetChannelCache)
        .Function("EecodeStr", &ChatCacheUtil::EecodeStr)
        .Function("DecodeStr", &ChatCacheUtil::DecodeStr)
        .Function("CachePath", [] { return ChatCacheUtil::CachePath; });

}  // namespace
}  // namespace ZUroz
