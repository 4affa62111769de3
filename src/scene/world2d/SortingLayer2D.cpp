#include "scene/world2d/SortingLayer2D.h"

#include "runtime/graphics/Renderer.h"

namespace LightQz {

SortingLayer2D::SortingLayer2D(std::string_view name) : m_name(name), m_guid(runtime::SortingLayerNamed(name)) {}

const SortingLayer2D& SortingLayer2D::GetSortingLayer(eSortingLayer layer) {
    static const SortingLayer2D layers[] = {SortingLayer2D("Far Entity"), SortingLayer2D("Terrain"),
                                            SortingLayer2D("Scene Entity"), SortingLayer2D("Default"),
                                            SortingLayer2D("Top Most")};
    return layers[static_cast<int32_t>(SortingLayerConvert::IntToType(static_cast<int32_t>(layer)))];
}

void SortingLayer2D::SetSortingGroup(runtime::SortingGroup& group) const {
    group.sortingLayer = m_guid;
}

}  // namespace LightQz
