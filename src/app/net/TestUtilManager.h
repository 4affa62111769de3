#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace ZUroz {

/// Lets a QA tool push raw bytes into the connection to the game server. While Lua has switched it on, it listens on
/// the device's own address and relays the first two reads of each peer unchanged; it never answers. It serves only the
/// device itself and the addresses in the stored setting "QaRelayPeers", which are joined by "|". Main thread only.
class TestUtilManager {
public:
    static constexpr uint16_t kPort = 11052;

    static TestUtilManager& Instance();

    /// Switches the listener on if it is off, and off if it is on. Throws IoError, and stays off, if the device has no
    /// IPv4 address or the port is taken.
    void Init();
    /// Closes the listener and all of its connections, if it is on. No peer can delay this.
    void Stop();
    bool IsOn() const { return socketwatch != nullptr; }

    /// Sends the bytes on the main connection, never in the middle of a frame of the client's own. Returns false if
    /// that is not connected.
    static bool F_Send_p(std::span<const uint8_t> sendBytes);

private:
    class Listener;

    TestUtilManager();
    ~TestUtilManager();

    std::unique_ptr<Listener> socketwatch;
};

}  // namespace ZUroz
