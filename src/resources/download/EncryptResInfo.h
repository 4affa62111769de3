#pragma once

#include <string>
#include <string_view>

namespace LightQz {

/// Scrambles the names of the files and folders in the package of a split-pack build. The catalogue, the pack service
/// and the start-up steps use it to find those files. With an empty key every name stays as it is. The forms without a
/// key use `BuildConfig::splite_packreskey`.
class EncryptResInfo {
public:
    /// One path segment becomes a prefix word, "_" and a scrambled text of the same byte length. Different names stay
    /// different.
    static std::string GetEncodeStr(std::string_view valueStr);
    static std::string GetEncodeStr(std::string_view valueStr, std::string_view key);
    /// Scrambles every non-empty segment between "/".
    static std::string GetEncodeUrl(std::string_view url);
    static std::string GetEncodeUrl(std::string_view url, std::string_view key);
};

}  // namespace LightQz
