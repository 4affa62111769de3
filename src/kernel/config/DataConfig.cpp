#include "kernel/config/DataConfig.h"

#include "kernel/config/GlobalConfigIP.h"

namespace LightQz {

void DataConfig::SwitchDynamicResDownLoadUrl() {
    const int32_t next = s_nCurUseHttpUrl + 1;
    s_nCurUseHttpUrl = next < static_cast<int32_t>(GlobalConfigIP::s_vIPAddress.size()) ? next : 0;
}

}  // namespace LightQz
