/*
 * Decides whether an object is shown, first by the mask bits and then by the limit of its exact
 * value. `TryShow` only raises the counts, so `ClearROVCurCount` must run before each new round.
 */
#include "data/render/RenderObjectVisiableMask.h"

#include <string>

#include "runtime/core/Log.h"

namespace LightQz {

void RenderObjectVisiableMask::SetROVCount(uint32_t rovVal, uint32_t count) {
    if (rovVal == 0) {
        runtime::Log::Warning("RenderObjectVisiableMask.SetROVCount rovVal = 0!");
        return;
    }
    // Creates the entry with a count of 0 if the value had no limit yet.
    s_ROVCount[rovVal].mMaxCount = count;
}

void RenderObjectVisiableMask::DelROVCount(uint32_t rovVal) {
    if (s_ROVCount.erase(rovVal) == 0) {
        runtime::Log::Warning("RenderObjectVisiableMask.DelROVCount rov 不存在，rovVla = " + std::to_string(rovVal));
    }
}

void RenderObjectVisiableMask::ClearROVCurCount() {
    for (auto& [value, data] : s_ROVCount) {
        data.mCurCount = 0;
    }
}

bool RenderObjectVisiableMask::TryShow(uint32_t rovVal) {
    if (rovVal == 0) {
        return true;
    }
    if ((rovVal & s_ROVMask) != 0) {
        return false;
    }
    const auto found = s_ROVCount.find(rovVal);
    // The count rises before the comparison: with a limit of 2, the third call makes it 3 and
    // returns false. Values without a limit are not counted.
    return found == s_ROVCount.end() || ++found->second.mCurCount <= found->second.mMaxCount;
}

}  // namespace LightQz
