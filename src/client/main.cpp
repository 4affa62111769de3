#include "runtime/scene/FrameLoop.h"

int main() {
    while (runtime::FrameLoop::Running()) {
        runtime::FrameLoop::Frame();
    }
}
