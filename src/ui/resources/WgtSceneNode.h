#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace LightQz {

class RuvoStream;

/// One node as the UI toolkit's own data format stores it. Templates use `SceneNodeConstructor` instead.
struct WgtSceneNode {
    /// Always returns true. Throws OutOfRanceError for a count that exceeds the stream.
    bool UnSerialize(RuvoStream& stream);

    int32_t m_InstanceId = 0;
    int32_t m_Layer = 0;
    std::string m_ObjName;
    std::string m_Tag;
    bool m_Active = false;
    bool m_ActiveInHierarchy = false;
    std::vector<int32_t> m_ChildrenIds;
    std::vector<int32_t> m_CompIds;
};

}  // namespace LightQz
