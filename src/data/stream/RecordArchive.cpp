/*
 * Implements the paths that the inline binary reads in the header don't cover: writing in both
 * forms, and reading text. `Transfer` picks the direction and form at run time, while each `Other`
 * overload supplies the matching stream functions for its type. A new field type needs both an
 * `Other` and a `ReadBinary` overload, because `Field` compiles both calls.
 */
#include "data/stream/RecordArchive.h"

#include <algorithm>

#include "data/stream/ElementRuvoText.h"
#include "data/stream/ReadCount.h"

namespace LightQz {

void RecordArchive::Marker(std::string_view marker) {
    if (m_reading && !IsText()) {
        const int16_t size = m_stream->ReadShort();
        if (!m_stream->IsInvalild()) {
            m_stream->Skip(static_cast<uint32_t>(size));  // A negative size exceeds the rest, and throws.
        }
        return;
    }
    // When reading text, this takes one item and discards it, whatever it contains.
    std::string stored(m_reading ? std::string_view() : marker);
    Field(stored);
}

std::size_t RecordArchive::Count(std::size_t size, uint32_t minRecordSize) {
    if (m_reading && !IsText()) {
        return static_cast<std::size_t>(ReadCountOrZero(*m_stream, minRecordSize));
    }
    // Writing leaves this number unchanged, while reading text replaces it, so a stored -3 returns
    // 0.
    auto count = static_cast<int32_t>(size);
    Other(count);
    return static_cast<std::size_t>(std::max(count, 0));
}

std::size_t RecordArchive::StrictCount(std::size_t size, uint32_t minRecordSize) {
    // Reading goes straight to the binary stream, so a text archive must not get here while
    // reading.
    return m_reading ? static_cast<std::size_t>(ReadCount(*m_stream, minRecordSize)) : Count(size, minRecordSize);
}

template <auto WriteBinary, auto WriteText, auto ReadText, class T>
void RecordArchive::Transfer(T& field) {
    // Binary reads never arrive here, so reading always means text.
    if (m_reading) {
        field = (m_text->*ReadText)();
    } else if (IsText()) {
        (m_text->*WriteText)(field);
    } else {
        (m_stream->*WriteBinary)(field);
    }
}

void RecordArchive::Other(bool& field) {
    Transfer<&RuvoStream::WriteBool, &ElementRuvoText::WriteBool, &ElementRuvoText::ReadBool>(field);
}

void RecordArchive::Other(int32_t& field) {
    Transfer<&RuvoStream::WriteInt, &ElementRuvoText::WriteInt, &ElementRuvoText::ReadInt>(field);
}

void RecordArchive::Other(uint32_t& field) {
    Transfer<&RuvoStream::WriteUInt, &ElementRuvoText::WriteUInt, &ElementRuvoText::ReadUInt>(field);
}

void RecordArchive::Other(float& field) {
    Transfer<&RuvoStream::WriteFloat, &ElementRuvoText::WriteFloat, &ElementRuvoText::ReadFloat>(field);
}

void RecordArchive::Other(std::string& field) {
    Transfer<&RuvoStream::WriteString, &ElementRuvoText::WriteString, &ElementRuvoText::ReadString>(field);
}

}  // namespace LightQz
