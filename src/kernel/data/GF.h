#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace LightQz {

class IComponentFunc;

/// The frame timer and type reflection helpers. The engine clock calls `NewFrame` at the start of each frame, so
/// `Timer` is constant within a frame.
class GF {
public:
    static void NewFrame();
    /// The real time at which the frame began, in seconds since start. It is a double because a float has only 2 ms
    /// precision after a few hours.
    static double Timer() { return m_fCurFrameBeginTime; }
    /// `Timer` in whole milliseconds.
    static int64_t MTimer();
    /// The current real time. May be called from any thread.
    static double RealTimer();

    /// Returns the full type name, including the namespace. Throws if the value is none.
    static const std::string& GetClassName(const runtime::Value& obj);
    /// Returns the type with this full name. An unknown name returns null, or throws if `throwOnError` is set.
    static const runtime::Type* GetType(std::string_view typeName, bool throwOnError = false, bool ignoreCase = false);
    /// Creates a default-constructed object or value of the type.
    static runtime::Value CreateInstance(const runtime::Type& t);

    /// Returns the upper 32 bits of a 64-bit integer that is stored in a double.
    static uint32_t FloorDoubleUint(double d);

    // Conversions of values from the scripts' JSON. The values already have the right type and are returned unchanged.
    template <class T>
    static T LuaJsonToBoolean(T value) {
        return value;
    }
    template <class T>
    static T LuaJsonToNumber(T value) {
        return value;
    }
    template <class T>
    static T LuaJsonToString(T value) {
        return value;
    }

    static inline double m_fCurFrameBeginTime = 0;
    /// Gets and adds components by type name, for the UI template loader. It is null unless the application sets it.
    static inline IComponentFunc* s_ComFunc = nullptr;
};

}  // namespace LightQz
