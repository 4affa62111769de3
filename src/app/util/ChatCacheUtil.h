#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace ZUroz {

/// Stores the private chat history, one file for each conversation, and each role's chat-channel settings. The chat
/// scripts reach it as the module `ZUroz.ChatCacheUtil`. Main thread only.
class ChatCacheUtil {
public:
    /// A 64-bit role id: the low word, then the high word.
    using RoleId = std::array<uint32_t, 2>;

    static constexpr std::string_view CachePath = "/cc/";
    /// The number of messages that are loaded when a conversation is opened.
    static constexpr int32_t CacheLineMax = 50;

    /// Passes the latest stored messages to `ChatCacheMgr.AddPrivateByJson`, oldest first, unless the conversation has
    /// been loaded or added to since the last `ClearCache`. A damaged line is logged and skipped.
    static void LoadCache(RoleId player, RoleId other);
    /// Appends the message, and trims the file when more than twice `CacheLineMax` have been counted.
    static void AddCache(RoleId player, RoleId other, std::string_view json);
    static void DeleteCache(RoleId player, RoleId other);
    /// Forgets the counts. The files stay.
    static void ClearCache();

    static void AddChannelCache(RoleId player, int32_t channel, int32_t wifi, int32_t mobile);
    /// The three settings joined by ",", or the defaults.
    static std::string GetChannelCache(RoleId player);

    /// Writes the bytes as decimal numbers joined by ",".
    static std::string EecodeStr(std::string_view text);
    /// Throws ParseError unless the line is such a list of numbers.
    static std::string DecodeStr(std::string_view line);

    static std::string ToKey(RoleId player, RoleId other);
    /// Logs a failure and returns false.
    static bool AddCacheToFile(std::string_view folder, std::string_view fileName, std::string_view line);
    /// Removes the oldest `CacheLineMax` lines of the conversation's file.
    static void exchangeLines(const std::string& key);
};

}  // namespace ZUroz
