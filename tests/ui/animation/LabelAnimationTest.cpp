/*
 * Checks two effects that change how a label shows its text: TweenLetters moves, turns, scales and
 * fades the quads of the letters, and TypewriterEffect reveals the text bit by bit. Letter tests
 * set the tween factor by hand and measure the label's vertices against those stored before the
 * tween was added. Typewriter tests let one character's time pass in each frame and compare the
 * label's text.
 */
#include <gmock/gmock.h>

#include "runtime/core/Numbers.h"
#include "tests/support/Bytes.h"
#include "tests/support/FixedFont.h"
#include "tests/support/UIFixture.h"
#include "ui/controls/animation/TweenLetters.h"
#include "ui/controls/animation/TypewriterEffect.h"
#include "ui/text/UILabel.h"
#include "ui/text/WgtText.h"

namespace {

using namespace LightQz;
using runtime::Vec3;
using testing::ElementsAre;

class LabelAnimationTest : public UIFixture {
protected:
    LabelAnimationTest() {
        label->SetbitmapFont(MakeFixedFont());
        label->SetfontSize(20);
        label->SetDimensions(400, 100);
    }
    ~LabelAnimationTest() override {
        // The label is destroyed before WgtText is reset, and both happen before UIFixture is torn
        // down.
        runtime::Destroy(&label->GetNode());
        WgtText::Reset();
    }

    /// The letters start transparent and 40 pixels too high, one after another. Time does not move the tween.
    TweenLetters* AddLetters(const std::string& text) {
        label->Settext(text);
        Frames();
        resting = label->geometry.verts;
        auto* tween = label->GetNode().Add<TweenLetters>();
        // The delay outlasts the frames that the tests run, so the factor changes through
        // HeightsAt alone.
        tween->delay = 1000;
        tween->hoverOver.animationOrder = UIEnum::eAnimationLetterOrder::eALO_Forward;
        tween->hoverOver.overlap = 0;
        tween->hoverOver.pos = {0, 40, 0};
        tween->hoverOver.alpha = 0;
        return tween;
    }
    /// Returns how far each quad is above its resting position at the factor.
    std::vector<int> HeightsAt(TweenLetters* tween, float factor) {
        tween->SettweenFactor(factor);
        tween->Sample(factor, false);
        Frames();
        std::vector<int> heights;
        for (std::size_t i = 0; i < label->geometry.verts.size(); i += 4) {
            // The first of a quad's four vertices stands for it. Comparing all of them with the
            // first letter works because the letters rest on one line.
            heights.push_back(runtime::RoundToInt(label->geometry.verts[i].y - resting.at(0).y));
        }
        return heights;
    }

    /// The typewriter reveals one character in each frame of `Typed`.
    TypewriterEffect* AddTypewriter(const std::string& text) {
        label->Settext(text);
        auto* effect = label->GetNode().Add<TypewriterEffect>();
        effect->charsPerSecond = 8;
        EventDelegate::SetCallback(effect->onFinished, [this](int32_t) { ++finishes; });
        return effect;
    }
    std::vector<std::string> Typed(int frames) {
        std::vector<std::string> texts;
        for (int i = 0; i < frames; ++i) {
            // At 8 characters per second one takes 0.125 seconds; the small surplus keeps rounding
            // from pushing it into the next frame.
            Frames(1, 0.12501);
            texts.push_back(label->text());
        }
        return texts;
    }

