/*
 * Reads a node from the stream in a fixed field order that has to match the writer, since no field
 * carries a tag.
 */
#include "ui/resources/WgtSceneNode.h"

#include "data/stream/ReadCount.h"
#include "ui/core/WgtHelper.h"

namespace LightQz {

bool WgtSceneNode::UnSerialize(RuvoStream& stream) {
    if (WgtHelper::IS_DEBUG) {
        // Debug data starts with one more string, which must be consumed for the later reads to
        // line up.
        stream.ReadString();
    }
    m_InstanceId = stream.ReadInt();
    m_Layer = stream.ReadInt();
    m_ObjName = stream.ReadString();
    m_Tag = stream.ReadString();
    m_Active = stream.ReadBool();
    m_ActiveInHierarchy = stream.ReadBool();
    for (std::vector<int32_t>* ids : {&m_CompIds, &m_ChildrenIds}) {
        for (int32_t left = ReadCountOrZero(stream, RuvoStream::s_IntSize); left > 0; --left) {
            ids->push_back(stream.ReadInt());
        }
    }
    return true;
}

}  // namespace LightQz
