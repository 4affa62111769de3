/*
 * Keeps a record as a list of text items: writes append at the end, and reads take items in order
 * from a separate read position. Typed reads fetch an item with `Next` and parse it, and `Need`
 * turns a failed parse into an exception. Vectors and lists are broken down into single items, so
 * they must be read back in the order in which they were written.
 */
#include "data/stream/ElementRuvoText.h"

#include <algorithm>
#include <optional>

#include "kernel/core/EngineErrors.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace LightQz {

// `Next` has already advanced when this throws, so an item that fails to parse still counts as
// read.
template <class T>
static T Need(std::optional<T> value) {
    if (!value) {
        throw runtime::ParseError("读取文件异常");
    }
    return *value;
}

std::string ElementRuvoText::Text() const {
    std::string all;
    for (const std::string& text : m_texts) {
        // Comparing addresses instead of texts finds the first item even among duplicates: "a" and
        // "a" give "a;a".
        all.append(&text == &m_texts.front() ? "" : ";").append(text);
    }
    return all;
}

void ElementRuvoText::SetText(std::string_view value) {
    if (value.empty()) {
        // Only this case resets the read position. Otherwise new items go behind the existing
        // ones, and unread items still come first.
        m_texts.clear();
        m_readPos = 0;
        return;
    }
    for (std::string& item : runtime::text::Split(value, ";")) {
        m_texts.push_back(std::move(item));
    }
}

const std::string& ElementRuvoText::Next() {
    if (!ReadAvailable()) {
        throw runtime::IndexError("All " + std::to_string(m_texts.size()) + " items have been read");
    }
    return m_texts[m_readPos++];
}

void ElementRuvoText::WriteInt(int32_t value) {
    WriteString(runtime::ToText(value));
}

void ElementRuvoText::WriteUInt(uint32_t value) {
    WriteString(runtime::ToText(value));
}

void ElementRuvoText::WriteFloat(float value) {
    WriteString(runtime::ToText(value));
}

void ElementRuvoText::WriteBool(bool value) {
    WriteString(runtime::ToText(value));
}

int32_t ElementRuvoText::ReadInt() {
    return Need(runtime::ParseInt(Next()));
}

uint32_t ElementRuvoText::ReadUInt() {
    return Need(runtime::ParseUInt(Next()));
}

float ElementRuvoText::ReadFloat() {
    return Need(runtime::ParseFloat(Next()));
}

bool ElementRuvoText::ReadBool() {
    const std::string_view text = runtime::text::Trim(Next());
    // Any case of the two words is accepted, but a number such as "1" throws ParseError.
    const bool yes = runtime::text::EqualNoCase(text, "True");
    return Need(yes || runtime::text::EqualNoCase(text, "False") ? std::optional(yes) : std::nullopt);
}

void ElementRuvoText::WriteVector2(runtime::Vec2 value) {
    WriteFloat(value.x);
    WriteFloat(value.y);
}

void ElementRuvoText::WriteVector3(runtime::Vec3 value) {
    WriteFloat(value.x);
    WriteFloat(value.y);
    WriteFloat(value.z);
}

void ElementRuvoText::WriteVector4(runtime::Vec4 value) {
    WriteFloat(value.x);
    WriteFloat(value.y);
    WriteFloat(value.z);
    WriteFloat(value.w);
}

void ElementRuvoText::WriteCount(std::size_t count) {
    // `ReadList` reads the count as a short. A count of 32768 would come back as -32768, be taken
    // as 0, and leave the elements to be read as the next fields.
    if (count > 32767) {
        throw OutOfRanceError("A list has " + std::to_string(count) + " elements");
    }
    WriteInt(static_cast<int32_t>(count));
}

void ElementRuvoText::WriteVectorFloat(const std::vector<float>& list) {
    WriteCount(list.size());
    for (const float element : list) {
        WriteFloat(element);
    }
}

void ElementRuvoText::WriteVectorInt(const std::vector<int32_t>& list) {
    WriteCount(list.size());
    for (const int32_t element : list) {
        WriteInt(element);
    }
}

void ElementRuvoText::WriteVectorVec3(const std::vector<runtime::Vec3>& list) {
    WriteCount(list.size());
    for (const runtime::Vec3& element : list) {
        WriteVector3(element);
    }
}

template <class T>
std::vector<T> ElementRuvoText::ReadList(T (ElementRuvoText::*read)()) {
    // A negative count gives an empty list. The count is not compared with the remaining items,
    // but a short limits the allocation to 32767 elements; if items run out, `Next` throws.
    std::vector<T> list(static_cast<std::size_t>(std::max<int16_t>(ReadShort(), 0)));
    for (T& element : list) {
        element = (this->*read)();
    }
    return list;
}

std::vector<float> ElementRuvoText::ReadVectorfloat() {
    return ReadList(&ElementRuvoText::ReadFloat);
}

std::vector<int32_t> ElementRuvoText::ReadVectorInt() {
    return ReadList(&ElementRuvoText::ReadInt);
}

std::vector<runtime::Vec3> ElementRuvoText::ReadVectorVec3() {
    return ReadList(&ElementRuvoText::ReadVector3);
}

}  // namespace LightQz
