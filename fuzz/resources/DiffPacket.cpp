// The parts of a resource diff, behind their tag.

#include "fuzz/Driver.h"
#include "fuzz/resources/UnpackedFolder.h"
#include "resources/update/ChannelHelper.h"

static const FuzzTarget diffPacketTarget("DiffPacket", [](std::span<const uint8_t> bytes) {
    CheckUnpackedFolder(bytes, [](runtime::RandomAccessFile& file, const std::string& folder) {
        std::vector<LightQz::PacketEntry> installed;
        return LightQz::ChannelHelper::UnZipFromFile(file, folder, installed);
    });
});
