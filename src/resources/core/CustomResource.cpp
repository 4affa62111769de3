#include "resources/core/CustomResource.h"

#include "runtime/core/Log.h"

namespace LightQz {

void CustomResource::OnLoaded(int32_t nUseData) {
    Resource::OnLoaded(nUseData);
    m_bIsLoaded = true;
}

void CustomResource::_DestoryRes() {
    runtime::Log::Information("_DestoryRes ");
}

}  // namespace LightQz
