#pragma once

#include <memory>
#include <string>
#include <vector>

#include "resources/loaders/ResourceLoaderBase.h"
#include "resources/loaders/templates/JointConstructor.h"

namespace LightQz {

/// Reads a joint section, which holds a skeleton, for a joint resource or a template. It may run on a worker thread.
class JointLoader : public ResourceLoaderBase {
public:
    /// The number of bones between two checks of the time budget.
    static constexpr int32_t c_nTimeOutBoneNum = 10;

    JointLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce);

    /// Null until a joint record has been read; a section need not have one.
    const std::shared_ptr<JointConstructor>& GetResult() const { return m_dJointData; }
    int32_t BoneNum() const { return m_nBoneNum; }

protected:
    int32_t EndToken() const override { return FLAG_JOINT_END_TOKEN; }
    bool ParseAtOnce() const override { return m_bParseAtOnce; }
    void _Parse(int32_t token) override;

private:
    /// Returns false at a check point, and continues there when it is called again.
    bool LoadJointData();
    BoneNodeData ReadBone();
    uint32_t UnusedBytesPerBone() const;

    bool m_bParseAtOnce;
    bool m_parsingJoint = false;  // The record stopped at a check point.
    int32_t m_nBoneNum = 0;
    std::vector<BoneNodeData> m_vJoints;
    std::shared_ptr<JointConstructor> m_dJointData;
};

}  // namespace LightQz
