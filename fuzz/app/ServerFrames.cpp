// A schema, then the bytes that a game server sends, which arrive in small pieces.

#include <algorithm>

#include "app/net/Frames.h"
#include "app/net/MessageDecoder.h"
#include "app/net/PoolMessageManage.h"
#include "app/net/RuvoStreamQuick.h"
#include "fuzz/Driver.h"
#include "fuzz/app/FuzzedSchema.h"

// Cuts what follows the schema into growing pieces and handles the frames that each piece
// completes. Ids with a registered class go to the message pool; the others are decoded by the
// schema into pools shared by the whole input.
static const FuzzTarget serverFrames("ServerFrames", [](std::span<const uint8_t> input) {
    using namespace ZUroz;
    const auto schema = TakeFuzzedSchema(input);
    const FuzzedClasses classes;
    FrameReader reader(true);
    RuvoStreamQuick frame(false, true);
    ValuePools pools({});
    // Ten bytes arrive as pieces of 1, 2, 3 and 4.
    for (std::size_t piece = 1; !input.empty(); ++piece) {
        const std::size_t size = std::min(piece, input.size());
        reader.Append(input.first(size));
        input = input.subspan(size);
        while (const auto id = reader.Next(frame)) {
            try {
                if (classes.pool.IsCSMessage(*id)) {
                    classes.pool.Receive(*id, frame);
                } else {
                    MessageDecoder(schema.get(), frame, pools, PoolMessageManage::MAX_LIST_LEN).Decode(*id);
                }
            } catch (const runtime::Error&) {
            }
            // This also runs after a decoding error, so a message that fails halfway must leave
            // the counts matching the values.
            CheckPoolCounts(pools);
        }
    }
});
