#pragma once

#include "cutscenes/CutSceneUI.h"
#include "cutscenes/data/CutSceneItemData.h"
#include "cutscenes/items/CutSceneItem.h"

namespace LightQz {

struct CutSceneContext;

/// Shows one UI template during its time window, and reports it to the UI callbacks of the play context.
class UIItem final : public CutSceneItem {
public:
    using CutSceneItem::CutSceneItem;

    void Destroy() override;
    runtime::Node* ItemSceneNode() const override { return mPanel.Node(); }

private:
    void Start(float time) override;
    void onUIResourceLoaded();
    const UICutSceneData& Data() const { return static_cast<const UICutSceneData&>(ItemData()); }

    CutScenePanel mPanel;
    std::shared_ptr<const CutSceneContext> mContext;  // Set from the start until the panel's end has been reported.
};

}  // namespace LightQz
