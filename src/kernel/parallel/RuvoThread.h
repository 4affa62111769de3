#pragma once

#include <atomic>
#include <string>
#include <thread>

#include "kernel/parallel/Signal.h"

namespace LightQz {

/// A named thread that can be suspended between two passes of its work. Call `Start` once the object is fully
/// constructed. The destructor of every subclass must call `OnExit`.
class RuvoThread {
public:
    explicit RuvoThread(std::string name) : m_name(std::move(name)) {}
    virtual ~RuvoThread() = default;
    RuvoThread(const RuvoThread&) = delete;
    RuvoThread& operator=(const RuvoThread&) = delete;

    void Start();
    /// Asks the thread to exit after its current pass. A suspended thread is not woken.
    void ShutDown() { m_bShutdown = true; }

    bool IsSupend() const { return !m_event.IsSet(); }
    virtual void Suspend() { m_event.Reset(); }
    virtual void Resume() { m_event.Set(); }
    /// Stops the thread and waits for its current pass to finish.
    virtual void OnExit();
    /// Runs one pass on the thread. Returning false ends the thread.
    virtual bool ThreadWork() { return true; }

private:
    void Execute();

    const std::string m_name;
    Signal m_event{true};
    std::atomic<bool> m_bShutdown = false;
    std::thread m_Thread;
};

}  // namespace LightQz
