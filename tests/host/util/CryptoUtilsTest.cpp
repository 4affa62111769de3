/*
 * Checks the decryption of resources, in which a marker at the start of the data selects one of
 * two keys and is removed. Keys are set in the build configuration by each test, and a missing key
 * gives no result and a log entry.
 */
#include "host/util/CryptoUtils.h"

#include "tests/support/HostFixture.h"

namespace ZUroz {
namespace {

using CryptoUtilsTest = HostFixture;
using Data = std::vector<uint8_t>;

Data Marked(const Data& data) {
    Data marked(CryptoUtils::privateKeyHead.begin(), CryptoUtils::privateKeyHead.end());
    marked.insert(marked.end(), data.begin(), data.end());
    return marked;
}

TEST_F(CryptoUtilsTest, TheMarkerChoosesTheKeyAndOnlyEvenPositionsChange) {
    BuildConfig::publicKey = "\x10\x20";
    BuildConfig::splite_packreskey = "\x01\x02\x04";
    // The zeros at even positions make the key bytes visible. With three key bytes, positions 0,
    // 2, 4 and 6 use key bytes 0, 2, 1 and 0, giving 1, 4, 2, 1; positions count from after the
    // marker.
    const Data plain = {0, 9, 0, 9, 0, 9, 0};
    EXPECT_EQ(CryptoUtils::DecryptSimple(plain), Data({0x10, 9, 0x10, 9, 0x10, 9, 0x10}));
    EXPECT_EQ(CryptoUtils::DecryptSimple(Marked(plain)), Data({1, 9, 4, 9, 2, 9, 1}));
    // Without the marker the data is returned as it is.
    EXPECT_EQ(CryptoUtils::DecryptByPrivateKey(plain), plain);
    EXPECT_EQ(CryptoUtils::DecryptByPrivateKey(Marked({})), Data());
    EXPECT_FALSE(CryptoUtils::ContainPrivateKeyHead(std::span(CryptoUtils::privateKeyHead).first(6)));

    BuildConfig::publicKey = "\x01";
    EXPECT_EQ(CryptoUtils::DecryptSimple({0, 0, 0}), Data({1, 0, 1}));
}

TEST_F(CryptoUtilsTest, AMissingKeyIsAnError) {
    EXPECT_EQ(CryptoUtils::DecryptSimple({1}), std::nullopt);
    EXPECT_EQ(CryptoUtils::DecryptSimple(Marked({1})), std::nullopt);
    EXPECT_TRUE(log.Contains("has no publicKey"));
    EXPECT_TRUE(log.Contains("has no splite_packreskey"));
}

}  // namespace
}  // namespace ZUroz
