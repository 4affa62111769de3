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

    bool updateTable = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenWidth>();
