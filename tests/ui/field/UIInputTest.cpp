#include <gmock/gmock.h>

#include "runtime/core/Scope.h"
#include "runtime/core/Text.h"
#include "runtime/input/ScreenKeyboard.h"
#include "runtime/platform/Desktop.h"
#include "runtime/platform/Settings.h"
#include "tests/support/Allocations.h"
#include "tests/support/FixedFont.h"
#include "tests/support/UIInputFixture.h"
#include "ui/controls/field/UIInput.h"
#include "ui/controls/navigation/UIKeyBinding.h"
#include "ui/controls/navigation/UIKeyNavigation.h"
#include "ui/core/image/UITexture.h"
#include "ui/text/UILabel.h"
#include "ui/text/WgtText.h"

namespace {

using namespace LightQz;
using runtime::Input;
using runtime::ScreenKeyboard;
namespace Key = runtime::Key;

/// The field is one clamped line of 20 characters, from x = -100 to 100.
class UIInputTest : public UIInputFixture {
protected:
    UIInputTest() {
        EventDelegate::AddCallShot(
            field->onChange, [this](int32_t) { ++changes; }, {}, false);
        EventDelegate::AddCallShot(
            field->onSubmit, [this](int32_t) { ++submits; }, {}, false);
        Frames();
    }
    ~UIInputTest() override { UIInput::mIgnoreKey = UIKeyNavigation::mLastFrame = 0; }

    UIInput* AddField(float y) {
        auto* text = Add<UILabel>(nullptr, {0, y, 0});
        text->SetbitmapFont(MakeFixedFont());
        text->SetfontSize(20);
        text->SetmaxLineCount(1);
        text->SetoverflowMethod(UIEnum::eOverflow::eClampContent);
        text->Setalignment(UIEnum::eAlignment::eA_Left);
        text->SetDimensions(200, 20);
        text->Settext("Name");
        AddCollider(text->GetNode());
        auto* input = text->GetNode().Add<UIInput>();
        input->label = text;
        return input;
    }
    void Focus() {
        field->SetisSelected(true);
        Frames(2);
    }
    static void Type(std::string_view text) {
        Input::ReportText(text);
        Frames();
    }
    static void TypeWith(int32_t modifier, int32_t key) {
        SetKey(modifier, true);
        TypeKey(key);
        SetKey(modifier, false);
    }
    void MoveCaret(int position) {
        field->SetselectionStart(position);
        field->SetcursorPosition(position);
    }
    float CaretX() const { return field->caret()->geometry.verts.at(0).x + 1; }

