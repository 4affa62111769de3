#pragma once

#include <condition_variable>
#include <mutex>

namespace LightQz {

/// An event that blocks waiting threads until it is set. If it is set while nobody waits, the next wait returns at
/// once.
class Signal {
public:
    explicit Signal(bool set) : m_set(set) {}

    void Set() {
        const std::lock_guard lock(m_lock);
        m_set = true;
        m_wake.notify_all();
    }
    void Reset() {
        const std::lock_guard lock(m_lock);
        m_set = false;
    }
    bool IsSet() const {
        const std::lock_guard lock(m_lock);
        return m_set;
    }

    /// Leaves the signal set.
    void Wait() {
        std::unique_lock lock(m_lock);
        m_wake.wait(lock, [this] { return m_set; });
    }
    /// Waits, then resets the signal, so each `Set` releases one waiter.
    void WaitAndReset() {
        std::unique_lock lock(m_lock);
        m_wake.wait(lock, [this] { return m_set; });
        m_set = false;
    }

private:
    mutable std::mutex m_lock;
    std::condition_variable m_wake;
    bool m_set;
};

}  // namespace LightQz
