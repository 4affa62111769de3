#pragma once

#include <cstddef>

namespace runtime {

/// Memory for runtime objects. Small ones of the same size lie next to each other, so that walking over many of a
/// kind, such as all transforms below a node, reads memory in order. Main thread only.
class ObjectMemory {
public:
    static void* Take(std::size_t size);
    static void Give(void* memory, std::size_t size);
};

}  // namespace runtime
