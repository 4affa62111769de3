/*
 * Turns requests for suit parts into swapped part nodes on a display's body. A request made before
 * the body exists is queued in its slot, and is started together with the default suits once the
 * body is ready. From then on, a suit whose template is cached is shown inside the call, while any
 * other waits in the slot until `Update` loads it and later shows it. The slot's `request`,
 * `loading` and `shownResID` mark these stages, and the queries and the display's ready conditions
 * read them. The feature holds a use of the resources it loads, so that they outlive the shared
 * templates.
 */
#include "objects/equipment/EquipFeature.h"

#include <algorithm>
#include <utility>

#include "components/effects/PlayerEffectControl.h"
#include "components/option/SceneNodeOption.h"
#include "data/shader/ShaderManager.h"
#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/features/OutlineFeature.h"
#include "objects/engine/ModelResource.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/equipment/EquipData.h"
#include "objects/tables/DISPLAYCONFIG.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

constexpr int32_t kSuitLoadWeight = 3;

// One counter serves the features of all displays. It is raised before use, so the first request
// gets 1, and 0 stands for a slot that never had one.
uint32_t s_requests = 0;

}  // namespace

std::array<EquipFeature::Part, EquipFeature::kParts> EquipFeature::MakeParts() {
    std::array<Part, kParts> parts;
    for (int32_t index = 0; index < kParts; ++index) {
        // The slot values are consecutive, so the array index is the slot minus the first part
        // index. The default suit ids in `CreateEquipment` are matched to the slots by the same
        // index.
        parts[index].slot = static_cast<eBoneName>(EquipmentConfig::s_min_equipment_part_index + index);
    }
    return parts;
}

EquipFeature::Part* EquipFeature::PartOf(eBoneName slot) {
    // The const overload does the search. Casting const away is allowed because this object is not
    // const here.
    return const_cast<Part*>(std::as_const(*this).PartOf(slot));
}

const EquipFeature::Part* EquipFeature::PartOf(eBoneName slot) const {
    const auto found = std::ranges::find(m_parts, slot, &Part::slot);
    return found != m_parts.end() ? &*found : nullptr;
}

// Life cycle ----------------------------------------------------------------------------------------------------

bool EquipFeature::InitSelf() {
    // The flag makes a repeated call harmless: the condition is added once.
    if (!std::exchange(m_isInited, true)) {
        m_con->AddCondition(ReadyCondition());
    }
    return true;
}

// `InitSelf` adds what this returns and `Destroy` builds it again to name the condition to remove,
// so an override has to return an equal delegate on each call.
runtime::Delegate<bool()> EquipFeature::ReadyCondition() {
    return runtime::Bind<&EquipFeature::ChangeOver>(this);
}

void EquipFeature::OnDisplayBaseInited() {
    m_Object = m_object ? m_object->GetObject() : nullptr;
    if (!m_Object) {
        return;
    }
    // This has to be known before any part is shown, because `ShowPart` compares with it to tell
    // the body's own parts from foreign ones.
    m_idxOrigID = m_object->GetResID();
    if (m_object->GetRes() == nullptr) {
        LDebug::Error("装备资源为空");
    } else {
        m_object->GetObjectBaseInfo()->m_bEquiped = SceneNodeHelper::FindAllSuitPart(*m_Object, m_vSuit);
    }
    CreateEquipment();
}

void EquipFeature::CreateEquipment() {
    const std::array<int32_t, kParts> defaults = m_display->SuitIDs();
    bool started = false;
    for (int32_t index = 0; index < kParts; ++index) {
        Part& part = m_parts[index];
        // A change that was queued before the body was ready wins over the default suit of its
        // slot. The request is taken out first, because `_ChangeEquipment` may put a new one into
        // the same field.
        if (const std::optional<int32_t> request = std::exchange(part.request, std::nullopt)) {
            _ChangeEquipment(*request, part, part.onChanged);
        } else {
            started |= ChangeEquipment_Engine(defaults[index], part.slot, {});
        }
    }
    // `ChangeOver` is already satisfied when the loads have been issued. If a default suit was
    // started, the display also waits until no part is loading any more.
    if (started) {
        m_con->AddCondition(runtime::Bind<&EquipFeature::SuitChanged>(this));
    }
}

bool EquipFeature::ResetFeatureBegin(int32_t /*nNewDisplayID*/) {
    ForgetBody();
    return true;
}

// Leaves `request` and `loading` alone, so that they carry over to the next body. A foreign part
// that is still worn marks the display object as dirty, and this must happen before the nodes are
// dropped.
void EquipFeature::ForgetBody() {
    for (Part& part : m_parts) {
        if (std::exchange(part.wearsForeign, false)) {
            m_disyplayobject->m_dirty = true;
        }
        part.changed = false;
    }
    m_Object = nullptr;
    m_vSuit = {};
}

