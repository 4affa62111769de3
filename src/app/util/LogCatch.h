#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "runtime/scene/Component.h"

namespace runtime {
struct LogLine;
}

namespace ZUroz {

/// Copies the errors of the engine log into the client log and the click stream, and reports the first three. It also
/// watches for the hidden gesture that opens the log-upload view, and uploads logs for Lua. `Game` adds it to its node.
/// Nothing is uploaded while `BuildConfig::uploadLogUrl` is empty.
class LogCatch : public runtime::Behaviour {
public:
    /// Null once the behaviour is destroyed.
    static inline LogCatch* Instance = nullptr;

    void SetPlayerID(std::string id) { playerID = std::move(id); }
    void SetPlayerName(std::string name) { playerName = std::move(name); }

    // The uploads run in the background and are not retried. The server's answer is logged as an error.
    /// Uploads the text under the player id, or under a random id while there is none.
    void SendLog(std::string_view logData);
    void RequestHttpLog(std::string_view gid, std::string_view data);
    /// Uploads a file of the client log. Throws IoError when it cannot be read.
    void SendPlayerLog(std::string_view fullName);

    /// Counts a press if all four screen corners are touched. True for the third within two seconds of the first.
    bool IsUpLoad();

    void Update() override;

    static void Describe(runtime::TypeInfo<LogCatch>& type);

private:
    void Wake() override;
    void OnNodeDestroyed() override;
    void HandlerLog(const runtime::LogLine& line);
    void Upload(std::string_view gid, std::string_view field, std::string text);

    std::string playerID, playerName, randomID;
    int64_t ErrorNum = 0;
    bool touchPress = true;  // false from a counted press until all fingers are lifted
    int32_t touchNum = 0;
    double lastTouchTime = 0;  // of the first press of the series
};

}  // namespace ZUroz
