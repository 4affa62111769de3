/*
 * Checks the object pools and the manager that keeps one for each type. Take gets a record from
 * the registered pool, or makes a new one, and letting go of the handle returns it to the pool or
 * destroys it. The record type counts how often it was made, reset and ended, and the tests read
 * from these counts which path was taken.
 */
#include "kernel/pool/PoolManager.h"

#include <gtest/gtest.h>

#include <vector>

#include "kernel/core/EngineErrors.h"

namespace LightQz {
namespace {

// Global, so the fixture sets them to zero before each test.
int made, reset, ended;

// Can hold a second record of its own type, so that destroying one record gives another back to
// the pool in the middle of the release.
struct Record : PoolObject {
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eEventData;
    Record() : PoolObject(kPoolType) { ++made; }
    void Initialize() override { ++reset; }
    void Destroy() override {
        ++ended;
        inner = nullptr;
        PoolObject::Destroy();
    }
    Pooled<Record> inner;
};

class PoolManagerTest : public testing::Test {
protected:
    PoolManagerTest() {
        made = reset = ended = 0;
        PoolManager::Inst = &manager;
    }
    ~PoolManagerTest() override { PoolManager::Inst = nullptr; }

    PoolBase* Register(int32_t capacity) {
        // The manager takes over the pool. The plain pointer returned to the test is valid only
        // until that pool is replaced or the manager lets go of it.
        auto pool = MakePool<PoolOf<Record>>(capacity);
        PoolBase* registered = pool.get();
        manager.RegObjectPool(Record::kPoolType, std::move(pool));
        return registered;
    }

    PoolManager manager;
};

TEST_F(PoolManagerTest, AQuarterIsReadyBeforehand) {
    // Whole-number division decides: 3 / 4 is 0, 5 / 4 is 1 and 1024 / 4 is 256.
    for (const auto& [capacity, ready] : {std::pair{3, 0}, {5, 1}, {1024, 256}}) {
        EXPECT_EQ(MakePool<PoolOf<Record>>(capacity)->IdleCount(), ready);
    }
}

TEST_F(PoolManagerTest, RecordsComeOutAgainResetAndLastInFirstOut) {
    // A quarter of 2 is 0, so the pool starts empty and the three records below are all new.
    PoolBase* pool = Register(2);
    auto a = Take<Record>(), b = Take<Record>(), c = Take<Record>();
    const Record *first = a.get(), *second = b.get();
    EXPECT_EQ(made, 3);
    EXPECT_EQ(reset, 0) << "new ones need none";

    a = nullptr;
    b = nullptr;
    c = nullptr;
    manager.Delete(nullptr);
    EXPECT_EQ(ended, 1) << "no room for the third";
    EXPECT_EQ(pool->IdleCount(), 2);
    EXPECT_EQ(reset, 0);

    // The record of b was returned last among the two that were kept, so it comes out first. The
    // reset happens here, when a record is taken again, and not on its return.
    b = Take<Record>();
    a = Take<Record>();
    EXPECT_EQ(b.get(), second);
    EXPECT_EQ(a.get(), first);
    EXPECT_EQ(reset, 2);
}

TEST_F(PoolManagerTest, ClearingReleasesWhatIsIdle) {
    PoolBase* pool = Register(8);
    auto outer = Take<Record>();
    outer->inner = Take<Record>();
    outer = nullptr;  // its release also returns the inner record to this pool
    // Another type leaves this pool alone, while eMaxPoolObject below reaches it. Clearing
    // destroys the outer record, which returns the inner one during the clearing, and that one has
    // to go as well: two ended, none idle.
    manager.ClearCache(ePoolObjectType::eRenderState);
    EXPECT_EQ(ended, 0);
    manager.ClearCache(ePoolObjectType::eMaxPoolObject);
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(pool->IdleCount(), 0);
    Take<Record>();
    EXPECT_EQ(pool->IdleCount(), 1);
}

TEST_F(PoolManagerTest, ClearingStartsAtTheBottomOfTheStack) {
    struct Numbered : Record {
        Numbered(int number, std::vector<int>& order) : number(number), order(order) {}
        // Notes the number, so the vector shows the order in which the pool destroys its records.
        void Destroy() override { order.push_back(number); }
        int number;
        std::vector<int>& order;
    };
    PoolBase* pool = Register(3);
    std::vector<int> order;
    for (const int number : {1, 2, 3}) {
        pool->Delete(new Numbered(number, order));
    }
    pool->Clear();
    EXPECT_EQ(order, (std::vector<int>{1, 2, 3}));
}

TEST_F(PoolManagerTest, ANewPoolTakesWhatTheOldOneHandedOut) {
    Register(8);
    auto record = Take<Record>();
    // The old pool had two records ready and lent one, so one is destroyed with it. The new pool
    // has two ready and receives the lent one, which makes three.
    PoolBase* second = Register(8);
    EXPECT_EQ(ended, 1);
    record = nullptr;
    EXPECT_EQ(second->IdleCount(), 3);
    EXPECT_THROW(manager.RegObjectPool(ePoolObjectType::eMaxPoolObject, nullptr), OutOfRanceError);
}

TEST_F(PoolManagerTest, WithoutAPoolRecordsAreMadeAndReleased) {
    // New gives nothing for a type without a pool; Take then makes a record itself, which is
    // destroyed on release.
    EXPECT_EQ(manager.New(Record::kPoolType), nullptr);
    Take<Record>();
    EXPECT_EQ(ended, 1);

    // Records may be returned after the pools, or even the manager, have been destroyed.
    Register(8);
    auto first = Take<Record>(), second = Take<Record>();
    // Both ready records are lent out, so the pool has none to destroy here. The two later
    // releases raise the count from 1 to 3.
    manager.UnInitSingleton();
    first = nullptr;
    PoolManager::Inst = nullptr;
    second = nullptr;
    EXPECT_EQ(ended, 3);
}

}  // namespace
}  // namespace LightQz
