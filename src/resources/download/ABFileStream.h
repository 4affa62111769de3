#pragma once

#include <iosfwd>
#include <memory>
#include <string>
#include <string_view>

#include "runtime/core/BundleFile.h"

namespace LightQz {

/// A bundle file of a split-pack build as the bundle reader must see it: without its header and descrambled (see
/// SplitPack.h). A file that is not scrambled passes through. The bundle loader and the login scene open bundles
/// through it.
class ABFileStream final : public runtime::BundleStream {
public:
    /// Uses the key and the edition of the build configuration. Throws IoError when the file cannot be opened.
    explicit ABFileStream(std::string_view path);
    ~ABFileStream() override;

    /// Whether this build opens its bundles through this class: on iOS, with a split-pack edition.
    static bool IsNeeded();

    int64_t Size() override { return m_size; }
    void ReadAt(int64_t offset, std::span<uint8_t> bytes) override;

private:
    std::string m_path;
    std::unique_ptr<std::ifstream> m_file;
    std::string curKey;  // empty when the file is not scrambled
    int32_t ost = 0;     // the length of the header
    int64_t m_size = 0;
};

}  // namespace LightQz
