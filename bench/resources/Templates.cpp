// An instance of a loaded template of 200 nodes, against the runtime's clone of its master copy.

#include "bench/Ratio.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/data/WorldType.h"
#include "resources/loaders/templates/CombineTemplateLoader.h"
#include "resources/loaders/templates/TemplateMaster.h"
#include "runtime/graphics/Shader.h"
#include "tests/support/TemplateWriter.h"

using namespace LightQz;

namespace {

constexpr int kNodes = 200;

/// Destroys the copy outside the measured time.
struct Copy {
    // The struct owns this node through a raw pointer, so two copies holding the same root would
    // destroy it twice. The lambdas in Measure return it as a temporary, which is built in place
    // and never copied.
    runtime::Node* root;
    ~Copy() {
        runtime::Destroy(root);
        runtime::ObjectTable::Collect();
    }
};

/// Every node has up to four children, and every `rendererStep`th one has a mesh renderer.
TemplateSection Props(int rendererStep) {
    TemplateSection section;
    for (int i = 0; i < kNodes; ++i) {
        // The record is built for each node, but used only where i divides evenly by rendererStep:
        // a step of 4 picks 0, 4, 8 up to 196, which makes 50 nodes.
        const Bytes renderer = RendererRecord(2000 + i, 0, Bytes().Int(201, 202, 0, 504, 0));
        section.nodes.push_back(
            {i, "part" + std::to_string(i), i == 0 ? -1 : (i - 1) / 4, i % rendererStep == 0 ? renderer : Bytes()});
    }
    // The parent (i - 1) / 4 is always a smaller number than i, so a parent is listed before its
    // children: nodes 1 to 4 hang under 0, nodes 5 to 8 under 1.
    return section;
}

/// Three skinned meshes on a skeleton.
TemplateSection Character() {
    TemplateSection section{.nodes = {{0, "hero"}, {1, "bip001", 0}}};
    Bytes items = Bytes().Int(201, 202, 0, 504, 0, 505, 0, 60);
    // The 60 that ends the line above equals the number of entries appended here, 0 to 59, so the
    // two must change together.
    for (int i = 0; i < 60; ++i) {
        items.Int(i);
    }
    for (int i = 2; i < 5; ++i) {
        section.nodes.push_back({i, "part" + std::to_string(i), 0, RendererRecord(2000 + i, 1, items)});
    }
    for (int i = 0; i < kNodes - 4; ++i) {
        // The bones form a binary tree: 1 and 2 hang under 0, 3 and 4 under 1.
        section.bones.push_back({"bone" + std::to_string(i), i == 0 ? -1 : (i - 1) / 2});
    }
    return section;
}

bool Measure(const char* what, TemplateSection section) {
    section.meshes = {MeshSection::Quad().Write()};
    section.materials = {MaterialSection{.properties = {MaterialSection::Vector(0, {1, 1, 1, 1})}}.Write()};
    RuvoStream stream = section.Write().Stream();
    CombineTemplateLoader loader(what, &stream, true);
    loader.ProceedParsing(0, 0);
    TemplateMaster master(what, loader.GetResult());
    // The master is driven until this call returns true, so none of that work falls into the turns
    // measured below.
    while (!master._TimeOutInstantiateTemplate(0, 0)) {
    }
    return WithinRatio(
        what, 1.5, [&] { return Copy{master.Instantiate(eCullLayerDefine::eCL_Default)}; },
        [&] { return Copy{runtime::Clone(master.Root())}; });
}

}  // namespace

int main() {
    // This global state is set up before the first loader runs. Inst points to a local of main,
    // which outlives every call of Measure.
    GlobalConfig::s_EngineInited = true;
    ShaderManager shaders;
    ShaderManager::Inst = &shaders;
    shaders.m_mats[0] = runtime::Shader::Find("runtime/diffuse");
    shaders.m_dicProEngineID2NativeID[0] = runtime::Shader::Id("_Color");

    bool within = Measure("character of 200 nodes", Character());
    // The &= does not short-circuit, so the later cases are still measured and printed after one
    // has missed its limit.
    within &= Measure("200 nodes, 50 with a renderer", Props(4));
    within &= Measure("200 nodes, all with a renderer", Props(1));
    return within ? 0 : 1;
}
