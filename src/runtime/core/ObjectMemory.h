#pragma once

#include <cstddef>

namespace runtime {

/// Allocator behind ObjectTable. Small objects of the same size are stored next to each other, so that iterating over
/// many objects of one type, such as all transforms below a node, reads memory sequentially. Main thread only.
class ObjectMemory {
public:
    static void* Allocate(std::size_t size);
    static void Free(void* memory, std::size_t size);
    /// Returns the memory that freed objects have left behind, where whole chunks are free.
    static void ReleaseUnused();
};

}  // namespace runtime
