#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace LightQz {

class UIWidget;

/// Changes the width of its node's widget, in whole pixels.
class TweenWidth : public ValueTween<TweenWidth, int32_t> {
public:
    TweenWidth() : ValueTween(100) {}
    static TweenWidth* Begin(UIWidget& widget, float duration, int32_t target);
    int32_t value();
    void Setvalue(int32_t value);
    static void Describe(runtime::TypeInfo<TweenWidth>& type);

    /// Lays out the table above the node after every step. It is cleared if there is no table.
    bool updateTable = false;

protected:
    void OnUpdate(float factor, bool isFinished) override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenWidth>();
