#include "runtime/platform/Device.h"

#include <gtest/gtest.h>

namespace runtime {
namespace {

TEST(Device, TellsTheSystemsFactsAndKeepsItsId) {
    Device::Reset();
    const Device first = Device::Current();
    EXPECT_GT(first.processorCount, 0);
    EXPECT_GT(first.memoryMegabytes, 100);
    EXPECT_FALSE(first.processor.empty());
    EXPECT_TRUE(first.operatingSystem.starts_with("Linux "));
    EXPECT_EQ(first.uniqueId.size(), 32u);
    Device::Current().model = "Other";
    Device::Reset();
    EXPECT_EQ(Device::Current().model, first.model);
    EXPECT_EQ(Device::Current().uniqueId, first.uniqueId);
}

}  // namespace
}  // namespace runtime
