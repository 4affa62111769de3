#include "resources/loaders/templates/SkeletonConstructors.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "resources/loaders/templates/OutterScriptHelper.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

static const OutterScriptHelper::Entry<Skel2DResourceConstructor> kSkeletonEntry(
    ResourceToken::FLAG_SCENENODE_SKEL2D_SKELETON_ANIMATION_TOKEN);
static const OutterScriptHelper::Entry<SkeletonUtilityConstructor> kSkeletonUtilityEntry(
    ResourceToken::FLAG_SCENENODE_SKEL2D_SKELETON_UTILITY_TOKEN);
static const OutterScriptHelper::Entry<SkeletonUtilityBoneConstructor> kSkeletonUtilityBoneEntry(
    ResourceToken::FLAG_SCENENODE_SKEL2D_SKELETON_UTILITY_BONE_TOKEN);

namespace {

std::vector<std::string> ReadSkeletonStrings(RuvoStream& stream) {
    std::vector<std::string> strings;
    for (int32_t left = ReadCountOrZero(stream, 1); left > 0; --left) {
        strings.push_back(stream.ReadString());
    }
    return strings;
}

}  // namespace

// Skeletons.

bool Skel2DResourceConstructor::LoadData(RuvoStream& stream) {
    LoadSource(stream);
    ReadSkeletonStrings(stream);  // The atlas text is stored twice, and the copy further on is the one in use.
    LoadOptions(stream);
    m_scale = stream.ReadFloat();
    m_defaultMix = stream.ReadFloat();
    m_atlastext = stream.ReadString();
    m_nMatId = stream.ReadInt();
    return true;
}

void Skel2DResourceConstructor::LoadSource(RuvoStream& stream) {
    if (stream.ReadBool()) {
        std::vector<uint8_t> bytes(ReadCountOrZero(stream, 1));
        if (!bytes.empty()) {
            stream.Read(bytes, static_cast<int32_t>(bytes.size()));
        }
        m_source.Setbytes(std::move(bytes));
        return;
    }
    std::string text;
    for (const std::string& piece : ReadSkeletonStrings(stream)) {
        text += piece;
    }
    m_source.Settext(std::move(text));
}

void Skel2DResourceConstructor::LoadOptions(RuvoStream& stream) {
    runtime::SkeletonOptions& options = m_options;
    options.loop = stream.ReadBool();
    options.timeScale = stream.ReadFloat();
    options.initialSkinName = stream.ReadString();
    options.initialFlipX = stream.ReadBool();
    options.initialFlipY = stream.ReadBool();
    options.separatorSlotNames = ReadSkeletonStrings(stream);
    options.zSpacing = static_cast<float>(stream.ReadInt());
    for (bool* flag : {&options.useClipping, &options.immutableTriangles, &options.pmaVertexColors,
                       &options.clearStateOnDisable, &options.tintBlack, &options.singleSubmesh, &options.addNormals,
                       &options.calculateTangents, &options.logErrors, &options.disableRenderingOnOverride}) {
        *flag = stream.ReadBool();
    }
    stream.ReadBool();  // The valid flag follows from the source.
    options.order = stream.ReadInt();
}

bool Skel2DResourceConstructor::LoadRelativeResource(const RelatedResources& resources) {
    m_dResourcesNeeded = resources;
    return true;
}

runtime::Material* Skel2DResourceConstructor::FindMaterial() {
    if (const std::shared_ptr<Resource> resource = m_dResourcesNeeded.Find(m_nMatId)) {
        return dynamic_cast<runtime::Material*>(SharedContentOf(*resource));
    }
    LDebug::Error("Fail to get related resource :" + std::to_string(m_nMatId));
    m_fallbackMaterial = runtime::Make<runtime::Material>(runtime::Shader::Find("Skel2D/Skeleton"));
    return m_fallbackMaterial.Get();
}

runtime::Object* Skel2DResourceConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                        const InstantiatedObjects& /*master*/) {
    m_atlasAsset = runtime::Make<runtime::SkeletonAtlasAsset>();
    m_atlasAsset->text = m_atlastext;
    m_atlasAsset->materials = {FindMaterial()};

    m_skeletonDataAsset = runtime::Make<runtime::SkeletonDataAsset>();
    m_skeletonDataAsset->SetName(node.Name());
    m_skeletonDataAsset->atlasAssets = {m_atlasAsset};
    m_skeletonDataAsset->scale = m_scale;
    m_skeletonDataAsset->defaultMix = m_defaultMix;
    m_skeletonDataAsset->SetSeletonJSON(m_source);

    auto* animation = node.GetOrAdd<runtime::SkeletonAnimation>();
    animation->options = m_options;
    animation->skeletonDataAsset = m_skeletonDataAsset;
    animation->Initialize(true);
    return animation;
}

void Skel2DResourceConstructor::FillOption(const OptionTarget& target) const {
    target.StoreRenderer(*target.node.Get<runtime::MeshRenderer>());
}

void Skel2DResourceConstructor::Destroy() {
    runtime::Destroy(m_skeletonDataAsset.Get());
    runtime::Destroy(m_atlasAsset.Get());
    runtime::Destroy(m_fallbackMaterial.Get());
}

// Utilities.

runtime::Object* SkeletonUtilityConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                         const InstantiatedObjects& /*master*/) {
    return node.GetOrAdd<runtime::SkeletonUtility>();
}

bool SkeletonUtilityBoneConstructor::LoadData(RuvoStream& stream) {
    using Mode = runtime::SkeletonUtilityBone::Mode;
    m_sBoneName = stream.ReadString();
    m_Mode = stream.ReadInt() == 1 ? Mode::Override : Mode::Follow;
    for (bool* flag : {&position, &rotation, &scale, &zPosition}) {
        *flag = stream.ReadBool();
    }
    stream.ReadFloat();  // The weight of an override and the index of the bone have no effect.
    stream.ReadInt();
    return true;
}

runtime::Object* SkeletonUtilityBoneConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                             const InstantiatedObjects& /*master*/) {
    auto* bone = node.GetOrAdd<runtime::SkeletonUtilityBone>();
    bone->skeletonUtility = node.GetAbove<runtime::SkeletonUtility>(true);
    bone->boneName = m_sBoneName;
    bone->mode = m_Mode;
    bone->position = position;
    bone->rotation = rotation;
    bone->scale = scale;
    bone->zPosition = zPosition;
    bone->Reset();
    return bone;
}

}  // namespace LightQz