void EquipFeature::Destroy() {
    // `ForgetBody` writes to the display object, so nothing below may run without one.
    if (m_disyplayobject == nullptr) {
        return;
    }
    // The order matters. If the template of the body's own suit is cached, its parts go back at
    // once and `wearsForeign` is cleared. Otherwise only a request is stored, the flag stays set,
    // and `ForgetBody` marks the display object as dirty. The uses and the leftover requests are
    // dropped after that.
    RemoveAllEquipment();
    ForgetBody();
    m_uses.clear();
    m_parts = MakeParts();
    m_con->RemoveCondition(ReadyCondition());
    m_con->RemoveCondition(runtime::Bind<&EquipFeature::SuitChanged>(this));
    Feature::Destroy();
}

void EquipFeature::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    Feature::CloneTo(other, bShallowCopy);
    auto* copy = dynamic_cast<EquipFeature*>(other);
    if (copy == nullptr || copy == this) {
        return;
    }
    copy->m_Object = m_Object;
    copy->m_vSuit = m_vSuit;
    copy->m_parts = m_parts;
    copy->m_idxOrigID = copy->m_object ? copy->m_object->GetResID() : 0;
    // Each use is requested anew, so the copy has uses of its own and does not depend on how long
    // this feature keeps the resources.
    for (const ResourceUse& use : m_uses) {
        copy->Load(use.Get()->ResID());
    }
}

// Requests ------------------------------------------------------------------------------------------------------

bool EquipFeature::ChangeEquipment(const std::string& name, eBoneName part, OnEquipChanged onChanged) {
    if (name.empty() || name == "0") {
        RemoveEquipment(part);
        return false;
    }
    return Change(DisplayObjectQz::GetFeatureIDByName(name), part, std::move(onChanged));
}

bool EquipFeature::ChangeEquipment_Engine(int32_t resID, eBoneName part, OnEquipChanged onChanged) {
    if (resID == 0) {
        RemoveEquipment(part);
        return false;
    }
    return Change(resID, part, std::move(onChanged));
}

bool EquipFeature::Change(int32_t resID, eBoneName slot, OnEquipChanged onChanged) {
    Part* part = PartOf(slot);
    if (part == nullptr) {
        return static_cast<bool>(m_Object);
    }
    part->lastRequest = ++s_requests;
    if (m_Object) {
        // Id 0 can get here only from the lookup by name. With a body it is stored as a request,
        // and fails with a log entry when it is issued. Without a body it is dropped, and a change
        // that was queued earlier stays.
        _ChangeEquipment(resID, *part, std::move(onChanged));
    } else if (resID != 0) {
        part->request = resID;
        part->onChanged = std::move(onChanged);
    }
    return static_cast<bool>(m_Object);
}

bool EquipFeature::RemoveEquipment(eBoneName slot) {
    Part* part = PartOf(slot);
    if (part != nullptr) {
        part->lastRequest = ++s_requests;
    }
    // Putting the own part back is a change like any other, to the suit of the body's own
    // resource. It may therefore have to load, and then arrives some frames later.
    if (part != nullptr && m_Object && part->changed) {
        _ChangeEquipment(m_idxOrigID, *part, {});
    } else if (part != nullptr) {
        part->request.reset();
        part->onChanged = {};
    }
    return static_cast<bool>(m_Object);
}

void EquipFeature::RemoveAllEquipment() {
    if (!IsInited() || !m_Object) {
        return;
    }
    // Unlike `RemoveEquipment`, this asks for every slot, changed or not, and gives out no new
    // request numbers.
    for (Part& part : m_parts) {
        _ChangeEquipment(m_idxOrigID, part, {});
    }
}

void EquipFeature::PostChangePartForCopy(const EquipFeature* other) {
    for (int32_t index = 0; other != nullptr && index < kParts; ++index) {
        // The id 0 means that the other slot has shown nothing. Passing it on would remove the
        // part here.
        if (const int32_t resID = other->m_parts[index].shownResID; resID != 0) {
            ChangeEquipment_Engine(resID, m_parts[index].slot, {});
        }
    }
}

