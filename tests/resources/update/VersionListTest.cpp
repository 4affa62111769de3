/*
 * Checks how the text of a version list becomes the one diff to install, and how a file name
 * becomes its download addresses. The lists are plain strings and the origin settings are scoped
 * globals, so no server takes part. A log capture shows which complaints the parsing made along
 * the way.
 */
#include "resources/update/VersionList.h"

#include <gmock/gmock.h>

#include "resources/update/OriginFetch.h"
#include "tests/support/ResourceFixture.h"

namespace LightQz {
namespace {

TEST(VersionListTest, ChoosesTheNewestDiffFromTheCurrentVersionOrElseTheOldestSource) {
    const runtime::Log::Capture log;
    // A line holds source, target, size and part count, then a digest and a size per part. Ties
    // keep the earlier line, also in the fallback: 6 to 9 beats the later 6 to 10.
    const std::pair<const char*, const char*> cases[] = {
        {"5 9 2048 1 first 2048\n5 7 1 1 second 1", "first"},
        {"5 7 1 1 first 1\r\n5 9 1 1 second 1\r\n", "second"},
        {"5 9 1 1 first 1\n5 9 1 1 second 1", "first"},
        {"0 9 1 1 first 1\n5 6 1 1 second 1", "second"},
        {"7 9 1 1 first 1\n6 9 1 1 second 1\n6 10 1 1 third 1", "second"},
        {"5 9 1 2 first 1\n5 x 1 1 second 1\n5 9 1 1 third y\n5 9\n\n5 6 1 1 fourth 1", "fourth"},
        {"5 9 1 2147483647 first 1\n5 9 1 -1\n<html>", "none"},
    };
    for (const auto& [text, md5] : cases) {
        const std::optional<VersionItem> item = VersionList::ChooseDiff(text, 5);
        EXPECT_EQ(item ? item->parts.at(0).md5 : "none", md5) << text;
    }
    // Two declared parts need 4 + 2 * 2 = 8 fields, and that line has 6.
    EXPECT_TRUE(log.Contains("need_part_len (8) > real_part_len (6)"));
    EXPECT_TRUE(log.Contains("Diff配置找不到源版本5"));
}

TEST(VersionListTest, ReadsSizesAbove4GigabytesAndComparesDigestsInEitherCase) {
    const runtime::Log::Capture log;
    // The double space makes the second digest empty. Sizes round down, so 2047 bytes count as 1.
    const VersionItem item = VersionList::ChooseDiff("1 2 5368709120 2 ab 2047  1", 1).value();
    EXPECT_EQ(item.size_kb, 5 * 1024 * 1024);
    EXPECT_EQ(item.parts[0].size_kb, 1);
    EXPECT_TRUE(item.CheckMD5(0, "AB"));
    EXPECT_FALSE(item.CheckMD5(1, "")) << "A failed download must not match an empty field.";
    EXPECT_FALSE(item.CheckMD5(2, "AB"));
}

TEST(OriginFetchTest, BuildsOneUrlForEachServer) {
    using testing::ElementsAre;
    const runtime::ScopedAssign addresses(GlobalConfigIP::s_vIPAddress, {"cdn.example", "10.0.0.1", "without.port"});
    const runtime::ScopedAssign ports(GlobalConfigIP::s_vIPPort, {"80", "8080"});
    // The third address has no port to pair with and gets no URL.
    EXPECT_THAT(OriginFetch::Urls("x.txt"), ElementsAre("https://cdn.example/x.txt", "http://10.0.0.1:8080/x.txt"));
    const runtime::ScopedAssign folder(GlobalConfigIP::s_ResCatalog, "game");
    EXPECT_EQ(OriginFetch::Urls("x.txt", OriginFetch::DefaultPort::Write)[0], "https://cdn.example:80/game/x.txt");
}

}  // namespace
}  // namespace LightQz
