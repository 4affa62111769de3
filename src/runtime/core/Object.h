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

/// Lifetime state of an object, which stays readable after the object is destroyed. It is stored directly before the
/// object in the same allocation, which is kept until the frame has ended and no `Ref` is left.
struct alignas(16) Life {
    const Type* type = nullptr;
    int32_t references = 0;
    uint16_t size = 0;  // size of the allocation; 65535 means that or more
    bool alive = false;
    bool constructed : 1 = false;     // the constructor has finished and the destructor has not begun
    bool destroying : 1 = false;      // its destruction hooks have started
    bool destroyPending : 1 = false;  // queued by DestroyLater; lookups skip it
    bool destructed : 1 = false;      // its destructor has run
};

/// Base of everything the runtime owns: nodes, components and assets. Objects are created by `Make` (components by
/// `Node::Add`), live until they are destroyed, and are referred to by `Ref`. Main thread only.
class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    /// The instance id. Ids count up from 1, are never reused, and stay readable after the object is destroyed.
    int32_t Id() const { return id_; }
    /// The most derived type of the object.
    const Type& ExactType() const { return *LifeOf(this).type; }

    virtual const std::string& Name() const { return name_; }
    void SetName(std::string_view name) { name_ = name; }

    static Life& LifeOf(const Object* object) { return *(reinterpret_cast<Life*>(const_cast<Object*>(object)) - 1); }

protected:
    Object();
    virtual ~Object();

    /// Called once, inside the call that destroys the object, while all of its members are still valid.
    virtual void OnDestroyed() {}
    /// `UnloadUnusedAssets` destroys assets that nothing refers to. Other objects must be destroyed explicitly.
    virtual bool IsAsset() const { return true; }

    std::string name_;

private:
    friend class ObjectTable;

    int32_t id_;
    int32_t slot_ = -1;  // its index in the object table
};

/// Owns the memory of all objects. Only the runtime layer calls it; other code uses `Make`, `Destroy` and
/// `DestroyLater`.
class ObjectTable {
public:
    /// Allocates memory for an object of `size` bytes and initialises the `Life` that precedes it.
    static void* Allocate(std::size_t size, const Type& type);
    /// Frees the memory of an object whose constructor threw.
    static void Abandon(void* memory);
    /// Called when the last reference to a destroyed object is dropped.
    static void Release(Life& life);

    /// Runs the object's destruction hooks and marks it as destroyed. Does nothing if its destruction has already
    /// begun.
    static void DestroyNow(Object* object);
    /// Makes all references to the object read as null. Its memory stays valid until `Collect`.
    static void MarkDestroyed(Object* object);
    /// Destroys the objects queued by `DestroyLater` that are due at `now`, in scaled seconds.
    static void DestroyDue(double now);
    /// Called at the end of each frame. Unloads unused assets if that was requested, runs the destructors of destroyed
    /// objects, and frees those that nothing refers to.
    static void Collect();

    /// All objects in order of creation. Entries may be null or destroyed, and the list may grow during iteration.
    static const std::vector<Object*>& All();

private:
    friend class Object;
    friend void DestroyLater(Object* object, float seconds);
    friend void UnloadUnusedAssets();

    struct Content;
    static Content& Get();
    static void DestroyUnusedAssets();
};

/// Reference to a runtime object that reads as null once the object is destroyed. An asset stays loaded while a `Ref`
/// holds it; nodes and components live until they are destroyed. `T` may be incomplete where a `Ref` is only declared,
/// copied or destroyed.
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
    /// Whether the reference was assigned an object, even one that has since been destroyed.
    bool WasSet() const { return object_ != nullptr; }

    /// References to two different destroyed objects are equal, because both read as null.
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

/// Destroys the object immediately; all hooks run inside this call. Null and destroyed objects are ignored.
void Destroy(Object* object);
/// Destroys the object at the end of this frame, or of the first frame after `seconds`. Without a delay, component
/// lookups skip the object from now on.
void DestroyLater(Object* object, float seconds = 0);
/// Destroys the assets that no `Ref` holds, and then those that only these assets held. It takes effect at the end of
/// the frame, so an asset that was just created and is not yet stored in a `Ref` is safe.
void UnloadUnusedAssets();

/// Creates a runtime object. If the class has a public `Init`, it is called after construction and may call virtual
/// functions. If the constructor or `Init` throws, the object is destroyed.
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
    Object::LifeOf(object).constructed = true;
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
