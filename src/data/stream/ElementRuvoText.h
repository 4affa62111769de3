#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// The text counterpart of `RuvoStream`: the same calls write and read a record as items separated by ";". One object
/// supports both directions. Reading an item of the wrong type throws ParseError, and reading past the last item throws
/// IndexError.
class ElementRuvoText {
public:
    std::string Text() const;
    /// Appends the items of a text; an empty text drops all items.
    void SetText(std::string_view value);

    bool ReadAvailable() const { return m_readPos < m_texts.size(); }
    int32_t GetRest() const { return static_cast<int32_t>(m_texts.size() - m_readPos); }

    void WriteString(std::string_view value) { m_texts.emplace_back(value); }
    void WriteInt(int32_t value);
    void WriteShort(int16_t value) { WriteInt(value); }
    void WriteUInt(uint32_t value);
    void WriteFloat(float value);
    void WriteBool(bool value);
    std::string ReadString() { return Next(); }
    int32_t ReadInt();
    /// The low 16 bits of an int.
    int16_t ReadShort() { return static_cast<int16_t>(ReadInt()); }
    uint32_t ReadUInt();
    float ReadFloat();
    bool ReadBool();

    void WriteVector2(runtime::Vec2 value);
    void WriteVector3(runtime::Vec3 value);
    void WriteVector4(runtime::Vec4 value);
    void WriteNativeColor(runtime::Color value) { WriteVector4(value); }
    runtime::Vec2 ReadVector2() { return {ReadFloat(), ReadFloat()}; }
    runtime::Vec3 ReadVector3() { return {ReadFloat(), ReadFloat(), ReadFloat()}; }
    runtime::Vec4 ReadVector4() { return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()}; }
    runtime::Color ReadNativeColor() { return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()}; }
    void ReadRefVector2(runtime::Vec2& value) { value = ReadVector2(); }
    void ReadRefVector3(runtime::Vec3& value) { value = ReadVector3(); }
    void ReadRefVector4(runtime::Vec4& value) { value = ReadVector4(); }

    // Lists: their count, then the elements. More than 32767 throw OutOfRanceError.
    void WriteVectorFloat(const std::vector<float>& list);
    void WriteVectorInt(const std::vector<int32_t>& list);
    void WriteVectorVec3(const std::vector<runtime::Vec3>& list);
    std::vector<float> ReadVectorfloat();
    std::vector<int32_t> ReadVectorInt();
    std::vector<runtime::Vec3> ReadVectorVec3();

private:
    const std::string& Next();
    void WriteCount(std::size_t count);
    template <class T>
    std::vector<T> ReadList(T (ElementRuvoText::*read)());

    std::vector<std::string> m_texts;
    std::size_t m_readPos = 0;
};

}  // namespace LightQz
