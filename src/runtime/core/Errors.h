#pragma once

#include <stdexcept>
#include <string>

namespace runtime {

/// Base of every exception that the client itself raises. The text is written for the log.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Something was reached through nothing: an empty or dead reference, a missing text or list.
class NullReferenceError : public Error {
public:
    explicit NullReferenceError(const std::string& text = "A null reference was used!") : Error(text) {}
};

/// An index lies outside its list, array or text.
class IndexError : public Error {
public:
    explicit IndexError(const std::string& text = "Index was outside the bounds!") : Error(text) {}
};

/// An argument that the operation cannot work with.
class ArgumentError : public Error {
public:
    using Error::Error;
};

/// A key that a map does not hold.
class KeyError : public Error {
public:
    using Error::Error;
};

/// Something was used after its owner closed or released it.
class ObjectDisposedError : public Error {
public:
    using Error::Error;
};

class NotSupportedError : public Error {
public:
    using Error::Error;
};

/// Text or bytes that do not have the form they should have.
class ParseError : public Error {
public:
    using Error::Error;
};

/// A file, a socket or another outside thing failed.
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
