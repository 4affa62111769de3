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

    bool updateTable = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenHeight>();
