/*
 * Converts integers, names and one forced enum value between stored data and the UI enums. An
 * integer that matches no member falls back to a default that differs from enum to enum, and the
 * reflected type is found by its full dotted name.
 */
#include "ui/core/UIEnum.h"

#include <gtest/gtest.h>

#include "runtime/core/Types.h"
#include "runtime/text/Font.h"

TEST(UIEnumTest, AnIntegerThatIsNoMemberGivesTheDefault) {
    using namespace LightQz::UIEnum;
    EXPECT_EQ(Pivot::IntToType(8), ePivot::eBottomRight);
    EXPECT_EQ(Pivot::IntToType(9), ePivot::eTopLeft);
    EXPECT_EQ(Clipping::IntToType(2), eClipping::eNone);
    EXPECT_EQ(Clipping::IntToType(3), eClipping::eSoftClip);
    EXPECT_EQ(LabelModifier::IntToType(255), eLabelModifier::eCustom);
    EXPECT_EQ(Direction::IntToType(-1), eDirection::eReverse);
    EXPECT_EQ(Direction::IntToType(2), eDirection::eToggle);
    EXPECT_EQ(DisableCondition::IntToType(-1), eDisableCondition::eDisableAfterReverse);
    EXPECT_EQ(DisableCondition::IntToType(-7), eDisableCondition::eDisableAfterForward);
    // The fallback also works in the other direction, so an enum value forced to 5 comes out as 1.
    EXPECT_EQ(DisableCondition::TypeToInt(static_cast<eDisableCondition>(5)), 1);
    EXPECT_EQ(FontStyleFunc::IntToStyle(3), runtime::FontStyle::BoldAndItalic);
    EXPECT_EQ(FontStyleFunc::IntToStyle(4), runtime::FontStyle::Normal);
}

TEST(UIEnumTest, DataFindsMembersByName) {
    const runtime::Type* type = runtime::Types::Find("LightQz.CommonSystem.UICommon.UIEnum.eClipping");
    ASSERT_NE(type, nullptr);
    // Since eNone is 0, the 2 that gives eNone above is a fallback and not a member's own number.
    for (const auto& [name, value] : {std::pair{"eNone", 0}, {"eSoftClip", 3}, {"eConstrainButDontClip", 4}}) {
        ASSERT_NE(type->FindValue(name), nullptr) << name;
        EXPECT_EQ(*type->FindValue(name), value);
    }
}
