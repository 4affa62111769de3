#pragma once

#include <cstddef>

/// Every sanitizer has these; the compiler brings no header for them.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*allocated)(const volatile void*, std::size_t),
                                                         void (*freed)(const volatile void*));
extern "C" std::size_t __sanitizer_get_current_allocated_bytes();

/// Counts what the current thread allocates, by new or any other way, from its construction on. Not nested.
class Allocations {
public:
    Allocations() {
        static const int installed = __sanitizer_install_malloc_and_free_hooks(&OnAllocation, &OnFree);
        (void)installed;
        count_ = 0;
        largest_ = 0;
    }
    int Count() const { return count_; }
    /// In bytes.
    std::size_t Largest() const { return largest_; }
    /// What all threads have allocated and not yet freed.
    static std::size_t BytesInUse() { return __sanitizer_get_current_allocated_bytes(); }

private:
    static void OnAllocation(const volatile void*, std::size_t size) {
        ++count_;
        largest_ = size > largest_ ? size : largest_;
    }
    static void OnFree(const volatile void*) {}

    static inline thread_local int count_ = 0;
    static inline thread_local std::size_t largest_ = 0;
};
