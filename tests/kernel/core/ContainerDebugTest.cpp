#include "kernel/core/ContainerDebug.h"

#include <gtest/gtest.h>

#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

TEST(ContainerDebugTest, CountsTheLivingAndForgetsTheRest) {
    const runtime::Log::Capture log;
    ContainerDebug debug;
    auto list = debug.NewList<int>("list");
    auto gone = debug.NewList<int>("gone");
    auto dictionary = debug.NewDic<int, std::string>("list");  // lists and dictionaries may have the same name
    EXPECT_TRUE(log.Lines().empty());
    debug.NewList<int>("list");
    EXPECT_TRUE(log.Contains("Repeated keywords"));
    EXPECT_THROW(debug.NewList<int>(""), runtime::ApplicationError);

    list->resize(3);
    dictionary->emplace(1, "one");
    gone.reset();
    debug.RecordContainerInfo();
    ASSERT_EQ(debug.Lists().size(), 1);
    EXPECT_EQ(debug.Lists()[0].count, 3);
    EXPECT_EQ(debug.Dictionaries()[0].count, 1);
}

}  // namespace
}  // namespace LightQz
