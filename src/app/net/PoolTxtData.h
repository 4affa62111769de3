#pragma once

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
    /// Installs the schema that the server has sent. It is stored if its version or its text is new. With the cached
    /// version, an empty text stands for the cached one. A damaged text throws ParseError and is not stored, and
    /// no version is in use then, so that the server sends the text again.
    void UpdateMessage(std::string_view version, std::string_view text);
    /// Writes the version and the text in use. A failure is shown to the player.
    void UpdateLocalMessageVersion();
    /// Parses and installs a new text. A damaged one throws ParseError, and the old schema stays.
    void DataFunc();
    void SetMessageTxt(std::string text);

private:
    std::string textStr;
    bool m_isParsed = false;
};

}  // namespace ZUroz
