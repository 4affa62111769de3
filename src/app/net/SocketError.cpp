/*
 * Translates between the platform-independent socket codes, their names and the `errno` values of
 * this system. One table serves both directions, and `SocketException` uses it to turn a failed
 * system call into a code and a readable text.
 */
#include "app/net/SocketError.h"

#include <algorithm>
#include <cerrno>
#include <system_error>

namespace ZUroz {
namespace {

struct SocketErrorRow {
    SocketError code;
    const char* name;
    int systemError;  // 0 if there is none
};

// A search takes the first match, so the system error 0 gives `Success`. `HostNotFound` also has 0
// and is therefore never the result of an `errno` value; it has to be passed as a code.
constexpr SocketErrorRow kSocketErrors[] = {
    {SocketError::Success, "Success", 0},
    {SocketError::AccessDenied, "AccessDenied", EACCES},
    {SocketError::TooManyOpenSockets, "TooManyOpenSockets", EMFILE},
    {SocketError::AddressFamilyNotSupported, "AddressFamilyNotSupported", EAFNOSUPPORT},
    {SocketError::AddressNotAvailable, "AddressNotAvailable", EADDRNOTAVAIL},
    {SocketError::NetworkDown, "NetworkDown", ENETDOWN},
    {SocketError::NetworkUnreachable, "NetworkUnreachable", ENETUNREACH},
    {SocketError::ConnectionAborted, "ConnectionAborted", ECONNABORTED},
    {SocketError::ConnectionReset, "ConnectionReset", ECONNRESET},
    {SocketError::TimedOut, "TimedOut", ETIMEDOUT},
    {SocketError::ConnectionRefused, "ConnectionRefused", ECONNREFUSED},
    {SocketError::HostUnreachable, "HostUnreachable", EHOSTUNREACH},
    {SocketError::HostNotFound, "HostNotFound", 0},
};

SocketError CodeOfSystemError(int systemError) {
    // A value without a row, such as EPIPE, becomes the general `SocketError`.
    const auto row = std::ranges::find(kSocketErrors, systemError, &SocketErrorRow::systemError);
    return row != std::end(kSocketErrors) ? row->code : SocketError::SocketError;
}

}  // namespace

std::string SocketErrorName(SocketError code) {
    const auto row = std::ranges::find(kSocketErrors, code, &SocketErrorRow::code);
    return row != std::end(kSocketErrors) ? row->name : "SocketError";
}

SocketException::SocketException(int systemError, const std::string& text)
    : SocketException(CodeOfSystemError(systemError), text + ": " + std::generic_category().message(systemError)) {}

}  // namespace ZUroz
