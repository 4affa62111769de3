/*
 * Repeats `ThreadWork` on its own thread, blocking before each pass while the thread is suspended.
 */
#include "kernel/parallel/RuvoThread.h"

#include <pthread.h>

namespace LightQz {

void RuvoThread::Start() {
    m_Thread = std::thread([this] { Execute(); });
}

void RuvoThread::Execute() {
    pthread_setname_np(pthread_self(), m_name.substr(0, 15).c_str());  // the system's limit
    while (!m_bShutdown) {
        m_event.Wait();
        if (!ThreadWork()) {
            return;
        }
    }
}

void RuvoThread::OnExit() {
    // Comes before the wake-up: a thread that suspends itself again still sees the flag, so `join`
    // cannot hang on it.
    ShutDown();
    m_event.Set();
    if (m_Thread.joinable()) {
        m_Thread.join();
    }
}

}  // namespace LightQz
