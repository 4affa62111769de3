#include "kernel/core/LeakTracker.h"

#include <gtest/gtest.h>

#include "kernel/core/EngineErrors.h"

namespace LightQz {
namespace {

struct Named : LeakTracker {
    using LeakTracker::LeakTracker;
    std::unique_ptr<LeakTracker> NewEmpty() const override { return std::make_unique<Named>(); }
};

TEST(LeakTrackerTest, ACopyCarriesTheNameAndKnowsThatItIsOne) {
    const Named original("lamp");
    const std::unique_ptr<LeakTracker> copy = original.Clone(true);
    EXPECT_EQ(copy->name(), "lamp");
    EXPECT_TRUE(copy->bClone());
    EXPECT_FALSE(original.bClone());

    EXPECT_EQ(LeakTracker().name(), "none");
    EXPECT_EQ(LeakTracker("").name(), "");
    EXPECT_THROW(LeakTracker().Clone(true), AbstractMethodError);
}

}  // namespace
}  // namespace LightQz
