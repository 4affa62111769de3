// What objects leave behind once they are destroyed and the client unloads unused assets, as it does on a change of the
// map.

#include <malloc.h>

#include <cstdio>

#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/scene/Node.h"

using namespace runtime;

int main() {
    const auto used = [] { return static_cast<double>(mallinfo2().uordblks); };
    const auto unload = [] {
        UnloadUnusedAssets();
        FrameLoop::Frame();
    };
    FrameLoop::SetTargetRate(0);
    unload();
    const double before = used();
    Node* crowd = Node::Create("crowd");
    for (int i = 0; i < 100000; ++i) {
        Node::Create("figure", crowd)->Add<MeshRenderer>();
    }
    const double largest = used();
    Destroy(crowd);
    unload();
    const double left = (used() - before) / (largest - before);
    constexpr double kLimit = 0.1;
    std::printf("Left of 100000 nodes: %.2f of their %.0f MB (at most %.2f)\n", left, (largest - before) / 1e6, kLimit);
    return left <= kLimit ? 0 : 1;
}
