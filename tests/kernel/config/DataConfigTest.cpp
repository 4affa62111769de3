/*
 * Checks static settings and a small pool of byte buffers. There is no fixture, so tests that
 * change shared values put them back by hand for those that follow.
 */
#include "kernel/config/DataConfig.h"

#include <gtest/gtest.h>

#include "kernel/config/CacheHelper.h"
#include "kernel/config/GlobalConfigIP.h"
#include "kernel/config/ProjectQz.h"

namespace LightQz {
namespace {

TEST(DataConfigTest, DownloadsGoRoundTheServers) {
    DataConfig::SwitchDynamicResDownLoadUrl(GlobalConfigIP::s_vIPAddress.size());
    // With no servers the index must stay at 0 rather than be divided by the count.
    EXPECT_EQ(DataConfig::s_nCurUseHttpUrl, 0);  // no server is configured
    GlobalConfigIP::s_vIPAddress = {"a", "b", "c"};
    // Starting from 0, three servers give 1 and 2, then wrap to 0.
    for (const int32_t expected : {1, 2, 0, 1}) {
        DataConfig::SwitchDynamicResDownLoadUrl(GlobalConfigIP::s_vIPAddress.size());
        EXPECT_EQ(DataConfig::s_nCurUseHttpUrl, expected);
    }
    GlobalConfigIP::s_vIPAddress.clear();
    DataConfig::s_nCurUseHttpUrl = 0;
}

TEST(DataConfigTest, TellsAddressesFromHostNames) {
    for (const char* address : {"127.0.0.1", "::1", "fe80::1:2"}) {
        EXPECT_TRUE(GlobalConfigIP::IsIP(address)) << address;
    }
    // An octet above 255 or an added port makes the text a name, not an address.
    for (const char* name : {"", "example.com", "1.2.3.256", "1.2.3.4:80"}) {
        EXPECT_FALSE(GlobalConfigIP::IsIP(name)) << name;
    }
}

TEST(DataConfigTest, AProjectHasItsFolder) {
    ProjectQz::SetProject("abc");
    EXPECT_EQ(ProjectQz::Project(), "/project/abc");
    EXPECT_FALSE(ProjectQz::IsTrunk());
    ProjectQz::SetProject("");
    EXPECT_EQ(ProjectQz::Project(), "");
    EXPECT_TRUE(ProjectQz::IsTrunk());
}

TEST(DataConfigTest, LendsEachByteBufferOnce) {
    CacheHelper::UnLockByteCache(2);  // before any buffer exists
    // A request above the buffer size is refused without lending anything, so the next one still
    // gets buffer 0.
    EXPECT_EQ(CacheHelper::GetValidByteCacheIndex(600000), -1);
    for (const int32_t expected : {0, 1, 2, 3, -1}) {
        EXPECT_EQ(CacheHelper::GetValidByteCacheIndex(1000), expected);
    }
    EXPECT_EQ(CacheHelper::m_byteCaches[3].Length(), 512000);
    // Indexes outside the four buffers are ignored; only buffer 2 becomes free again.
    for (const int32_t index : {-1, 4, 2}) {
        CacheHelper::UnLockByteCache(index);
    }
    EXPECT_EQ(CacheHelper::GetValidByteCacheIndex(1000), 2);
    EXPECT_EQ(CacheHelper::GetValidByteCacheIndex(1000), -1);
    // Buffers and locks are reset together, so neither describes the other's old state.
    CacheHelper::m_byteCaches.clear();
    CacheHelper::m_bByteCacheLocks = nullptr;
}

}  // namespace
}  // namespace LightQz
