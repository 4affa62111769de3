/*
 * Dresses a body in one merged mesh and keeps it up to date as suits change. The first merge uses
 * the body's own part nodes; later suits are instantiated, and their part nodes wait in
 * m_loadedParts until Update submits them. They then stay in m_submittedParts until the result
 * arrives, and an instance is kept only while one of the two arrays refers to a node of it.
 * m_bMatCanMerge chooses between this path and that of the base class. ResetObject leaves the
 * merged path, and has to run before the base class resets or destroys the feature.
 */
#include "objects/equipment/MergeEquipFeature.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "components/option/SceneNodeOption.h"
#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/ModelObject.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/equipment/EquipmentCombineManager.h"
#include "resources/core/AnimationCsv.h"
#include "resources/core/Resource.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

runtime::Node* MergeEquipFeature::GetCombinedObj() const {
    return m_mergeSceneNode.Get();
}

bool MergeEquipFeature::MergeOver() const {
    return m_disyplayobject->GetMergeOver();
}

runtime::Delegate<bool()> MergeEquipFeature::ReadyCondition() {
    return runtime::Bind<&MergeEquipFeature::MergeOver>(this);
}

// The prefix must stand at the very start and match in case: "pre_ac_01" gives 1, while
// "my_pre_ac" gives 0.
int32_t MergeEquipFeature::GetModeUVByName(std::string_view name) {
    return name.starts_with("pre_ac") || name.starts_with("pre_mf") ? 1 : 0;
}

// The first merge -----------------------------------------------------------------------------------------------

void MergeEquipFeature::OnDisplayBaseInited() {
    ResetObject();
    EquipFeature::OnDisplayBaseInited();
    PartNodes nodes;
    std::ranges::copy_if(m_vSuit, std::back_inserter(nodes), [](const auto& node) { return node.Get() != nullptr; });
    const SceneNodeOption* option = BodyOption();
    if (option == nullptr || !CanMerge(nodes)) {
        // Nothing is left to wait for, so the ready condition must not hold the body back.
        // m_bMatCanMerge is false here, and later changes take the plain way.
        m_disyplayobject->SetMergeOver(true);
        return;
    }
    runtime::Destroy(m_Object->Child(DisplayEquipmentMerge::kNodeName));
    for (int32_t index = 0; index < kParts; ++index) {
        // The body's own nodes are recorded as submitted, so that ShowMerged can call their
        // callbacks. A part that is still changing gets an empty one, because its callback belongs
        // to the suit that is yet to come.
        const Part& part = m_parts[index];
        m_submittedParts[index] = {GetEquipmentObject(part.slot), nullptr,
                                   part.IsChanging() ? OnEquipChanged() : part.onChanged};
    }
    m_bMatCanMerge = true;
    // The body is hidden until the first result arrives. OnCombineInitMeshDone then restores the
    // active state of its object.
    m_Object->SetActive(false);
    // The handle is copied because ResetObject needs it to remove the task even when m_object is
    // gone.
    m_nObjectHandle = m_object->GetObjectHandle();
    m_object->AddDestroyNotify(runtime::Bind<&MergeEquipFeature::OnEngineObjectDestroyeNotify>(this));
    // When a part has a request, its suit can still go into this merge and save a second one.
    const bool waitForChanges = std::ranges::any_of(m_parts, [](const Part& part) { return part.request.has_value(); });
    EquipmentCombineManager::Inst->CombineInitSuit(
        m_nObjectHandle, std::move(nodes), {option->m_lisBoneName, option->m_lisBone},
        runtime::Bind<&MergeEquipFeature::OnCombineInitMeshDone>(this), eEquipmentCombineTaskPriority::eHigh,
        waitForChanges, GetModeUVByName(m_object->GetName()));
}

