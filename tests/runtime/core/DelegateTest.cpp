/*
 * Covers Delegate, a callable value that can be compared, and DelegateList, which calls several of
 * them in order. The tests fix what equality means, what happens when the target is null or
 * destroyed, and how both types behave when they are changed during their own call. That last part
 * matters most when changing them, because a running operation can remove itself or its
 * neighbours.
 */
#include "runtime/core/Delegate.h"

#include <gtest/gtest.h>

#include <unordered_set>

#include "runtime/core/Types.h"

namespace runtime {
namespace {

struct Counter {
    int count = 0;
    void Up() { ++count; }
    void AlsoUp() { ++count; }  // the same body, yet another operation
    int Add(int by) { return count += by; }
    int Read() const { return count; }
};

struct Ear {
    int heard = 0;
    void Hear() { ++heard; }
};
// Ear is the second base and no Object, so a bound Ear operation must still be tied to the life of
// the whole Guest.
class Guest : public Object, public Ear {
public:
    int Greet(int times) { return visits += times; }
    int visits = 0;
};

int Twice(int value) {
    return 2 * value;
}

TEST(DelegateTest, EqualityIsTargetAndOperation) {
    using Action = Delegate<void()>;
    Counter a, b;
    const Action up = Bind<&Counter::Up>(&a);
    EXPECT_EQ(up, Action(Bind<&Counter::Up>(&a)));
    EXPECT_NE(up, Action(Bind<&Counter::Up>(&b)));
    EXPECT_NE(up, Action(Bind<&Counter::AlsoUp>(&a)));
    EXPECT_NE(up, Action());
    EXPECT_EQ(Action(), Action(nullptr));

    // A lambda has no target to compare. Copies of one delegate are equal, while a second lambda
    // with the same text is not.
    const Action lambda = [&a] { ++a.count; };
    const Action copy = lambda, other = [&a] { ++a.count; };
    EXPECT_EQ(lambda, copy);
    EXPECT_NE(lambda, other);

    std::unordered_set<Action> known{up, lambda};
    // Lookup works with a freshly bound delegate, so equal delegates must also have equal hashes.
    EXPECT_TRUE(known.contains(Bind<&Counter::Up>(&a)));
    EXPECT_TRUE(known.contains(copy));
    EXPECT_FALSE(known.contains(Bind<&Counter::AlsoUp>(&a)));
}

TEST(DelegateTest, EveryKindOfOperationCalls) {
    Counter counter;
    const Counter& fixed = counter;
    Delegate<int(int)> call = Bind<&Counter::Add>(&counter);
    EXPECT_EQ(call(3), 3);
    EXPECT_EQ(Delegate<int()>(Bind<&Counter::Read>(&fixed))(), 3);
    call = Twice;
    EXPECT_EQ(call(4), 8);
    EXPECT_EQ(call, Delegate<int(int)>(&Twice));
    call = [](int value) { return value + 1; };
    EXPECT_EQ(call(4), 5);
    call = [add = 2](int value) mutable { return value + add++; };
    // The captured number lives on between calls: 4 + 2 and then 4 + 3 make 13.
    EXPECT_EQ(call(4) + call(4), 13);
    call = nullptr;
    EXPECT_FALSE(call);
    EXPECT_THROW(call(1), NullReferenceError);
    // A null target is refused when binding, not at the first call.
    EXPECT_THROW(Delegate<void()>(Bind<&Counter::Up>(static_cast<Counter*>(nullptr))), NullReferenceError);
}

TEST(DelegateTest, IsSilentOnceItsTargetIsGone) {
    Guest* guest = Make<Guest>();
    const Delegate<int(int)> greet = Bind<&Guest::Greet>(guest);
    const Delegate<void()> hear = Bind<&Guest::Hear>(guest);  // an operation of a base that is no object itself
    EXPECT_EQ(greet(2), 2);
    hear();
    EXPECT_EQ(guest->heard, 1);
    Destroy(guest);
    ObjectTable::Collect();
    EXPECT_FALSE(greet);
    EXPECT_TRUE(greet.TargetGone());
    // With the target gone a call does nothing and returns the zero value, in contrast to an empty
    // delegate, which throws.
    EXPECT_EQ(greet(2), 0);
    hear();
    EXPECT_EQ(greet, greet);
}

TEST(DelegateTest, MayDropItselfWhileItRuns) {
    Delegate<int()> call;
    call = [&call, text = std::string("a text too long for the short form of strings")] {
        // The assignment drops the lambda that is running, and its captured text is read
        // afterwards. The operation must therefore stay alive until it returns 45, the length of
        // the text.
        call = nullptr;
        return static_cast<int>(text.size());
    };
    EXPECT_EQ(call(), 45);
}

TEST(DelegateListTest, ChangesWhileItIsCalled) {
    DelegateList<void(int)> list;
    std::string order;
    Delegate<void(int)> last = [&](int) { order += 'c'; };
    Delegate<void(int)> late = [&](int) { order += 'd'; };
    Delegate<void(int)> first;
    // In list(1) this adds "a", leaving b and d in the list. The inner call adds "bd", then the
    // outer one goes on with "b"; it skips the removed c and does not reach the new d. Together
    // that is "abdb".
    first = [&](int depth) {
        order += 'a';
        list.Remove(first);
        list.Remove(last);
        list.Add(late);
        if (depth > 0) {
            list(depth - 1);  // a call inside the call already has the new one
        }
    };
    list.Add(first);
    list.Add([&](int) { order += 'b'; });
    list.Add(last);
    list(1);
    EXPECT_EQ(order, "abdb");
    order.clear();
    list(0);
    EXPECT_EQ(order, "bd");
    list.Clear();
    EXPECT_TRUE(list.Empty());
}

TEST(DelegateListTest, RemovesTheLastEqualOneAndSurvivesErrors) {
    Counter counter;
    DelegateList<void()> list;
    list.Add(Bind<&Counter::Up>(&counter));
    list.Add([] { throw ArgumentError("stop"); });
    list.Add(Bind<&Counter::Up>(&counter));
    // Takes away the last of the two, leaving one before the lambda that throws. Had the first
    // gone instead, the error would come before any counting and the count would be 0.
    list.Remove(Bind<&Counter::Up>(&counter));
    // Nothing in the list equals this, so the removal has no effect.
    list.Remove(Bind<&Counter::AlsoUp>(&counter));
    EXPECT_THROW(list(), ArgumentError);
    EXPECT_EQ(counter.count, 1);
    list.Remove(Bind<&Counter::Up>(&counter));
    EXPECT_THROW(list(), ArgumentError);
    EXPECT_EQ(counter.count, 1);
}

}  // namespace
}  // namespace runtime
