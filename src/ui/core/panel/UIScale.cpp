#include "ui/core/panel/UIScale.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Errors.h"

namespace LightQz {

void LQzAttachFontInfo::Lerp(const LQzAttachFontInfo& previous, const LQzAttachFontInfo& next,
                             LQzAttachFontInfo& result, float size) {
    const float t = (size - previous.fAbsSize) / (next.fAbsSize - previous.fAbsSize);
    result.fAbsSize = size;
    result.fFontSize = std::lerp(previous.fFontSize, next.fFontSize, t);
    result.fDis = std::lerp(previous.fDis, next.fDis, t);
    result.iFontSize = previous.iFontSize;
    result.bShow = previous.bShow;
}

void UIScale::AddFontInfo(std::shared_ptr<LQzAttachFontInfo> info) {
    if (info == nullptr) {
        throw runtime::NullReferenceError();
    }
    m_vFontInfo.push_back(std::move(info));
}

void UIScale::RemoveFontInfo(const std::shared_ptr<LQzAttachFontInfo>& info) {
    if (const auto found = std::ranges::find(m_vFontInfo, info); found != m_vFontInfo.end()) {
        m_vFontInfo.erase(found);
    }
}

const LQzAttachFontInfo* UIScale::UpdateAbsSize(float size) {
    if (m_vFontInfo.empty()) {
        return nullptr;
    }
    if (size >= m_vFontInfo.back()->fAbsSize) {
        return m_vFontInfo.back().get();
    }
    if (size <= m_vFontInfo.front()->fAbsSize) {
        return m_vFontInfo.front().get();
    }
    for (std::size_t i = 0; i + 1 < m_vFontInfo.size(); ++i) {
        const LQzAttachFontInfo& step = *m_vFontInfo[i];
        const LQzAttachFontInfo& next = *m_vFontInfo[i + 1];
        if (size <= next.fAbsSize) {
            if (!step.bLinear) {
                return &step;
            }
            LQzAttachFontInfo::Lerp(step, next, m_tempInfo, size);
            return &m_tempInfo;
        }
    }
    return nullptr;  // The size is NaN.
}

}  // namespace LightQz
