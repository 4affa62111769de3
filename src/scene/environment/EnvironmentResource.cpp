/*
 * Passes the bytes of the loaded file to the environment service and remembers whether they were
 * read completely.
 */
#include "scene/environment/EnvironmentResource.h"

#include "runtime/core/Required.h"
#include "scene/environment/EnvironmentSingleton.h"

namespace LightQz {

bool EnvironmentResource::LoadCustom() {
    m_wasRead = HasData() && runtime::Required(EnvironmentSingleton::Inst).Load(*m_Streamdata);
    return m_wasRead;
}

}  // namespace LightQz
