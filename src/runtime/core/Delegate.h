#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "runtime/core/Object.h"

namespace runtime {

template <class Signature>
class Delegate;

namespace detail {
template <auto Method>
struct MethodOf;
template <class Class, class Result, class... Arguments, Result (Class::*Method)(Arguments...)>
struct MethodOf<Method> {
    using Target = Class;
};
template <class Class, class Result, class... Arguments, Result (Class::*Method)(Arguments...) const>
struct MethodOf<Method> {
    using Target = const Class;
};
}  // namespace detail

/// A member function bound to a target object. `Bind` returns it, and it converts to a Delegate.
template <auto Method>
struct Bound {
    typename detail::MethodOf<Method>::Target* target;
    Object* guard;  // the target, when it is a runtime object
};

/// Binds a member function to its target: `Bind<&Door::Open>(door)`. Use it for every delegate that is compared,
/// removed, or may outlive its target.
template <auto Method, class Target>
Bound<Method> Bind(Target* target) {
    if constexpr (std::is_base_of_v<Object, Target>) {
        return {target, const_cast<std::remove_const_t<Target>*>(target)};
    } else {
        return {target, nullptr};
    }
}

/// A member function bound to a target whose ownership the delegates share. They treat the target as destroyed once
/// `lifetime` is destroyed.
template <auto Method>
struct SharedBound {
    std::shared_ptr<typename detail::MethodOf<Method>::Target> target;
    Ref<Object> lifetime;
};

/// A callback made of a target and a member function. Delegates are hashable, and equal when both parts are the same.
/// If the target is a runtime object and has been destroyed, a call does nothing and returns a default value. Any other
/// target must remove its delegates before it is destroyed. A delegate can also wrap a function object; it is then
/// equal only to its own copies.
template <class Result, class... Arguments>
class Delegate<Result(Arguments...)> {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}

    template <auto Method>
    Delegate(Bound<Method> bound)
        : guard_(bound.guard),
          target_(const_cast<void*>(static_cast<const void*>(bound.target))),
          call_(&CallMethod<Method>) {
        if (bound.target == nullptr) {
            throw NullReferenceError("A delegate needs a target!");
        }
    }

    template <auto Method>
    Delegate(SharedBound<Method> kept)
        : guard_(std::move(kept.lifetime)),
          owned_(std::move(kept.target)),
          target_(owned_.get()),
          call_(&CallMethod<Method>) {}

    Delegate(Result (*function)(Arguments...)) {
        if (function != nullptr) {
            target_ = reinterpret_cast<void*>(function);
            call_ = &CallFunction;
        }
    }

    /// A lambda without captures is a plain function.
    template <class Function>
    requires(std::is_class_v<std::remove_cvref_t<Function>>&& std::is_convertible_v<Function, Result (*)(Arguments...)>)
        Delegate(Function&& function)
        : Delegate(static_cast<Result (*)(Arguments...)>(function)) {}

    /// A plain function must have exactly the delegate's signature, so that its delegates are equal.
    template <class Function>
    requires(!std::is_same_v<std::remove_cvref_t<Function>, Delegate> && !std::is_pointer_v<std::decay_t<Function>> &&
             !std::is_convertible_v<Function, Result (*)(Arguments...)> &&
             std::is_invocable_r_v<Result, std::remove_cvref_t<Function>&, Arguments...>) Delegate(Function&& function)
        : owned_(std::make_shared<std::remove_cvref_t<Function>>(std::forward<Function>(function))),
          target_(owned_.get()),
          call_(&CallOwned<std::remove_cvref_t<Function>>) {}

    /// Calling an empty delegate throws. Calling one whose target has been destroyed does nothing.
    Result operator()(Arguments... arguments) const { return call_(*this, std::forward<Arguments>(arguments)...); }

    /// Whether the delegate is set and its target still exists.
    explicit operator bool() const { return call_ != &CallNothing && !TargetGone(); }
    bool TargetGone() const { return guard_.WasSet() && !guard_; }
    const void* Target() const { return target_; }

    friend bool operator==(const Delegate& a, const Delegate& b) {
        return a.target_ == b.target_ && a.call_ == b.call_;
    }
    std::size_t Hash() const {
        return std::hash<const void*>()(target_) * 31 + std::hash<void*>()(reinterpret_cast<void*>(call_));
    }

private:
    using Call = Result (*)(const Delegate&, Arguments...);

    template <auto Method>
    static Result CallMethod(const Delegate& self, Arguments... arguments) {
        using Target = typename detail::MethodOf<Method>::Target;
        if (self.TargetGone()) [[unlikely]] {
            return Result();
        }
        return (static_cast<Target*>(self.target_)->*Method)(std::forward<Arguments>(arguments)...);
    }
    static Result CallFunction(const Delegate& self, Arguments... arguments) {
        return reinterpret_cast<Result (*)(Arguments...)>(self.target_)(std::forward<Arguments>(arguments)...);
    }
    template <class Function>
    static Result CallOwned(const Delegate& self, Arguments... arguments) {
        const std::shared_ptr<void> running = self.owned_;  // the function may reset the delegate that owns it
        return (*static_cast<Function*>(self.target_))(std::forward<Arguments>(arguments)...);
    }
    static Result CallNothing(const Delegate&, Arguments...) {
        throw NullReferenceError("An empty delegate was called!");
    }

    Ref<Object> guard_;
    std::shared_ptr<void> owned_;
    void* target_ = nullptr;
    Call call_ = &CallNothing;
};

/// A list of delegates that are called in order. It may be modified during a call: removed delegates are no longer
/// called, and added ones are first called the next time.
template <class Signature>
class DelegateList;

template <class... Arguments>
class DelegateList<void(Arguments...)> {
public:
    using Item = Delegate<void(Arguments...)>;

    void Add(Item item) { items_.push_back(std::move(item)); }
    /// Removes the last delegate that equals `item`, if there is one.
    void Remove(const Item& item) {
        for (std::size_t i = items_.size(); i-- > 0;) {
            if (items_[i] == item) {
                items_[i] = Item();
                break;
            }
        }
        Compact();
    }
    void Clear() {
        for (Item& item : items_) {
            item = Item();
        }
        Compact();
    }
    bool Empty() const {
        for (const Item& item : items_) {
            if (item) {
                return false;
            }
        }
        return true;
    }

    void operator()(Arguments... arguments) {
        Each([&](const Item& item) { item(arguments...); });
    }
    /// Passes each delegate to `call`. This lets the caller catch the exception of one delegate and continue with the
    /// next.
    template <class Call>
    void Each(Call call) {
        struct Depth {
            explicit Depth(DelegateList& list) : list(list) { ++list.depth_; }
            ~Depth() {
                --list.depth_;
                list.Compact();
            }
            DelegateList& list;
        } depth(*this);
        for (std::size_t i = 0, count = items_.size(); i < count; ++i) {
            if (Item item = items_[i]) {  // a copy, because the call may reallocate the list or remove the item
                call(item);
            }
        }
    }

private:
    void Compact() {
        if (depth_ == 0) {
            std::erase_if(items_, [](const Item& item) { return !item; });
        }
    }

    std::vector<Item> items_;
    int depth_ = 0;
};

}  // namespace runtime

template <class Signature>
struct std::hash<runtime::Delegate<Signature>> {
    std::size_t operator()(const runtime::Delegate<Signature>& delegate) const { return delegate.Hash(); }
};
