#pragma once

#include <optional>
#include <vector>

#include "cutscenes/preview/KeyPreview.h"

namespace LightQz {

struct CutSceneEquipKeyData;

/// Shows the suit parts and attachments that the role has at a time. The equipment keys divide the cut into sections,
/// and moving to another section changes only what differs.
class EquipKeyPreview final : public KeyPreview {
public:
    using KeyPreview::KeyPreview;

    eCutScenePreviewKeyType PreviewKeyType() const override { return eCutScenePreviewKeyType::eEquKeyPreview; }
    void MainpulateKey(float currentTime) override;
    /// Builds the sections and takes off all attachments.
    void AnalyseKeyData() override;
    void DestroyData() override { mSections.clear(); }

private:
    struct Section {
        float startTime = 0;
        std::vector<int32_t> changePartID;              // by suit-part slot, from `ePart_body`
        std::vector<std::vector<int32_t>> attachResID;  // by bone slot
        std::vector<int32_t> attachDisID;               // by bone slot; 0 means none
    };

    Section GetInitEquip() const;
    void Apply(const CutSceneEquipKeyData& entry, Section& section) const;
    std::size_t FindCurTimeIdx(float time) const;
    void Show(const Section& section);

    std::vector<Section> mSections;  // The first is the starting equipment, and one follows for each key.
    Section mShown;
    std::optional<std::size_t> preTimePos;
};

}  // namespace LightQz
