#include "resources/core/ResourceState.h"

#include <gtest/gtest.h>

#include "kernel/core/EngineErrors.h"

using namespace LightQz;

namespace {

TEST(ResHttpLoadStateType, NamesEveryStateExceptARetry) {
    const std::string_view names[] = {"Idle",      "HttpLoading",     "Uncomplessing", "Done",
                                      "HttpError", "UncomplessError", "HttpStop"};
    int32_t value = 1;
    for (const std::string_view name : names) {
        EXPECT_EQ(ResHttpLoadStateType::TypeToString(static_cast<eResHttpLoadStateType>(value++)), name);
    }
    EXPECT_THROW(ResHttpLoadStateType::TypeToString(eResHttpLoadStateType::eHttpTryAgain), OutOfRanceError);
}

}  // namespace