    UILabel* const label = Add<UILabel>();
    VertexList resting;
    int finishes = 0;
};

TEST_F(LabelAnimationTest, LettersSettleInTheirOrder) {
    using enum UIEnum::eAnimationLetterOrder;
    TweenLetters* tween = AddLetters("abcd");
    const auto heights = [&](UIEnum::eAnimationLetterOrder order, float overlap, float factor) {
        tween->hoverOver.animationOrder = order;
        tween->hoverOver.overlap = overlap;
        // Enabling the tween afresh after its settings changed lets it begin with the new order
        // and overlap.
        tween->SetEnabled(false);
        tween->SetEnabled(true);
        return HeightsAt(tween, factor);
    };
    // Without overlap, each of the four letters takes a quarter of the factor. At 0.375 the first
    // has landed, the second is halfway at 20, and the others still wait at 40.
    EXPECT_THAT(heights(eALO_Forward, 0, 0.375f), ElementsAre(0, 20, 40, 40));
    EXPECT_NEAR(label->geometry.cols.at(7).a, 0.5f, 1e-4);
    EXPECT_THAT(heights(eALO_Reverse, 0, 0.375f), ElementsAre(40, 40, 20, 0));
    EXPECT_THAT(heights(eALO_Random, 0, 0.375f), testing::UnorderedElementsAre(0, 20, 40, 40));
    EXPECT_THAT(heights(eALO_Forward, 1, 0.25f), testing::Each(30));
    // With half an overlap a letter takes 1 / (1 + 3 * 0.5) = 0.4 and starts 0.2 after the one
    // before. The last runs from 0.6 to 1, so at 0.9 a quarter of its 40 pixels is left.
    EXPECT_THAT(heights(eALO_Forward, 0.5f, 0.9f), ElementsAre(0, 0, 0, 10));

    tween->hoverOver.randomDurations = true;
    EXPECT_THAT(heights(eALO_Forward, 0, 0.5f), testing::Each(testing::AllOf(testing::Ge(13), testing::Le(27))));
    tween->hoverOver.randomDurations = false;
    tween->duration = 0;
    EXPECT_THAT(heights(eALO_Forward, 0, 0), testing::Each(0));
}

TEST_F(LabelAnimationTest, LettersTurnAndScaleAboutTheirCentresAndOvershoot) {
    TweenLetters* tween = AddLetters("a");
    tween->hoverOver.pos = {};
    tween->hoverOver.rot = {0, 0, 90};
    tween->hoverOver.scale = {2, 1, 1};
    const auto expectCorner = [&](float factor, Vec3 expected) {
        HeightsAt(tween, factor);
        const Vec3 center = (resting[0] + resting[2]) * 0.5f;
        EXPECT_LT(runtime::Length(label->geometry.verts.at(2) - center - expected), 0.01f) << factor;
    };
    // The corner rests at (4, 8) from the centre. Double width makes that (8, 8), and a quarter
    // turn to the left gives (-8, 8).
    expectCorner(0, {-8, 8, 0});
    expectCorner(1, {4, 8, 0});
    // The curve now ends at 2, past the resting state: the scale runs on from 2 through 1 to 0 and
    // the angle from 90 through 0 to -90, which takes (4, 8) to (0, 8) and then to (8, 0).
    tween->SetanimationCurve(runtime::AnimationCurve::Linear(0, 0, 1, 2));
    expectCorner(1, {8, 0, 0});
}

TEST_F(LabelAnimationTest, LettersFollowTheLabel) {
    TweenLetters* tween = AddLetters("a b");
    EXPECT_THAT(HeightsAt(tween, 0.5f), ElementsAre(0, 40));
    label->Settext("abc");
    EXPECT_THAT(HeightsAt(tween, 0.5f), ElementsAre(0, 20, 40));
    label->SeteffectStyle(UIEnum::eEffect::eShadow);
    label->SeteffectDistance({1, 0});
    // The shadow adds a second set of three quads; its shift is horizontal and leaves the heights
    // alone.
    EXPECT_THAT(HeightsAt(tween, 0.5f), ElementsAre(0, 20, 40, 0, 20, 40));

    tween->hoverOut.pos = {0, -10, 0};
    tween->Play(false);
    EXPECT_THAT(HeightsAt(tween, 0), testing::Each(-10));
    tween->SetEnabled(false);
    EXPECT_THAT(HeightsAt(tween, 0), testing::Each(0));
}

TEST_F(LabelAnimationTest, ATweenThatEndsLeavesTheLettersToTheNextOne) {
    TweenLetters* previous = AddLetters("ab");
    TweenLetters* next = AddLetters("ab");
    // Both tweens act on the same label, and ending the first must not undo what the second does.
    previous->SetEnabled(false);
    EXPECT_THAT(HeightsAt(next, 0.5f), ElementsAre(0, 40));
}

TEST(LetterRecordTest, RecordsReadTheirFieldsInOrder) {
    Bytes bytes = Bytes().Int(9).Float(0.1f).Byte(1);
    // Each float equals its place in the sequence, so a field read out of order shows in its
    // value. The animation record ends with 14 and the letter record begins with 15.
    for (int i = 1; i <= 18; ++i) {
        bytes.Float(i);
    }
    RuvoStream stream = bytes.Stream();
    AnimationProperties animation;
    LetterProperties letter;
    animation.UnSerializable(stream);
    letter.UnSerializable(stream);
    EXPECT_EQ(animation.animationOrder, UIEnum::eAnimationLetterOrder::eALO_Forward);
    EXPECT_EQ(animation.offsetRange, (runtime::Vec2{3, 4}));
    EXPECT_EQ(animation.rot, (Vec3{8, 9, 10}));
    EXPECT_EQ(animation.alpha, 14);
    EXPECT_EQ(letter.duration, 16);
    EXPECT_EQ(letter.offset, (runtime::Vec2{17, 18}));
}

TEST_F(LabelAnimationTest, TheTypewriterSplitsNeitherTagsNorCharacters) {
    const TypewriterEffect* effect = AddTypewriter("a[b][ff0000]中😀[-]");
    // Tags cost no time, as they come along with the character after them. The closing tag has
    // none, so it waits for the fourth frame, and the finish is announced after it.
    EXPECT_THAT(Typed(3), ElementsAre("a", "a[b][ff0000]中", "a[b][ff0000]中😀"));
    EXPECT_EQ(finishes, 0);
    EXPECT_THAT(Typed(2), testing::Each("a[b][ff0000]中😀[-]"));
    EXPECT_EQ(finishes, 1);
    EXPECT_FALSE(effect->isActive());
}

TEST_F(LabelAnimationTest, TheTypewriterPausesAfterSentencesAndLines) {
    TypewriterEffect* effect = AddTypewriter("1.5.. a\nbc");
    effect->delayOnPeriod = 0.25f;
    effect->delayOnNewLine = 0.125f;
    // The pause of 0.25 seconds costs two extra frames after the last of the two periods, where a
    // space follows; the period inside "1.5" causes none. The line break costs one extra frame.
    EXPECT_THAT(Typed(12), ElementsAre("1", "1.", "1.5", "1.5.", "1.5..", "1.5..", "1.5..", "1.5.. ", "1.5.. a",
                                       "1.5.. a\n", "1.5.. a\n", "1.5.. a\nb"));
}

TEST_F(LabelAnimationTest, TheTypewriterFadesAndKeepsTheSize) {
    TypewriterEffect* effect = AddTypewriter("abcde");
    effect->fadeInTime = 0.375f;
    effect->keepFullDimensions = true;
    // The fade spans three frames, so a character passes through 55 and AA, thirds of FF, before
    // its tag goes. The part behind [00] is transparent but keeps its room in the layout.
    EXPECT_THAT(Typed(3), ElementsAre("[55]a[00]bcde", "[AA]a[55]b[00]cde", "a[AA]b[55]c[00]de"));
    // Disabling jumps to the full text and counts as finishing.
    effect->SetEnabled(false);
    EXPECT_EQ(label->text(), "abcde");
    EXPECT_EQ(finishes, 1);
    effect->SetEnabled(true);
    EXPECT_THAT(Typed(1), ElementsAre("[55]a[00]bcde"));
}

TEST_F(LabelAnimationTest, ATextThatIsSetMeanwhileIsTypedNext) {
    TypewriterEffect* effect = AddTypewriter("");
    // Three ways to go on after the text was replaced: a reset, a restart of the component, and
    // nothing at all, where the effect has to notice the new text itself.
    const std::function<void()> restarts[] = {
        [&] { effect->ResetToBeginning(); },
        [&] { effect->SetEnabled(false), effect->SetEnabled(true); },
        [] {},
    };
    for (const auto& restart : restarts) {
        label->Settext("old text");
        effect->ResetToBeginning();
        Typed(2);
        label->Settext("abc");
        restart();
        Typed(4);
        EXPECT_EQ(label->text(), "abc");
    }
}

TEST_F(LabelAnimationTest, AFinishCallbackMayTypeTheNextText) {
    TypewriterEffect* effect = AddTypewriter("ab");
    EventDelegate::SetCallback(effect->onFinished, [this](int32_t) {
        if (++finishes == 1) {
            label->Settext("xyz");
            TypewriterEffect::current->ResetToBeginning();
        }
    });
    // The second frame completes "ab", and the reset in the callback lets the new text begin in
    // that same frame, so "ab" is not seen.
    EXPECT_THAT(Typed(5), ElementsAre("a", "x", "xy", "xyz", "xyz"));
    EXPECT_EQ(finishes, 2);
}

}  // namespace
