#pragma once

#include <cstdint>

#include "runtime/core/Object.h"

namespace LightQz {

class DisplayObjectQz;

/// Reference to a display for everything that keeps it beyond the call in which it received the handle. It reads as
/// null once the display has been deleted, even if another one has taken over its handle.
class DisplayRef {
public:
    DisplayRef() = default;
    DisplayRef(DisplayObjectQz* display);
    /// The display that has this handle now. Unknown handles give none.
    explicit DisplayRef(uint32_t handle);

    DisplayObjectQz* Get() const;
    /// Throws NullReferenceError if there is none.
    DisplayObjectQz* operator->() const;
    explicit operator bool() const { return Get() != nullptr; }
    /// 0 if there is none.
    uint32_t Handle() const;
    /// Whether the reference was given a display or a handle, even one whose display has been deleted.
    bool WasSet() const { return m_wasSet; }

    friend bool operator==(const DisplayRef& a, const DisplayObjectQz* b) { return a.Get() == b; }

private:
    runtime::Ref<DisplayObjectQz> m_display;
    bool m_wasSet = false;
};

}  // namespace LightQz
