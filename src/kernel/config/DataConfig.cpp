#include "kernel/config/DataConfig.h"

#include "kernel/config/GlobalConfigIP.h"

namespace LightQz {

void DataConfig::SwitchDynamicResDownLoadUrl() {
    ++s_nCurUseHttpUrl;
    if (s_nCurUseHttpUrl >= static_cast<int32_t>(GlobalConfigIP::s_vIPAddress.size())) {
        s_nCurUseHttpUrl = 0;
    }
}

}  // namespace LightQz
