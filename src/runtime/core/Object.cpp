/*
 * Manages the life of runtime objects, from their allocation to the release of their memory.
 * Allocate puts a Life header in front of each object, and the constructor of Object enters it in
 * a table that is shared by everything here. Destroying only calls OnDestroyed and queues the
 * object; Collect runs the destructors later. The memory is freed once the destructor has run and
 * no references remain.
 */
#include "runtime/core/Object.h"

#include <malloc.h>

#include <algorithm>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/ObjectMemory.h"
#include "runtime/core/Types.h"

namespace runtime {

struct ObjectTable::Content {
    struct Due {
        Ref<Object> object;
        double time;
    };

    std::vector<Object*> all;
    // The number of null entries in `all`, left behind by destructors until Collect closes the
    // gaps.
    std::size_t holes = 0;
    std::vector<Object*> destroyed;  // waiting for their destructors
    std::vector<Due> due;
    int32_t lastId = 0;
    // The memory that Allocate handed out last. The next Object constructor must run at exactly
    // this address.
    void* constructing = nullptr;
    bool unloadRequested = false;
};

ObjectTable::Content& ObjectTable::Get() {
    static Content& content = *new Content;  // outlives every static reference
    return content;
}

Object::Object() {
    ObjectTable::Content& table = ObjectTable::Get();
    if (std::exchange(table.constructing, nullptr) != this) {
        throw ArgumentError("Runtime objects are made by Make, and Object is their first base!");
    }
    id_ = ++table.lastId;
    slot_ = static_cast<int32_t>(table.all.size());
    table.all.push_back(this);
}

Object::~Object() {
    ObjectTable::Content& table = ObjectTable::Get();
    // Leaves a gap instead of erasing, so the slots of other objects and loops by index stay
    // valid.
    table.all[slot_] = nullptr;
    ++table.holes;
}

void* ObjectTable::Allocate(std::size_t size, const Type& type) {
    size += sizeof(Life);
    Life* life = new (ObjectMemory::Allocate(size)) Life;
    life->type = &type;
    // Larger sizes are recorded as 65535, and Release passes that number on to ObjectMemory::Free.
    life->size = static_cast<uint16_t>(std::min<std::size_t>(size, 65535));
    life->alive = true;
    Get().constructing = life + 1;
    return life + 1;
}

void ObjectTable::Abandon(void* memory) {
    Life* life = static_cast<Life*>(memory) - 1;
    life->alive = false;
    life->destructed = true;
    if (life->references == 0) {
        Release(*life);
    }
}

void ObjectTable::Release(Life& life) {
    // Does nothing before the destructor has run, even without references; Collect then calls it
    // again. Callers check the count themselves.
    if (life.destructed) {
        ObjectMemory::Free(&life, life.size);
    }
}

void ObjectTable::DestroyNow(Object* object) {
    Life& life = Object::LifeOf(object);
    if (life.alive && !life.destroying) {
        // Set before the callback, so an OnDestroyed that destroys its own object again does not
        // recurse. The object still counts as alive during the callback.
        life.destroying = true;
        try {
            object->OnDestroyed();
        } catch (...) {
            Log::Caught(life.type->Name());
        }
        MarkDestroyed(object);
    }
}

void ObjectTable::MarkDestroyed(Object* object) {
    Life& life = Object::LifeOf(object);
    if (life.alive) {
        life.destroying = true;
        life.alive = false;
        Get().destroyed.push_back(object);
    }
}

void ObjectTable::DestroyDue(double now) {
    std::vector<Content::Due>& due = Get().due;
    // Goes by index, because OnDestroyed may call DestroyLater and make the vector grow.
    for (std::size_t i = 0; i < due.size(); ++i) {
        if (due[i].time <= now) {
            // Clears the entry but keeps a reference, so the memory outlasts the call of Destroy.
            const Ref<Object> object = std::exchange(due[i].object, {});
            Destroy(object.Get());
        }
    }
    std::erase_if(due, [](const Content::Due& entry) { return !entry.object; });
}

void ObjectTable::DestroyUnusedAssets() {
    const std::vector<Object*>& all = Get().all;
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (all[i] != nullptr && all[i]->IsAsset() && Object::LifeOf(all[i]).references == 0) {
            DestroyNow(all[i]);
        }
    }
}

void ObjectTable::Collect() {
    Content& table = Get();
    const bool unloadRequested = std::exchange(table.unloadRequested, false);
    bool unload = unloadRequested;
    // Repeats an unload until a pass finds nothing to destroy. If only asset A refers to asset B,
    // the first pass destroys A, whose destructor frees B for the second, and the third ends the
    // loop.
    do {
        if (unload) {
            DestroyUnusedAssets();
            unload = !table.destroyed.empty();  // their destructors may free others
        }
        // Destructors may destroy further objects.
        for (std::size_t i = 0; i < table.destroyed.size(); ++i) {
            Life& life = Object::LifeOf(table.destroyed[i]);
            ++life.references;  // the destructor may drop the last reference to the object itself
            life.constructed = false;
            table.destroyed[i]->~Object();
            life.destructed = true;
            if (--life.references == 0) {
                Release(life);
            }
        }
        table.destroyed.clear();
    } while (unload);

    // Closing the gaps waits until they are the majority: with 200 entries, 101 gaps are enough
    // and 100 are not. It happens after all destructors, and each slot must be renewed, because
    // ~Object clears its entry by it.
    if (table.holes > 64 && table.holes > table.all.size() / 2) {
        std::erase(table.all, nullptr);
        for (std::size_t i = 0; i < table.all.size(); ++i) {
            table.all[i]->slot_ = static_cast<int32_t>(i);
        }
        table.holes = 0;
    }
    if (unloadRequested) {
        ObjectMemory::ReleaseUnused();
        malloc_trim(0);  // The C library would keep the pages of the freed images and meshes.
    }
}

// Contains null for gaps, and also destroyed objects that Collect has not reached yet.
const std::vector<Object*>& ObjectTable::All() {
    return Get().all;
}

void Destroy(Object* object) {
    if (object != nullptr) {
        ObjectTable::DestroyNow(object);
    }
}

// A second call adds another entry, which has no effect once the object is destroyed. With a delay
// of 2 at time 10 the object is due at 12, and `destroyPending` is only set without a delay.
void DestroyLater(Object* object, float seconds) {
    if (object != nullptr && Object::LifeOf(object).alive && !Object::LifeOf(object).destroying) {
        const bool later = seconds > 0;
        // The time of a fixed step may be slightly ahead of the frame's, so an object without a delay is due at time 0.
        ObjectTable::Get().due.push_back({object, later ? Time::Now() + seconds : 0});
        if (!later) {
            Object::LifeOf(object).destroyPending = true;
        }
    }
}

void UnloadUnusedAssets() {
    // Only a request; the next Collect does the work.
    ObjectTable::Get().unloadRequested = true;
}

}  // namespace runtime
