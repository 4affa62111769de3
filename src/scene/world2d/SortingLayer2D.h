#pragma once

#include <cstdint>
#include <string_view>

#include "objects/engine/ObjectTypes.h"

namespace runtime {
class SortingGroup;
}

namespace LightQz {

/// The sorting layer of the runtime that stands for an `eSortingLayer`.
class SortingLayer2D {
public:
    /// A value outside the enumeration gives the default layer.
    static const SortingLayer2D& GetSortingLayer(eSortingLayer layer);

    /// Puts the group on this layer.
    void SetSortingGroup(runtime::SortingGroup& group) const;

    const std::string_view m_name;
    const int32_t m_guid;  // The runtime's number of the layer.

private:
    explicit SortingLayer2D(std::string_view name);
};

}  // namespace LightQz
