#pragma once

#include "runtime/math/Shapes.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Marks the root node of a list item. The list widgets add it to an item whose template has none.
class MyUIGridItem : public StreamDataBehaviour {
public:
    virtual void SetData(const runtime::Value& /*data*/) {}
    /// The box around the item's widgets, in the item's space.
    virtual runtime::Bounds GetBounds(bool considerInactive);
    /// Called when a list reuses or pools the item.
    virtual void Clear() {}
    static void Describe(runtime::TypeInfo<MyUIGridItem>& type);

    /// The handle of the item's UI instance.
    int32_t findId = 0;
    /// The item's position in its list, from 0.
    int32_t sortIndex = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyUIGridItem>();
