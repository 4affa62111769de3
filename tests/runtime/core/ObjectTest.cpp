/*
 * Checks how engine objects live and die. Destroy runs an object's hook and makes each Ref to it
 * read null at once, while the destructor and the release of memory wait for ObjectTable::Collect.
 * UnloadUnusedAssets ends the assets that no Ref holds, and DestroyLater hands an object to a
 * later DestroyDue. Thing records these moments through two callbacks, and the fixture empties the
 * shared object table after each test.
 */
#include "runtime/core/Object.h"

#include <gtest/gtest.h>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Types.h"

namespace runtime {
namespace {

/// An asset that tells when its hook and its destructor run.
class Thing : public Object {
public:
    explicit Thing(std::string_view name = "") { SetName(name); }
    ~Thing() override {
        if (atEnd) {
            atEnd();
        }
    }

    Ref<Thing> next;
    std::function<void()> onDestroyed;
    std::function<void()> atEnd;

private:
    void OnDestroyed() override {
        if (onDestroyed) {
            onDestroyed();
        }
    }
};

// Not an asset, so unloading passes it by even when nothing refers to it. Tests that make one end
// it with Destroy.
class Lasting : public Thing {
    bool IsAsset() const override { return false; }
};

class ObjectTest : public testing::Test {
protected:
    // The first two calls only end objects: those still scheduled, up to a time no test reaches,
    // and then the unheld assets. Collect comes last because it is what runs their destructors.
    ~ObjectTest() override {
        ObjectTable::DestroyDue(1e9);
        UnloadUnusedAssets();
        ObjectTable::Collect();
    }
};

TEST_F(ObjectTest, ReferencesReadNullFromTheEndOn) {
    Thing* thing = Make<Thing>("door");
    const Ref<Thing> reference = thing;
    const Ref<Object> base = reference;
    const int32_t id = thing->Id();
    bool aliveInHook = false, reentered = false;
    thing->onDestroyed = [&] {
        // While the hook runs, references still reach the object. They turn null only after it
        // returns.
        aliveInHook = reference && reference->Name() == "door";
        // Destroying the object again from its own hook must return without calling the hook a
        // second time, or this would recurse without end.
        Destroy(thing);
        reentered = true;
    };
    Destroy(thing);
    EXPECT_TRUE(aliveInHook);
    EXPECT_TRUE(reentered);
    EXPECT_FALSE(reference);
    EXPECT_FALSE(base);
    EXPECT_TRUE(reference.WasSet());
    EXPECT_TRUE(reference == nullptr);
    EXPECT_THROW(reference->Name(), NullReferenceError);
    EXPECT_EQ(thing->Name(), "door");  // the victim's memory lasts until the frame ends
    Destroy(thing);
    ObjectTable::Collect();
    EXPECT_FALSE(reference);
    // Ids are not reused: an object made after the first one was collected still gets a higher id.
    EXPECT_GT(Make<Thing>()->Id(), id);
}

TEST_F(ObjectTest, AThrowingHookStillEndsTheObject) {
    const Log::Capture log;
    const Ref<Thing> thing = Make<Thing>();
    // The exception must not reach the caller of Destroy. It ends up in the log, and the object
    // still counts as gone.
    thing->onDestroyed = [] { throw ArgumentError("stuck"); };
    Destroy(thing.Get());
    EXPECT_FALSE(thing);
    EXPECT_TRUE(log.Contains("stuck"));
}

TEST_F(ObjectTest, DestructorsMayEndOthersAndDropTheLastReference) {
    int ended = 0;
    auto* first = Make<Lasting>();
    auto* second = Make<Lasting>();
    first->next = first;  // the last reference to itself goes in its own destructor
    // This runs inside Collect. The second object is ended in the middle of that pass, and the
    // same pass must still run its destructor, which brings the count to 2.
    first->atEnd = [&] {
        ++ended;
        Destroy(second);
    };
    second->atEnd = [&] { ++ended; };
    Destroy(first);
    EXPECT_EQ(ended, 0);
    ObjectTable::Collect();
    EXPECT_EQ(ended, 2);
}

TEST_F(ObjectTest, UnloadingFollowsChainsAndSparesWhatIsHeld) {
    const Ref<Thing> held = Make<Thing>("held");
    held->next = Make<Thing>("held by an asset");
    int ended = 0;
    Thing* chain = nullptr;
    for (int i = 0; i < 5; ++i) {
        Thing* link = Make<Thing>();
        // Only the newest link is without a Ref to it, since chain is a raw pointer. The other
        // four are held by their neighbour, so a single unload has to follow the chain to end all
        // five.
        link->next = chain;
        link->atEnd = [&] { ++ended; };
        chain = link;
    }
    const Ref<Lasting> lasting = Make<Lasting>();
    Lasting* unheld = Make<Lasting>();
    UnloadUnusedAssets();
    EXPECT_EQ(ended, 0);  // a caller may still store what it has just made
    ObjectTable::Collect();
    EXPECT_EQ(ended, 5);
    EXPECT_TRUE(held->next);
    // Only a raw pointer leads to this object, yet it stays alive because it is not an asset.
    EXPECT_TRUE(Object::LifeOf(unheld).alive);
    Destroy(unheld);
}

TEST_F(ObjectTest, WhatCannotBeMadeLeavesNothingBehind) {
    struct Broken : Thing {
        // Leaks a reference to itself before it fails, so the test can see that the reference
        // reads null afterwards.
        explicit Broken(Ref<Thing>& self) {
            self = this;
            throw ArgumentError("no");
        }
    };
    struct Unready : Thing {
        void Init() { throw ArgumentError("not yet"); }
    };
    struct Other {
        virtual ~Other() = default;
        int content = 0;
    };
    // Other comes first, so the Object part does not lie at the start of the whole object. Make
    // refuses such a layout.
    struct Misplaced : Other, Thing {};
    Ref<Thing> kept;
    EXPECT_THROW(Make<Broken>(kept), ArgumentError);
    EXPECT_FALSE(kept);
    // Make runs Init after the object has entered the table, so the failed one is found at this
    // index, marked as no longer alive.
    const std::size_t count = ObjectTable::All().size();
    EXPECT_THROW(Make<Unready>(), ArgumentError);
    EXPECT_FALSE(Object::LifeOf(ObjectTable::All()[count]).alive);
    EXPECT_THROW(Make<Misplaced>(), ArgumentError);
    EXPECT_THROW(Thing(), ArgumentError);
}

TEST_F(ObjectTest, DestroyLaterWaitsForItsTime) {
    const Ref<Thing> now = Make<Thing>(), later = Make<Thing>();
    DestroyLater(now.Get());
    DestroyLater(later.Get(), 5);
    EXPECT_TRUE(now);
    // Without a delay the object is pending from the call on. With a delay of 5 it is not yet
    // marked, and it outlives a DestroyDue for 4 seconds ahead.
    EXPECT_TRUE(Object::LifeOf(now.Get()).destroyPending);
    EXPECT_FALSE(Object::LifeOf(later.Get()).destroyPending);
    ObjectTable::DestroyDue(Time::Now() + 4);
    EXPECT_FALSE(now);
    EXPECT_TRUE(later);
    ObjectTable::DestroyDue(Time::Now() + 5);
    EXPECT_FALSE(later);
}

TEST_F(ObjectTest, TheTableShrinksAndKeepsItsOrder) {
    std::vector<Ref<Lasting>> all;
    for (int i = 0; i < 1000; ++i) {
        all.push_back(Make<Lasting>());
    }
    for (int i = 0; i < 1000; ++i) {
        if (i % 10 != 0) {
            Destroy(all[i].Get());
        }
    }
    ObjectTable::Collect();
    // 100 of the 1000 objects survive. The table may keep some empty slots, but it has to give up
    // more than half of its length.
    EXPECT_LT(ObjectTable::All().size(), 500u);
    int32_t last = 0;
    for (Object* object : ObjectTable::All()) {
        if (object != nullptr) {
            EXPECT_GT(object->Id(), last);
            last = object->Id();
        }
    }
    // Nine in ten of these references already read null, and Destroy has to accept what Get
    // returns for them.
    for (const Ref<Lasting>& rest : all) {
        Destroy(rest.Get());
    }
    ObjectTable::Collect();
}

}  // namespace
}  // namespace runtime
