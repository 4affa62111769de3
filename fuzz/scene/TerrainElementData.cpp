// The table of terrain elements: in its text form if the first byte is odd, else in its binary form. The definitions
// with the ids 0 to 3 are then written again and their shapes are tested against a circle.

#include "components/collision/shapes/ColliderShapes.h"
#include "data/stream/ElementRuvoText.h"
#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "scene/environment/terrain/TerrainElementResource.h"

static const FuzzTarget terrainElementDataTarget("TerrainElementData", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    if (bytes.empty()) {
        return;
    }
    TerrainElementResource table(std::make_shared<ResInfo>());
    ElementRuvoText text;
    if ((bytes[0] & 1) != 0) {
        text.SetText(std::string(bytes.begin() + 1, bytes.end()));
        table.ReadFromeTxt(text);
    } else {
        RuvoStream stream(MemoryBuffer({bytes.begin() + 1, bytes.end()}), true);
        table.ReadFromStream(stream);
    }
    for (int32_t id = 0; id < 4; ++id) {
        if (const auto definition = table.GetTerrainElementData(id)) {
            definition->SaveToTxt(text);
            if (const auto shape = ColliderShapeBase::CreateColliderShape(*definition->m_ColliderParam->Clone())) {
                shape->CoverOnCircle(ColliderShapeCircle({1, 2}, 3));
            }
        }
    }
});
