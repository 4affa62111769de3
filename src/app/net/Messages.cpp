/*
 * Writes and reads the message fields one after another. The order of the calls is the wire
 * format, so `writing` and `reading` of a class must keep the same order.
 */
#include "app/net/Messages.h"

#include "app/net/CSRuvoStreamWarp.h"

namespace ZUroz {

void CM_ChatVoice::writing() const {
    writeInt(channelId);
    writeInt(recordTime);
    writeByteArray(voiceMsg);
    writeInt(translateId);
    writeLong(recevierId);
    writeInt(trumptNum);
}

void CM_ChatVoice::reading() {
    channelId = readInt();
    recordTime = readInt();
    voiceMsg = readByteArray();
    translateId = readInt();
    recevierId = readLong();
    trumptNum = readInt();
}

void SM_ChatVoicePlay::reading() {
    channelId = readInt();
    voiceId = readLong();
    voiceMsg = readByteArr();
}

void SM_MessageVersion::reading() {
    // The count is compared with its earlier value, so only short reads of these two fields fail
    // the message.
    const std::size_t shortReads = CSRuvoStreamWarp::In().ShortReads();
    version = readString();
    content = readByteArr();
    // Content that is cut short would read as empty and replace the cached schema.
    if (CSRuvoStreamWarp::In().ShortReads() != shortReads) {
        ByteUtil::ThrowPastEnd();
    }
}

}  // namespace ZUroz
