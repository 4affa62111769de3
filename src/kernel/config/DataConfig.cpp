#include "kernel/config/DataConfig.h"

namespace LightQz {

void DataConfig::SwitchDynamicResDownLoadUrl(std::size_t servers) {
    const int32_t next = s_nCurUseHttpUrl + 1;
    s_nCurUseHttpUrl = next < static_cast<int32_t>(servers) ? next : 0;
}

}  // namespace LightQz
