#include "resources/download/ABFileStream.h"

#include <algorithm>
#include <fstream>

#include "host/config/BuildConfig.h"
#include "resources/download/SplitPack.h"
#include "runtime/core/Errors.h"
#include "runtime/platform/Files.h"

namespace LightQz {

ABFileStream::ABFileStream(std::string_view path)
    : m_path(path),
      m_file(std::make_unique<std::ifstream>(runtime::Files::Path(path), std::ios::binary)),
      m_size(runtime::Files::Size(path)) {
    std::array<uint8_t, 3> cachedBytes{};
    const auto start = std::span(cachedBytes).first(static_cast<std::size_t>(std::min<int64_t>(m_size, 3)));
    ReadAt(0, start);

    const std::string key = ZUroz::BuildConfig::splite_packreskey.value_or("");
    const int32_t header = SplitPack::BundleHeaderLength(start, key, ZUroz::BuildConfig::splitePackKey);
    if (header != SplitPack::kNotScrambled && header <= m_size) {
        curKey = key;
        ost = header;
        m_size -= header;
    }
}

ABFileStream::~ABFileStream() = default;

bool ABFileStream::IsNeeded() {
    return ZUroz::BuildConfig::IsIos() && !ZUroz::BuildConfig::splitePackKey.empty();
}

void ABFileStream::ReadAt(int64_t offset, std::span<uint8_t> bytes) {
    m_file->clear();
    if (!m_file->seekg(ost + offset).read(reinterpret_cast<char*>(bytes.data()), std::ssize(bytes))) {
        throw runtime::IoError("Cannot read " + m_path);
    }
    SplitPack::Apply(bytes, offset, curKey);
}

}  // namespace LightQz
