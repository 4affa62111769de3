/*
 * Controls whether and in which world and layer a display is seen. Show, visible and shield are
 * separate switches, and all three have to agree before the display really appears. A change of
 * one of them is passed on to the attached objects and, recursively, to the attached displays.
 * HoldShow overrides the show state for a while and m_gameShow keeps the wanted one meanwhile.
 * Changes of world or of the bound state also make ObjectSingleton check the quota again.
 */
#include "objects/display/DisplayObjectQz.h"

#include <utility>

#include "components/option/SceneNodeOption.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/display/features/ShadowFeature.h"
#include "objects/display/features/VPFeature.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/scene/Node.h"

namespace LightQz {

bool DisplayObjectQz::IsSubjectToQuota() const {
    // A bound display does not count by itself, because it gets its shield from the parent.
    return IsVisibleAndShow() && m_world == eWorldType::eTrueWorld && !m_bBindDisplay && !IsWillDestroy();
}

void DisplayObjectQz::UpdateQuota() {
    ObjectSingleton::Inst->CheckShield(*this);
}

void DisplayObjectQz::SetworldType(eWorldType world) {
    const bool changed = std::exchange(m_world, world) != world;
    // Comes after the new world is stored, since IsSubjectToQuota reads m_world.
    UpdateQuota();
    // The object and its base info are compared on their own, as they can differ from the new
    // world even when m_world did not change. The layer chosen for the old world is forgotten, or
    // ApplyLayer would bring it back.
    if (m_object && (m_object->GetWorldType() != world || GetObjectBaseInfo()->m_worldType != world)) {
        m_layer.reset();
        m_object->SetWorldType(world);
    }
    if (changed) {
        SetCastShadow(CastShadow());  // Each world has its own kind of shadow.
    }
    if (AttachFeature* attachments = GetAttachFeature(); attachments != nullptr && changed) {
        attachments->SetWorldType(world);
    }
}

void DisplayObjectQz::SetBound(bool bound) {
    // Acts only on the step from bound to free. The shield is lifted before UpdateQuota, so that
    // the quota has the last word.
    if (std::exchange(m_bBindDisplay, bound) && !bound && m_object && m_object->IsShield()) {
        SetbShield(false);  // The parent's shield ends here. The quota may shield the display again.
    }
    UpdateQuota();
}

void DisplayObjectQz::SetShow(bool show) {
    // During a hold the new value is also remembered. If HoldShow(false) stored true and
    // SetShow(false) follows, EndHeldShow(true) leaves the display hidden.
    if (m_gameShow) {
        m_gameShow = show;
    }
    ApplyShow(show);
}

void DisplayObjectQz::HoldShow(bool show) {
    // A second hold keeps the value from the first. Reading IsShow() again would remember the
    // temporary state as the wanted one.
    m_gameShow = m_gameShow.value_or(IsShow());
    ApplyShow(show);
}

void DisplayObjectQz::EndHeldShow(bool restore) {
    // The hold ends even if nothing is to be restored. Without a hold, show is empty and nothing
    // happens.
    if (const std::optional<bool> show = std::exchange(m_gameShow, std::nullopt); show && restore) {
        ApplyShow(*show);
    }
}

void DisplayObjectQz::ApplyShow(bool show) {
    if (!m_object) {
        return;
    }
    m_object->SetNeedShow(show);
    if (const AttachFeature* attachments = GetAttachFeature()) {
        attachments->ForeachObject([show](AttachInfo& attachment) { attachment.SetAttachShow(show); });
        // Children go through SetShow and not ApplyShow, so a child with a hold of its own
        // remembers the new value too.
        attachments->ForeachDisplay([show](DisplayObjectQz& child) { child.SetShow(show); });
    }
    if (Feature* points = GetFeature(eFeatureType::eFT_VP)) {
        points->SetShow(show);
    }
}

void DisplayObjectQz::SetVisible(bool visible) {
    if (!m_object) {
        return;
    }
    m_object->SetVisible(visible);
    if (const AttachFeature* attachments = GetAttachFeature()) {
        attachments->ForeachObject([visible](AttachInfo& attachment) { attachment.SetOwnerVisible(visible); });
        attachments->ForeachDisplay([visible](DisplayObjectQz& child) { child.SetVisible(visible); });
    }
}

void DisplayObjectQz::SetbShield(bool shield) {
    // Only the display that is addressed records the flag. Children get SetShield, which leaves
    // their m_bShield as it was.
    m_bShield = shield;
    SetShield(shield);
}

void DisplayObjectQz::SetShield(bool shield) {
    if (m_object) {
        m_object->SetShield(shield);
    }
    if (auto* shadow = FeatureAt<ShadowFeature>(eFeatureType::eFT_Shadow)) {
        shadow->OnShieldChanged();
    }
    if (const AttachFeature* attachments = GetAttachFeature()) {
        attachments->ForeachObject([shield](AttachInfo& attachment) { attachment.SetAttachShield(shield); });
        attachments->ForeachDisplay([shield](DisplayObjectQz& child) { child.SetShield(shield); });
    }
}

void DisplayObjectQz::ForceUnShield() {
    ObjectSingleton::Inst->ForceUnShield(this);
}

bool DisplayObjectQz::IsDisplayReallyShow(bool ignoreVisible) const {
    // ignoreVisible skips the visible switch alone: an invisible display can still pass, a
    // shielded or unshown one cannot.
    return m_object && (ignoreVisible || m_object->IsVisible()) && m_object->IsNeedShow() && !m_object->IsShield();
}

void DisplayObjectQz::SetImportantDisplayObject(bool important) {
    // Features and the registry hear only of real changes. The part below runs on each call, so
    // nodes that were put on the bones since the last one are marked as well. It reaches the
    // direct children of a bone, not deeper nodes.
    if (important != m_ImportantedObject) {
        m_ImportantedObject = important;
        ForEachFeature([important](Feature& feature) { feature.SetImportant(important); });
        ObjectSingleton::Inst->OnImportanceChanged(*this);
    }
    if (!m_object) {
        return;
    }
    m_object->SetImportObjectWrapper(important);
    for (const runtime::Ref<runtime::Node>& bone : m_object->GetBoneMap()) {
        for (int32_t i = 0; bone && i < bone->ChildCount(); ++i) {
            if (auto* option = bone->ChildAt(i)->Get<SceneNodeOption>()) {
                option->_bImportRenderObject = important;
            }
        }
    }
}

bool DisplayObjectQz::IsRoot() const {
    return m_object && m_object->m_voz && m_object->m_voz->IsRoot();
}

void DisplayObjectQz::SetIsRoot(bool root) {
    if (m_object && m_object->m_voz) {
        m_object->m_voz->SetIsRoot(root);
    }
}

void DisplayObjectQz::SetLayer(eCullLayerDefine layer) {
    m_layer = layer;
    if (m_object) {
        m_object->SetCullLayer(layer);
    }
}

void DisplayObjectQz::ApplyLayer() {
    // The caller has to make sure that m_object exists. The world is set first, so that a layer
    // chosen through SetLayer prevails.
    m_object->SetWorldType(m_world);
    if (m_layer) {
        m_object->SetCullLayer(*m_layer);
    }
}

void DisplayObjectQz::SetSortingOrder(int32_t order) {
    if (m_object) {
        m_object->SetSortingOrder(order);
    }
}

}  // namespace LightQz
