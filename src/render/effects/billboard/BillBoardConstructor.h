#pragma once

#include "resources/loaders/templates/ReflectionConstructor.h"

namespace LightQz {

/// Creates the `BillBoardBehaviour` of a template and gives it the stored axis.
class BillBoardConstructor final : public ISpecialScriptConstructor {
public:
    bool LoadData(RuvoStream& stream) override;
    /// Returns null if the script is of another type. Throws ApplicationError for an unknown axis.
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;

    int32_t nRotAxis = -1;
};

}  // namespace LightQz
