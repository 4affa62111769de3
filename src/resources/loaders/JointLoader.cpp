/*
 * Reads a skeleton bone by bone and can pause inside a long record. The bones read so far and
 * their total stay in members between calls, and m_parsingJoint tells LoadJointData to resume
 * instead of reading the count again.
 */
#include "resources/loaders/JointLoader.h"

#include <utility>

#include "data/stream/ReadCount.h"

namespace LightQz {

JointLoader::JointLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce)
    : ResourceLoaderBase(std::move(resourceName), stream), m_bParseAtOnce(parseAtOnce) {}

void JointLoader::_Parse(int32_t token) {
    if (token != FLAG_JOINT_DATA_TOKEN) {
        Fail("未知Token" + std::to_string(token) + "资源" + m_sResourceName);
        return;
    }
    m_parsingJoint = !LoadJointData();
    m_bParsePause = m_parsingJoint;
}

bool JointLoader::LoadJointData() {
    if (!m_parsingJoint) {
        constexpr uint32_t kMinBoneSize = 2 + 4 + 3 * 12;  // An empty name, the parent and the placement.
        // The smallest bone takes 42 bytes, or 106 in files up to version 1 with their 64 unused
        // bytes.
        m_nBoneNum = ReadCountOrZero(*m_stream, kMinBoneSize + UnusedBytesPerBone());
        m_vJoints.reserve(m_nBoneNum);
    }
    while (std::ssize(m_vJoints) < m_nBoneNum) {
        m_vJoints.push_back(ReadBone());
        // A record of 25 bones pauses after 10 and 20. One of 20 also pauses after its last bone,
        // and the next call skips the loop and builds the result.
        if (!m_bParseAtOnce && m_vJoints.size() % c_nTimeOutBoneNum == 0) {
            return false;
        }
    }
    auto joints = std::make_shared<JointConstructor>();
    // The result is published only if the hierarchy is accepted, and the exchange leaves m_vJoints
    // empty for another record.
    if (joints->SetBones(std::exchange(m_vJoints, {}))) {
        m_dJointData = std::move(joints);
    } else {
        Fail("The skeleton of " + m_sResourceName + " has a bone whose parent does not exist, or is nested too deeply");
    }
    return true;
}

BoneNodeData JointLoader::ReadBone() {
    BoneNodeData bone;
    bone.name = m_stream->ReadString();
    bone.parentIndex = m_stream->ReadInt();
    bone.position = ReadVector();
    bone.rotation = ReadQuat();
    bone.scale = ReadVector();
    m_stream->Skip(UnusedBytesPerBone());
    return bone;
}

/// Old files store sixteen more floats with each bone.
uint32_t JointLoader::UnusedBytesPerBone() const {
    return m_version <= 1 ? 16 * sizeof(float) : 0;
}

}  // namespace LightQz
