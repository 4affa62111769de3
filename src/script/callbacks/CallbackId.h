#pragma once

#include <compare>
#include <cstdint>

namespace luaBridge {

/// The number by which the scripts name one of their callbacks. The scripts use the same numbers again after a restart,
/// so an id also remembers in which run it was given, and `CallBackManager` drops the events for ids of earlier runs. A
/// bridge function takes it as an argument, and whoever keeps it keeps it as this type.
class CallbackId {
public:
    using Number = int32_t;  // see runtime::WrapsNumber

    /// No callback.
    CallbackId() = default;
    /// The number belongs to the current run, so it must come straight from the scripts.
    explicit CallbackId(int32_t number) : m_number(number), m_run(s_run) {}

    operator int32_t() const { return m_number; }
    auto operator<=>(const CallbackId& other) const = default;
    /// Whether the scripts that gave the id are still running.
    bool IsCurrent() const { return m_run == s_run; }

private:
    friend class CallBackManager;

    static inline int32_t s_run = 1;

    int32_t m_number = 0, m_run = 0;
};

}  // namespace luaBridge
