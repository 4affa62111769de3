/*
 * Cuts a shader source once, at construction, so that ApplyTexs only has to join the pieces with
 * format words between them.
 */
#include "data/shader/ShaderString.h"

#include <algorithm>

#include "kernel/core/LDebug.h"
#include "runtime/core/Text.h"

namespace LightQz {

ShaderString::ShaderString(std::string str, std::vector<int32_t> vTexs)
    : m_strOrgString(std::move(str)), m_vTexsPos(std::move(vTexs)) {
    // The offsets count UTF-16 units, so cutting the UTF-8 bytes directly would go wrong after a
    // non-ASCII character.
    const std::u16string text = runtime::text::ToUtf16(m_strOrgString);
    const auto length = static_cast<int32_t>(text.size());
    int32_t begin = 0;
    const auto cutAt = [&](int32_t end) {
        // Clamping keeps the pieces in order and makes -1 an empty piece: offsets 5, -1, 9 in 12
        // characters give [0,5), [5,5), [5,9), [9,12).
        end = std::clamp(end, begin, length);
        m_strSplitOrgString.push_back(runtime::text::ToUtf8(std::u16string_view(text).substr(begin, end - begin)));
        begin = end;
    };
    for (const int32_t position : m_vTexsPos) {
        cutAt(position);
    }
    cutAt(length);
}

std::optional<std::string> ShaderString::ApplyTexs(std::span<const uint32_t> vTexs) const {
    if (vTexs.size() != m_vTexsPos.size()) {
        LDebug::Error("错误传入的纹理参数个数和当前shader需求的个数不一致！");
        return {};
    }
    std::string text;
    for (std::size_t i = 0; i < m_vTexsPos.size(); ++i) {
        text += m_strSplitOrgString[i];
        if (m_vTexsPos[i] != -1) {
            text += i == 1 ? " dxt1 , " : i == 2 ? " dxt5 , " : "";
        }
    }
    return text + m_strSplitOrgString.back();
}

}  // namespace LightQz
