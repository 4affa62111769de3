/*
 * Describes the clock component to the runtime by name and base, without fields.
 */
#include "ui/core/panel/RealTime.h"

namespace LightQz {

static const runtime::Described<RealTime> describedRealTime;

void RealTime::Describe(runtime::TypeInfo<RealTime>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.RealTime").Base<StreamDataBehaviour>();
}

}  // namespace LightQz
