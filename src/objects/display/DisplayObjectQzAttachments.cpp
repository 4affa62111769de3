/*
 * Passes on what a display carries on its bones and wears as equipment to its attachment and
 * equipment features, and links displays to one another. Calls with a resource name look up the ID
 * and then act through it. Without an attachment feature a call does nothing or returns false,
 * while the first change of equipment creates the equipment feature. A parent lists its displays
 * in m_vRefObj and a child's attachment feature knows the handle of its parent, so both sides have
 * to change together when a display moves to another parent.
 */
#include "objects/display/DisplayObjectQz.h"

#include <algorithm>

#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/equipment/MergeEquipFeature.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Scope.h"
#include "runtime/core/TypeInfo.h"

namespace LightQz {

namespace {

// Puts the stored colour on the scene object, without its alpha, for which std::nullopt is passed.
// An attachment that has no object or no m_voz yet is skipped, but its m_color stays and can be
// applied later by UpdateAttachObjectColor.
void ApplyAttachColor(const AttachInfo& attachment) {
    if (attachment.m_obj && attachment.m_obj->m_voz) {
        const runtime::Color color = attachment.m_color;
        attachment.m_obj->m_voz->SetColorV3(color.r, color.g, color.b, std::nullopt);
    }
}

}  // namespace

// EmptyDisplayObject::AttachObject reads a result of 0 as a name that has no resource. The callers
// here hand the ID on as it is.
int32_t DisplayObjectQz::GetFeatureIDByName(const std::string& name) {
    return ResourceSingleton::Inst->GetResIDByAttachName(name);
}

// Resources on the bones --------------------------------------------------------------------------------------------

bool DisplayObjectQz::AttachByInfo(DisplayAttachInfo* request) {
    // The request is destroyed on both ways out, also when there is no attachment feature, so the
    // caller must not touch it afterwards. The return value is worked out before the guard runs,
    // which means that the feature still reads a live request.
    const runtime::ScopeExit giveBack([request] { request->Destroy(); });
    AttachFeature* attachments = GetAttachFeature();
    return attachments != nullptr && attachments->AttachByInfo(*request);
}

bool DisplayObjectQz::DetachObject(eBoneName bone, const std::string& resName, bool isDisplay) {
    return DetachObject_Engine(bone, GetFeatureIDByName(resName), isDisplay);
}

bool DisplayObjectQz::DetachObject_Engine(eBoneName bone, int32_t resID, bool isDisplay) {
    AttachFeature* attachments = GetAttachFeature();
    return attachments != nullptr && attachments->DetachObject(bone, resID, isDisplay);
}

bool DisplayObjectQz::DetachAllObject(eBoneName bone, bool destroy) {
    AttachFeature* attachments = GetAttachFeature();
    return attachments != nullptr && attachments->DetachAllObject(bone, destroy);
}

void DisplayObjectQz::SetAttachVisible(eBoneName bone, const std::string& resName, bool visible) {
    SetAttachVisible_Engine(bone, GetFeatureIDByName(resName), visible);
}

void DisplayObjectQz::SetAttachVisible_Engine(eBoneName bone, int32_t resID, bool visible) {
    if (AttachFeature* attachments = GetAttachFeature()) {
        attachments->SetAttachVisible(bone, resID, visible);
    }
}

void DisplayObjectQz::SetAttachShow(eBoneName bone, bool visible, int32_t index) {
    if (AttachFeature* attachments = GetAttachFeature()) {
        attachments->SetAttachShow(bone, visible, index);
    }
}

void DisplayObjectQz::SetAttachSyn(eBoneName bone, bool synchronise, int32_t index) {
    if (AttachFeature* attachments = GetAttachFeature()) {
        attachments->SetAttachSyn(bone, synchronise, index);
    }
}

void DisplayObjectQz::UpdateAttachSyn() {
    if (AttachFeature* attachments = GetAttachFeature()) {
        attachments->UpdateAttachSyn();
    }
}

void DisplayObjectQz::SetPositionOffset(eBoneName bone, runtime::Vec3 offset) {
    if (AttachFeature* attachments = GetAttachFeature()) {
        attachments->SetPositionOffset(bone, offset);
    }
}

void DisplayObjectQz::SetScaleOffset(eBoneName bone, runtime::Vec3 offset) {
    if (AttachFeature* attachments = GetAttachFeature()) {
        attachments->SetScaleOffset(bone, offset);
    }
}

void DisplayObjectQz::SetRotationOffset(eBoneName bone, runtime::Vec3 offset) {
    if (AttachFeature* attachments = GetAttachFeature()) {
        attachments->SetRotationOffset(bone, offset);
    }
}

void DisplayObjectQz::SetAttachObjectColor(eBoneName bone, const std::string& resName, float r, float g, float b) {
    // The name is looked up once, before the loop, because the bone may hold several attachments
    // and all those with this ID get the colour.
    const int32_t resID = GetFeatureIDByName(resName);
    if (const AttachFeature* attachments = GetAttachFeature()) {
        attachments->ForeachObject(bone, [&](AttachInfo& attachment) {
            if (attachment.m_uResId == resID) {
                // The colour is stored before it is applied. An attachment whose object has not
                // arrived keeps it in this way until UpdateAttachObjectColor runs.
                attachment.m_color = {r, g, b, 1};
                ApplyAttachColor(attachment);
            }
        });
    }
}

void DisplayObjectQz::UpdateAttachObjectColor() {
    if (const AttachFeature* attachments = GetAttachFeature()) {
        // No bone is given here, unlike in SetAttachObjectColor, so the stored colours are applied
        // across the whole display.
        attachments->ForeachObject(ApplyAttachColor);
    }
}

runtime::Node* DisplayObjectQz::_GetBoneObject(eBoneName bone) const {
    return m_object ? m_object->GetBone(bone) : nullptr;
}

// Displays on the bones ---------------------------------------------------------------------------------------------

bool DisplayObjectQz::Carries(const DisplayObjectQz& other) const {
    // Searches the attached displays depth first. If A carries B and B carries C, A.Carries(C) is
    // true by way of B, and A.AttachTo(C) is refused. Once found is true, the short circuit spares
    // the remaining children their own search, although the loop still visits them.
    bool found = false;
    if (const AttachFeature* attachments = GetAttachFeature()) {
        attachments->ForeachDisplay(
            [&](const DisplayObjectQz& child) { found = found || &child == &other || child.Carries(other); });
    }
    return found;
}

bool DisplayObjectQz::AttachTo(DisplayObjectQz& parent, eBoneName bone, bool flash) {
    if (Carries(parent)) {  // Everything that is passed on to attached displays would recurse without end.
        LDebug::Error("形象" + name() + "不能把自己挂在自己身上!");
        return false;
    }
    SetBound(true);
    AttachFeature* attachments = GetAttachFeature();
    // The old parent has to be read before the feature attaches the display to the new one, as its
    // handle could not be asked for afterwards. Without a feature the handle is 0 and the
    // reference is empty.
    const DisplayRef earlier(attachments != nullptr ? attachments->ParentHandle() : 0);
    if (attachments == nullptr || !attachments->AttachTo(parent, bone, flash)) {
        return false;
    }
    // A move to another bone of the same parent keeps the entry. After a move from P to Q the
    // entry in P has to go, because AddRefObject on P returns early for a display that it still
    // lists.
    if (earlier && earlier != &parent) {
        std::erase(earlier->m_vRefObj, this);  // It could otherwise not take this display back.
    }
    return true;
}

bool DisplayObjectQz::DetachFrom(uint32_t parentHandle) {
    // Ends the bound state, and with it a shield that came from the parent, even if the feature
    // then finds nothing to detach. The parent's m_vRefObj is not touched here; RemoveRefObject
    // takes its entry out before it calls this.
    SetBound(false);
    AttachFeature* attachments = GetAttachFeature();
    return attachments != nullptr && attachments->DetachFrom(parentHandle);
}

void DisplayObjectQz::AddRefObject(DisplayObjectQz& other, eBoneName bone, bool flash) {
    // Entries whose display no longer exists are cleared out first, so the list does not grow with
    // dead references. Adding a display that is already listed changes nothing, not even its bone.
    std::erase_if(m_vRefObj, [](const DisplayRef& display) { return !display; });
    if (std::find(m_vRefObj.begin(), m_vRefObj.end(), &other) != m_vRefObj.end()) {
        return;
    }
    m_vRefObj.emplace_back(&other);
    // eMax_Bone means that the display is only listed and not hung on a bone.
    if (bone != eBoneName::eMax_Bone) {
        other.AttachTo(*this, bone, flash);
    }
}

void DisplayObjectQz::RemoveRefObject(DisplayObjectQz& other) {
    // A display that is not listed is left alone. The entry is erased before the parent is
    // compared, so it goes even when the display now belongs to another parent.
    if (std::erase(m_vRefObj, &other) == 0) {
        return;
    }
    // The display may have changed to another parent in the meantime, which keeps it.
    const AttachFeature* link = other.GetAttachFeature();
    // If this display has the handle 7, a child whose parent is 7 or 0 is detached, and one whose
    // parent is 9 stays where it is. With 0 there is no link to cut, but DetachFrom still ends the
    // bound state.
    if (link == nullptr || link->ParentHandle() == 0 || link->ParentHandle() == m_uDisplayHandle) {
        other.DetachFrom(m_uDisplayHandle);
    }
}

void DisplayObjectQz::DetachAllDis() {
    if (const AttachFeature* attachments = GetAttachFeature()) {
        attachments->ForeachDisplay([this](DisplayObjectQz& child) { child.DetachFrom(m_uDisplayHandle); });
    }
}

// Equipment ---------------------------------------------------------------------------------------------------------

bool DisplayObjectQz::CheckNeedEquip() const {
    // Pointers avoid copying the five strings. A part counts only if its name is neither empty nor
    // "0": four parts with "0" and a helmet with "12" give true, five parts with "0" or nothing
    // give false.
    const auto names = {&m_display->_strBody, &m_display->_strHelmet, &m_display->_strHand, &m_display->_strLeg,
                        &m_display->_strShoes};
    return std::any_of(names.begin(), names.end(),
                       [](const std::string* name) { return !name->empty() && *name != "0"; });
}

EquipFeature* DisplayObjectQz::IniteEquip() {
    // Safe to call again, as an existing feature is returned unchanged. Without an object the
    // result is null, and callers have to check for it.
    if (GetEquipFeature() != nullptr || !m_object) {
        return GetEquipFeature();
    }
    EquipFeature* equipment = nullptr;
    if (GlobalConfig::s_UseCombineEquipment) {
        equipment = &AddFeature<MergeEquipFeature>(eFeatureType::eFT_EquitManager);
        // Only the merging variant resets this flag; with the plain feature it keeps its value.
        m_bMergeOver = false;
    } else {
        equipment = &AddFeature<EquipFeature>(eFeatureType::eFT_EquitManager);
    }
    equipment->InitSelf();
    // If the object was already created, the new feature was not there to be told about it, so it
    // gets the notice now. InitSelf has to come first.
    if (m_objCreated) {
        equipment->OnDisplayBaseInited();
    }
    return equipment;
}

OnEquipChanged DisplayObjectQz::EquipCallback(bool flash) {
    // Without flash the callback is empty, and OnEquipmentChanged is not called through it for
    // this change.
    return flash ? OnEquipChanged(runtime::Bind<&DisplayObjectQz::OnEquipmentChanged>(this)) : nullptr;
}

bool DisplayObjectQz::ChangeEquipment(const std::string& suitName, eBoneName part, bool flash) {
    // The change may create the feature, which needs the object. Before the object exists the
    // change is dropped and the result is false.
    EquipFeature* equipment = IniteEquip();
    return equipment != nullptr && equipment->ChangeEquipment(suitName, part, EquipCallback(flash));
}

bool DisplayObjectQz::ChangeEquipment_Engine(int32_t suitID, eBoneName part, bool flash) {
    EquipFeature* equipment = IniteEquip();
    return equipment != nullptr && equipment->ChangeEquipment_Engine(suitID, part, EquipCallback(flash));
}

void DisplayObjectQz::RemoveEquipment(eBoneName part) {
    // Removing looks up the feature without creating it, since a display that has none wears
    // nothing.
    if (EquipFeature* equipment = GetEquipFeature()) {
        equipment->RemoveEquipment(part);
    }
}

void DisplayObjectQz::RemoveAllEquipment() {
    if (EquipFeature* equipment = GetEquipFeature()) {
        equipment->RemoveAllEquipment();
    }
}

void DisplayObjectQz::SetEquipMaterial(eBoneName part, runtime::Material* material) {
    if (EquipFeature* equipment = GetEquipFeature()) {
        equipment->ChangeEquipMaterial(part, material);
    }
}

void DisplayObjectQz::SetEquipColor(eBoneName part, int32_t count, runtime::Color color1, runtime::Color color2,
                                    runtime::Color color3) {
    if (EquipFeature* equipment = GetEquipFeature()) {
        equipment->ChangeEquipColor(part, count, color1, color2, color3);
    }
}

std::vector<std::shared_ptr<Resource>> DisplayObjectQz::GetLoadingEquipRes() const {
    const EquipFeature* equipment = GetEquipFeature();
    if (equipment == nullptr) {
        return {};
    }
    // The local variable makes sure that both iterators below come from the same container. The
    // returned shared pointers keep the resources alive for the caller.
    const EquipFeature::LoadingResources loading = equipment->GetLoadingRes();
    return {loading.begin(), loading.end()};
}

std::vector<std::pair<std::shared_ptr<Resource>, int32_t>> DisplayObjectQz::GetLoadedEquipRes() const {
    const EquipFeature* equipment = GetEquipFeature();
    return equipment != nullptr ? equipment->GetLoadedRes() : EquipFeature::LoadedResources();
}

}  // namespace LightQz