// Only the first node's renderer is examined, and it stands for the whole body. Fewer than two
// nodes, or a missing material, shader or mesh, gives false without a message; only an unsuitable
// shader is logged.
bool MergeEquipFeature::CanMerge(const std::vector<runtime::Ref<runtime::Node>>& nodes) const {
    const auto* renderer = nodes.size() >= 2 ? nodes.front()->Get<runtime::SkinnedRenderer>() : nullptr;
    const runtime::Material* material = renderer != nullptr ? renderer->SharedMaterial() : nullptr;
    if (material == nullptr || material->Shader() == nullptr || renderer->SharedMesh() == nullptr) {
        return false;
    }
    if (!CustomMatDataSet::IsMergeable(*material)) {
        LDebug::Error("形象有" + std::to_string(nodes.size()) + "个部位,使用shader(" + material->Shader()->Name() +
                      "), 需替换" + std::string(CustomMatDataSet::s_strShaderName) + "才能合并");
        return false;
    }
    return true;
}

void MergeEquipFeature::OnCombineInitMeshDone(runtime::Node* merged) {
    if (m_Object) {
        m_Object->SetActive(m_object->IsActive());
    }
    if (merged != nullptr) {
        ShowMerged(*merged);
    } else {
        DressPlainly();
    }
}

// Falls back to separate part nodes when the first merge fails. For each part the suit that loaded
// last comes first, then the submitted one; a part with neither keeps the body's own node. The
// suits are copied before ResetObject, which clears both arrays and also switches
// OnSuitResourceLoaded to the base class.
void MergeEquipFeature::DressPlainly() {
    std::array<std::shared_ptr<Resource>, kParts> suits;
    for (int32_t index = 0; index < kParts; ++index) {
        const std::shared_ptr<Resource>& latest = m_loadedParts[index].resource;
        suits[index] = latest != nullptr ? latest : m_submittedParts[index].resource;
    }
    ResetObject();
    for (int32_t index = 0; index < kParts; ++index) {
        Part& part = m_parts[index];
        if (suits[index] != nullptr && !part.IsChanging()) {
            // Another suit may wait for the extra pack, and replaces this one when it arrives.
            const std::shared_ptr<Resource> waiting = std::exchange(part.loading, suits[index]);
            OnSuitResourceLoaded(suits[index]);
            part.loading = waiting;
        }
    }
    m_disyplayobject->SetMergeOver(true);
}

// Changes -------------------------------------------------------------------------------------------------------

void MergeEquipFeature::_ChangeEquipment(int32_t resID, Part& part, OnEquipChanged onChanged) {
    if (m_bMatCanMerge) {
        Request(resID, part, std::move(onChanged));
    } else {
        EquipFeature::_ChangeEquipment(resID, part, std::move(onChanged));
    }
}

void MergeEquipFeature::Update(double fTime, float fDTime) {
    EquipFeature::Update(fTime, fDTime);
    // The result of a merge clears the submitted parts, so none is submitted while one is under way.
    if (m_bMatCanMerge && SuitChanged() &&
        std::ranges::any_of(m_loadedParts, [](const MergePart& part) { return part.resource != nullptr; }) &&
        !EquipmentCombineManager::Inst->IsMerging(m_nObjectHandle)) {
        RequestPartialMerge();
    }
}

// Creates one instance for the resource and shares its nodes among the parts that wait for it. If
// parts 0 and 2 load the same suit, both take their nodes from that instance. A part that was
// loaded earlier but not yet submitted is replaced, so only the latest suit reaches the merge.
void MergeEquipFeature::OnSuitResourceLoaded(const std::shared_ptr<Resource>& resource) {
    if (!m_bMatCanMerge) {
        EquipFeature::OnSuitResourceLoaded(resource);
        return;
    }
    if (!IsModel(*resource)) {
        return;
    }
    ResourceUse use;
    use.Request(resource->ResID());
    runtime::Node* suit = Instantiate(use);
    if (suit == nullptr) {
        return;
    }
    SlotNodes suitParts;
    SceneNodeHelper::FindAllSuitPart(*suit, suitParts);
    // The use moves in together with the root, so the resource stays requested for as long as the
    // instance is kept.
    m_instances.push_back({std::move(use), suit});
    for (int32_t index = 0; index < kParts; ++index) {
        Part& part = m_parts[index];
        if (part.loading == resource) {
            m_loadedParts[index] = {suitParts[static_cast<std::size_t>(part.slot)], resource, part.onChanged};
            part.loading = nullptr;
            part.shownResID = resource->ResID();
        }
    }
}

