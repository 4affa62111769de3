#pragma once

#include <memory>

namespace LightQz {

class Resource;

/// A parse slot of `ParseScheduler`: it parses one resource a little in each frame. The time budget is counted from
/// the start of the frame, so all slots share the frame's first milliseconds.
class ResourceTimeOut {
public:
    bool IsBusy() const { return m_res != nullptr; }
    /// Whether parsing has ended, successfully or not.
    bool IsLoaded() const { return m_res != nullptr && m_bEnd; }

    void StartResourceLoad(std::shared_ptr<Resource> res);
    /// Parses for one time slice. An exception is logged and ends the resource as failed.
    void OnInterval();
    /// Frees the slot and returns its resource.
    std::shared_ptr<Resource> PopRes();

private:
    static constexpr float s_TimeOut = 1.0f / 33;  // The length of a frame, in seconds.

    std::shared_ptr<Resource> m_res;
    bool m_bEnd = false;
};

}  // namespace LightQz
