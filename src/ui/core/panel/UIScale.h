#pragma once

#include <memory>
#include <vector>

namespace LightQz {

/// One step of a UIScale: how a widget that is attached to the world looks at one absolute size.
class LQzAttachFontInfo {
public:
    /// Interpolates font size and distance between two steps. The integer size and `bShow` are those of `previous`.
    static void Lerp(const LQzAttachFontInfo& previous, const LQzAttachFontInfo& next, LQzAttachFontInfo& result,
                     float size);

    float fAbsSize = 0;
    float fFontSize = 0;
    /// The font size to set on a label. At 0 or below, the label keeps its size.
    int iFontSize = -1;
    /// The height above the anchor, in units of the font size.
    float fDis = 0;
    /// Whether sizes between this step and the next are interpolated.
    bool bLinear = true;
    bool bShow = true;
};

/// The size steps of a widget that scales with its distance from the camera. The widget owns it and asks it for the
/// step of the current size.
class UIScale {
public:
    /// Steps must be added in ascending order of `fAbsSize`.
    void AddFontInfo(std::shared_ptr<LQzAttachFontInfo> info);
    void RemoveFontInfo(const std::shared_ptr<LQzAttachFontInfo>& info);
    void ClearFontInfo() { m_vFontInfo.clear(); }
    /// Returns the step for a size, or null if there are no steps. The result is valid until the next call.
    const LQzAttachFontInfo* UpdateAbsSize(float size);

private:
    std::vector<std::shared_ptr<LQzAttachFontInfo>> m_vFontInfo;
    LQzAttachFontInfo m_tempInfo;
};

}  // namespace LightQz
