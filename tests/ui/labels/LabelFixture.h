/*
 * Supplies label tests with labels of known size, font and origin, and with a widget's geometry
 * after a forced refill.
 */
#pragma once

#include <gmock/gmock.h>

#include "tests/support/FixedFont.h"
#include "tests/support/UIFixture.h"
#include "ui/text/UILabel.h"
#include "ui/text/WgtText.h"
#include "ui/text/special/UILabelExt.h"

/// Makes labels of 100 by 60 pixels with the fixed font, whose origin is their top left corner.
class LabelFixture : public UIFixture {
protected:
    ~LabelFixture() override { LightQz::WgtText::Reset(); }

    template <class Label = LightQz::UILabel>
    Label* AddLabel(std::string_view text, runtime::Node* parent = nullptr) {
        Label* label = Add<Label>(parent);
        label->SetrawPivot(LightQz::UIEnum::ePivot::eTopLeft);
        label->SetDimensions(100, 60);
        label->SetbitmapFont(font);
        label->SetfontSize(20);
        label->Settext(text);
        return label;
    }
    // Marking the widget first makes the next frame rebuild it even if no property was set. The
    // result refers to the widget's own geometry, so a reference that a test keeps also shows
    // later fills.
    const LightQz::UIGeometry& Filled(LightQz::UIWidget* widget) {
        widget->MarkAsChanged();
        Frames();
        return widget->geometry;
    }

    LightQz::UIFont* const font = MakeFixedFont();
};
