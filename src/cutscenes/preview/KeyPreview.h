#pragma once

#include "cutscenes/data/CutSceneItemBaseData.h"
#include "objects/registry/DisplayRef.h"

namespace runtime {
class Node;
}

namespace LightQz {

class CutSceneRoleManager;

/// Shows one key track of an item at any time, without playing the keys before it. The item's preview owns it and sets
/// its targets.
class KeyPreview {
public:
    KeyPreview(CutSceneItemBaseData& item, CutSceneData& cut) : itemData(item), csData(cut) {}
    virtual ~KeyPreview() = default;
    KeyPreview(const KeyPreview&) = delete;
    KeyPreview& operator=(const KeyPreview&) = delete;

    virtual eCutScenePreviewKeyType PreviewKeyType() const = 0;
    /// Shows the state at this time of the cut.
    virtual void MainpulateKey(float currentTime) = 0;
    /// Called when the item's entity or its keys have changed.
    virtual void AnalyseKeyData() {}
    /// Destroys what the key preview has created.
    virtual void DestroyData() {}

    /// The last key of the type that is not after the time, or null.
    const CutSceneKeyBase* FindByKeyTime(float time, eCutSceneKeyType type) const;

    DisplayObjectQz* DisplayObject() const { return targetDisObj.Get(); }
    void SetDisplayObject(DisplayObjectQz* display) { targetDisObj = display; }
    runtime::Node* InnerObject() const;
    void SetInnerObject(runtime::Node* node);
    void SetRoleManager(CutSceneRoleManager* roles) { roleManager = roles; }

protected:
    /// The key that governs the time: the last one that is not after it, or else the first. Null without keys.
    const CutSceneKeyBase* NearestKey(float time, eCutSceneKeyType type) const;

    CutSceneItemBaseData& itemData;
    CutSceneData& csData;
    CutSceneRoleManager* roleManager = nullptr;

private:
    DisplayRef targetDisObj;
    runtime::Ref<runtime::Node> targetObj;
};

// These three show the first key before its time. During a camera clip they show the pose with which the clip begins.

class PosKeyPreview final : public KeyPreview {
public:
    using KeyPreview::KeyPreview;

    eCutScenePreviewKeyType PreviewKeyType() const override { return eCutScenePreviewKeyType::ePosKeyPreview; }
    void MainpulateKey(float currentTime) override;
};

class RotKeyPreview final : public KeyPreview {
public:
    using KeyPreview::KeyPreview;

    eCutScenePreviewKeyType PreviewKeyType() const override { return eCutScenePreviewKeyType::eRotKeyPreview; }
    void MainpulateKey(float currentTime) override;
};

class ScaleKeyPreview final : public KeyPreview {
public:
    using KeyPreview::KeyPreview;

    eCutScenePreviewKeyType PreviewKeyType() const override { return eCutScenePreviewKeyType::eScaKeyPreview; }
    void MainpulateKey(float currentTime) override;
};

}  // namespace LightQz
