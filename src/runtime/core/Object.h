#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <new>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "runtime/core/Errors.h"

namespace runtime {

class Object;
class Type;
template <class T>
const Type& TypeOf();

/// What stays readable of an object after its end. It lies right in front of the object, in the same
/// allocation, which is kept until the frame has ended and no reference is left.
struct alignas(16) Life {
    const Type* type = nullptr;
    int32_t references = 0;
    uint16_t size = 0;  // of the allocation; 65535 stands for all above
    bool alive = false;
    bool whole : 1 = false;    // between constructor and destructor: all of its type is there
    bool dying : 1 = false;    // its hooks run
    bool ending : 1 = false;   // DestroyLater has taken it; lookups pass over it
    bool emptied : 1 = false;  // its destructor has run
};

/// Base of everything the runtime owns: nodes, components and assets. Objects are made by `Make` (components
/// by `Node::Add`), live until destroyed, and are referred to by `Ref`. Main thread only.
class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    /// From 1, growing, never reused; also readable after the object's end.
    int32_t Id() const { return id_; }
    /// The type the object was made as.
    const Type& ExactType() const { return *LifeOf(this).type; }

    virtual const std::string& Name() const { return name_; }
    void SetName(std::string_view name) { name_ = name; }

    static Life& LifeOf(const Object* object) { return *(reinterpret_cast<Life*>(const_cast<Object*>(object)) - 1); }

protected:
    Object();
    virtual ~Object();

    /// Runs once, inside the call that destroys the object, while everything it holds is still there.
    virtual void OnDestroyed() {}
    /// Assets go when nothing refers to them; what answers false stays until destroyed.
    virtual bool IsAsset() const { return true; }

    std::string name_;

private:
    friend class ObjectTable;

    int32_t id_;
    int32_t slot_ = -1;  // its place in the object table
};

/// Owns the memory of all objects. The layer itself calls it; everybody else uses the functions below.
class ObjectTable {
public:
    /// Memory for an object of `size` bytes, with its `Life` filled in front of it.
    static void* Allocate(std::size_t size, const Type& type);
    /// Gives back memory whose constructor threw.
    static void Abandon(void* memory);
    /// The last reference to an ended object has gone.
    static void Release(Life& life);

    /// Runs the object's hooks, then buries it. Does nothing for the dead and the dying.
    static void End(Object* object);
    /// From now on its references read null. The memory stays until `Collect`.
    static void Bury(Object* object);
    /// Ends what `DestroyLater` has taken and is due at `now`, in scaled seconds.
    static void EndDue(double now);
    /// At the end of each frame: unloads unused assets if that was asked for, runs the destructors of the ended and
    /// frees what nothing refers to.
    static void Collect();

    /// Every object in the order of creation; entries may be null or dead. It grows while it is walked.
    static const std::vector<Object*>& All();

private:
    friend class Object;
    friend void DestroyLater(Object* object, float seconds);
    friend void UnloadUnusedAssets();

    struct Content;
    static Content& Get();
    static void EndUnusedAssets();
};

/// Refers to a runtime object. It reads as null once the object is destroyed, whoever did it. An asset stays
/// loaded while a `Ref` holds it; nodes and components live until destroyed. `T` may be incomplete where a
/// `Ref` is only declared, copied or dropped.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object) { Hold(); }
    Ref(const Ref& other) : object_(other.object_) { Hold(); }
    Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(other.Get()) {}
    ~Ref() { Drop(); }

    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    /// The object, or null when there is none or it was destroyed.
    T* Get() const { return object_ != nullptr && Object::LifeOf(object_).alive ? static_cast<T*>(object_) : nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        T* object = Get();
        if (object == nullptr) [[unlikely]] {
            throw NullReferenceError();
        }
        return *object;
    }
    explicit operator bool() const { return Get() != nullptr; }
    /// Whether it was ever given an object, be that alive or not.
    bool WasSet() const { return object_ != nullptr; }

    /// Two references to different objects that are both gone are equal: both read null.
    template <class U>
    friend bool operator==(const Ref& a, const Ref<U>& b) {
        return static_cast<const Object*>(a.Get()) == static_cast<const Object*>(b.Get());
    }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }

private:
    void Hold() const {
        if (object_ != nullptr) {
            ++Object::LifeOf(object_).references;
        }
    }
    void Drop() const {
        if (object_ != nullptr) {
            Life& life = Object::LifeOf(object_);
            if (--life.references == 0 && !life.alive) [[unlikely]] {
                ObjectTable::Release(life);
            }
        }
    }

    Object* object_ = nullptr;
};

/// Destroys at once: every hook runs inside the call. Null and the already destroyed are ignored.
void Destroy(Object* object);
/// Destroys at the end of this frame, or of the first one after `seconds`. Without a delay, component lookups
/// pass over the object from now on.
void DestroyLater(Object* object, float seconds = 0);
/// Destroys the assets that no `Ref` holds, and those that only these held. Takes effect at the end of the frame, so
/// that what a caller has just made and not yet stored is safe.
void UnloadUnusedAssets();

/// Makes a runtime object. A public `Init` runs once the object is whole, so it may call virtual operations. When
/// the constructor or `Init` throws, no object stays behind.
template <class T, class... Arguments>
T* Make(Arguments&&... arguments) {
    static_assert(alignof(T) <= alignof(Life));
    void* memory = ObjectTable::Allocate(sizeof(T), TypeOf<T>());
    T* object;
    try {
        object = new (memory) T(std::forward<Arguments>(arguments)...);
    } catch (...) {
        ObjectTable::Abandon(memory);
        throw;
    }
    Object::LifeOf(object).whole = true;
    if constexpr (requires { object->Init(); }) {
        try {
            object->Init();
        } catch (...) {
            Destroy(object);
            throw;
        }
    }
    return object;
}

}  // namespace runtime
