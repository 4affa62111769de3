/*
 * Copies a value between two property references at the moment chosen by `update`. The frame
 * callbacks pass through `UpdateOn`, which lets just the chosen one reach `UpdateTarget`, where
 * `direction` decides which end is written.
 */
#include "ui/core/binding/PropertyBinding.h"

namespace LightQz {

static const runtime::Described<PropertyBinding> describedPropertyBinding;

void PropertyBinding::Start() {
    UpdateTarget();
    // The first copy happens whatever `update` says. A binding for the start alone then has no
    // more work and switches itself off.
    if (update == UIEnum::eUpdateCondition::eOnStart) {
        SetEnabled(false);
    }
}

void PropertyBinding::UpdateOn(UIEnum::eUpdateCondition moment) {
    if (update == moment) {
        UpdateTarget();
    }
}

void PropertyBinding::UpdateTarget() {
    if (!source.isValid() || !target.isValid()) {
        return;
    }
    if (direction == UIEnum::ePropertyBindingDirection::eSourceUpdatesTarget) {
        target.Set(source.Get());
    } else if (direction == UIEnum::ePropertyBindingDirection::eTargetUpdatesSource) {
        source.Set(target.Get());
    } else if (&source.GetPropertyType() == &target.GetPropertyType()) {
        // With no last value yet, the source wins. Later the end that differs from the last value
        // is copied to the other: with 5 remembered, a source of 5 and a target of 8, the source
        // receives 8.
        if (runtime::Value value = source.Get(); mLastValue.IsNone() || value != mLastValue) {
            mLastValue = std::move(value);
            target.Set(mLastValue);
        } else if (value = target.Get(); value != mLastValue) {
            mLastValue = std::move(value);
            source.Set(mLastValue);
        }
    }
}

void PropertyBinding::Describe(runtime::TypeInfo<PropertyBinding>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.PropertyBinding")
        .Base<StreamDataBehaviour>()
        .Field("source", &PropertyBinding::source)
        .Field("target", &PropertyBinding::target)
        .Field("direction", &PropertyBinding::direction)
        .Field("update", &PropertyBinding::update)
        .Field("editMode", &PropertyBinding::editMode)
        .Message("UpdateTarget", &PropertyBinding::UpdateTarget);
}

}  // namespace LightQz
