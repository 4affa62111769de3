#pragma once

#include <algorithm>
#include <cstdint>

namespace ZUroz {

/// The limits of every download of an update. Tests lower them.
struct UpdateDownload {
    /// Origins may list wrong sizes, so a download fails only once it has passed both its listed size and this one.
    static inline int64_t s_generousSize = int64_t{256} << 20;
    /// A download of the loading screen fails after this time without a byte.
    static inline int32_t s_stallMilliseconds = 60000;

    static int64_t MaxSize(int64_t listedSize) { return std::max(listedSize, s_generousSize); }
};

}  // namespace ZUroz