// Moves the loaded parts to the submitted ones and requests a merge of just those. With nodes for
// parts 1 and 3, the request holds these two indexes. Entries without a node are dropped and do
// not appear in it.
void MergeEquipFeature::RequestPartialMerge() {
    ChangedParts changed;
    for (int32_t index = 0; index < kParts; ++index) {
        MergePart loaded = std::exchange(m_loadedParts[index], {});
        if (loaded.node) {
            changed[index] = loaded.node;
            m_submittedParts[index] = std::move(loaded);
        }
    }
    EquipmentCombineManager::Inst->CombineChangeSuit(m_nObjectHandle, changed,
                                                     runtime::Bind<&MergeEquipFeature::OnCombineChangeMeshDone>(this));
}

void MergeEquipFeature::OnCombineChangeMeshDone(runtime::Node* merged) {
    if (merged != nullptr) {
        ShowMerged(*merged);
        return;
    }
    LDebug::Error("换装合并发生异常, 请检测材质和骨骼是否满足合并条件 ", m_object->GetName());
    // The previous merged node stays on show. The submitted parts must be cleared first, or their
    // instances would still count as used in the next call.
    m_submittedParts = {};
    DestroyUnusedInstances();
}

void MergeEquipFeature::CallOnChanged(const OnEquipChanged& onChanged, runtime::Node* node, eBoneName slot) const {
    if (onChanged) {
        // On the merged path the index counts from the first equipment slot, so the slot two
        // places after it gives 2.
        onChanged(node, m_bMatCanMerge ? static_cast<int32_t>(slot) - EquipmentConfig::s_min_equipment_part_index : -1);
    }
}

// Showing the result --------------------------------------------------------------------------------------------

void MergeEquipFeature::ShowMerged(runtime::Node& merged) {
    if (!m_Object) {
        // The merged node belongs to this feature from here on, so it has to be destroyed if the
        // body has gone in the meantime.
        runtime::Destroy(&merged);
        return;
    }
    runtime::Destroy(m_mergeSceneNode.Get());
    m_mergeSceneNode = &merged;
    merged.SetLayer(m_Object->Layer());
    merged.SetParent(m_Object.Get(), runtime::Keep::Local);
    for (int32_t index = 0; index < kParts; ++index) {
        Part& part = m_parts[index];
        // The entry is taken out before its callback runs, and the array is empty after the loop.
        // That lets DestroyUnusedInstances drop the suits that no loaded part refers to.
        const MergePart shown = std::exchange(m_submittedParts[index], {});
        if (shown.resource != nullptr) {
            part.shownResID = shown.resource->ResID();
        }
        if (shown.node) {
            CallOnChanged(shown.onChanged, &merged, part.slot);
        }
        if (runtime::Node* own = GetEquipmentObject(part.slot)) {
            // The body's own nodes are hidden, not destroyed, because ResetObject shows them
            // again.
            own->SetActive(false);
        }
    }
    DestroyUnusedInstances();
    RegisterRenderer(merged);
    ReplayAnimation(merged);
    // This comes after the renderer is registered and the animation restarted, so whoever waits
    // for the merge to be over finds both done.
    m_disyplayobject->SetMergeOver(true);
    OnSuitChanged();
}

