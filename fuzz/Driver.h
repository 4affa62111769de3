#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"

/// A reader that is given random bytes. Errors of the client's own are proper answers to them; anything else, such as
/// running out of memory, is a find. Each fuzz/NAME.cpp has one static target and becomes a program of its own:
///
///     cmake -S . -B build/fuzz -G Ninja -DCMAKE_CXX_COMPILER=clang++ -DSANITIZE=fuzz
///     ninja -C build/fuzz NAME && build/fuzz/NAME -runs=1000000
///
/// Inputs that found something are kept in tests/data/found/NAME/, which data_tests goes through. (Clang 14, the one of
/// Debian 12, does not compile std::views.)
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
        runtime::Log::TellListeners();  // which drops the lines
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
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, std::size_t size) {
    FuzzTarget::All().front()->Run({bytes, size});
    return 0;
}
#endif
