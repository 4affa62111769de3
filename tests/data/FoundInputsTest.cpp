#include <gtest/gtest.h>

#include "fuzz/Driver.h"
#include "runtime/platform/Files.h"
#include "tests/Allocations.h"

/// What once broke a reader must not break it again.
TEST(FoundInputs, AreReadSafely) {
    EXPECT_FALSE(FuzzTarget::All().empty());
    for (const FuzzTarget* target : FuzzTarget::All()) {
        target->Run({});
        for (const std::string& file : runtime::Files::List(std::string(FOUND_INPUTS "/") + target->name)) {
            SCOPED_TRACE(file);
            const Allocations allocations;
            EXPECT_NO_THROW(target->Run(runtime::Files::Read(file)));
            EXPECT_LT(allocations.Largest(), 1u << 28);
        }
    }
}
