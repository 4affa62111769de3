/*
 * Keeps the shared table of nodes, one slot for each event id, and converts nodes from and to
 * their stream form. The order of the reads is the file format, and `SaveNode` has to match it.
 * `CurVersion` must be set before `LoadNode` runs, because it decides which fields are present.
 */
#include "objects/animevent/AnimationEventNode.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/StringProxy.h"
#include "objects/animevent/AnimationEventResouce.h"

namespace LightQz {

constinit std::array<std::shared_ptr<AnimationEventNode>, AnimationEventNode::kMaxEvents>
    AnimationEventNode::s_AllAnimationNodes;

void AnimationEventNode::AddExrAnimationNode(std::shared_ptr<AnimationEventNode> node) {
    if (node == nullptr) {
        return;
    }
    const int32_t id = node->m_AnimEventID;
    if (!IsEventId(id)) {
        LDebug::Error("The id of an animation event is out of range: " + std::to_string(id));
        return;
    }
    s_AllAnimationNodes[id] = std::move(node);
}

void AnimationEventNode::LoadNode(RuvoStream& lf) {
    auto node = std::make_shared<AnimationEventNode>();
    node->m_AnimEventID = lf.ReadInt();
    // An animation id of 0 in the file becomes the list with the single id 1.
    node->m_uAnimationID = AnimationEventResouce::ReadAnimations(lf, {1});
    node->m_endReturn = lf.ReadInt();
    node->m_sameBreak = lf.ReadInt();
    node->m_uBreakLevel = lf.ReadInt();
    node->m_fLife = lf.ReadFloat();
    node->m_fProtectedTime = lf.ReadFloat();
    node->m_fAnimationFade = lf.ReadFloat();
    node->m_strName = lf.ReadString();
    // The name "run@12" is split into the name "run" and the id 12.
    if (const std::size_t at = node->m_strName.find('@'); at != std::string::npos) {
        node->m_uConcomitantID = StringProxy::String2Int(node->m_strName.substr(at + 1));
        node->m_strName.resize(at);
    }
    lf.ReadBool();
    if (AnimationEventResouce::CurVersion >= 4) {
        node->m_nGroup = lf.ReadInt();
    }
    AddExrAnimationNode(std::move(node));
}

void AnimationEventNode::SaveNode(RuvoStream& lf) {
    lf.WriteInt(m_AnimEventID);
    // The negative marker tells `ReadAnimations` that a counted list follows. An empty list thus
    // stays empty and does not turn into the id 1.
    lf.WriteInt(-1);
    lf.WriteInt(static_cast<int32_t>(m_uAnimationID.size()));
    for (const int32_t animation : m_uAnimationID) {
        lf.WriteInt(animation);
    }
    lf.WriteInt(m_endReturn);
    lf.WriteInt(m_sameBreak);
    lf.WriteInt(m_uBreakLevel);
    lf.WriteFloat(m_fLife);
    lf.WriteFloat(m_fProtectedTime);
    lf.WriteFloat(m_fAnimationFade);
    if (m_uConcomitantID != 0) {
        // Cutting at the "@" first keeps repeated saves from adding a second suffix. The member
        // itself changes too.
        m_strName = m_strName.substr(0, m_strName.find('@')) + "@" + std::to_string(m_uConcomitantID);
    }
    lf.WriteString(m_strName);
    lf.WriteBool(false);
    lf.WriteInt(m_nGroup);
}

}  // namespace LightQz
