#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "app/net/CSMessage.h"

// The messages that have classes of their own. "CM_" goes from the client to the server, and "SM_" the other way.

namespace ZUroz {

/// A recorded voice message for a chat channel or a private partner.
class CM_ChatVoice : public CSMessage {
public:
    static constexpr int16_t ID = static_cast<int16_t>(63423);
    int16_t getId() const override { return ID; }

    int32_t channelId = 0;
    int32_t recordTime = 0;
    std::vector<uint8_t> voiceMsg;  // compressed
    int32_t translateId = 0;        // of the speech-to-text request
    Id recevierId = Id::ZERO;       // zero for a channel
    int32_t trumptNum = 0;

private:
    void writing() const override;
    void reading() override;
};

/// A voice message that the player has asked to hear.
class SM_ChatVoicePlay : public CSMessage {
public:
    static constexpr int16_t ID = static_cast<int16_t>(63420);
    int16_t getId() const override { return ID; }

    int32_t channelId = 0;
    Id voiceId = Id::ZERO;
    std::vector<uint8_t> voiceMsg;  // compressed

private:
    void reading() override;
};

/// Asks the server to end the session.
class CM_ForceTerminal : public CSMessage {
public:
    static constexpr int16_t ID = static_cast<int16_t>(64395);
    int16_t getId() const override { return ID; }

    int32_t id = 0;

private:
    void writing() const override { writeInt(id); }
    void reading() override { id = readInt(); }
};

/// The message schema, which the server sends first on every connection. `MessageManager` handles it.
class SM_MessageVersion : public CSMessage {
public:
    static constexpr int16_t ID = static_cast<int16_t>(64401);
    int16_t getId() const override { return ID; }

    std::string version;
    std::vector<uint8_t> content;  // the schema text, compressed with gzip

private:
    void reading() override;
};

}  // namespace ZUroz
