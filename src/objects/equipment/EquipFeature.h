#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "objects/display/features/Feature.h"
#include "objects/engine/BoneName.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/OrderedMap.h"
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
    /// The number of references that the feature holds on each resource.
    using LoadedResources = runtime::OrderedMap<std::shared_ptr<Resource>, int32_t>;

    using Feature::Feature;

    bool InitSelf() override;
    /// Finds the body's parts, and starts the row's default suit and the changes that were queued.
    void OnDisplayBaseInited() override;
    void Update(float fTime, float fDTime) override;
    /// Forgets the old body. Changes that are under way go to the new one.
    bool ResetFeatureBegin(int32_t nNewDisplayID) override;
    /// A body that does not get its own parts back at once is kept out of the cache of dead objects.
    void Destroy() override;
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    // These return false if they remove the part, or queue the change until the body is ready.
    /// An empty name or "0" removes the part.
    bool ChangeEquipment(const std::string& name, eBoneName part, OnEquipChanged onChanged);
    /// The id 0 removes the part.
    bool ChangeEquipment_Engine(int32_t resID, eBoneName part, OnEquipChanged onChanged);
    /// Puts the body's own part back. Returns false before the body is ready.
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
    /// The body's node of the part, or null.
    runtime::Node* GetEquipmentObject(eBoneName part) const;
    LoadingResources GetLoadingRes() const;
    const LoadedResources& GetLoadedRes() const { return m_mapAllRes; }
    /// The resource ids of the changes that have not been issued.
    std::vector<int32_t> GetPartResIDs() const;

protected:
    /// The state of one suit part.
    struct Part {
        /// Whether a new part has been requested and is not shown yet.
        bool IsChanging() const { return request || loading != nullptr; }

        eBoneName slot = eBoneName::ePart_body;
        int32_t queued = 0;                 // the resource id that waits for the body
        std::optional<int32_t> request;     // the resource id that waits to be issued
        float waitingTime = 0;              // the seconds until the request is issued
        std::shared_ptr<Resource> loading;  // The reference is counted in `m_mapAllRes`.
        OnEquipChanged onChanged;
        bool changed = false;       // A change has been requested since the body became ready.
        bool wearsForeign = false;  // The body's node shows a part of another model.
        int32_t shownResID = 0;     // of the suit that was shown last

        // These wait for the next part that is shown.
        runtime::Ref<runtime::Material> material;
        int32_t colorCount = 0;
        std::array<runtime::Color, 3> colors;
    };

    /// The condition that keeps the display hidden until its suit is ready.
    virtual runtime::Delegate<bool()> ReadyCondition();
    virtual void _ChangeEquipment(int32_t resID, Part& part, OnEquipChanged onChanged);
    /// Shows the resource in every slot that is loading it.
    virtual void OnSuitResourceLoaded(const std::shared_ptr<Resource>& resource);
    virtual void CallOnChanged(const OnEquipChanged& onChanged, runtime::Node* node, eBoneName slot) const;

    /// Replaces the part's request, which `Update` issues after the waiting time.
    static void Request(int32_t resID, Part& part, OnEquipChanged onChanged);
    /// Logs an error and returns false for any other resource.
    static bool IsModel(const Resource& resource);
    /// Returns an inactive instance, or null.
    static runtime::Node* Instantiate(Resource& resource);
    /// Has the outline and the shadow settings applied to the new parts.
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
    bool Change(int32_t resID, eBoneName slot, OnEquipChanged onChanged);
    void CreateEquipment();
    void LoadEquipment();
    void IssueOneRequest(float fDTime);
    void ShowOneLoadedPart();
    void ShowPart(Part& part, runtime::Node& suit, const Resource& resource, OnEquipChanged onChanged);
    bool _ShowSuit(Part& part, runtime::Node& suit);
    void ApplyMaterial(runtime::Node& node, runtime::Material* material) const;
    void ResetEffectColor() const;
    void ForgetBody();

    LoadedResources m_mapAllRes;
    int32_t m_idxOrigID = 0;  // the body's resource, from which its own parts come
    bool m_isInited = false;
};

}  // namespace LightQz
