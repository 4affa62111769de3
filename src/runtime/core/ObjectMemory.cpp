#include "runtime/core/ObjectMemory.h"

#include <new>
#include <utility>

namespace runtime {
namespace {

constexpr std::size_t kStep = 16;
constexpr std::size_t kLargest = 1024;
constexpr std::size_t kBlocksAtOnce = 128;

// The address sanitizer must see each object as a block of its own.
#ifdef __SANITIZE_ADDRESS__
constexpr bool kTogether = false;
#else
constexpr bool kTogether = true;
#endif

struct FreeBlock {
    FreeBlock* next;
};
constinit FreeBlock* freeBlocks[kLargest / kStep + 1] = {};  // by size; kept for the next objects of that size

}  // namespace

void* ObjectMemory::Allocate(std::size_t size) {
    if (!kTogether || size > kLargest) {
        return ::operator new(size);
    }
    const std::size_t steps = (size + kStep - 1) / kStep;
    FreeBlock*& first = freeBlocks[steps];
    if (first == nullptr) {
        auto* chunk = static_cast<std::byte*>(::operator new(steps* kStep* kBlocksAtOnce));
        for (std::size_t i = kBlocksAtOnce; i-- > 0;) {
            first = new (chunk + i * steps * kStep) FreeBlock{first};
        }
    }
    return std::exchange(first, first->next);
}

void ObjectMemory::Free(void* memory, std::size_t size) {
    if (!kTogether || size > kLargest) {
        ::operator delete(memory);
    } else {
        FreeBlock*& first = freeBlocks[(size + kStep - 1) / kStep];
        first = new (memory) FreeBlock{first};
    }
}

}  // namespace runtime
