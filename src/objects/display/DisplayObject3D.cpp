/*
 * Gives a 3D display its features, flashes what is attached to it, and swaps its materials for
 * those of other suits. A swap takes several frames: `ChangeDisplayMaterial` requests the suit and
 * marks the slot's entry in `m_materialChanges` as pending, and a later `Update` applies it once
 * the load has ended. The entry then keeps its suit, which lets a repeated request be recognised
 * and `CloneSelf` ask for the same suits again. Attaching and detaching are mirrored: what one
 * starts on a node, the other ends.
 */
#include "objects/display/DisplayObject3D.h"

#include <algorithm>

#include "components/effects/PlayerEffectControl.h"
#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/display/attach/AttachFeature3D.h"
#include "objects/display/features/EquipFlashFeature.h"
#include "objects/display/features/FindPathFeature.h"
#include "objects/display/features/OutlineFeature.h"
#include "objects/engine/ModelResource.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/equipment/MergeEquipFeature.h"
#include "objects/registry/ObjectSingleton.h"
#include "resources/core/Resource.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/scene/Node.h"

namespace LightQz {

namespace {

// The node of the suit that has the material for this slot, or null.
runtime::Node* FindMaterialSource(runtime::Node& suit, eBoneName part) {
    // `ePart_end` names no slot to search, so the suit's solo renderer decides, and its node may
    // lie anywhere `GetSoloRenderer` finds it.
    if (part == eBoneName::ePart_end) {
        const runtime::Renderer* renderer = SceneNodeHelper::GetSoloRenderer(suit);
        return renderer != nullptr ? &renderer->GetNode() : nullptr;
    }
    SlotNodes parts;
    SceneNodeHelper::FindAllSuitPart(suit, parts);
    if (runtime::Node* node = parts[static_cast<std::size_t>(part)].Get()) {
        return node;
    }
    // A suit without a node for the slot can still serve if the name of a direct child contains
    // the weapon bone's name. The suit's own node is then the source, not that child.
    const bool isWeapon = std::any_of(suit.Children().begin(), suit.Children().end(), [](const runtime::Node* child) {
        return child->Name().find(BoneName::GetBoneName(eBoneName::eWeapon)) != std::string::npos;
    });
    return isWeapon ? &suit : nullptr;
}

}  // namespace

void DisplayObject3D::_InitFeatures() {
    AddCommonFeatures();
    AddFeature<AttachFeature3D>(eFeatureType::eFT_Attach);
    AddFeature<FindPathFeature>(eFeatureType::eFT_FindPath);
    AddFeature<EquipFlashFeature>(eFeatureType::eFT_EquitFlash);
    DisplayObjectQz::_InitFeatures();
}

bool DisplayObject3D::Update(double fTime, float fDTime) {
    const bool alive = DisplayObjectQz::Update(fTime, fDTime);
    auto* outline = FeatureAt<OutlineFeature>(eFeatureType::eFT_Outline);
    // Without an outline or a change there is nothing to do. Without a body, finished loads stay
    // pending for a later frame, because `_ChangeMaterial` uses `m_voz` unchecked.
    if ((outline == nullptr && m_materialChanges.empty()) || !IsInited() || !m_object->m_voz) {
        return alive;
    }
    // The outline replaces the shaders of the materials, so it waits for a frame in which they do not change.
    if (!ApplyLoadedMaterials() && outline != nullptr) {
        // `ApplyLoadedMaterials` stands first in the condition so that it also runs for a display
        // that has no outline.
        outline->DoCastOutline();
    }
    return alive;
}

void DisplayObject3D::Destroy() {
    DisplayObjectQz::Destroy();
    m_materialChanges.clear();
}

void DisplayObject3D::CloneSelf(DisplayObjectQz& copy, bool trueWorld) {
    DisplayObjectQz::CloneSelf(copy, trueWorld);
    auto* copy3D = dynamic_cast<DisplayObject3D*>(&copy);
    if (copy3D == nullptr) {
        return;
    }
    for (const MaterialChange& change : m_materialChanges) {
        if (change.suit) {
            copy3D->m_materialChanges.push_back({change.part, {}});
            // The request is made on the element already in the vector, and by resource id, so the
            // copy holds a request of its own.
            copy3D->m_materialChanges.back().suit.Request(change.suit.Get()->ResID());
        }
    }
    if (Flash() != nullptr && copy3D->Flash() != nullptr) {
        Flash()->CloneTo(copy3D->Flash(), false);
    }
}

// Flashes and attachments -------------------------------------------------------------------------------------------

EquipFlashFeature* DisplayObject3D::Flash() const {
    return FeatureAt<EquipFlashFeature>(eFeatureType::eFT_EquitFlash);
}

void DisplayObject3D::StartFlash(runtime::Node* node, int32_t position) const {
    if (node != nullptr && Flash() != nullptr) {
        Flash()->SetKeepEyeOnEquip(node, 1, position);
    }
}

void DisplayObject3D::EndFlash(const runtime::Node* node) const {
    if (Flash() != nullptr) {
        Flash()->RemoveFeature(node);
    }
}

void DisplayObject3D::OnObjectAttached(AttachInfo& attachment) {
    if (attachment.m_bNeedFlash) {
        StartFlash(attachment.m_ent.Get(), EquipFlashFeature::kOwnNode);
    }
    attachment.SetAttachShow(IsShow() && IsShowing());
    if (attachment.m_obj && attachment.m_obj->m_voz) {
        // An attached body is not a root. `OnObjectDettached` sets this back, so the two must stay
        // paired.
        attachment.m_obj->m_voz->SetIsRoot(false);
    }
    PlayOnAttach(attachment);
}

void DisplayObject3D::OnObjectDettached(AttachInfo& attachment) {
    EndFlash(attachment.m_ent.Get());
    if (attachment.m_obj && attachment.m_obj->m_voz) {
        attachment.m_obj->m_voz->SetIsRoot(true);
    }
}

void DisplayObject3D::OnDisplayAttached(DisplayObjectQz& child, const DisplayObjectInfo& record) {
    if (record._bNeedFlash) {
        StartFlash(child.GetNode(), EquipFlashFeature::kOwnNode);
    }
    // The child shows only if it wants to and this display is both shown and showing. If the child
    // is showing while this display is not, `visible` is false, differs from the child's state,
    // and hides it. Equal states make no call.
    if (const bool visible = child.IsShow() && IsShow() && IsShowing(); visible != child.IsShowing()) {
        child.SetVisible(visible);
    }
}

void DisplayObject3D::OnDisplayDettached(const DisplayObjectInfo& record) {
    // The child is looked up by its handle because it may be gone by now, and then there is no
    // node to take the flash from.
    if (DisplayObjectQz* child = ObjectSingleton::Inst->GetDisplayObject(record._handle)) {
        EndFlash(child->GetNode());
    }
}

void DisplayObject3D::OnEquipmentChanged(runtime::Node* node, int32_t index) {
    StartFlash(node, index);
}

void DisplayObject3D::SetEquipmentFlash(eBoneName part) {
    const EquipFeature* equipment = GetEquipFeature();
    // Merged equipment has one combined node, so the part is told by an index that counts from the
    // first equipment part: `s_min_equipment_part_index` itself gives 0, the next part 1.
    // Otherwise the part has a node of its own, and `kOwnNode` takes the place of an index.
    if (const auto* merged = dynamic_cast<const MergeEquipFeature*>(equipment)) {
        StartFlash(merged->GetCombinedObj(), static_cast<int32_t>(part) - EquipmentConfig::s_min_equipment_part_index);
    } else if (equipment != nullptr) {
        StartFlash(equipment->GetEquipmentObject(part), EquipFlashFeature::kOwnNode);
    }
}

// Material changes --------------------------------------------------------------------------------------------------

void DisplayObject3D::ChangeDisplayMaterial(const std::string& resName, eBoneName part) {
    const int32_t resID = GetFeatureIDByName(resName);
    if (resID == 0) {
        LDebug::Error("Can not find suit resource: " + resName);
        return;
    }
    if (!m_object || !BoneName::IsSlot(part)) {
        return;
    }
    // Each slot has at most one entry. If it holds suit 70, a request for 70 is refused with a
    // warning, while one for 71 reuses the entry and takes the place of 70.
    auto change = std::ranges::find(m_materialChanges, part, &MaterialChange::part);
    if (change == m_materialChanges.end()) {
        // Inserting may move the elements, so the iterator is taken anew from the result.
        change = m_materialChanges.insert(change, {part, {}});
    } else if (change->suit && change->suit.Get()->ResID() == resID) {
        LDebug::Warning("change material duplicate, resID=" + std::to_string(resID) + ", bone=",
                        BoneName::GetBoneName(part), {}, 2);
        return;
    }
    change->suit.Request(resID, {}, GetObjectBaseInfo()->m_uDownWeigth);
    change->pending = true;
}

bool DisplayObject3D::ApplyLoadedMaterials() {
    bool changed = false;
    for (MaterialChange& change : m_materialChanges) {
        // An entry is handled once, in the first frame after its load has ended, whether the load
        // succeeded or failed. One that is still loading stays pending.
        if (!change.pending || !change.suit.HasEnded()) {
            continue;
        }
        change.pending = false;
        if (ApplyMaterial(change)) {
            changed = m_dirty = true;
        } else {
            change.suit.Release();  // The next request for it would otherwise count as a duplicate.
        }
    }
    // This reports entries left without a suit, but only in a frame that applied another one. If
    // two loads end together and one fails, the failed slot is named; if a load fails alone, this
    // loop stays silent.
    for (const MaterialChange& change : m_materialChanges) {
        if (changed && !change.suit) {
            LDebug::Warning("bone has no correspoding res, ", BoneName::GetBoneName(change.part), {}, 2);
        }
    }
    return changed;
}

bool DisplayObject3D::ApplyMaterial(MaterialChange& change) {
    // `HasEnded` is also true for a failed load, so success is checked here.
    if (!change.suit.IsLoaded()) {
        return false;
    }
    const std::shared_ptr<Resource> resource = change.suit.Get();
    if (dynamic_cast<const ModelResource*>(resource.get()) == nullptr) {
        LDebug::Error("原形象换材质时加载了非模型资源: " + resource->GetOrgName());
        return false;
    }
    auto* suit = dynamic_cast<runtime::Node*>(change.suit.Instantiate());
    if (suit == nullptr) {
        LDebug::Error("Can not initial suit resource: " + std::to_string(resource->ResID()));
        return false;
    }
    // The instance only lends its material and effect settings, so it is kept inactive and
    // destroyed right after the change. The resource itself stays with the entry.
    suit->SetActive(false);
    // A suit with no source for the slot changes nothing here, yet it counts as applied and stays
    // in the entry.
    _ChangeMaterial(change.part, *suit);
    change.suit.DestroyInstance(suit);
    return true;
}

void DisplayObject3D::_ChangeMaterial(eBoneName part, runtime::Node& suit) {
    const runtime::Node* source = FindMaterialSource(suit, part);
    if (source == nullptr) {
        return;
    }
    if (const auto* renderer = source->Get<runtime::Renderer>()) {
        // `part` has only chosen the source; the body is given the material without a slot.
        m_object->m_voz->SetMaterial(std::nullopt, renderer->SharedMaterial());
    }
    // The effect's settings are copied onto this display's own node, which gets the component if
    // it has none. A source without the effect leaves an existing one as it is.
    if (const auto* colorCycle = source->Get<PlayerEffectControl>()) {
        colorCycle->CloneTo(GetNode()->GetOrAdd<PlayerEffectControl>());
    }
}

}  // namespace LightQz
