#pragma once

#include <cstdint>
#include <string>

#include "runtime/core/Errors.h"

namespace ZUroz {

/// The codes that the events "SocketError" and "CrossServerConnectError" carry. They are numbered the same on every
/// platform.
enum class SocketError : int32_t {
    SocketError = -1,  // any other failure
    Success = 0,
    AccessDenied = 10013,
    TooManyOpenSockets = 10024,
    AddressFamilyNotSupported = 10047,
    AddressNotAvailable = 10049,
    NetworkDown = 10050,
    NetworkUnreachable = 10051,
    ConnectionAborted = 10053,
    ConnectionReset = 10054,
    TimedOut = 10060,
    ConnectionRefused = 10061,
    HostUnreachable = 10065,
    HostNotFound = 11001,
};

/// The name of the code, such as "ConnectionRefused".
std::string SocketErrorName(SocketError code);

/// A failed operation of a `TcpConnection`.
class SocketException : public runtime::IoError {
public:
    SocketException(SocketError code, const std::string& text) : IoError(text), code(code) {}
    /// Takes the code from an `errno` value, and appends the system's description of it to the text.
    SocketException(int systemError, const std::string& text);

    const SocketError code;
};

}  // namespace ZUroz
