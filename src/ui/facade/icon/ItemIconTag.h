#pragma once

#include "ui/core/StreamDataBehaviour.h"

namespace luaBridge {

/// Marks the root of an item icon in a template, and stores its kind and size.
class ItemIconTag : public LightQz::StreamDataBehaviour {
public:
    bool IsBaseItem() const { return isBaseItem; }
    int32_t Size() const { return size; }
    /// The largest variable number of the node's binder, or 0.
    int32_t GetMaxBinderId() const;
    static void Describe(runtime::TypeInfo<ItemIconTag>& type);

private:
    bool isBaseItem = false;
    int32_t size = 0;
};

}  // namespace luaBridge
