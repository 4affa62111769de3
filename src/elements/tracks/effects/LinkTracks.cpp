#include "elements/tracks/effects/LinkTracks.h"

#include "elements/ElementCombine.h"
#include "kernel/core/LDebug.h"
#include "render/effects/trails/LightingBoltBehaviour.h"
#include "render/effects/trails/LinkTargetBehaviour.h"
#include "runtime/scene/Node.h"

namespace LightQz {

LinesElementTrack::LinesElementTrack(const TrackContext& context, eFlightType flightType)
    : FlightTypeElementTrack(context, flightType) {
    m_bConfigTimeCollidedEnable = true;
}

void LinesElementTrack::Drive(LinkLinesBehaviour* behaviour, const char* missing) {
    if (behaviour == nullptr) {
        LDebug::Error(missing, ElementId());
        const std::shared_ptr<ElementCombine> keepAlive = m_combineCtrl.shared_from_this();
        Abort();
        return;
    }
    m_linkBehaviour = behaviour;
    behaviour->SetEnabled(false);
    behaviour->SetEnabled(true);
    UpdateCustom(0);
}

bool LinesElementTrack::UpdateCustom(float /*fDTime*/) {
    if (!m_linkBehaviour) {
        return true;
    }
    if (!UpdateBeginPos() || !UpdateEndPos()) {
        return false;
    }
    m_linkBehaviour->srcPos = m_vBeginPos;
    m_linkBehaviour->destPos = m_vEndPos;
    return true;
}

void LinesElementTrack::OnDestroy(bool toTargetState) {
    FlightTypeElementTrack::OnDestroy(toTargetState);
    m_linkBehaviour = nullptr;
}

// The effect of a hidden combine is inactive, so both searches include inactive nodes.

void LinkElementTrack::OnObjectCreated() {
    if (const runtime::Node* node = m_Obj.Node()) {
        Drive(node->GetBelow<LinkTargetBehaviour>(true),
              "resource can not find LinkTargetBehaviour or ChainBehaviour!");
    }
}

void LightingBlotElementTrack::OnObjectCreated() {
    if (const runtime::Node* node = m_Obj.Node()) {
        Drive(node->GetBelow<LightingBoltBehaviour>(true), "resource can not find LightingBoltBehaviour!");
    }
}

}  // namespace LightQz
