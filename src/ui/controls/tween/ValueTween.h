#pragma once

#include <type_traits>

#include "runtime/core/Numbers.h"
#include "ui/controls/tween/UITweener.h"

namespace LightQz {

/// Base of the tweens that interpolate one value between `from` and `to`. `Self` is the subclass, which reads and
/// writes the value with `value()` and `Setvalue()`. Without a target on the node, writing does nothing.
template <class Self, class T>
class ValueTween : public UITweener {
public:
    void SetStartToCurrentValue() override { from = self().value(); }
    void SetEndToCurrentValue() override { to = self().value(); }
    void SetCurrentValueToStart() { self().Setvalue(from); }
    void SetCurrentValueToEnd() { self().Setvalue(to); }

    T from, to;

protected:
    explicit ValueTween(T initial) : from(initial), to(initial) {}

    void OnUpdate(float factor, bool /*isFinished*/) override { self().Setvalue(ValueAt(factor)); }
    T ValueAt(float factor) const {
        if constexpr (std::is_integral_v<T>) {
            return runtime::RoundToInt(from * (1 - factor) + to * factor);
        } else {
            return from * (1 - factor) + to * factor;
        }
    }
    /// Aims a tween that `UITweener::Begin` returned from the current value at `target`. It passes null through.
    static Self* AimAt(Self* tween, T target) {
        if (ValueTween* base = tween) {
            base->from = tween->value();
            base->to = target;
            base->FinishIfInstant();
        }
        return tween;
    }
    static runtime::TypeInfo<Self>& DescribeEnds(runtime::TypeInfo<Self>& type) {
        return type.template Base<UITweener>()
            .Field("from", &ValueTween::from)
            .Field("to", &ValueTween::to)
            .Message("SetCurrentValueToStart", &ValueTween::SetCurrentValueToStart)
            .Message("SetCurrentValueToEnd", &ValueTween::SetCurrentValueToEnd);
    }

private:
    Self& self() { return static_cast<Self&>(*this); }
};

}  // namespace LightQz
