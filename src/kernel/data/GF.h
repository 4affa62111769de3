#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace LightQz {

class IComponentFunc;

/// The frame timer, and what the engine asks about types. The engine clock calls `NewFrame` at the start of each frame;
/// from then on every reader gets the same time.
class GF {
public:
    static void NewFrame();
    /// The real time at which the frame began, in seconds since start. A double: a float moves in steps of 2 ms after a
    /// few hours.
    static double Timer() { return m_fCurFrameBeginTime; }
    /// The same in whole milliseconds.
    static int32_t MTimer();
    /// The real time now. Any thread.
    static double RealTimer();

    /// The full name, namespace included. Throws for none.
    static const std::string& GetClassName(const runtime::Value& obj);
    /// The type of that full name; null for an unknown one, unless it shall throw.
    static const runtime::Type* GetType(std::string_view typeName, bool throwOnError = false, bool ignoreCase = false);
    /// A new object or value of the type, made without arguments.
    static runtime::Value CreateInstance(const runtime::Type& t);

    /// The upper half of a 64-bit number that travels as a double.
    static uint32_t FloorDoubleUint(double d);

    // Values of the scripts' JSON, which are already what they should be.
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
    /// Gets and adds components by type name. For the loader of UI templates; null unless the application
    /// sets it.
    static inline IComponentFunc* s_ComFunc = nullptr;
};

}  // namespace LightQz
