// A frame is an int with the number of bytes that follow, a zero byte, a 16-bit message id and the message's fields.
// Ints are zigzag varints, and all other numbers are big-endian. A string is an int with its length, then its bytes.

#include "sample/servers/GameServer.h"

#include <zlib.h>

#include <bit>
#include <cstdint>
#include <optional>

#include "host/util/Md5.h"

namespace sample {
namespace {

enum MessageId : uint16_t {
    kLogin = 1,
    kEnterWorld = 2,
    kLookAround = 3,
    kPlayerAppears = 4,
    kPlayerWalks = 5,
    kPlayerLeaves = 6,
    kSchema = 64401
};

/// The messages that the client must decode. Type -6 is an int, -8 a float and -18 a string.
constexpr std::string_view kSchemaText = R"([
    {"mid": 2, "attr": [{"name": "map", "type": -6}, {"name": "display", "type": -6},
                        {"name": "x", "type": -8}, {"name": "z", "type": -8}]},
    {"mid": 4, "attr": [{"name": "id", "type": -6}, {"name": "display", "type": -6}, {"name": "name", "type": -18},
                        {"name": "x", "type": -8}, {"name": "z", "type": -8}]},
    {"mid": 5, "attr": [{"name": "id", "type": -6}, {"name": "x", "type": -8}, {"name": "z", "type": -8}]},
    {"mid": 6, "attr": [{"name": "id", "type": -6}]}
])";

using Place = GameServer::Place;

/// A player whom the server moves. It appears at the first place of its route and then visits the others in turn.
struct OtherPlayer {
    const char* name;
    int32_t display;
    Place route[3];
};

constexpr OtherPlayer kOtherPlayers[] = {
    {"Tarn", 2, {{36.2f, 30.2f}, {42, 30}, {35, 24}}},
    {"Mira", 3, {{28.2f, 30.4f}, {23, 30}, {30.5f, 33}}},
    {"小雨", 4, {{36.5f, 36.5f}, {36.5f, 45}, {33, 32}}},
};
constexpr int kMillisecondsBetweenWalks = 2000;

std::string BigEndian(uint32_t value, int size) {
    std::string bytes;
    while (size-- > 0) {
        bytes += static_cast<char>(value >> (8 * size));
    }
    return bytes;
}

std::string Int(int32_t value) {
    std::string bytes;
    uint32_t rest = (static_cast<uint32_t>(value) << 1) ^ static_cast<uint32_t>(value >> 31);
    for (; rest >= 0x80; rest >>= 7) {
        bytes += static_cast<char>(rest | 0x80);
    }
    return bytes + static_cast<char>(rest);
}

std::string Float(float value) {
    return BigEndian(std::bit_cast<uint32_t>(value), 4);
}

std::string String(const std::string& bytes) {
    return Int(static_cast<int32_t>(bytes.size())) + bytes;
}

std::string Frame(MessageId id, const std::string& fields) {
    return String('\0' + BigEndian(id, 2) + fields);
}

/// Removes a string from the front of the bytes. Returns nothing, and leaves the bytes, while it is incomplete.
std::optional<std::string> TakeString(std::string& bytes) {
    uint64_t zigzag = 0;
    for (std::size_t i = 0; i < bytes.size() && i < 5; ++i) {
        zigzag |= static_cast<uint64_t>(bytes[i] & 0x7F) << (7 * i);
        if ((bytes[i] & 0x80) == 0) {
            const std::size_t start = i + 1, length = zigzag / 2;
            if (length > bytes.size() - start) {
                break;
            }
            std::string taken = bytes.substr(start, length);
            bytes.erase(0, start + length);
            return taken;
        }
    }
    return std::nullopt;
}

std::string Gzip(std::vector<uint8_t> bytes) {
    constexpr int kGzipWindow = MAX_WBITS + 16;
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzipWindow, MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY);
    std::string compressed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = bytes.data();
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(compressed.data());
    stream.avail_out = static_cast<uInt>(compressed.size());
    deflate(&stream, Z_FINISH);
    compressed.resize(stream.total_out);
    deflateEnd(&stream);
    return compressed;
}

/// The client caches the schema by its version, so the version is the digest of the text.
std::string SchemaFrame() {
    const std::vector<uint8_t> text(kSchemaText.begin(), kSchemaText.end());
    return Frame(kSchema, String(ZUroz::Md5::OfBytes(text)) + String(Gzip(text)));
}

std::string EnterWorldFrame() {
    constexpr int32_t kMap = 1, kDisplay = 1;
    constexpr float kX = 32, kZ = 28;
    return Frame(kEnterWorld, Int(kMap) + Int(kDisplay) + Float(kX) + Float(kZ));
}

std::string AppearsFrame(int32_t id, int32_t display, const std::string& name, Place place) {
    return Frame(kPlayerAppears, Int(id) + Int(display) + String(name) + Float(place.x) + Float(place.z));
}

std::string WalksFrame(int32_t id, Place target) {
    return Frame(kPlayerWalks, Int(id) + Float(target.x) + Float(target.z));
}

std::string AppearanceFrames() {
    std::string frames;
    int32_t id = 0;
    for (const OtherPlayer& player : kOtherPlayers) {
        frames += AppearsFrame(++id, player.display, player.name, player.route[0]);
    }
    return frames;
}

/// The players take turns. `walk` counts the walks of all of them from 0.
std::string NextWalkFrame(std::size_t walk) {
    const std::size_t index = walk % std::size(kOtherPlayers), round = walk / std::size(kOtherPlayers);
    const auto& route = kOtherPlayers[index].route;
    return WalksFrame(static_cast<int32_t>(index) + 1, route[(round + 1) % std::size(route)]);
}

}  // namespace

GameServer::GameServer() : server_([this](const LoopbackServer::Connection& connection) { Serve(connection); }) {}

std::vector<std::string> GameServer::Logins() const {
    const std::lock_guard lock(mutex_);
    return logins_;
}

void GameServer::ShowPlayer(int32_t id, int32_t display, const std::string& name, Place place) {
    server_.SendToAll(AppearsFrame(id, display, name, place));
}

void GameServer::MovePlayer(int32_t id, Place target) {
    server_.SendToAll(WalksFrame(id, target));
}

void GameServer::RemovePlayer(int32_t id) {
    server_.SendToAll(Frame(kPlayerLeaves, Int(id)));
}

void GameServer::Serve(const LoopbackServer::Connection& connection) {
    connection.Send(SchemaFrame());
    const std::string loginHead = '\0' + BigEndian(kLogin, 2), lookAround = '\0' + BigEndian(kLookAround, 2);
    bool seesOthers = false;
    std::size_t walks = 0;
    for (std::string received;;) {
        if (seesOthers && !connection.WaitForBytes(kMillisecondsBetweenWalks)) {
            connection.Send(NextWalkFrame(walks++));
            continue;
        }
        if (!connection.Receive(received)) {
            return;
        }
        while (const std::optional<std::string> frame = TakeString(received)) {
            if (frame->starts_with(loginHead)) {
                std::string fields = frame->substr(loginHead.size());
                {
                    const std::lock_guard lock(mutex_);
                    logins_.push_back(TakeString(fields).value_or(""));
                }
                connection.Send(EnterWorldFrame());
            } else if (*frame == lookAround) {
                seesOthers = true;
                connection.Send(AppearanceFrames());
            }
        }
    }
}

}  // namespace sample
