#pragma once

#include <atomic>
#include <string>
#include <thread>

#include "kernel/parallel/Signal.h"

namespace LightQz {

/// A named thread that can be suspended between two passes of its work. It runs from `Start`, which is called once the
/// object is whole, to `OnExit`, which the destructor of every subclass calls at the latest.
class RuvoThread {
public:
    explicit RuvoThread(std::string name) : m_name(std::move(name)) {}
    virtual ~RuvoThread() = default;
    RuvoThread(const RuvoThread&) = delete;
    RuvoThread& operator=(const RuvoThread&) = delete;

    void Start();
    /// Asks the thread to end after its present pass. One that is suspended goes on sleeping.
    void ShutDown() { m_bShutdown = true; }

    bool IsSupend() const { return !m_event.IsSet(); }
    virtual void Suspend() { m_event.Reset(); }
    virtual void Resume() { m_event.Set(); }
    /// Ends the thread, and waits for the pass that it is in.
    virtual void OnExit();
    /// One pass, on the thread. False ends the thread.
    virtual bool ThreadWork() { return true; }

private:
    void Execute();

    const std::string m_name;
    Signal m_event{true};
    std::atomic<bool> m_bShutdown = false;
    std::thread m_Thread;
};

}  // namespace LightQz