void EquipFeature::_ChangeEquipment(int32_t resID, Part& part, OnEquipChanged onChanged) {
    // A body without a node for this slot has nothing to dress, so the request is dropped without
    // running the callback.
    if (GetEquipmentObject(part.slot) == nullptr) {
        return;
    }
    EquipData& cache = DisplayObjectQz::equipData();
    runtime::Node* suit = cache.TryGetObj(resID);
    if (suit == nullptr) {
        Request(resID, part, std::move(onChanged));
        return;
    }
    // A request that still waits is older than this change and would replace the part later.
    part.request.reset();
    part.changed = true;
    // The feature takes its own use of the resource, because the cache may evict the template
    // while the body still draws the mesh.
    ShowPart(part, *suit, *Load(resID), std::move(onChanged));
}

void EquipFeature::Request(int32_t resID, Part& part, OnEquipChanged onChanged) {
    part.request = resID;
    // Each new request starts the wait again. If suit 7 is requested and then suit 9 before the
    // time is up, only 9 is ever loaded.
    part.waitingTime = EquipmentConfig::s_change_equipment_waiting_time;
    part.loading = nullptr;  // It would otherwise take the callback, the material and the colours of the new part.
    part.changed = true;
    part.onChanged = std::move(onChanged);
}

// Loading and showing -------------------------------------------------------------------------------------------

void EquipFeature::Update(double /*fTime*/, float fDTime) {
    if (m_Object && IsInited()) {
        // Issuing comes first, so a resource that is loaded already can be shown in the same
        // frame.
        IssueOneRequest(fDTime);
        ShowOneLoadedPart();
    }
}

std::shared_ptr<Resource> EquipFeature::Load(int32_t resID) {
    ResourceUse suit;
    suit.Request(resID, {}, kSuitLoadWeight);
    // Each call adds a use, also for a resource that is in the list already. `GetLoadedRes` counts
    // these repeats.
    return suit ? m_uses.emplace_back(std::move(suit)).Get() : nullptr;
}

void EquipFeature::GiveUp(const Resource& resource) {
    const auto isIt = [&resource](const std::shared_ptr<Resource>& other) { return other.get() == &resource; };
    std::erase_if(m_uses, [&isIt](const ResourceUse& use) { return isIt(use.Get()); });
    for (Part& part : m_parts) {
        if (isIt(part.loading)) {
            // A loaded resource that turns out not to be a suit has not failed, so clearing the
            // pointer is what ends `IsChanging` for its slots.
            part.loading = nullptr;
        }
    }
}

void EquipFeature::IssueOneRequest(float fDTime) {
    for (Part& part : m_parts) {
        if (!part.request) {
            continue;
        }
        part.waitingTime -= fDTime;
        if (part.waitingTime > 0) {
            continue;
        }
        const int32_t resID = *std::exchange(part.request, std::nullopt);
        part.loading = resID != 0 ? Load(resID) : nullptr;
        if (part.loading == nullptr) {
            LDebug::Error("Can not find suit resource: " + std::to_string(resID));
        }
        // The later slots do not count down in this frame. With two slots at 0.5 s and frames of
        // 0.5 s, the first is issued in frame one and the second, still at 0.5, in frame two.
        return;
    }
}

void EquipFeature::ShowOneLoadedPart() {
    for (const Part& part : m_parts) {
        // The copy keeps the resource alive while `GiveUp` drops the uses and the slots' pointers.
        // It also lets the check after the call see whether the slot was served.
        const std::shared_ptr<Resource> resource = part.loading;
        if (resource == nullptr) {
            continue;
        }
        if (resource->IsLoaded()) {
            // If no instance may be made now, the slot stays as it is and is tried again in the
            // next frame.
            if (ObjectWrapper::CanInst()) {
                OnSuitResourceLoaded(resource);
                if (part.loading == resource) {
                    GiveUp(*resource);  // Trying it again would use up the budget of every frame.
                }
            }
            return;
        }
        // A failed resource that may still come with an extra pack stays in `loading` and is
        // looked at again each frame.
        if (resource->HasFailed() && !ResourceSingleton::Inst->MayComeWithExtraPack(resource->ResID())) {
            GiveUp(*resource);
        }
    }
}

bool EquipFeature::IsModel(const Resource& resource) {
    if (dynamic_cast<const ModelResource*>(&resource) == nullptr) {
        LDebug::Error("换装时加载了非模型资源作为部件: " + resource.GetOrgName());
        return false;
    }
    return true;
}

runtime::Node* EquipFeature::Instantiate(ResourceUse& suit) {
    auto* node = dynamic_cast<runtime::Node*>(suit.Instantiate());
    if (node != nullptr) {
        node->SetActive(false);
    }
    return node;
}

