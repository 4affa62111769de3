/*
 * Overrides how a stream is set, so that `IsLoaded`, which tests only the held stream, stays true
 * after a load has ended.
 */
#include "resources/core/CustomResource.h"

#include <utility>

#include "data/stream/RuvoStream.h"
#include "runtime/core/Log.h"

namespace LightQz {

void CustomResource::SetStream(std::shared_ptr<RuvoStream> stream) {
    if (stream != nullptr) {
        Resource::SetStream(std::move(stream));
    } else if (m_Streamdata != nullptr) {
        m_Streamdata->Seek(0);
    }
}

void CustomResource::_DestoryRes() {
    runtime::Log::Information("_DestoryRes ");
}

}  // namespace LightQz
