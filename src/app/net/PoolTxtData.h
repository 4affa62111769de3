#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ZUroz {

/// Caches the text of the message schema and its version in the writable folder, and installs the schema when the
/// server announces its version. The version in use is `BuildConfig::messageVersion`. Main thread only.
class PoolTxtData {
public:
    static PoolTxtData& Inst();

    /// Reads the cached version and text, each only if its file exists. Nothing is parsed yet.
    void InitData();
    /// Installs the schema of the server's version. The server's text is stored and used if the version has changed, or
    /// if the cached text gives no schema.
    void UpdateMessage(std::string_view version, std::string_view text);
    /// Writes the version in use and the pending text. A failure is shown to the player.
    void UpdateLocalMessageVersion();
    /// Parses the pending text and drops it. A text that cannot be parsed leaves the decoder without a schema.
    void DataFunc();
    void SetMessageTxt(std::string text) { textStr = std::move(text); }

private:
    std::optional<std::string> textStr = "";  // waits to be parsed
};

}  // namespace ZUroz