void EquipFeature::OnSuitResourceLoaded(const std::shared_ptr<Resource>& resource) {
    if (!IsModel(*resource)) {
        return;
    }
    EquipData& cache = DisplayObjectQz::equipData();
    // Another display may have cached the same suit while this one was loading, so the cache is
    // asked before a new instance is made.
    runtime::Ref<runtime::Node> suit = cache.TryGetObj(resource->ResID());
    if (!suit) {
        ResourceUse use;
        use.Request(resource->ResID());
        suit = Instantiate(use);
        if (!suit) {
            return;
        }
        cache.StoreRes(resource->ResID(), std::move(use), suit.Get());
    }
    for (Part& part : m_parts) {
        // `ShowPart` runs a caller's callback, so the suit and the body are checked again for each
        // slot.
        if (part.loading == resource && suit && m_Object) {
            ShowPart(part, *suit, *resource, part.onChanged);
        }
    }
}

// The callback is taken by value, since it may request another change of the same slot and so
// overwrite `part.onChanged` while it runs.
void EquipFeature::ShowPart(Part& part, runtime::Node& suit, const Resource& resource, OnEquipChanged onChanged) {
    part.loading = nullptr;
    part.shownResID = resource.ResID();
    if (_ShowSuit(part, suit)) {
        part.wearsForeign = resource.ResID() != m_idxOrigID;
        CallOnChanged(onChanged, GetEquipmentObject(part.slot), part.slot);
        ResetEffectColor();
    }
    OnSuitChanged();
}

void EquipFeature::OnSuitChanged() const {
    // The shader of a new part is opaque.
    if (const float alpha = m_object->GetObjectBaseInfo()->m_fAlpha; alpha < 1 && BodyOption() != nullptr) {
        BodyOption()->SetAlphaWithShader(alpha);
    }
    if (auto* outline = dynamic_cast<OutlineFeature*>(m_disyplayobject->GetFeature(eFeatureType::eFT_Outline))) {
        outline->OnSuitChanged();
    }
    m_disyplayobject->RefreshShadow();
}

bool EquipFeature::_ShowSuit(Part& part, runtime::Node& suit) {
    SlotNodes suitParts;
    SceneNodeHelper::FindAllSuitPart(suit, suitParts);
    const SceneNodeOption* option = BodyOption();
    // Without the option component there are no bone lists to give to `ChangeSuit`, so this counts
    // as a failed change.
    if (option == nullptr ||
        !SceneNodeHelper::ChangeSuit(suitParts, m_vSuit, static_cast<int32_t>(part.slot), *m_Object,
                                     option->m_lisBoneName, option->m_lisBone, m_disyplayobject->GetDisPlayVisible())) {
        LDebug::Warning("Change equip fail: ", suit.Name(), "，part-: " + std::string(BoneName::GetBoneName(part.slot)),
                        2);
        // The material and the colours that wait for this slot are kept for the next part that is
        // shown.
        return false;
    }
    runtime::Node& node = *GetEquipmentObject(part.slot);
    // Taking the material out of the slot makes it apply to this part only, not to later ones.
    if (const auto material = std::exchange(part.material, nullptr)) {
        ApplyMaterial(node, material.Get());
    }
    auto* control = node.Get<PlayerEffectControl>();
    // A count of 0 means that no colours wait. Setting it back to 0 keeps them from being applied
    // to a later part again; if the node has no effect control, they go on waiting.
    if (control != nullptr && (part.colorCount == 2 || part.colorCount == 3)) {
        control->SetControllerColor(std::exchange(part.colorCount, 0), part.colors[0], part.colors[1], part.colors[2]);
    }
    // This comes after the waiting material has been applied, because the shader of that one may
    // need replacing too.
    if (m_disyplayobject->GetFeature(eFeatureType::eFT_RT) != nullptr) {
        if (runtime::Material* material = node.Get<runtime::Renderer>()->OwnMaterial()) {
            runtime::Shader* replacement = ShaderManager::Inst->GetRtReplaceShader(material->Shader());
            if (replacement != nullptr && replacement != material->Shader()) {
                material->SetShader(replacement);
            }
        }
    }
    return true;
}

void EquipFeature::CallOnChanged(const OnEquipChanged& onChanged, runtime::Node* node, eBoneName slot) const {
    // Default suits and removals pass an empty callback.
    if (onChanged) {
        onChanged(node, static_cast<int32_t>(slot));
    }
}

// Materials and colours -----------------------------------------------------------------------------------------

void EquipFeature::ChangeEquipMaterial(eBoneName slot, runtime::Material* material) {
    Part* part = PartOf(slot);
    if (part == nullptr) {
        return;
    }
    // The new part brings its own material, which would replace one that is set now. A second call
    // before the part is shown overwrites the first.
    if (!m_Object || part->IsChanging()) {
        part->material = material;
    } else if (runtime::Node* node = GetEquipmentObject(slot)) {
        ApplyMaterial(*node, material);
    }
}

