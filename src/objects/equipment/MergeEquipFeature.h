#pragma once

#include <string_view>

#include "objects/equipment/EquipFeature.h"

namespace LightQz {

class EngineObject;

/// The equipment feature while `GlobalConfig::s_UseCombineEquipment` is on. It has the five parts merged into one mesh
/// with one material, and shows that in place of the body's part nodes. A body that cannot be merged is dressed in the
/// plain way.
///
/// The change callbacks receive the merged node and the part index from 0 to 4, or the part's node and -1.
class MergeEquipFeature final : public EquipFeature {
public:
    /// The name of the merged renderer in the body's option component.
    static constexpr std::string_view MERGE_CHILD_NAME = "merge_child_name";

    using EquipFeature::EquipFeature;

    void OnDisplayBaseInited() override;
    void Update(double fTime, float fDTime) override;
    bool ResetFeatureBegin(int32_t nNewDisplayID) override;
    void Destroy() override;

    /// Null before the first merge.
    runtime::Node* GetCombinedObj() const;
    bool MergeOver() const;
    /// The atlas layout for a body of this name.
    static int32_t GetModeUVByName(std::string_view name);

protected:
    runtime::Delegate<bool()> ReadyCondition() override;
    void _ChangeEquipment(int32_t resID, Part& part, OnEquipChanged onChanged) override;
    void OnSuitResourceLoaded(const std::shared_ptr<Resource>& resource) override;
    void CallOnChanged(const OnEquipChanged& onChanged, runtime::Node* node, eBoneName slot) const override;

private:
    /// The node that goes into a merge for one part, with the resource that it is an instance of. The body's own parts
    /// have no resource.
    struct MergePart {
        runtime::Ref<runtime::Node> node;
        std::shared_ptr<Resource> resource;
        OnEquipChanged onChanged;
    };
    struct Instance {
        ResourceUse suit;
        runtime::Ref<runtime::Node> root;
    };

    bool CanMerge(const std::vector<runtime::Ref<runtime::Node>>& nodes) const;
    void RequestPartialMerge();
    void OnCombineInitMeshDone(runtime::Node* merged);
    void OnCombineChangeMeshDone(runtime::Node* merged);
    void ShowMerged(runtime::Node& merged);
    void RegisterRenderer(runtime::Node& merged);
    void ReplayAnimation(runtime::Node& merged);
    void DressPlainly();
    void DestroyUnusedInstances();
    void OnEngineObjectDestroyeNotify(EngineObject& body);
    /// Ends the merge task and gives the body its own part nodes back.
    void ResetObject();

    uint32_t m_nObjectHandle = 0;  // of the body, while it has a merge task
    runtime::Ref<runtime::Node> m_mergeSceneNode;
    // A loaded part is submitted to the merge service once no other change is under way.
    std::array<MergePart, kParts> m_loadedParts, m_submittedParts;
    std::vector<Instance> m_instances;  // of the suits that those parts belong to
    bool m_bMatCanMerge = false;
};

}  // namespace LightQz
