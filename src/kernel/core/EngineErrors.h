#pragma once

#include <string_view>

#include "runtime/core/Errors.h"

namespace LightQz {

/// Thrown when a base operation that subclasses must override is called.
class AbstractMethodError : public runtime::ApplicationError {
public:
    explicit AbstractMethodError(std::string_view = {}, int = 0) : ApplicationError("An abstract method was called!") {}
};

/// Thrown on reading from a stream that was opened for writing.
class IOErrorUnAllowRead : public runtime::ApplicationError {
public:
    explicit IOErrorUnAllowRead(std::string_view message = {}, int = 0)
        : ApplicationError(std::string(message) + "Stream only can Write!") {}
};

/// Thrown on writing to a stream that was opened for reading.
class IOErrorUnAllowWrite : public runtime::ApplicationError {
public:
    explicit IOErrorUnAllowWrite(std::string_view message = {}, int = 0)
        : ApplicationError(std::string(message) + "Stream only can Read!") {}
};

/// Thrown for an index or value outside its allowed range.
class OutOfRanceError : public runtime::ApplicationError {
public:
    explicit OutOfRanceError(std::string_view message = {}, int = 0)
        : ApplicationError(std::string(message) + "超出允许的范围") {}
};

}  // namespace LightQz
