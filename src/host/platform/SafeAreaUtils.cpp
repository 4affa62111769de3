#include "host/platform/SafeAreaUtils.h"

#include "host/platform/PhoneInterface.h"
#include "host/util/CLog.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Device.h"

namespace ZUroz {

runtime::Rect SafeAreaUtils::Get() {
    using runtime::Screen, runtime::ToFixed;
    const runtime::Rect area{0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
    if (!isInit) {
        isInit = true;
        notchHeight = static_cast<float>(PhoneInterface::GetScreenAdapationHeight());
        CLog::InfoU("notchHeight：" + runtime::ToText(notchHeight));
        CLog::InfoU("safeArea：(x:" + ToFixed(area.x, 2) + ", y:" + ToFixed(area.y, 2) +
                    ", width:" + ToFixed(area.width, 2) + ", height:" + ToFixed(area.height, 2) + ")");
    }
    return area;
}

void SafeAreaUtils::SetNotchHeight(float newHeight) {
    notchHeight = newHeight;
    if (OnNotchChanged) {
        OnNotchChanged();
    }
}

float SafeAreaUtils::LiuHaiWidthRate() {
    return Get().x / static_cast<float>(runtime::Screen::Width());
}

void SafeAreaUtils::Reset() {
    isInit = false;
    notchHeight = 0;
    OnNotchChanged = nullptr;
}

}  // namespace ZUroz
