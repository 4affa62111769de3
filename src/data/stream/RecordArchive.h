#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "data/stream/RuvoStream.h"
#include "runtime/math/Rotation.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class ElementRuvoText;

/// Reads or writes the fields of stored records, in the binary or in the text form. A record passes its fields to it in
/// stored order, so one list serves all four directions:
///
///     void Fields(RecordArchive& field) {
///         field(_uAnim, _fSpeed);
///         if (field.Since(37)) {
///             field(_uAnimEndTime);
///         }
///     }
class RecordArchive {
public:
    enum Direction { Read, Write };

    /// `version` is the layout of the data that is read. Records are always written in the newest layout.
    RecordArchive(RuvoStream& stream, Direction direction, int32_t version = 0)
        : m_stream(&stream), m_version(version), m_reading(direction == Read) {}
    RecordArchive(ElementRuvoText& text, Direction direction, int32_t version = 0)
        : m_text(&text), m_version(version), m_reading(direction == Read) {}

    bool Reading() const { return m_reading; }
    bool IsText() const { return m_text != nullptr; }
    /// Whether the layout has the fields that were added in this data version.
    bool Since(int32_t version) const { return !m_reading || m_version >= version; }

    /// Reads or writes the fields from left to right.
    template <class... T>
    void operator()(T&... fields) {
        (Field(fields), ...);
    }
    /// An enumeration is stored as an int, and `convert` checks the number that was read.
    template <class T>
    void Enum(T& field, T (*convert)(int32_t)) {
        auto number = static_cast<int32_t>(field);
        Field(number);
        if (m_reading) {
            field = convert(number);
        }
    }
    /// Writes the string, or skips whichever string is stored.
    void Marker(std::string_view marker);
    /// Skips fields that only old files have.
    template <class... T>
    void Skip() {
        (SkipOne<T>(), ...);
    }

    /// Writes `size`, or reads a count, and returns it. A negative count reads as 0. A count whose records cannot fit
    /// into the rest of a binary stream throws OutOfRanceError.
    std::size_t Count(std::size_t size, uint32_t minRecordSize);
    /// The same, but a negative count throws too. For the binary form.
    std::size_t StrictCount(std::size_t size, uint32_t minRecordSize);
    /// A count followed by that many records. Reading appends to the list.
    template <class Record>
    void List(std::vector<Record>& records, uint32_t minRecordSize) {
        const std::size_t count = Count(records.size(), minRecordSize);
        if (m_reading && !IsText()) {
            records.reserve(records.size() + count);
        }
        for (std::size_t i = 0; i < count; ++i) {
            (m_reading ? records.emplace_back() : records[i]).Fields(*this);
        }
    }

private:
    template <class T>
    [[gnu::always_inline]] void Field(T& field) {
        if (m_reading && m_stream != nullptr) [[likely]] {
            ReadBinary(field);
        } else {
            Other(field);
        }
    }
    void Field(runtime::Vec2& field) { (*this)(field.x, field.y); }
    void Field(runtime::Vec3& field) { (*this)(field.x, field.y, field.z); }
    void Field(runtime::Vec4& field) { (*this)(field.x, field.y, field.z, field.w); }
    void Field(runtime::Quat& field) { (*this)(field.x, field.y, field.z, field.w); }
    void Field(runtime::Color& field) { (*this)(field.r, field.g, field.b, field.a); }
    template <class T>
    void SkipOne() {
        T unused{};
        Field(unused);
    }

    void ReadBinary(bool& field) { field = m_stream->ReadBool(); }
    void ReadBinary(int32_t& field) { field = m_stream->ReadInt(); }
    void ReadBinary(uint32_t& field) { field = m_stream->ReadUInt(); }
    void ReadBinary(float& field) { field = m_stream->ReadFloat(); }
    void ReadBinary(std::string& field) { field = m_stream->ReadString(); }

    // Writing, and reading the text form.
    void Other(bool& field);
    void Other(int32_t& field);
    void Other(uint32_t& field);
    void Other(float& field);
    void Other(std::string& field);
    template <auto WriteBinary, auto WriteText, auto ReadText, class T>
    void Transfer(T& field);

    RuvoStream* m_stream = nullptr;
    ElementRuvoText* m_text = nullptr;
    int32_t m_version;
    bool m_reading;
};

}  // namespace LightQz
