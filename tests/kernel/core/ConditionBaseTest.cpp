#include "kernel/core/ConditionBase.h"

#include <gtest/gtest.h>

namespace LightQz {
namespace {

struct Question {
    bool Ask() {
        ++asked;
        return answer;
    }
    Condition Delegate() { return runtime::Bind<&Question::Ask>(this); }
    bool answer = true;
    int asked = 0;
};

TEST(ConditionBaseTest, TellsOnceAndAgainWhenArmed) {
    int told = 0;
    ConditionBase group;
    group.SetOnAllTrue([&](bool all) { told += all; });
    group.Update();
    EXPECT_EQ(told, 1) << "nothing to wait for";

    Question first, second{false}, third;
    for (Question* question : {&first, &second, &third}) {
        group.AddCondition(question->Delegate());
    }
    group.Update();
    EXPECT_FALSE(group.IsTrue());
    EXPECT_EQ(told, 1);
    EXPECT_EQ(third.asked, 0);

    second.answer = true;
    EXPECT_TRUE(group.IsTrue());
    EXPECT_EQ(told, 1) << "asking is not updating";
    group.Update();
    group.Update();
    EXPECT_EQ(told, 2);
    EXPECT_EQ(third.asked, 2);
    group.ReCheck();
    group.Update();
    EXPECT_EQ(told, 3);
}

TEST(ConditionBaseTest, RemovesOneOfTwoEqualConditions) {
    Question no{false};
    ConditionBase group;
    group.AddCondition(no.Delegate());
    group.AddCondition(no.Delegate());
    group.RemoveCondition(no.Delegate());
    EXPECT_FALSE(group.IsTrue());
    group.RemoveCondition(no.Delegate());
    EXPECT_TRUE(group.IsTrue());
}

TEST(ConditionBaseTest, MayEndWithinItsOwnCallback) {
    int told = 0;
    auto group = std::make_unique<ConditionBase>();
    group->SetOnAllTrue([&told, &group, kept = std::string(100, 'x')](bool) {
        group.reset();
        told += static_cast<int>(kept.size());
    });
    group->Update();
    EXPECT_EQ(told, 100);
}

TEST(ConditionBaseTest, ACopyIsArmedAndAsksTheSame) {
    Question question;
    int told = 0;
    ConditionBase group, copy;
    group.AddCondition(question.Delegate());
    group.SetOnAllTrue([&](bool) { ++told; });
    group.Update();
    copy.AddCondition([] { return false; });
    group.CloneTo(&copy, false);
    group.Destroy();
    copy.Update();
    EXPECT_EQ(told, 2);
    EXPECT_EQ(question.asked, 2);
}

}  // namespace
}  // namespace LightQz
