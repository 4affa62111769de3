#pragma once

#include <cstdlib>
#include <span>
#include <vector>

#include "data/render/TextureManager.h"
#include "data/shader/ShaderManager.h"
#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "kernel/config/GlobalConfig.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/loaders/ResourceLoaderBase.h"

/// The input of a target that reads a section of the token-stream format, and the services that its loader needs.
/// Shaders and shader properties have the ids 0 to 3.
class FuzzedSection {
public:
    explicit FuzzedSection(std::span<const uint8_t> bytes) : stream(std::vector(bytes.begin(), bytes.end()), true) {
        LightQz::TextureManager::Inst = &textures_;
        LightQz::ShaderManager::Inst = &shaders_;
        LightQz::ResourceSingleton::Inst = &resources_;
        int32_t id = 0;
        for (const char* property : {"_MainTex", "_MainTex_ST", "_Color", "_Fuzzed"}) {
            shaders_.m_mats[id] = runtime::Shader::Register(id % 2 == 0 ? "fuzzed/unlit" : "fuzzed/player");
            shaders_.m_dicProEngineID2NativeID[id++] = runtime::Shader::Id(property);
        }
    }
    ~FuzzedSection() {
        LightQz::TextureManager::Inst = nullptr;
        LightQz::ShaderManager::Inst = nullptr;
        LightQz::ResourceSingleton::Inst = nullptr;
        LightQz::GlobalConfig::s_UseDevelop = oldDevelop_;
        runtime::ObjectTable::Collect();
    }

    /// Reads the input from its start, in the smallest steps. Returns whether the section was complete.
    bool Read(LightQz::ResourceLoaderBase& loader) {
        stream.Seek(0);
        try {
            while (!loader.ProceedParsing(0, 0)) {
            }
        } catch (const runtime::Error&) {
            Require(!loader.IsVaild());
        }
        return loader.IsComplete();
    }
    static void Require(bool condition) {
        if (!condition) {
            std::abort();
        }
    }

    LightQz::RuvoStream stream;

private:
    LightQz::TextureManager textures_;
    LightQz::ShaderManager shaders_;
    LightQz::ResourceSingleton resources_;
    bool oldDevelop_ = std::exchange(LightQz::GlobalConfig::s_UseDevelop, false);
};