void MergeEquipFeature::RegisterRenderer(runtime::Node& merged) {
    auto& renderer = *merged.Get<runtime::SkinnedRenderer>();
    SceneNodeOption& option = *m_object->m_voz;
    // The record is reused from one merge to the next. Its fields must be replaced each time,
    // because they still refer to the previous merged renderer.
    SCENENODEOPTIONS* record = option.GetChildByName(MERGE_CHILD_NAME);
    if (record == nullptr) {
        record = option.CheckChild(MERGE_CHILD_NAME);
    }
    record->_render = &renderer;
    record->_mtrl = renderer.OwnMaterial();
    record->_sharemesh = renderer.SharedMesh();
    record->_lastshader = record->_mtrl->Shader();
    // The body's visibility may have changed while the merge was under way, and the new renderer
    // has to follow it.
    renderer.SetEnabled(m_disyplayobject->GetDisPlayVisible());
}

void MergeEquipFeature::ReplayAnimation(runtime::Node& merged) {
    const OptionRecord& root = m_object->m_voz->_op;
    // The player recorded for the body's root is preferred; the merged node's own is used only
    // when there is none.
    runtime::ClipPlayer* player = root != nullptr && root->_ani ? root->_ani.Get() : merged.Get<runtime::ClipPlayer>();
    if (player == nullptr) {
        return;
    }
    player->cullingType = runtime::ClipPlayer::CullingType::BasedOnRenderers;
    if (const auto* model = dynamic_cast<const ModelObject*>(m_object.Get())) {
        const std::string& name = AnimationCsv::GetAnimNameByIndex(model->GetCurrentAnimId());
        player->Play(player->Find(name) != nullptr ? std::string_view(name) : std::string_view());
    }
}

// An instance is recognised by being the parent of a part's node. Part nodes must therefore remain
// direct children of their suit's root while they are loaded or submitted, or the instance is
// dropped too early.
void MergeEquipFeature::DestroyUnusedInstances() {
    std::erase_if(m_instances, [this](const Instance& instance) {
        const auto belongsToIt = [&instance](const MergePart& part) {
            return part.node && instance.root == part.node->Parent();
        };
        return std::ranges::none_of(m_loadedParts, belongsToIt) && std::ranges::none_of(m_submittedParts, belongsToIt);
    });
}

// The end of a body ---------------------------------------------------------------------------------------------

void MergeEquipFeature::OnEngineObjectDestroyeNotify(EngineObject& /*body*/) {
    ResetObject();
}

bool MergeEquipFeature::ResetFeatureBegin(int32_t nNewDisplayID) {
    ResetObject();
    return EquipFeature::ResetFeatureBegin(nNewDisplayID);
}

void MergeEquipFeature::Destroy() {
    ResetObject();
    EquipFeature::Destroy();
}

// Several paths lead here, and the flag makes a second call return at once. It is cleared first,
// so that code called from the steps below already sees the plain path.
void MergeEquipFeature::ResetObject() {
    if (!std::exchange(m_bMatCanMerge, false)) {
        return;
    }
    if (m_object) {
        m_object->RemoveDestroyNotify(runtime::Bind<&MergeEquipFeature::OnEngineObjectDestroyeNotify>(this));
    }
    if (SceneNodeOption* option = BodyOption()) {
        option->RemoveChildByName(MERGE_CHILD_NAME);
    }
    // The service may have ended before this body.
    if (EquipmentCombineManager::Inst != nullptr) {
        EquipmentCombineManager::Inst->RemoveTaskByHandle(m_nObjectHandle);
    }
    runtime::Destroy(m_mergeSceneNode.Get());
    for (const runtime::Ref<runtime::Node>& own : m_vSuit) {
        if (own) {
            own->SetActive(true);
        }
    }
    // With both arrays empty no instance counts as used, so the next call drops them all.
    m_loadedParts = {};
    m_submittedParts = {};
    DestroyUnusedInstances();
}

}  // namespace LightQz
