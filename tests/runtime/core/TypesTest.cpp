/*
 * Checks the reflection layer and the JSON built on it. Sample types describe their fields,
 * properties, messages and bases through TypeInfo, and the tests then reach them by name alone,
 * through Types::Find, FindField and FindMessage. Values are converted on the way in, and a
 * refused one throws and leaves the field as it was. ToJson and FromJson walk the same
 * descriptions. Horse joins two bases that both have a field named "shared", so many cases depend
 * on the order in which the bases are listed.
 */
#include "runtime/core/Types.h"

#include <gtest/gtest.h>

#include "runtime/core/Json.h"
#include "runtime/math/Shapes.h"

namespace runtime {
namespace {

enum class Mood : uint8_t { Calm = 3, Angry = 7 };
void Describe(TypeInfo<Mood>& type) {
    type.Value("Calm", Mood::Calm).Value("Angry", Mood::Angry);
}

struct Badge {
    std::string text;
    int16_t rank = 1;
    // A badge contains badges, so the description of the type refers to itself. This also gives
    // the JSON tests nesting of any depth.
    std::vector<Badge> parts;
    static void Describe(TypeInfo<Badge>& type) {
        type.Name("Test.Badge").Field("text", &Badge::text).Field("rank", &Badge::rank).Field("parts", &Badge::parts);
    }
};

// Not an Object, and only the second base of Horse. Its members therefore do not start where the
// horse starts, and field access has to adjust the pointer.
struct Priced {
    virtual ~Priced() = default;
    int price = 10;
    int shared = 1;
    static void Describe(TypeInfo<Priced>& type) {
        type.Name("Test.Priced").Field("price", &Priced::price).Field("shared", &Priced::shared);
    }
};

class Creature : public Object {
public:
    static void Describe(TypeInfo<Creature>& type) {
        type.Name("Test.Creature")
            .Field("life", &Creature::life_)
            .Field("shared", &Creature::shared)
            .Field("friend", &Creature::companion)
            .Property("doubleLife", &Creature::DoubleLife, &Creature::SetDoubleLife)
            .Property("read", &Creature::DoubleLife, nullptr)
            .Message("Hurt", &Creature::Hurt)
            .Message("Heal", &Creature::Heal);
    }
    float DoubleLife() const { return life_ * 2; }
    void SetDoubleLife(float value) { life_ = value / 2; }
    virtual void Hurt(int by) { life_ -= static_cast<float>(by); }
    void Heal() { life_ = 100; }

    int shared = 2;
    Ref<Creature> companion;

protected:
    float life_ = 50;
};

class Horse : public Creature, public Priced {
public:
    static void Describe(TypeInfo<Horse>& type) {
        type.Name("Test.Horse")
            .Base<Creature>()
            .Base<Priced>()
            .Field("badges", &Horse::badges)
            .Field("mood", &Horse::mood)
            .Field("big", &Horse::big)
            .Field("place", &Horse::place)
            .Field("any", &Horse::any);
    }
    // Takes off half of what the base would. "Hurt" is registered by Creature only, so the result
    // tells whether a message reaches the override.
    void Hurt(int by) override { life_ -= static_cast<float>(by) / 2; }

    std::vector<Badge> badges;
    Mood mood = Mood::Angry;
    uint64_t big = 0;
    Vec3 place;
    Value any;
};
const Described<Horse> describedHorse;
const Described<Creature> describedCreature;
const Described<Badge> describedBadge;

class TypesTest : public testing::Test {
protected:
    ~TypesTest() override {
        Destroy(horse);
        ObjectTable::Collect();
    }
    Value Get(const char* field) const { return type.FindField(field)->Get(horse); }
    void Set(const char* field, const Value& value) const { type.FindField(field)->Set(horse, value); }