void EquipFeature::ApplyMaterial(runtime::Node& node, runtime::Material* material) const {
    if (SceneNodeOption* option = BodyOption()) {
        option->SetMaterial(node.Name(), material);
    }
    auto* control = node.Get<PlayerEffectControl>();
    auto* renderer = node.Get<runtime::Renderer>();
    if (control != nullptr && renderer != nullptr && renderer->SharedMaterial() != nullptr) {
        // The effect control gets the renderer's material after the change, so that it works on
        // the new one.
        control->SetMateiral(renderer->OwnMaterial());
    }
}

void EquipFeature::ChangeEquipColor(eBoneName slot, int32_t count, runtime::Color color1, runtime::Color color2,
                                    runtime::Color color3) {
    Part* part = PartOf(slot);
    const runtime::Node* node = GetEquipmentObject(slot);
    // Without a body the node list is empty, so a null node covers that case as well.
    if (part != nullptr && (node == nullptr || part->IsChanging())) {
        part->colorCount = count;
        part->colors = {color1, color2, color3};
    } else if (auto* control = node != nullptr ? node->Get<PlayerEffectControl>() : nullptr) {
        control->SetControllerColor(count, color1, color2, color3);
        ResetEffectColor();
    }
}

void EquipFeature::ResetEffectColor() const {
    // Goes over all part nodes of the body, not just the changed one, and skips empty slots and
    // nodes without the control.
    for (const runtime::Ref<runtime::Node>& node : m_vSuit) {
        if (auto* control = node ? node->Get<PlayerEffectControl>() : nullptr) {
            control->ReSetIndex();
        }
    }
}

// Queries -------------------------------------------------------------------------------------------------------

bool EquipFeature::Part::IsChanging() const {
    // A failed load counts as finished even while `loading` still points to it, so the display
    // does not wait for a suit that may come much later.
    return request || (loading != nullptr && !loading->HasFailed());
}

bool EquipFeature::ChangeOver() {
    if (!m_Object || std::ranges::any_of(m_parts, [](const Part& part) { return part.request.has_value(); })) {
        return false;
    }
    // This is more than a query: every call that returns true also refreshes the shadow.
    m_disyplayobject->RefreshShadow();
    return true;
}

bool EquipFeature::SuitChanged() const {
    return m_Object && std::ranges::none_of(m_parts, &Part::IsChanging);
}

int32_t EquipFeature::GetSuitID(eBoneName slot) const {
    const Part* part = PartOf(slot);
    if (part == nullptr) {
        return 0;
    }
    // The newest stage wins. If a slot shows suit 5 and 9 is requested, the result is 9 while it
    // waits and loads, and 5 again if the load is given up.
    return part->request ? *part->request : part->loading != nullptr ? part->loading->ResID() : part->shownResID;
}

uint32_t EquipFeature::LastRequest(eBoneName slot) const {
    const Part* part = PartOf(slot);
    return part != nullptr ? part->lastRequest : 0;
}

runtime::Node* EquipFeature::GetEquipmentObject(eBoneName part) const {
    // The slot is used as an index, so `IsSlot` has to hold first.
    return BoneName::IsSlot(part) ? m_vSuit[static_cast<std::size_t>(part)].Get() : nullptr;
}

EquipFeature::LoadedResources EquipFeature::GetLoadedRes() const {
    LoadedResources resources;
    // Resources that are still loading are included. If three slots have each loaded suit 7, the
    // result has one entry for it with the count 3.
    for (const ResourceUse& use : m_uses) {
        const auto found = std::ranges::find(resources, use.Get(), &LoadedResources::value_type::first);
        if (found != resources.end()) {
            ++found->second;
        } else {
            resources.emplace_back(use.Get(), 1);
        }
    }
    return resources;
}

EquipFeature::LoadingResources EquipFeature::GetLoadingRes() const {
    LoadingResources resources;
    for (const Part& part : m_parts) {
        // Slots below the first suit part stay null.
        resources[static_cast<std::size_t>(part.slot)] = part.loading;
    }
    return resources;
}

std::vector<int32_t> EquipFeature::GetPartResIDs() const {
    std::vector<int32_t> ids;
    for (const Part& part : m_parts) {
        // An id appears once for each slot that waits for it, and the invalid id 0 is left out.
        if (part.request.value_or(0) != 0) {
            ids.push_back(*part.request);
        }
    }
    return ids;
}

SceneNodeOption* EquipFeature::BodyOption() const {
    return m_object ? m_object->m_voz.Get() : nullptr;
}

}  // namespace LightQz
