// The records at the top level of a template section. TemplateLoaderComponents.cpp reads the component blocks.

#include "resources/loaders/templates/TemplateLoader.h"

#include <utility>

#include "data/anim/EffectCombineDataBeta.h"
#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "resources/loaders/JointLoader.h"
#include "resources/loaders/MeshLoader.h"

namespace LightQz {

int32_t TemplateLoader::OpenRecord::NextToken(RuvoStream& stream) const {
    return m_token ? *m_token : stream.ReadInt();
}

auto TemplateLoader::OpenRecord::Track(int32_t token, Step step) -> Step {
    m_token = step == Step::Paused ? std::optional(token) : std::nullopt;
    return step;
}

TemplateLoader::TemplateLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce)
    : ResourceLoaderBase(std::move(resourceName), stream), m_bParseAtOnce(parseAtOnce) {}

TemplateLoader::~TemplateLoader() = default;

void TemplateLoader::Destroy() {
    m_templateDatas.DestroyComponents();
    m_dMergeEffectData = nullptr;
    m_vMeshes.clear();
    for (const auto& loader : std::exchange(m_vInnerResourceLoaders, {})) {
        loader->Destroy();
    }
    ResourceLoaderBase::Destroy();
}

runtime::Mesh* TemplateLoader::GetMesh(int32_t index) const {
    if (index < 0 || std::cmp_greater_equal(index, m_vMeshes.size())) {
        LDebug::Error("template" + m_sResourceName + "传入的meshid超出mesh总数" + std::to_string(index));
        return nullptr;
    }
    return m_vMeshes[index].Get();
}

std::shared_ptr<Resource> TemplateLoader::GetResourceFromList(int32_t id) const {
    std::shared_ptr<Resource> resource = m_dResourcesNeeded.Find(id);
    if (resource == nullptr && id == -1) {
        LDebug::Error("resource has unsolved error resource ->(" + m_sResourceName + ")");
    } else if (resource == nullptr) {
        LDebug::Error("template has " + std::to_string(id) +
                      " resource but missing in resourcerelationship csv chest resource ->(" + m_sResourceName + ")");
    }
    return resource;
}

auto TemplateLoader::FailLoading(std::string_view what) const -> Step {
    LDebug::Error("Load " + std::string(what) + " fail in template(" + m_sResourceName + ")");
    return Step::Failed;
}

auto TemplateLoader::FailUnknownToken(int32_t token) const -> Step {
    LDebug::Error("未知Token " + std::to_string(token) + " 资源" + m_sResourceName);
    return Step::Failed;
}

// The records of the section.

void TemplateLoader::_Parse(int32_t token) {
    if (m_openRecord.Track(token, LoadRecord(token, m_openRecord.IsOpen())) == Step::Failed) {
        m_bIsVaild = false;
    }
}

auto TemplateLoader::LoadRecord(int32_t token, bool resumed) -> Step {
    switch (token) {
        case FLAG_TEMPLATE_JOINT_TOKEN: return _LoadJoint();
        case FLAG_TEMPLATE_TRANSFORM_TOKEN: return LoadNodes(resumed);
        case FLAG_TEMPLATE_COMPONENT_TOKEN: return LoadComponentBlocks(resumed);
        case FLAG_TEMPLATE_INNER_RESOURCE_CACHE_TOKEN: return LoadInnerResources();
        default: return LoadExpand(token);
    }
}

auto TemplateLoader::LoadExpand(int32_t token) -> Step {
    if (token != FLAG_SCENENODE_OBJECTOPTION_TOKEN) {
        return FailUnknownToken(token);
    }
    m_templateDatas.bIsNativeCombined = m_stream->ReadBool();
    return Step::Done;
}

auto TemplateLoader::_LoadJoint() -> Step {
    if (!std::exchange(m_bJointBaseInfoLoaded, true)) {
        m_bHasBone = m_stream->ReadBool();
        if (!m_bHasBone) {
            return Step::Done;
        }
    }
    const Step step =
        LoadNested([this] { return std::make_unique<JointLoader>(m_sResourceName, m_stream, m_bParseAtOnce); });
    if (step == Step::Done) {
        const std::shared_ptr<JointConstructor>& joints = Nested<JointLoader>().GetResult();
        m_templateDatas.jointData = joints != nullptr ? std::move(*joints) : JointConstructor();
    }
    return step;
}

