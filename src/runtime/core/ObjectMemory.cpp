/*
 * Serves small blocks from one free list per size and passes larger requests straight to the
 * global heap. An empty list is refilled by carving a chunk into equal blocks, and a freed block
 * goes back to the front of its list. Chunks return to the heap only in the release pass, once
 * each of their blocks is free. Nothing here locks.
 */
#include "runtime/core/ObjectMemory.h"

#include <algorithm>
#include <new>
#include <utility>
#include <vector>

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
constexpr std::size_t kSizes = kLargest / kStep + 1;
constinit FreeBlock* freeBlocks[kSizes] = {};  // by size; kept for the next objects of that size

/// The chunks of blocks by size. It is never destroyed, because objects may be created until the very end.
std::vector<std::byte*>* Chunks() {
    static auto* const chunks = new std::vector<std::byte*>[kSizes];
    return chunks;
}

}  // namespace

void* ObjectMemory::Allocate(std::size_t size) {
    if (!kTogether || size > kLargest) {
        return ::operator new(size);
    }
    // Rounds up to whole steps: 40 bytes give (40 + 15) / 16 = 3, so a 48-byte block from a
    // 6144-byte chunk.
    const std::size_t steps = (size + kStep - 1) / kStep;
    FreeBlock*& first = freeBlocks[steps];
    if (first == nullptr) {
        auto* chunk = static_cast<std::byte*>(::operator new(steps* kStep* kBlocksAtOnce));
        Chunks()[steps].push_back(chunk);
        // Runs backwards because each block is pushed to the front, so a new chunk is handed out
        // in ascending address order.
        for (std::size_t i = kBlocksAtOnce; i-- > 0;) {
            first = new (chunk + i * steps * kStep) FreeBlock{first};
        }
    }
    return std::exchange(first, first->next);
}

// `size` must round to the same step as in Allocate, because it alone selects the list or the
// heap.
void ObjectMemory::Free(void* memory, std::size_t size) {
    if (!kTogether || size > kLargest) {
        ::operator delete(memory);
    } else {
        FreeBlock*& first = freeBlocks[(size + kStep - 1) / kStep];
        first = new (memory) FreeBlock{first};
    }
}

void ObjectMemory::ReleaseUnused() {
    for (std::size_t steps = 0; steps < kSizes; ++steps) {
        std::vector<std::byte*>& chunks = Chunks()[steps];
        std::ranges::sort(chunks);
        const auto chunkOf = [&chunks](const FreeBlock* block) {
            const auto after = std::ranges::upper_bound(chunks, reinterpret_cast<const std::byte*>(block));
            return after - chunks.begin() - 1;
        };
        std::vector<std::size_t> freeCounts(chunks.size());
        for (const FreeBlock* block = freeBlocks[steps]; block != nullptr; block = block->next) {
            ++freeCounts[chunkOf(block)];
        }
        // Unlinking must come before the chunks are deleted, since the links are stored inside the
        // free blocks.
        for (FreeBlock** link = &freeBlocks[steps]; *link != nullptr;) {
            if (freeCounts[chunkOf(*link)] == kBlocksAtOnce) {
                *link = (*link)->next;
            } else {
                link = &(*link)->next;
            }
        }
        std::vector<std::byte*> used;
        for (std::size_t i = 0; i < chunks.size(); ++i) {
            if (freeCounts[i] == kBlocksAtOnce) {
                ::operator delete(chunks[i]);
            } else {
                used.push_back(chunks[i]);
            }
        }
        chunks = std::move(used);
    }
}

}  // namespace runtime
