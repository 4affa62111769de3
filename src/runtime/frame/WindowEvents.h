#pragma once

namespace runtime {

/// Forwards the events of the client's window, if there is one, to `Input`, the frame loop and the components. The
/// frame loop calls it.
class WindowEvents {
public:
    /// Step 1 of the frame, before the snapshot: reports touches, mouse, keys and text.
    static void Read();
    /// Step 3 of the frame: notifies behaviours if the window gained or lost focus, or was minimised or restored.
    static void Notify();
};

}  // namespace runtime
