#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"

/// A reader of outside data that is given random bytes. The client's own exceptions are proper answers; anything else,
/// such as running out of memory, is a failure. Each fuzz/FOLDER/NAME.cpp defines one static target and becomes a
/// program:
///
///     cmake -S . -B build/fuzz -G Ninja -DCMAKE_CXX_COMPILER=clang++ -DSANITIZE=fuzz
///     ninja -C build/fuzz fuzz_NAME && build/fuzz/fuzz_NAME -runs=1000000
///
/// The targets are also linked into the folder's tests, which replay the inputs kept in tests/found/NAME/. Clang 14,
/// the version in Debian 12, does not compile std::views.
class FuzzTarget {
public:
    FuzzTarget(const char* targetName, void (*read)(std::span<const uint8_t>)) : name(targetName), read_(read) {
        All().push_back(this);
    }

    void Run(std::span<const uint8_t> bytes) const {
        {
            const runtime::Log::Capture quiet;
            try {
                read_(bytes);
            } catch (const runtime::Error&) {
            }
        }
        runtime::Log::NotifyListeners();  // which drops the lines
    }

    static std::vector<const FuzzTarget*>& All() {
        static std::vector<const FuzzTarget*> all;
        return all;
    }

    const char* const name;

private:
    void (*read_)(std::span<const uint8_t>);
};

#ifdef WITH_LIBFUZZER
/// Fontconfig keeps its settings behind pointers that the leak check cannot follow.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig";
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, std::size_t size) {
    FuzzTarget::All().front()->Run({bytes, size});
    return 0;
}
#endif
