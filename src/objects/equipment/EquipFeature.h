#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "objects/display/features/Feature.h"
#include "objects/engine/BoneName.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/Delegate.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Material;
}

namespace LightQz {

class Resource;
class SceneNodeOption;

/// Called when a new part is shown, with the node that shows it. The plain feature passes the slot as the index; see
/// `MergeEquipFeature` for the other values.
using OnEquipChanged = runtime::Delegate<void(runtime::Node*, int32_t)>;

/// Dresses a display. The body has one child node for each of the five suit parts, and a change gives that node the
/// mesh and the material of the same part of another model. Each frame issues at most one load and shows at most one
/// loaded part. A request for a slot that is not a suit part changes nothing.
class EquipFeature : public Feature {
public:
    static constexpr int32_t kParts =
        EquipmentConfig::s_max_equipment_part_index - EquipmentConfig::s_min_equipment_part_index;
    /// Indexed by `eBoneName`.
    using LoadingResources = std::array<std::shared_ptr<Resource>, EquipmentConfig::s_max_equipment_part_index>;
    /// Each resource with the number of times that the feature uses it.
    using LoadedResources = std::vector<std::pair<std::shared_ptr<Resource>, int32_t>>;

    using Feature::Feature;

    bool InitSelf() override;
    /// Finds the body's parts, and starts the row's default suit and the changes that were queued.
    void OnDisplayBaseInited() override;
    void Update(double fTime, float fDTime) override;
    /// Forgets the old body. Changes that are under way go to the new one.
    bool ResetFeatureBegin(int32_t nNewDisplayID) override;
    /// A body that does not get its own parts back at once is kept out of the cache of dead objects.
    void Destroy() override;
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    // These return false if they remove the part, or if the change has to wait for the body.
    /// An empty name or "0" removes the part.
    bool ChangeEquipment(const std::string& name, eBoneName part, OnEquipChanged onChanged);
    /// The id 0 removes the part.
    bool ChangeEquipment_Engine(int32_t resID, eBoneName part, OnEquipChanged onChanged);
    /// Puts the body's own part back. Before the body is ready, it only drops the change that waits, and returns false.
    bool RemoveEquipment(eBoneName part);
    void RemoveAllEquipment();
    /// Puts on the parts that the other feature has shown. Null is ignored.
    void PostChangePartForCopy(const EquipFeature* other);

    // These wait for the new part while the body or a change of the slot is under way.
    void ChangeEquipMaterial(eBoneName part, runtime::Material* material);
    /// Sets the colours through which the part cycles.
    void ChangeEquipColor(eBoneName part, int32_t count, runtime::Color color1, runtime::Color color2,
                          runtime::Color color3);

    /// Whether the body is ready and every change has been issued. Parts may still be loading.
    bool ChangeOver();
    /// Whether the body is ready and no change is waiting or loading.
    bool SuitChanged() const;
    /// The resource id of the suit that the slot shows, or is changing to. 0 if the slot was never changed.
    int32_t GetSuitID(eBoneName part) const;
    /// The unique number of the last request to change or remove the part, also if that changed nothing.
    uint32_t LastRequest(eBoneName part) const;
    /// The body's node of the part, or null.
    runtime::Node* GetEquipmentObject(eBoneName part) const;
    LoadingResources GetLoadingRes() const;
    LoadedResources GetLoadedRes() const;
    /// The resource ids of the changes that have not been issued.
    std::vector<int32_t> GetPartResIDs() const;

protected:
    /// The state of one suit part.
    struct Part {
        /// Whether a new part has been requested and can be shown soon.
        bool IsChanging() const;

        eBoneName slot = eBoneName::ePart_body;
        std::optional<int32_t> request;     // the resource id that waits for the body and then to be issued
        float waitingTime = 0;              // the seconds until the request is issued
        std::shared_ptr<Resource> loading;  // It is one of `m_uses`.
        OnEquipChanged onChanged;
        bool changed = false;       // A change has been requested since the body became ready.
        bool wearsForeign = false;  // The body's node shows a part of another model.
        int32_t shownResID = 0;     // of the suit that was shown last
        uint32_t lastRequest = 0;   // its number

        // These wait for the next part that is shown.
        runtime::Ref<runtime::Material> material;
        int32_t colorCount = 0;
        std::array<runtime::Color, 3> colors;
    };

    /// The condition that keeps the display hidden until its suit is ready.
    virtual runtime::Delegate<bool()> ReadyCondition();
    virtual void _ChangeEquipment(int32_t resID, Part& part, OnEquipChanged onChanged);
    /// Shows the resource in every slot that is loading it. The slots of one that is not a suit are left as they are.
    virtual void OnSuitResourceLoaded(const std::shared_ptr<Resource>& resource);
    virtual void CallOnChanged(const OnEquipChanged& onChanged, runtime::Node* node, eBoneName slot) const;

    /// Replaces the part's request, which `Update` issues after the waiting time.
    static void Request(int32_t resID, Part& part, OnEquipChanged onChanged);
    /// Logs an error and returns false for any other resource.
    static bool IsModel(const Resource& resource);
    /// Returns an inactive instance, or null.
    static runtime::Node* Instantiate(ResourceUse& suit);
    /// Has the transparency, the outline and the shadow settings applied to the new parts.
    void OnSuitChanged() const;
    /// The option component of the body, or null.
    SceneNodeOption* BodyOption() const;

    std::array<Part, kParts> m_parts = MakeParts();
    SlotNodes m_vSuit;                     // the body's own part nodes
    runtime::Ref<runtime::Node> m_Object;  // the body's node; null until the body is ready

private:
    static std::array<Part, kParts> MakeParts();
    /// Null for a slot that is not a suit part.
    Part* PartOf(eBoneName slot);
    const Part* PartOf(eBoneName slot) const;
    bool Change(int32_t resID, eBoneName slot, OnEquipChanged onChanged);
    void CreateEquipment();
    /// Null for an id without a resource. What has been loaded stays loaded for as long as the feature exists, because
    /// the body may draw its mesh.
    std::shared_ptr<Resource> Load(int32_t resID);
    void IssueOneRequest(float fDTime);
    void ShowOneLoadedPart();
    /// The slots that wait for the resource keep their old part, and the display does not wait for it.
    void GiveUp(const Resource& resource);
    void ShowPart(Part& part, runtime::Node& suit, const Resource& resource, OnEquipChanged onChanged);
    bool _ShowSuit(Part& part, runtime::Node& suit);
    void ApplyMaterial(runtime::Node& node, runtime::Material* material) const;
    void ResetEffectColor() const;
    void ForgetBody();

    std::vector<ResourceUse> m_uses;
    int32_t m_idxOrigID = 0;  // the body's resource, from which its own parts come
    bool m_isInited = false;
};

}  // namespace LightQz
