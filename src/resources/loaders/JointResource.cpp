/*
 * Wraps the skeleton that the loader parsed in one runtime object, so that it can be handed out as
 * scene content, and destroys that object together with the resource.
 */
#include "resources/loaders/JointResource.h"

namespace LightQz {

void JointResource::OnLoaded(int32_t nUseData) {
    if (!m_asset && IsParsed()) {
        m_asset = runtime::Make<JointAsset>();
        m_asset->joints = m_loader->GetResult();
    }
    Resource::OnLoaded(nUseData);
}

int32_t JointResource::GetBoneNum() const {
    return m_asset && m_asset->joints != nullptr ? m_asset->joints->nBoneNum() : 0;
}

void JointResource::_DestoryRes() {
    runtime::Destroy(m_asset.Get());
    SectionResource::_DestoryRes();
}

}  // namespace LightQz
