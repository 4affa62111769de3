#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace LightQz {

class UIWidget;

/// Changes the height of its node's widget, in whole pixels.
class TweenHeight : public ValueTween<TweenHeight, int32_t> {
public:
    TweenHeight() : ValueTween(100) {}
    static TweenHeight* Begin(UIWidget& widget, float duration, int32_t target);
    int32_t value();
    void Setvalue(int32_t value);
    static void Describe(runtime::TypeInfo<TweenHeight>& type);

    /// Lays out the table above the node after every step. It is cleared if there is no table.
    bool updateTable = false;

protected:
    void OnUpdate(float factor, bool isFinished) override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenHeight>();
