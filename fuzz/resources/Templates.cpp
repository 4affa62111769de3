// A template section, read as a combined, split or UI template, then built and instantiated. Reading it in the smallest
// steps must give the same verdict as reading it at once, and unloading it must leave no node behind.

#include <cstdlib>

#include "data/primitive/PrimitiveFactory.h"
#include "data/render/TextureManager.h"
#include "data/shader/ShaderManager.h"
#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/data/WorldType.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/loaders/templates/CombineTemplateLoader.h"
#include "resources/loaders/templates/SplitTemplateLoader.h"
#include "resources/loaders/templates/TemplateMaster.h"
#include "runtime/graphics/Shader.h"

using namespace LightQz;

namespace {

// Reads the same section twice with a loader chosen by the first byte, once at once and once in
// steps, and aborts if the verdicts differ or the node count has changed. Only the run at once
// builds, and only from a valid result that is a tree. The services are set for the length of one
// input and cleared at its end, so nothing built from them may be kept.
void UseTemplate(TemplateDataBundle& data) {
    TemplateMaster master("fuzz", data);
    while (!master._TimeOutInstantiateTemplate(0, -1)) {
    }
    data.LoadRelativeResource({});
    runtime::Node* instance = master.Instantiate(eCullLayerDefine::eCL_Water);
    instance->SetActive(true);
    runtime::Destroy(instance);
}

/// Returns whether the template is valid.
bool LoadTemplate(std::span<const uint8_t> bytes, int kind, bool atOnce) {
    RuvoStream stream(std::vector(bytes.begin(), bytes.end()), true);
    std::unique_ptr<TemplateLoader> loader;
    if (kind < 2) {
        // Kinds 0 and 1 both take this loader. Kinds 2 and 3 take the split one and differ only in
        // its last argument.
        loader = std::make_unique<CombineTemplateLoader>("fuzz", &stream, atOnce);
    } else {
        loader = std::make_unique<SplitTemplateLoader>("fuzz", &stream, atOnce, kind == 3);
    }
    try {
        while (!loader->ProceedParsing(0, -1)) {
        }
        // The stepped run stops at its verdict, since building is expected to tell nothing about
        // how the section was read.
        if (atOnce && loader->IsVaild() && loader->GetResult().IsTree()) {
            UseTemplate(loader->GetResult());
        }
    } catch (const runtime::Error&) {
    }
    // Reached after an error too, whether parsing or building threw it, so the loader is ended in
    // both cases and its own verdict is what counts.
    loader->Destroy();
    return loader->IsVaild();
}

void ReadTemplate(std::span<const uint8_t> bytes) {
    if (bytes.empty()) {
        return;
    }
    TextureManager textures;
    ShaderManager shaders;
    ResourceSingleton resources;
    TextureManager::Inst = &textures;
    ShaderManager::Inst = &shaders;
    ResourceSingleton::Inst = &resources;
    const bool wasStarted = std::exchange(GlobalConfig::s_EngineInited, true);
    // Happens before the nodes are counted, so that nothing made here can pass for a node left
    // behind by the template.
    if (!PrimitiveFactory::s_mCube) {
        PrimitiveFactory::InitPrimitiveMesh();
    }
    shaders.m_mats[1] = shaders.m_mats[2] = runtime::Shader::Find("lightqz/particle/particle_add_color");
    shaders.m_dicProEngineID2NativeID = {{1, runtime::Shader::Id("_MainTex")}, {2, runtime::Shader::Id("_Color")}};

    const std::size_t nodes = runtime::Loaded<runtime::Node>().size();
    // The rest of the input is the section. A first byte of 6 gives 6 % 4 = 2, a split template
    // with a false last argument.
    const int kind = bytes[0] % 4;
    // The nodes are counted only after both loads have ended and agreed.
    if (LoadTemplate(bytes.subspan(1), kind, true) != LoadTemplate(bytes.subspan(1), kind, false) ||
        runtime::Loaded<runtime::Node>().size() != nodes) {
        std::abort();
    }
    runtime::ObjectTable::Collect();

    GlobalConfig::s_EngineInited = wasStarted;
    TextureManager::Inst = nullptr;
    ShaderManager::Inst = nullptr;
    ResourceSingleton::Inst = nullptr;
}

const FuzzTarget kTemplatesTarget("Templates", &ReadTemplate);

}  // namespace
