/*
 * Tests an archive that lets a record describe its fields once, in one method, for reading and
 * writing and for the binary and the text form. A sample with each kind of field is written, read
 * back and compared. Then the stored data is cut off at many places, and each cut must be noticed.
 * The last test checks that the count of a list is compared with the data left in the stream.
 */
#include "data/stream/RecordArchive.h"

#include <gtest/gtest.h>

#include "data/stream/ElementRuvoText.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Errors.h"

namespace LightQz {
namespace {

enum class Side { Left, Right };

// Numbers that are not known become Left, so the conversion accepts any input.
Side ToSide(int32_t number) {
    return number == 1 ? Side::Right : Side::Left;
}

struct Child {
    int32_t id = 0;
    std::string name;

    // The order of the arguments is the order in the stored data.
    void Fields(RecordArchive& field) { field(id, name); }
    bool operator==(const Child&) const = default;
};

/// It has one field of each kind. The last ones were added in version 2.
struct Sample {
    bool flag = false;
    int32_t number = 0;
    uint32_t mask = 0;
    float size = 0;
    std::string text;
    runtime::Vec2 v2;
    runtime::Vec3 v3;
    runtime::Vec4 v4;
    runtime::Quat rotation;
    runtime::Color color;
    Side side = Side::Left;
    std::vector<Child> children;
    int32_t added = 0;

    void Fields(RecordArchive& field) {
        field.Marker("SAMPLE");
        field(flag, number, mask, size, text, v2, v3, v4, rotation, color);
        field.Enum(side, &ToSide);
        // The 6 is the smallest size of a stored Child: four bytes for the id and two for the
        // length of an empty name. A count that can't fit into the remaining data can be refused
        // with it.
        field.List(children, 6);
        // Data of version 1 ends before this field, which then keeps its default of 0.
        if (field.Since(2)) {
            field(added);
        }
    }
    bool operator==(const Sample&) const = default;
};

// Each field differs from its default, so a field that is skipped shows up in the comparison. The
// mask needs all 32 bits, the text has a character of several bytes, and the second child has the
// smallest possible size.
const Sample kSample{.flag = true,
                     .number = -7,
                     .mask = 0xFFFFFFFE,
                     .size = 0.1f,
                     .text = "中 a",
                     .v2 = {1, 2},
                     .v3 = {3, 4, 5},
                     .v4 = {6, 7, 8, 9},
                     .rotation = {10, 11, 12, 13},
                     .color = {0.1f, 0.2f, 0.3f, 0.4f},
                     .side = Side::Right,
                     .children = {{1, "one"}, {2, ""}},
                     .added = 5};

template <class Form>
Sample Read(Form& form, int32_t version) {
    Sample read;
    RecordArchive archive(form, RecordArchive::Read, version);
    read.Fields(archive);
    return read;
}

template <class Form>
void Write(Form& form) {
    // Fields also serves for reading and therefore can't be const, so the constant sample is
    // copied first.
    Sample copy = kSample;
    RecordArchive archive(form, RecordArchive::Write);
    copy.Fields(archive);
}

TEST(RecordArchive, TheBinaryFormIsReadAsItWasWrittenAndNeverFromAPart) {
    RuvoStream out({}, false);
    Write(out);
    const std::vector<uint8_t> bytes = out.PopBuffer().Take();
    RuvoStream whole(bytes, true);
    EXPECT_EQ(Read(whole, 2), kSample);
    EXPECT_EQ(whole.GetRest(), 0u);
    EXPECT_EQ(whole.ShortReads(), 0u);

    const auto firstBytes = [&bytes](std::size_t size) {
        return RuvoStream(std::vector(bytes.begin(), bytes.begin() + static_cast<std::ptrdiff_t>(size)), true);
    };
    // Each shorter beginning of the data is tried. Numbers past the end don't throw but are
    // counted as short reads, so either the counter or an exception has to reveal the cut.
    for (std::size_t size = 0; size < bytes.size(); ++size) {
        RuvoStream part = firstBytes(size);
        try {
            Read(part, 2);
            EXPECT_GT(part.ShortReads(), 0u) << size;
        } catch (const OutOfRanceError&) {  // A string or a list does not fit.
        }
    }

    // Without its last four bytes, which hold the field added in version 2, the data is a complete
    // record of version 1.
    RuvoStream old = firstBytes(bytes.size() - RuvoStream::s_IntSize);
    EXPECT_EQ(Read(old, 1).added, 0);
    EXPECT_EQ(old.ShortReads(), 0u);
}

TEST(RecordArchive, TheTextFormIsReadAsItWasWrittenAndNeverFromAPart) {
    ElementRuvoText out;
    Write(out);
    const std::string text = out.Text();
    ElementRuvoText whole;
    whole.SetText(text);
    EXPECT_EQ(Read(whole, 2), kSample);
    EXPECT_FALSE(whole.ReadAvailable());

    // The text is cut at separators, from the last to the first, so that whole items are missing.
    // A cut within an item could leave a shorter but valid number that nobody would notice.
    for (std::size_t end = text.rfind(';'); end != std::string::npos; end = text.rfind(';', end - 1)) {
        ElementRuvoText part;
        part.SetText(text.substr(0, end));
        EXPECT_THROW(Read(part, 2), runtime::IndexError) << text.substr(0, end);
    }
}

TEST(RecordArchive, CountsAreCheckedBeforeTheRecordsTakeMemory) {
    // Four bytes follow the count. With records of at least four bytes, one record fits and two do
    // not.
    const auto reader = [](int32_t count) {
        RuvoStream out({}, false);
        out.WriteInt(count);
        out.WriteInt(0);
        return RuvoStream(out.PopBuffer().Take(), true);
    };
    // The method to call is passed as a member pointer. When reading, the result comes from the
    // stream and not from the 0 given here.
    const auto read = [&](int32_t stored, auto count) {
        RuvoStream stream = reader(stored);
        return (RecordArchive(stream, RecordArchive::Read).*count)(0, 4);
    };
    for (const auto count : {&RecordArchive::Count, &RecordArchive::StrictCount}) {
        EXPECT_EQ(read(1, count), 1u);
        EXPECT_THROW(read(2, count), OutOfRanceError);
        EXPECT_THROW(read(INT32_MAX, count), OutOfRanceError);
    }
    // The two methods differ for a negative count: one takes it as an empty list, the other
    // refuses it.
    EXPECT_EQ(read(-1, &RecordArchive::Count), 0u);
    EXPECT_THROW(read(-1, &RecordArchive::StrictCount), OutOfRanceError);
}

}  // namespace
}  // namespace LightQz
