#include "render/effects/billboard/BillBoardConstructor.h"

#include "data/stream/RuvoStream.h"
#include "render/effects/billboard/BillBoardBehaviour.h"
#include "resources/loaders/templates/OutterScriptHelper.h"

namespace LightQz {

static const OutterScriptHelper::Entry<BillBoardConstructor> kBillBoardEntry(
    ResourceToken::FLAG_SCENENODE_BILLBOARD_TOKEN);

bool BillBoardConstructor::LoadData(RuvoStream& stream) {
    nRotAxis = stream.ReadInt();
    return true;
}

runtime::Object* BillBoardConstructor::Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                                   const InstantiatedObjects& master) {
    auto* billboard = dynamic_cast<BillBoardBehaviour*>(ISpecialScriptConstructor::Instantiate(node, layer, master));
    if (billboard != nullptr) {
        billboard->m_uRotAxis = BillBoardAxisType::IntToType(nRotAxis);
    }
    return billboard;
}

}  // namespace LightQz
