/*
 * Closes the descriptor on destruction unless it is negative; copying is deleted because two
 * owners would close it twice.
 */
#pragma once

#include <unistd.h>

namespace ZUroz {

/// Owns a file descriptor.
struct Descriptor {
    Descriptor() = default;
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    ~Descriptor() {
        if (id >= 0) {
            ::close(id);
        }
    }

    int id = -1;
};

}  // namespace ZUroz
