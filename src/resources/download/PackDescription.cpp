/*
 * Decodes a pack description by reading the stream strictly forwards: header, version, then the
 * sections that the version and its flags announce. Nothing is skipped or revisited, so each read
 * must keep its place in the order.
 */
#include "resources/download/PackDescription.h"

#include "data/stream/ReadCount.h"

namespace LightQz {
namespace {

/// The stream reads numbers past its end without an error, which would make a truncated list look empty.
int32_t ReadDescriptionCount(RuvoStream& stream, uint32_t leastSize) {
    stream.CheckRest(4);
    return ReadCountOrZero(stream, leastSize);
}

std::vector<int32_t> ReadDescriptionIds(RuvoStream& stream) {
    std::vector<int32_t> ids(static_cast<std::size_t>(ReadDescriptionCount(stream, 4)));
    for (int32_t& id : ids) {
        id = stream.ReadInt();
    }
    return ids;
}

}  // namespace

std::optional<PackDescription> PackDescription::Read(RuvoStream& stream) {
    if (stream.ReadString() != PACK_DESC_HEADER) {
        return std::nullopt;
    }
    PackDescription description;
    description.version = stream.ReadInt();
    // Version 2 stores no flags, so its list of packs is switched on here. An unknown version
    // leaves all flags false, and neither list below is read.
    if (description.version == PACK_VERSION_2) {
        description.bzip = true;
    } else if (description.version == PACK_VERSION_3) {
        description.bzip = stream.ReadBool();
        description.bex = stream.ReadBool();
        description.bexpak = stream.ReadBool();
        description.exsize = stream.ReadInt();
        description.nzip = stream.ReadInt();
        for (int32_t left = ReadDescriptionCount(stream, 6); left > 0; --left) {
            description.partDigests.push_back(stream.ReadString());
            // The string before may have used up the rest of the stream, so the size needs its own
            // check.
            stream.CheckRest(4);
            description.partSizes.push_back(stream.ReadInt());
        }
    }
    if (description.bzip) {
        for (int32_t left = ReadDescriptionCount(stream, 6); left > 0; --left) {
            // The braces guarantee evaluation from left to right, so the path is read before the
            // ids.
            description.zips.push_back(Zip{stream.ReadString(), ReadDescriptionIds(stream)});
        }
    }
    if (description.bex) {
        description.extraResIds = ReadDescriptionIds(stream);
    }
    return description;
}

}  // namespace LightQz
