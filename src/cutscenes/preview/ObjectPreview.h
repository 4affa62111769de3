#pragma once

#include "cutscenes/preview/BaseItemPreview.h"
#include "runtime/core/Value.h"

namespace LightQz {

/// Shows a role: a placeholder at first, and its display object once that has loaded. It creates the display object
/// anew when the role's display id or the cut's world changes.
class ObjectPreview final : public BaseItemPreview {
public:
    /// The display id of a role that has only a placeholder.
    static constexpr int32_t kNoDisplay = -1;

    using BaseItemPreview::BaseItemPreview;

    void InitItem() override;
    void UpDate(float currentTime) override;
    void Destroy() override;
    void SetItemActive(bool isActive, float curTime) override;
    /// Creates the entity anew.
    void CutDisplay();

    ObjectCutSceneData& GetObjItemData() const { return static_cast<ObjectCutSceneData&>(*itemData); }
    int32_t RoleID() const { return GetObjItemData().RoleEditID(); }
    bool IsResLoaded() const { return resourceLoaded; }
    DisplayObjectQz* DisplayObj() const { return _displayObj.Get(); }

private:
    void CreateEntity();
    void OnResourseLoaded(DisplayObjectQz& display, int32_t useID, const runtime::Value& userData);
    void AnalyseChangedKeys();

    DisplayRef _displayObj;
    bool resourceLoaded = false;
    bool curIsInited = false;
    int32_t curDisplyID = 0;
    float mCurTime = 0;
};

}  // namespace LightQz