    runtime::ScopedAssign<runtime::RunningPlatform> platform{runtime::Device::Current().platform,
                                                             runtime::RunningPlatform::Android};
    UIInput* field = AddField(0);
    UILabel* label = field->label.Get();
    int changes = 0, submits = 0;
};

TEST(TextEditingTest, TagsAreSkippedWhole) {
    EXPECT_EQ(WgtText::CalculateTextValidLength(u"[b]ab[/b][ff0000]c[-]"), 3);
    EXPECT_EQ(WgtText::CalculateTextValidLength(u"[url=x]ab[/url]"), 2);
    EXPECT_EQ(WgtText::CalculateTextValidLength(u"[url=x"), 6);
    EXPECT_EQ(WgtText::CalculateTextValidIndex(u"[b]ab", 1), 4);
    EXPECT_EQ(WgtText::CalculateIgnoreLength(u"[url=x]", 0, false), 0);
    EXPECT_EQ(WgtText::FindPreChar(u"[b]a[/b]", 8), 3);
    EXPECT_EQ(WgtText::FindPreChar(u"[b]a[/b]", 3), 0);
    EXPECT_EQ(WgtText::FindNextChar(u"[b]😀a", 0), 5);
    const auto range = [] { return std::pair(WgtText::searchStartIndex, WgtText::searchEndIndex); };
    WgtText::BackTextValue(u"ab[b]", 5);
    EXPECT_EQ(range(), std::pair(1, 5));
    WgtText::DeleteTextValue(u"a[b]", 1);
    EXPECT_EQ(range(), std::pair(1, 4));
    EXPECT_ANY_THROW(WgtText::BackTextValue(u"ab", 0));
    EXPECT_ANY_THROW(WgtText::DeleteTextValue(u"ab", 2));
}

TEST_F(UIInputTest, ValidationFiltersAndLimits) {
    using enum UIEnum::eValidation;
    const struct {
        UIEnum::eValidation mode;
        int limit;
        const char *text, *expected;
    } cases[] = {{eInteger, 0, "-1-a2.", "-12"},
                 {eFloat, 0, "-.5.1-", "-.51"},
                 {eAlphanumeric, 0, "a Z_9中😀[@`{", "aZ9"},
                 {eUsername, 0, "Ab_9", "ab9"},
                 {eName, 0, " mARY  o''Neil 2", "Mary O'Neil "},
                 {eFilename, 0, "a:b?/😀", "ab?😀"},
                 {eNone, 3, "[b]abcd", "[b]abc"},
                 {eNone, 3, "ab😀", "ab"}};
    for (const auto& row : cases) {
        field->validation = row.mode;
        field->characterLimit = row.limit;
        EXPECT_EQ(field->Validate(row.text), row.expected);
        field->SetValue("");
        field->Insert(row.text);
        EXPECT_EQ(field->Value(), row.expected);
    }
    field->onValidate = [](std::u16string_view, int32_t position, char16_t) -> char16_t { return u'0' + position; };
    EXPECT_EQ(field->Validate("xyz"), "012");
}

TEST_F(UIInputTest, LatinAndChineseTextIsTypedPastedAndSelected) {
    EXPECT_EQ(label->text(), "Name");
    Tap();
    EXPECT_TRUE(UICamera::inputHasFocus());
    EXPECT_EQ(label->text(), "");
    Type("ab");
    Input::ReportComposing("zhong");
    Frames();
    EXPECT_EQ(label->text(), "abzhong");
    EXPECT_EQ(field->Value(), "ab");
    Type("中");
    runtime::Desktop::SetClipboard("文\r\nxyz12");
    TypeWith(Key::LeftControl, 'v');
    EXPECT_EQ(label->text(), "ab中文 xyz12");
    EXPECT_EQ(CaretX(), 0);

    Pause();
    Touch(Phase::Began, {-89, 0});
    Touch(Phase::Moved, {-41, 0});
    Touch(Phase::Ended, {-41, 0});
    EXPECT_EQ(std::pair(field->selectionStart(), field->selectionEnd()), std::pair(1, 6));
    auto* highlight = label->GetNode().Child("Input Highlight")->Get<UITexture>();
    EXPECT_TRUE(highlight->Enabled() && highlight->drawCall);
    Type("!");
    EXPECT_EQ(field->Value(), "a!yz12");
    EXPECT_FALSE(highlight->Enabled());
    TypeKey(Key::Backspace);
    EXPECT_EQ(field->Value(), "ayz12");

    TypeKey(Key::Return);
    EXPECT_EQ(submits, 1);
    EXPECT_TRUE(field->isSelected());
    TypeKey(Key::Escape);
    EXPECT_FALSE(field->isSelected() || field->caret()->Enabled() || UICamera::inputHasFocus());
}

TEST_F(UIInputTest, EditsAtEveryCaretPositionKeepCharactersWhole) {
    const std::u16string text = u"[b]a😀[/b][ff0000]中𠀀[-]z";
    // The start of what a backspace removes, for the positions where that is more than one code unit.
    const std::map<int, int> longDeletions = {{3, 0}, {6, 4}, {10, 4}, {18, 4}, {21, 19}, {24, 19}};
    const int size = static_cast<int>(text.size());
    Focus();
    for (const int width : {200, 30}) {
        label->Setwidth(width);
        for (int position = -1; position <= size + 1; ++position) {
            SCOPED_TRACE(position);
            const int caret = position == 5 || position == 20 ? position - 1 : std::clamp(position, 0, size);
            const auto replaced = [&](int from, const char16_t* by) {
                return runtime::text::ToUtf8(std::u16string(text).replace(from, caret - from, by));
            };
            field->SetValue(runtime::text::ToUtf8(text));
            MoveCaret(position);
            Type("😎");
            EXPECT_EQ(field->Value(), replaced(caret, u"😎"));
            EXPECT_EQ(field->cursorPosition(), caret + 2);

            field->SetValue(runtime::text::ToUtf8(text));
            MoveCaret(position);
            TypeKey(Key::Backspace);
            const int from = longDeletions.contains(caret) ? longDeletions.at(caret) : std::max(caret - 1, 0);
            EXPECT_EQ(field->Value(), replaced(from, u""));
            EXPECT_EQ(field->cursorPosition(), from);

            field->SetValue(runtime::text::ToUtf8(text));
            field->SetselectionStart(position);
            field->SetselectionEnd(0);
            Type("x");
            EXPECT_EQ(field->Value(), replaced(0, u"x"));
        }
    }
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(UIInputTest, ATapReachesTheStartOfEveryLine) {
    label->SetmaxLineCount(0);
    label->Setheight(80);
    WgtTools::UpdateWidgetCollider(&label->GetNode());
    Focus();
    const std::string value = "ab\n\ncd\n";
    for (const auto& [y, position] : {std::pair{30.f, 0}, {10.f, 3}, {-10.f, 4}, {-30.f, 7}}) {
        field->SetValue(std::string(value));
        Tap({-99, y});
        Type("x");
        EXPECT_EQ(field->Value(), std::string(value).insert(position, "x"));
    }
}

TEST_F(UIInputTest, AKeyboardWithATextBoxHoldsTheValue) {
    const runtime::ScopedAssign phone(runtime::Device::Current().hasKeyboard, false);
    field->inputType = UIEnum::eInputType::ePassword;
    field->characterLimit = 5;
    field->Set("ab", false);
    Focus();
    Input::ReportComposing("c");
    Frames();
    EXPECT_EQ(label->text(), "***");
    Type("cdefg");
    EXPECT_EQ(ScreenKeyboard::Current()->text, "abcde");
    EXPECT_EQ(label->text(), "*****");
    EXPECT_EQ(changes, 2);
    TypeKey(Key::Escape);
    EXPECT_FALSE(field->isSelected());
    EXPECT_EQ(submits, 0);
}

TEST_F(UIInputTest, TheValueIsStoredUnlessItIsAPassword) {
    using runtime::Settings;
    const runtime::ScopeExit clear(&Settings::Clear);
    field->savedAs = "name";
    field->SetValue("Li");
    EXPECT_EQ(Settings::Text("name"), "Li");

    UIInput* password = AddField(-100);
    password->savedAs = "name";
    password->inputType = UIEnum::eInputType::ePassword;
    Frames();
    EXPECT_EQ(password->Value(), "Li");
    EXPECT_FALSE(Settings::Has("name"));
    password->Submit();
    EXPECT_FALSE(Settings::Has("name"));
}

TEST_F(UIInputTest, ALongLineScrollsWithTheBlinkingCaret) {
    Focus();
    Type("abcdefghijklmnopqrstuvwxyz");
    EXPECT_EQ(label->text(), "ghijklmnopqrstuvwxyz");
    EXPECT_EQ(CaretX(), 100);
    Frames(1, 0.6);
    EXPECT_EQ(field->caret()->Transform().LocalScale().x, 0);
    MoveCaret(2);
    EXPECT_EQ(field->caret()->Transform().LocalScale().x, 1);
    EXPECT_THAT(label->text(), testing::StartsWith("cde"));
    EXPECT_EQ(CaretX(), -100);
    field->RemoveFocus();
    EXPECT_EQ(label->text(), field->Value());
}

TEST_F(UIInputTest, ReturnSubmitsOrBreaksTheLineAndTabLeadsToTheNextField) {
    UIInput* next = AddField(-100);
    field->GetNode().Add<UIKeyNavigation>();
    next->GetNode().Add<UIKeyNavigation>();
    for (const auto platform : {runtime::RunningPlatform::Editor, runtime::RunningPlatform::Android}) {
        runtime::Device::Current().platform = platform;
        field->onReturnKey = UIEnum::eOnReturnKey::eDefault;
        field->SetValue("");
        label->SetmaxLineCount(1);
        submits = 0;
        Focus();
        Type(platform == runtime::RunningPlatform::Editor ? "a\t\uF700b" : "ab");
        TypeKey(Key::KeypadEnter);
        EXPECT_EQ(submits, 1);

        label->SetmaxLineCount(0);
        TypeKey(Key::Return);
        TypeWith(Key::RightControl, Key::Return);
        field->onReturnKey = UIEnum::eOnReturnKey::eSubmit;
        TypeWith(Key::LeftControl, Key::Return);
        TypeKey(Key::Return);
        EXPECT_EQ(field->Value(), "ab\n\n");
        EXPECT_EQ(submits, 3);

        TypeKey(Key::Tab);
        EXPECT_TRUE(next->isSelected());
    }
}

TEST_F(UIInputTest, WhatIsTypedWhileTabIsHeldGoesToTheNextField) {
    UIInput* next = AddField(-100);
    field->GetNode().Add<UIKeyNavigation>();
    next->GetNode().Add<UIKeyNavigation>();
    runtime::Device& device = runtime::Device::Current();
    const runtime::ScopedAssign keyboard(device.hasKeyboard, true);
    for (const auto platform : {runtime::RunningPlatform::Editor, runtime::RunningPlatform::Android}) {
        device.platform = platform;
        for (const bool isHeld : {false, true}) {
            field->SetValue("");
            next->SetValue("old");
            Focus();
            Input::ReportText("name");
            Input::ReportKey(Key::Tab, true);
            Input::ReportText("pa");
            Frames(isHeld ? 3 : 0);
            Input::ReportKey(Key::Tab, false);
            Input::ReportText("ss");
            Frames(4);
            EXPECT_EQ(field->Value(), "name");
            EXPECT_EQ(next->Value(), "pass");
            next->RemoveFocus();
            Frames();
        }
    }
}

TEST_F(UIInputTest, AFieldThatGoesAwayClosesItsKeyboard) {
    Focus();
    field->SetEnabled(false);
    EXPECT_EQ(ScreenKeyboard::Current(), nullptr);
    field->SetEnabled(true);
    Frames();
    EXPECT_NE(ScreenKeyboard::Current(), nullptr);

    field->GetNode().SetActive(false);
    EXPECT_FALSE(field->isSelected() || ScreenKeyboard::Current());
    field->SetisSelected(true);  // A script selects the field before it shows it.
    field->GetNode().SetActive(true);
    Frames(2);
    EXPECT_TRUE(field->isSelected() && ScreenKeyboard::Current() && UICamera::inputHasFocus());
    EventDelegate::SetCallback(field->onChange, [this](int32_t) { runtime::Destroy(&field->GetNode()); });
    Type("a");
    EXPECT_EQ(ScreenKeyboard::Current(), nullptr);
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(UIInputTest, ABoundKeySelectsTheFieldButNotAfterItSubmitted) {
    runtime::Device::Current().platform = runtime::RunningPlatform::Editor;
    auto* binding = field->GetNode().Add<UIKeyBinding>();
    binding->keyCode = Key::Return;
    binding->action = UIEnum::eAction::eSelect;
    EventDelegate::AddCallShot(field->onSubmit, runtime::Bind<&UIInput::RemoveFocus>(field), {}, false);
    TypeKey(Key::Return);
    Frames();
    EXPECT_TRUE(field->isSelected());
    TypeKey(Key::Return);
    EXPECT_EQ(submits, 1);
    EXPECT_FALSE(field->isSelected());
}

TEST_F(UIInputTest, TheHintCanBeReplaced) {
    EXPECT_EQ(field->defaultText(), "Name");
    field->SetdefaultText("Who?");
    field->SetdefaultColor(runtime::kBlack);
    EXPECT_EQ(field->label->text(), "Who?");
    EXPECT_EQ(field->label->color(), runtime::kBlack);
}

TEST_F(UIInputTest, ABlinkingCaretAllocatesNothing) {
    Tap();
    ASSERT_TRUE(field->isSelected());
    Frames(60);
    const Allocations allocations;
    Frames(60);
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
