#pragma once

#include <cstdint>

namespace LightQz {

/// Boxes a plain value in an object, so that it can be shared by reference.
template <class T>
class RuvoBoxed {
public:
    explicit RuvoBoxed(T data) : m_data(data) {}
    bool Equals(const RuvoBoxed& other) const { return m_data == other.m_data; }

    T m_data;
};

using RuvoBool = RuvoBoxed<bool>;
using RuvoDouble = RuvoBoxed<double>;
using RuvoFloat = RuvoBoxed<float>;
using RuvoInt = RuvoBoxed<int32_t>;
using RuvoShort = RuvoBoxed<int32_t>;
using RuvoUInt = RuvoBoxed<uint32_t>;
using RuvoUShort = RuvoBoxed<uint32_t>;

}  // namespace LightQz
