#pragma once

#include <stdexcept>
#include <string>

namespace runtime {

/// Base of every exception that the client itself throws. The message is meant for the log.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// A null or destroyed reference was dereferenced, or a required string or list is missing.
class NullReferenceError : public Error {
public:
    explicit NullReferenceError(const std::string& text = "A null reference was used!") : Error(text) {}
};

/// An index is out of range for its list, array or string.
class IndexError : public Error {
public:
    explicit IndexError(const std::string& text = "Index was outside the bounds!") : Error(text) {}
};

/// An argument is invalid for the function that received it.
class ArgumentError : public Error {
public:
    using Error::Error;
};

/// A key was not found in a map.
class KeyError : public Error {
public:
    using Error::Error;
};

/// An object was used after it had been closed or released.
class ObjectDisposedError : public Error {
public:
    using Error::Error;
};

/// The operation is not available for this object or on this platform.
class NotSupportedError : public Error {
public:
    using Error::Error;
};

/// Text or binary data is malformed.
class ParseError : public Error {
public:
    using Error::Error;
};

/// An operation on a file, a socket or another external resource failed.
class IoError : public Error {
public:
    using Error::Error;
};

/// Base of the exceptions that the engine defines for itself.
class ApplicationError : public Error {
public:
    using Error::Error;
};

}  // namespace runtime
