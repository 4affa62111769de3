#pragma once

#include <string>
#include <vector>

#include "objects/display/DisplayObjectQz.h"
#include "resources/core/ResourceUse.h"

namespace LightQz {

class EquipFlashFeature;

/// The display of 3D games. It lets new attachments and suit parts flash, and can take the material of a suit.
class DisplayObject3D final : public DisplayObjectQz {
public:
    using DisplayObjectQz::DisplayObjectQz;

    bool Update(double fTime, float fDTime) override;
    void Destroy() override;
    void CloneSelf(DisplayObjectQz& copy, bool trueWorld) override;

    void SetEquipmentFlash(eBoneName part) override;
    void ChangeDisplayMaterial(const std::string& resName, eBoneName part) override;

    void OnObjectAttached(AttachInfo& attachment) override;
    void OnObjectDettached(AttachInfo& attachment) override;
    void OnDisplayAttached(DisplayObjectQz& child, const DisplayObjectInfo& record) override;
    void OnDisplayDettached(const DisplayObjectInfo& record) override;
    void OnEquipmentChanged(runtime::Node* node, int32_t index) override;

private:
    /// The suit whose material was chosen for one slot.
    struct MaterialChange {
        eBoneName part;
        ResourceUse suit;      // It stays loaded for as long as it is chosen.
        bool pending = false;  // The body has not received its material yet.
    };

    void _InitFeatures() override;
    EquipFlashFeature* Flash() const;
    void StartFlash(runtime::Node* node, int32_t position) const;
    void EndFlash(const runtime::Node* node) const;

    /// Returns whether the materials have changed.
    bool ApplyLoadedMaterials();
    /// Returns false if the resource is not a suit or could not be loaded.
    bool ApplyMaterial(MaterialChange& change);
    void _ChangeMaterial(eBoneName part, runtime::Node& suit);

    std::vector<MaterialChange> m_materialChanges;  // in the order of each slot's first change
};

}  // namespace LightQz
