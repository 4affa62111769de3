/*
 * Sets up the services, shaders and primitive meshes that template tests need and takes a template
 * from bytes to an instance. Parse fills the stream and the loader; Instantiate calls Parse,
 * builds the master from the loader's result and copies it. These objects stay in the fixture, so
 * a test can inspect them or make more instances until the next Parse replaces them.
 */
#pragma once

#include <memory>

#include "data/primitive/PrimitiveFactory.h"
#include "kernel/data/WorldType.h"
#include "resources/loaders/templates/CombineTemplateLoader.h"
#include "resources/loaders/templates/IEngineSceneNodeResource.h"
#include "resources/loaders/templates/TemplateMaster.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/ResourceFixture.h"
#include "tests/support/TemplateWriter.h"

namespace LightQz {

/// The resource services with a manager for templates of the type "model", two shaders and two material properties.
class TemplateFixture : public ResourceFixture {
protected:
    // These are the numbers that material records store. Tests use ids outside this set, such as
    // 77 and 99, to stand for missing shaders.
    static constexpr int kPlainShader = 1, kParticleShader = 2;
    static constexpr const char* kParticleShaderName = "lightqz/particle/particle_add_color";
    static constexpr int kMainTex = 1, kColor = 2;
    static constexpr auto kLayer = eCullLayerDefine::eCL_Water;

    TemplateFixture() {
        Service().RegManager(eResType::eModel, std::make_unique<ResourceManagerOf<IEngineSceneNodeResource>>(
                                                   eResType::eModel, "model", ResourceManager::AutoUnload::Yes));
        // Tests compare renderer meshes with the static members of PrimitiveFactory, so these have
        // to exist before anything is loaded.
        PrimitiveFactory::InitPrimitiveMesh();
        ShaderManager& shaders = *ShaderManager::Inst;
        shaders.m_mats[kPlainShader] = runtime::Shader::Find("lightqz/3d/normal/opaque/texture");
        shaders.m_mats[kParticleShader] = runtime::Shader::Find(kParticleShaderName);
        // Translates the property numbers of a record into the runtime's own ids.
        shaders.m_dicProEngineID2NativeID = {{kMainTex, runtime::Shader::Id("_MainTex")},
                                             {kColor, runtime::Shader::Id("_Color")}};
    }
    ~TemplateFixture() override { Unload(); }

    static Bytes PlainMaterial(int shader = kPlainShader) { return MaterialSection{.shaderId = shader}.Write(); }

    /// Parses a combined template in the smallest possible steps. Returns whether it is valid.
    bool Parse(const Bytes& file) {
        // Must come first: the old loader was given a pointer to the stream that the next line
        // replaces.
        Unload();
        stream.emplace(file.Stream());
        loader = std::make_unique<CombineTemplateLoader>("hero", &*stream, false);
        // Counting starts at 1, so steps includes the call that finishes: if the third call
        // returns true, steps is 3.
        for (steps = 1; !loader->ProceedParsing(0, -1); ++steps) {
        }
        return loader->IsVaild();
    }
    /// Parses a combined template, builds its master copy in the same way, and returns an instance.
    runtime::Node& Instantiate(const TemplateSection& section) {
        // Throwing ends the test with the loader's first message, where a returned reference would
        // have nothing to refer to.
        if (!Parse(section.Write())) {
            throw runtime::ParseError(log.Lines().empty() ? "invalid" : log.Lines().front().text);
        }
        master.emplace("hero", loader->GetResult());
        while (!master->_TimeOutInstantiateTemplate(0, -1)) {
        }
        return *master->Instantiate(kLayer);
    }
    void Unload() {
        // The master was built from the loader's result, so it goes first.
        master.reset();
        if (loader != nullptr) {
            loader->Destroy();
        }
    }

    // Members are destroyed in reverse order, so the loader goes before the stream it points to.
    std::optional<RuvoStream> stream;
    std::unique_ptr<TemplateLoader> loader;
    std::optional<TemplateMaster> master;
    int steps = 0;

private:
    // Members are initialised before the constructor body runs, so the flag is already true when
    // the manager is registered, and it is still set while the destructor unloads.
    const runtime::ScopedAssign<bool> started_{GlobalConfig::s_EngineInited, true};
};

}  // namespace LightQz
