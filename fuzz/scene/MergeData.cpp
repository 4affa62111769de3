// The merge data of a 3D map, followed by building the first objects of each kind.

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "fuzz/scene/FuzzedWorld.h"
#include "runtime/graphics/Mesh.h"
#include "scene/world3d/merge/DynamicMergeManager.h"

using namespace LightQz;

namespace {

// Loads the data, hands it to the merge manager and asks for objects at the indices 0 to 2 through
// three builders. The manager is released before the world goes out of scope.
void BuildFuzzedMergeData(std::span<const uint8_t> bytes) {
    const auto world = FuzzedWorld::ForOneInput();
    const auto data = std::make_shared<MergeDataManager>();
    RuvoStream stream(std::vector(bytes.begin(), bytes.end()), true);
    data->Load_2(stream);

    DynamicMergeManager::Initialization(data);
    const DynamicMergeManager& manager = *DynamicMergeManager::Inst();
    for (int32_t index = 0; index < 3; ++index) {
        // Member pointers send each index through the same check. An index need not exist in the
        // data, so an empty result is passed over.
        for (const auto build : {&DynamicMergeManager::GetObject, &DynamicMergeManager::GetGroupObject,
                                 &DynamicMergeManager::GetFlashObject}) {
            if (const auto merged = (manager.*build)(index, nullptr)) {
                merged->m_mesh->TrianglesToDraw();
            }
        }
        // Together with the outer loop this asks for 3 * 4 = 12 ids, whether or not anything was
        // built.
        for (int32_t kind = 0; kind < 4; ++kind) {
            DynamicMergeManager::GetResourceID({index, true, kind});
        }
    }
    DynamicMergeManager::Release();
}

const FuzzTarget fuzzMergeData("MergeData", &BuildFuzzedMergeData);

}  // namespace
