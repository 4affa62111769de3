#include "resources/download/EncryptResInfo.h"

#include <algorithm>
#include <cstdint>
#include <vector>

#include "host/config/BuildConfig.h"

namespace LightQz {
namespace {

/// The 231 prefix words.
const std::vector<std::string>& encodeDict() {
    static const std::vector<std::string> words = [] {
        std::vector<std::string> all;
        for (const char first : std::string_view("bcdfghjklmnpqrstvwxyz")) {
            for (const char* rest : {"ab", "an", "ed", "el", "ig", "in", "od", "or", "ub", "um", "ut"}) {
                all.push_back(first + std::string(rest));
            }
        }
        return all;
    }();
    return words;
}

/// Rotates ASCII letters and digits within their own range, so that the result is still a valid file name.
char RotateNameByte(char c, uint32_t by) {
    for (const auto& [first, count] : {std::pair{'a', 26u}, {'A', 26u}, {'0', 10u}}) {
        if (const auto index = static_cast<uint32_t>(c - first); index < count) {
            return static_cast<char>(first + (index + by) % count);
        }
    }
    return c;
}

}  // namespace

std::string EncryptResInfo::GetEncodeStr(std::string_view valueStr) {
    return GetEncodeStr(valueStr, ZUroz::BuildConfig::splite_packreskey.value_or(""));
}

std::string EncryptResInfo::GetEncodeStr(std::string_view valueStr, std::string_view key) {
    if (key.empty()) {
        return std::string(valueStr);
    }
    std::string scrambled(valueStr);
    uint32_t hash = 0;
    for (std::size_t i = 0; i < scrambled.size(); ++i) {
        scrambled[i] = RotateNameByte(scrambled[i], static_cast<uint8_t>(key[i % key.size()]));
        hash = hash * 31 + static_cast<uint8_t>(scrambled[i]);
    }
    return encodeDict()[hash % encodeDict().size()] + "_" + scrambled;
}

std::string EncryptResInfo::GetEncodeUrl(std::string_view url) {
    return GetEncodeUrl(url, ZUroz::BuildConfig::splite_packreskey.value_or(""));
}

std::string EncryptResInfo::GetEncodeUrl(std::string_view url, std::string_view key) {
    std::string result;
    for (std::size_t begin = 0; begin < url.size();) {
        const std::size_t end = std::min(url.find('/', begin), url.size());
        if (end > begin) {
            result += GetEncodeStr(url.substr(begin, end - begin), key);
        }
        result += url.substr(end, 1);
        begin = end + 1;
    }
    return result;
}

}  // namespace LightQz
