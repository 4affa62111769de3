/*
 * Checks that a parallel loop visits each index exactly once and reports failure through its
 * result. The callback gets two untyped pointers and an index; here the second pointer leads to an
 * array of counters.
 */
#include "host/util/MultiThreadUtil.h"

#include "tests/support/HostFixture.h"

namespace ZUroz {
namespace {

using MultiThreadUtilThreadsTest = HostFixture;

void CountVisit(void*, void* visits, int32_t index) {
    // The counters need no lock because each index belongs to one call; a repeated visit would
    // show as 2.
    ++static_cast<int*>(visits)[index];
}

TEST_F(MultiThreadUtilThreadsTest, VisitsEveryElementOnceInRunAfterRun) {
    for (const int32_t processors : {1, 4}) {
        runtime::Device::Current().processorCount = processors;
        // Starting at 0 covers the empty run, which must succeed without any call.
        for (int32_t length = 0; length < 100; ++length) {
            std::vector<int> visits(length);
            ASSERT_TRUE(MultiThreadUtil::MultiThreadRun(&CountVisit, length, nullptr, visits.data()));
            ASSERT_EQ(visits, std::vector<int>(length, 1));
        }
    }
}

TEST_F(MultiThreadUtilThreadsTest, SurvivesAThrowingElementAndRefusesANestedRun) {
    runtime::Device::Current().processorCount = 4;
    std::vector<int> visits(50);
    const auto call = [](void* source, void* target, int32_t index) {
        CountVisit(source, target, index);
        // The nested run is refused while the outer one is active, and that refusal triggers the
        // throw. Had it been accepted, element 0 would have been counted twice.
        if (index == 7 && !MultiThreadUtil::MultiThreadRun(&CountVisit, 1, source, target)) {
            throw runtime::Error("element 7");
        }
    };
    EXPECT_FALSE(MultiThreadUtil::MultiThreadRun(call, 50, nullptr, visits.data()));
    EXPECT_EQ(visits, std::vector<int>(50, 1));
    EXPECT_TRUE(log.Contains("暂不支持同时调用该接口"));
    EXPECT_TRUE(log.Contains("element 7"));
    // A failed run must not leave the helper marked as busy.
    EXPECT_TRUE(MultiThreadUtil::MultiThreadRun(&CountVisit, 50, nullptr, visits.data()));
}

}  // namespace
}  // namespace ZUroz
