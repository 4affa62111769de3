#include <gtest/gtest.h>

#include "fuzz/Driver.h"
#include "runtime/platform/Files.h"
#include "tests/support/Allocations.h"

/// Replays the inputs that once broke a reader. Tests run in the root of the project.
TEST(FoundInputs, AreReadSafely) {
    ASSERT_FALSE(runtime::Files::List("tests/found/Stream").empty()) << "Run this from the root of the project.";
    for (const FuzzTarget* target : FuzzTarget::All()) {
        target->Run({});
        for (const std::string& file : runtime::Files::List(std::string("tests/found/") + target->name)) {
            SCOPED_TRACE(file);
            const Allocations allocations;
            EXPECT_NO_THROW(target->Run(runtime::Files::Read(file)));
            EXPECT_LT(allocations.Largest(), 1u << 28);
        }
    }
}
