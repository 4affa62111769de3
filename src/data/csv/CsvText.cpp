/*
 * Builds length-prefixed text storage that copies can share. A single string gets its own block,
 * while a pool packs its strings into one buffer and remembers where each one's characters start.
 * Both layouts put a four-byte size directly before the characters, so one pointer is enough to
 * recover a view.
 */
#include "data/csv/CsvText.h"

#include <algorithm>
#include <limits>

#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"

namespace LightQz {

// Empty text allocates nothing: `chars_` stays null, which `At` reads as size 0.
CsvText::CsvText(std::string_view text) {
    if (!text.empty()) {
        const auto size = static_cast<uint32_t>(text.size());
        const auto block = std::make_shared_for_overwrite<char[]>(sizeof(size) + size);
        std::memcpy(block.get(), &size, sizeof(size));
        std::memcpy(block.get() + sizeof(size), text.data(), size);
        // The aliasing pointer owns the whole block but points past the size.
        chars_ = std::shared_ptr<const char>(block, block.get() + sizeof(size));
    }
}

// Appends the size, then the characters, and records the offset between them. For "ab" and "c" the
// starts are 4 and 10.
template <class Text>
void CsvStringPool::Append(std::string& all, const Text& text) {
    const auto size = static_cast<uint32_t>(text.size());
    all.append(reinterpret_cast<const char*>(&size), sizeof(size));
    // Checked before the cast below, because starts are kept in 32 bits.
    if (all.size() > std::numeric_limits<uint32_t>::max()) {
        throw OutOfRanceError();
    }
    starts_.push_back(static_cast<uint32_t>(all.size()));
    all.append(text.begin(), text.end());
}

CsvStringPool::CsvStringPool(std::span<const std::string> texts) {
    std::string all;
    for (const std::string& text : texts) {
        Append(all, text);
    }
    chars_ = std::make_shared<const std::string>(std::move(all));
}

CsvStringPool CsvStringPool::Read(RuvoStream& stream) {
    const int32_t count = ReadCountOrZero(stream, RuvoStream::s_ShortSize);
    CsvStringPool pool;
    std::string all;
    pool.starts_.reserve(count);
    all.reserve(std::min<std::size_t>(pool.starts_.capacity() * 24, stream.GetRest()));
    const std::span<const uint8_t> bytes = stream.GetByteBuffer();
    for (int32_t i = 0; i < count; ++i) {
        const int32_t size = stream.ReadShort();
        const int32_t start = stream.GetOffset();
        stream.Skip(size);
        // A pool has tens of thousands of strings, and nearly all can be copied without decoding.
        const std::span<const uint8_t> text = bytes.subspan(start, size);
        // Pure ASCII bytes are the same in UTF-8.
        if (std::all_of(text.begin(), text.end(), [](uint8_t byte) { return byte < 0x80; })) {
            pool.Append(all, text);
        } else {
            pool.Append(all, RuvoStream::TestGetString(text));
        }
    }
    pool.chars_ = std::make_shared<const std::string>(std::move(all));
    return pool;
}

}  // namespace LightQz
