/*
 * Builds the mesh from the parsed section before the base call, so that `IsLoaded` already sees it
 * by then.
 */
#include "resources/loaders/MeshResource.h"

namespace LightQz {

void MeshResource::OnLoaded(int32_t nUseData) {
    if (IsParsed()) {
        m_loader->FinishProcess();
        m_mesh = m_loader->GetResult();
    }
    Resource::OnLoaded(nUseData);
}

runtime::Object* MeshResource::InstantiateSceneNode(eCullLayerDefine layer) {
    Resource::InstantiateSceneNode(layer);
    return m_mesh.Get();
}

}  // namespace LightQz
