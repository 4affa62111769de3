#pragma once

// Replaces the global operator new of a bench with one that counts. Only one source file of a program may include it.

#include <cstdlib>
#include <new>

inline thread_local int newCalls = 0;

/// Runs the work and returns how often it called operator new on this thread.
template <class Work>
int AllocationsOf(Work work) {
    const int before = newCalls;
    work();
    return newCalls - before;
}

[[gnu::noinline]] void* operator new(std::size_t size) {
    ++newCalls;
    if (void* memory = std::malloc(size)) {
        return memory;
    }
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, std::size_t /*size*/) noexcept {
    std::free(memory);
}
