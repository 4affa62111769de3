#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/ResourceLoaderBase.h"
#include "resources/loaders/templates/TemplateDataBundle.h"

namespace LightQz {

class AnimationConstructor;
class EffectCombineDataBeta;
class IRendererConstructor;
class ReflectionConstructor;

/// Reads a template section into a `TemplateDataBundle`. The subclasses add the records in which the two kinds of
/// template differ. The resource that drives the loader keeps it as long as it uses the result, because the loader owns
/// the result and the meshes, materials and textures that are stored in the template.
///
/// Long records pause at check points, so that `ProceedParsing` can stop when its time is up. Records nest, and each
/// level remembers its paused record in an `OpenRecord`. The function that reads a record is then called again with
/// `resumed` set, and continues from its counters.
class TemplateLoader : public ResourceLoaderBase {
public:
    TemplateLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce);
    ~TemplateLoader() override;
    void Destroy() override;

    /// The dependencies of the template. They must be set before parsing begins.
    void SetRelatedResources(RelatedResources resources) { m_dResourcesNeeded = std::move(resources); }
    /// Complete once the loader has finished and is valid.
    TemplateDataBundle& GetResult() { return m_templateDatas; }
    /// The merged effects of the template, or null.
    const std::shared_ptr<EffectCombineDataBeta>& EffectCombineData() const { return m_dMergeEffectData; }
    /// A mesh of the inner mesh list. Logs and returns null for an index outside the list.
    runtime::Mesh* GetMesh(int32_t index) const;

protected:
    enum class Step { Done, Paused, Failed };
    using MakeLoader = std::function<std::unique_ptr<ResourceLoaderBase>()>;

    // The records in which the subclasses differ.
    /// A record of the section other than joints, nodes, components and inner resources.
    virtual Step LoadExpand(int32_t token);
    virtual Step _LoadInnerResource(int32_t token, bool resumed);
    virtual Step LoadMaterial(IRendererConstructor& renderer) = 0;
    virtual Step LoadSprite() = 0;
    /// Reads the clip list of an animation record.
    virtual Step LoadAnimation(AnimationConstructor& animation, bool resumed) = 0;
    /// Whether the components that read their own data resolve their resource ids during parsing.
    virtual bool _SetRelatResourceInTime() const { return true; }
    /// Whether to pause between two components, after this many nodes were completed in the current step.
    virtual bool _ComponentNeedBreak(int32_t /*completedNodes*/) const { return false; }

    bool ParseAtOnce() const final { return m_bParseAtOnce; }
    /// Reads a nested section with this loader's time budget. It calls `make` unless a nested section is unfinished.
    Step LoadNested(const MakeLoader& make);
    /// The loader of the last nested section.
    template <class Loader>
    Loader& Nested() const {
        return static_cast<Loader&>(*m_vInnerResourceLoaders.back());
    }
    /// Reads a count and that many nested sections, and calls `take` after each. `what` names them in the log.
    Step LoadInnerList(bool resumed, std::string_view what, const MakeLoader& make, const std::function<void()>& take);

    /// Logs and returns null if the template has no such dependency.
    std::shared_ptr<Resource> GetResourceFromList(int32_t id) const;
    /// Logs that this part of the template could not be read.
    Step FailLoading(std::string_view what) const;

    TemplateDataBundle m_templateDatas;

private:
    /// The token of the paused record on one level of nesting.
    class OpenRecord {
    public:
        bool IsOpen() const { return m_token.has_value(); }
        /// The paused token, or else the next one in the stream.
        int32_t NextToken(RuvoStream& stream) const;
        /// Remembers the token if the step has paused, and returns the step.
        Step Track(int32_t token, Step step);

    private:
        std::optional<int32_t> m_token;
    };

    static constexpr std::string_view s_cRootBoneName = "bip001";
    static constexpr int32_t c_nLoadTransformBreak = 5, c_nLoadCustomScriptBreak = 5;

    int32_t EndToken() const final { return FLAG_TEMPLATE_END_TOKEN; }
    int32_t _LoadFlag() final { return m_openRecord.NextToken(*m_stream); }
    void _Parse(int32_t token) final;
    Step LoadRecord(int32_t token, bool resumed);
    Step FailUnknownToken(int32_t token) const;

    Step _LoadJoint();
    Step LoadNodes(bool resumed);
    bool LoadNode();
    Step LoadInnerResources();

    // TemplateLoaderComponents.cpp has these.
    Step LoadComponentBlocks(bool resumed);
    Step LoadComponent(int32_t token, bool resumed);
    /// Gives the constructor to the node whose block is being read, and returns it to be filled.
    template <class T>
    T& Append(std::unique_ptr<T> constructor);
    /// The same for a new constructor, whose object id comes next in the stream.
    template <class T>
    T& AppendNew();
    /// The constructor that was appended last.
    template <class T>
    T& Current() const;
    void BeginRenderer();
    Step LoadRendererItems(IRendererConstructor& renderer);
    Step LoadRendererItem(IRendererConstructor& renderer, int32_t token);
    bool _LoadMesh(IRendererConstructor& renderer);
    Step LoadRendererBones(IRendererConstructor& renderer);
    Step LoadCustomScripts(bool resumed);
    bool LoadScriptRecord(ReflectionConstructor& script, bool hasObjectId);
    Step LoadSpecialScript();
    Step _LoadOutterScript(int32_t token);
    Step LoadOwnData(IOutterConstructor& constructor);

    bool m_bParseAtOnce;
    RelatedResources m_dResourcesNeeded;
    std::vector<std::unique_ptr<ResourceLoaderBase>> m_vInnerResourceLoaders;  // All nested loaders.
    std::vector<runtime::Ref<runtime::Mesh>> m_vMeshes;
    std::shared_ptr<EffectCombineDataBeta> m_dMergeEffectData;

    // The position within the records.
    OpenRecord m_openRecord, m_openInnerResource, m_openComponent, m_openRendererItem;
    bool m_bParsingNested = false;
    bool m_bJointBaseInfoLoaded = false;  // Only the first joint record begins with the flag `m_bHasBone`.
    bool m_bHasBone = false;
    bool m_bMeshBaseLoaded = false;  // Only the first mesh item of a renderer begins with a mesh type.
    int32_t m_nObjectsLeft = 0;      // Node records, or component blocks.
    int32_t m_nInnerResourcesLeft = 0;
    int32_t m_nCustomScriptsLeft = 0;
    // The node whose component block is being read. The list is null between two blocks.
    int32_t m_nRecentObjectId = -1;
    std::vector<IEngineObjectConstructor*>* m_vRecentComponentList = nullptr;
};

}  // namespace LightQz
