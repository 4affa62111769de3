#pragma once

#include <memory>
#include <string>
#include <vector>

#include "objects/display/DisplayObjectQz.h"

namespace LightQz {

class EquipFlashFeature;

/// The display of 3D games. It lets new attachments and suit parts flash, and can take the material of a suit.
class DisplayObject3D final : public DisplayObjectQz {
public:
    using DisplayObjectQz::DisplayObjectQz;

    bool Update(float fTime, float fDTime) override;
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
        std::shared_ptr<Resource> resource;              // The display holds one reference for as long as it is chosen.
        runtime::Ref<runtime::Node> instance = nullptr;  // hidden, between the load and the next update
        bool loading = false;
    };

    void _InitFeatures() override;
    EquipFlashFeature* Flash() const;
    void StartFlash(runtime::Node* node, int32_t position) const;
    void EndFlash(const runtime::Node* node) const;

    void _OnResLoaded(Resource& resource);
    /// Returns whether there was a loaded suit.
    bool ApplyLoadedMaterials();
    void _ChangeMaterial(eBoneName part, runtime::Node& suit);
    void Release(MaterialChange& change);

    std::vector<MaterialChange> m_materialChanges;  // in the order of each slot's first change
};

}  // namespace LightQz