auto TemplateLoader::LoadNodes(bool resumed) -> Step {
    TemplateDataBundle& data = m_templateDatas;
    if (!resumed) {
        constexpr uint32_t kMinNodeSize = 51;
        data.vTansformsData.clear();
        data.dTansformsData.clear();
        m_nObjectsLeft = ReadCountOrZero(*m_stream, kMinNodeSize);
    }
    for (int32_t count = 0; m_nObjectsLeft > 0;) {
        if (!LoadNode()) {
            return Step::Failed;
        }
        --m_nObjectsLeft;
        if (++count == c_nLoadTransformBreak) {
            return Step::Paused;
        }
    }
    if (m_bHasBone && data.nBoneRootId == -1) {
        const SceneNodeConstructor* root = data.FindNode(data.nTemplateRootId);
        LDebug::Error("加载template" + (root != nullptr ? root->sName : m_sResourceName) + "出现数据错误");
    }
    return Step::Done;
}

bool TemplateLoader::LoadNode() {
    SceneNodeConstructor node;
    node.nObjectId = m_stream->ReadInt();
    node.nGameObjId = m_stream->ReadInt();
    if (m_version >= 4) {
        node.nNativeLayer = m_stream->ReadInt();
    }
    node.sName = m_stream->ReadString();
    node.bIsActive = m_stream->ReadBool();
    node.vPosition = ReadVector();
    node.vScale = ReadVector();
    node.vRotation = ReadVector();
    node.nParentId = m_stream->ReadInt();

    TemplateDataBundle& data = m_templateDatas;
    if (!data.dTansformsData.emplace(node.nObjectId, data.vTansformsData.size()).second) {
        LDebug::Error("The template " + m_sResourceName + " has two nodes with id " + std::to_string(node.nObjectId));
        return false;
    }
    if (node.sName == s_cRootBoneName) {
        data.nBoneRootId = node.nObjectId;
    }
    if (node.nParentId == -1) {
        data.nTemplateRootId = node.nObjectId;
    }
    data.vTansformsData.push_back(std::move(node));
    return true;
}

// Nested sections.

auto TemplateLoader::LoadNested(const MakeLoader& make) -> Step {
    if (!m_bParsingNested) {
        m_vInnerResourceLoaders.push_back(make());
    }
    ResourceLoaderBase& loader = *m_vInnerResourceLoaders.back();
    m_bParsingNested = !loader.ProceedParsing(m_fLastTime, m_fTimeout);
    return m_bParsingNested ? Step::Paused : loader.IsVaild() ? Step::Done : Step::Failed;
}

auto TemplateLoader::LoadInnerList(bool resumed, std::string_view what, const MakeLoader& make,
                                   const std::function<void()>& take) -> Step {
    if (!resumed) {
        m_nInnerResourcesLeft = ReadCountOrZero(*m_stream, RuvoStream::s_IntSize);
    }
    for (; m_nInnerResourcesLeft > 0; --m_nInnerResourcesLeft) {
        const Step step = LoadNested(make);
        if (step == Step::Paused) {
            return step;
        }
        if (step == Step::Done) {
            take();
        }
        if (!m_vInnerResourceLoaders.back()->IsVaild()) {  // Building the result can also make the loader invalid.
            return FailLoading(what);
        }
    }
    return Step::Done;
}

auto TemplateLoader::LoadInnerResources() -> Step {
    const int32_t token = m_openInnerResource.NextToken(*m_stream);
    if (token == FLAG_TEMPLATE_INNER_RESOURCE_END_TOKEN) {
        return Step::Done;
    }
    const Step step = m_openInnerResource.Track(token, _LoadInnerResource(token, m_openInnerResource.IsOpen()));
    return step == Step::Failed ? step : Step::Paused;  // The block has a check point after each record.
}

auto TemplateLoader::_LoadInnerResource(int32_t token, bool resumed) -> Step {
    switch (token) {
        case FLAG_TEMPLATE_INNER_RESOURCE_MESH_TOKEN:
            if (!resumed) {
                m_vMeshes.clear();
            }
            return LoadInnerList(
                resumed, "Mesh",
                [this] { return std::make_unique<MeshLoader>(m_sResourceName, m_stream, m_bParseAtOnce); },
                [this] {
                    Nested<MeshLoader>().FinishProcess();
                    m_vMeshes.emplace_back(Nested<MeshLoader>().GetResult());
                });
        case FLAG_TEMPLATE_INNER_RESOURCE_MERGE_DATA_TOKEN: {
            RuvoStream blob = m_stream->ReadStream();
            m_dMergeEffectData = std::make_shared<EffectCombineDataBeta>();
            m_dMergeEffectData->Read(blob, 0);
            return Step::Done;
        }
        default: return FailUnknownToken(token);
    }
}

}  // namespace LightQz
