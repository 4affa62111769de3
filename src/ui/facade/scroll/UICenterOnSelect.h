#pragma once

#include "runtime/math/Vectors.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIPanel;

/// Put on a list item, it scrolls the list until the item is at the centre, but never past the end of the content. A
/// click on the item or Lua triggers it.
class UICenterOnSelect : public StreamDataBehaviour {
public:
    /// Centres the item now, or after `delay`.
    void OnItemSelect();
    void OnClick();
    /// If the object is a scroll view with a spring, stops it where it is. Anything else is ignored.
    static void StopSpring(runtime::Object* object);

    void Update() override;
    static void Describe(runtime::TypeInfo<UICenterOnSelect>& type);

    /// Whether a click selects the item.
    bool isAutoTrigger = true;
    /// Is added to the centred position, along the scroll axis.
    float centerOffset = 0;
    /// In scaled seconds.
    float delay = 0;
    /// The position of the panel that was computed last.
    runtime::Vec3 offset;

private:
    void Calculate();

    runtime::Ref<UIPanel> panel;
    float timer = 0;
    bool startTimer = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UICenterOnSelect>();