    // Declared before horse, because members are initialised in this order and horse is made
    // through it.
    const Type& type = *Types::Find("Test.Horse");
    Horse* horse = static_cast<Horse*>(type.MakeObject());
};

TEST_F(TypesTest, AreFoundByName) {
    EXPECT_EQ(&type, &TypeOf<Horse>());
    EXPECT_EQ(type.ShortName(), "Horse");
    // Names are case-sensitive here. Only FindNoCase accepts the other spelling.
    EXPECT_EQ(Types::Find("test.horse"), nullptr);
    EXPECT_EQ(Types::Find(""), nullptr);
    EXPECT_EQ(Types::FindNoCase("test.horse"), &type);
    Types::Alias("Old.Horse", type);
    EXPECT_EQ(Types::Find("Old.Horse"), &type);
    EXPECT_TRUE(type.Is(TypeOf<Priced>()));
    EXPECT_TRUE(type.Is(TypeOf<Creature>()));
    // The relation runs from a type to its bases and not back.
    EXPECT_FALSE(TypeOf<Creature>().Is(type));
    EXPECT_TRUE(TypeOf<Priced>().Matches(horse));
    EXPECT_TRUE(TypeOf<Object>().Matches(horse));
    EXPECT_FALSE(TypeOf<Badge>().Matches(horse));
}

TEST_F(TypesTest, FieldsReachEveryBase) {
    Set("life", 7);
    // A double is accepted for an int field when it is whole and in range. 1.5 and 3e9 are refused
    // in the next test.
    Set("price", 99.0);
    EXPECT_EQ(horse->price, 99);
    EXPECT_EQ(Get("life"), Value(7.0f));
    // The setter stores 15 in life_, and "read" doubles it back to 30.
    Set("doubleLife", 30);
    EXPECT_EQ(Get("read"), Value(30.0f));
    EXPECT_EQ(Get("shared"), Value(2));  // both bases have one: the first wins
    Set("friend", horse);
    EXPECT_EQ(horse->companion, horse);
    Set("friend", nullptr);
    EXPECT_FALSE(horse->companion);
    Set("place", Value::Pack(Vec3{1, 2, 3}));
    EXPECT_EQ(horse->place.z, 3);
    EXPECT_EQ(Get("place").ToText(), "(1, 2, 3)");
    Set("any", "text");
    EXPECT_EQ(Get("any"), Value("text"));
    EXPECT_EQ(type.FindField("Life"), nullptr);
}

TEST_F(TypesTest, RefusedValuesLeaveTheFieldAlone) {
    EXPECT_THROW(Set("price", 1.5), ArgumentError);
    EXPECT_THROW(Set("price", 3e9), ArgumentError);
    EXPECT_THROW(Set("price", "5"), ArgumentError);
    EXPECT_THROW(Set("price", true), ArgumentError);
    EXPECT_THROW(Set("life", nullptr), ArgumentError);
    EXPECT_THROW(Set("read", 1), ArgumentError);
    EXPECT_THROW(Set("mood", "angry"), ArgumentError);
    // Cut down to the one byte of Mood this would become Angry, which the field already holds, so
    // only the throw shows the refusal.
    EXPECT_THROW(Set("mood", 263), ArgumentError);  // 7 in its lowest byte
    EXPECT_THROW(Set("place", Value::Pack(Vec2{})), ArgumentError);
    EXPECT_EQ(horse->price, 10);
    EXPECT_EQ(horse->mood, Mood::Angry);
}

TEST_F(TypesTest, EnumerationsListsAndLargeNumbers) {
    Set("mood", "Calm");
    EXPECT_EQ(horse->mood, Mood::Calm);
    Set("mood", 7);
    EXPECT_EQ(TypeOf<Mood>().ToText(&horse->mood), "Angry");
    // Fits in a byte but has no name, so unlike 263 it is accepted and replaced.
    Set("mood", 200);
    EXPECT_EQ(horse->mood, Mood::Calm);  // the unknown means the first one
    EXPECT_EQ(*TypeOf<Mood>().FindValueName(3), "Calm");

    horse->big = UINT64_MAX;
    // The number has to travel as an integer. A double has 53 bits of precision and would round it
    // to 2 to the power of 64.
    Set("big", Get("big"));
    EXPECT_EQ(horse->big, UINT64_MAX);

    const Value badges[] = {Value::Pack(Badge{"a", 1, {}}), Value::Pack(Badge{"b", 2, {}})};
    Set("badges", type.FindField("badges")->ValueType().MakeList(badges));
    ASSERT_EQ(horse->badges.size(), 2u);
    EXPECT_EQ(horse->badges[1].text, "b");
    // A list type checks its elements: badges cannot become ints.
    EXPECT_THROW(TypeOf<std::vector<int>>().MakeList(badges), ArgumentError);
}

TEST_F(TypesTest, MessagesReachOverridesAndConvertArguments) {
    (*type.FindMessage("Hurt"))(horse, 10);
    // The override took half of 10 from the initial 50.
    EXPECT_EQ(Get("life"), Value(45.0f));
    (*type.FindMessage("Heal"))(horse, "dropped");
    // Heal takes no argument, and the surplus one is ignored.
    EXPECT_EQ(Get("life"), Value(100.0f));
    EXPECT_THROW((*type.FindMessage("Hurt"))(horse, "much"), ArgumentError);
    EXPECT_EQ(type.FindMessage("hurt"), nullptr);
}

TEST_F(TypesTest, ObjectsComeBackFromJson) {
    // 0.1f must be written as 0.1 and not with the digits it has as a double, yet still read back
    // as the same float.
    horse->place = {0.1f, -2, 1e20f};
    horse->big = UINT64_MAX;
    horse->badges = {{"我\n\"", -5, {{"inner", 3, {}}}}};
    const std::string text = ToJson(*horse);
    // Fields of the bases come first, in the order of the bases, then those of Horse. "shared" is
    // written once, and "friend", "read" and "any" do not appear. The enumeration is written as
    // its number.
    EXPECT_EQ(text, R"({"life":50.0,"shared":2,"doubleLife":100.0,"price":10,"badges":[{"text":"我\n\"","rank":-5,)"
                    R"("parts":[{"text":"inner","rank":3,"parts":[]}]}],"mood":7,"big":18446744073709551615,)"
                    R"("place":{"x":0.1,"y":-2.0,"z":1e+20}})");
    Horse* copy = Make<Horse>();
    // The copy starts from default values, so equal text afterwards means that the changed fields
    // were all read back.
    FromJson(text, *copy);
    EXPECT_EQ(ToJson(*copy), text);
    Destroy(copy);
}

TEST(JsonTest, TakesWhatItKnowsAndLeavesTheRest) {
    Badge badge{"old", 9, {{"gone", 0, {}}}};
    // The unknown key is skipped with all that is nested in it, null leaves the old text, and 4.0
    // passes as an integer. The list is replaced, not merged: its elements start from defaults,
    // hence the rank of 1.
    FromJson(R"({"new": {"deep": [1]}, "text": null, "rank": 4.0, "parts": [{"text": "x"}, {}]})", badge);
    EXPECT_EQ(badge.text, "old");
    EXPECT_EQ(badge.rank, 4);
    ASSERT_EQ(badge.parts.size(), 2u);
    EXPECT_EQ(badge.parts[0].text, "x");
    EXPECT_EQ(badge.parts[0].rank, 1);
    // Enumerations are accepted by name or by number, and the unknown 99 becomes Calm as it does
    // in Set.
    EXPECT_EQ(FromJson<std::vector<Mood>>(R"(["Calm", 7, 99])"),
              (std::vector<Mood>{Mood::Calm, Mood::Angry, Mood::Calm}));
    const Mat4 matrix = Trs({1, 2, 3}, kNoRotation, {1, 1, 1});
    EXPECT_EQ(FromJson<Mat4>(ToJson(matrix)), matrix);
}

TEST(JsonTest, NamesThePlaceOfAFault) {
    const auto fault = [](const std::string& text) -> std::string {
        try {
            FromJson<Badge>(text);
        } catch (const ParseError& error) {
            return error.what();
        }
        return "";
    };
    EXPECT_EQ(fault(R"({"parts": [{}, {"rank": "high"}]})"), "parts[1].rank should be of type Int16, but is string");
    // Too large for the int16_t of the field, whose maximum is 32767.
    EXPECT_NE(fault(R"({"rank": 40000})"), "");
    EXPECT_NE(fault(R"({"rank": [1]})"), "");
    EXPECT_NE(fault(R"({"parts": {}})"), "");
    EXPECT_NE(fault("[]"), "");
    EXPECT_NE(fault("null"), "");
    EXPECT_NE(fault(""), "");
    EXPECT_NE(fault("{\"text\": \"\xFF\"}"), "");
    // Input nested this deep must end in a ParseError, not in an exhausted stack.
    EXPECT_NE(fault(std::string(100000, '[')), "");
    std::string nested = "{}";
    for (int i = 0; i < 200; ++i) {
        // Well formed and made of known fields only, but 200 levels deep. The limit on depth has
        // to hold here too.
        nested = "{\"parts\":[" + nested + "]}";
    }
    EXPECT_NE(fault(nested), "");
}

TEST(JsonTest, ReadsALongListInLinearTime) {
    // The text holds brackets and an escaped quote, which a scan for the elements of a list must
    // not take for structure.
    std::string text = "{\"text\": \"[\\\"[\", \"parts\": [{}";
    for (int i = 1; i < 200'000; ++i) {
        text += ",{}";
    }
    Badge badge;
    FromJson(text + "]}", TypeOf<Badge>(), &badge);  // With quadratic time, this takes minutes.
    EXPECT_EQ(badge.text, "[\"[");
    EXPECT_EQ(badge.parts.size(), 200'000u);
}

}  // namespace
}  // namespace runtime
