/*
 * Gives callers types they can construct, call and pass around while nothing is drawn through
 * them. The classes have no data members, so no call affects a later one and no order of calls is
 * needed. Getters answer with zero, false, null or an empty value, whatever was set or added
 * before.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "kernel/data/ShaderTypes.h"
#include "runtime/core/Value.h"

namespace LightQz {

// Shader programs that some engine signatures mention. The engine draws with the runtime's shaders, so these ignore
// their arguments and return empty results.

class RuvoShader {
public:
    // The parameter pack accepts any number and type of arguments, including none, so this also
    // serves as the default constructor.
    explicit RuvoShader(auto&&...) {}

    static bool TheMaterialIsAlpha(uint32_t /*uRS*/) { return false; }
    static RuvoShader* Find(const std::string& /*str*/) { return nullptr; }
    // Every name gets the same 0, so the result cannot tell properties apart. Ids for the runtime
    // come from runtime::Shader::Id.
    static int32_t PropertyToID(const std::string& /*str*/) { return 0; }

    int32_t BaseRenderQueue() const { return 0; }
    // The value is dropped: after SetBaseRenderQueue(3000), BaseRenderQueue() still returns 0.
    void SetBaseRenderQueue(int32_t /*value*/) {}
    int32_t RenderQueue() const { return 0; }
    void SetRenderQueue(int32_t /*value*/) {}
    bool MulPassSplitRender() const { return false; }
    int32_t GUID() const { return 0; }
    // With zero passes, a loop from 0 to PassNums() never runs its body.
    int32_t PassNums() const { return 0; }
    int32_t TexsNums() const { return 0; }
    int32_t GetRSID(uint32_t /*uPass*/) const { return 0; }
    bool IsAlphaMaterial() const { return false; }

    void Load(auto&&...) {}
    void Destroy() {}
    void SetUsePass(auto&&...) {}
    void UpdateConstVary(auto&&...) {}
    bool CheckPrimitive(auto&&...) const { return false; }
    // Null, not a pointer to an empty list, so a caller must test it before iterating.
    const std::vector<eVertexType>* GetVertexStreamFlags(uint32_t /*uPass*/) const { return nullptr; }

    // The lists from here to FConstVals are null as well, whereas the getters by key or index
    // below return a default Value that needs no null test.
    const std::vector<std::string>* TexNames() const { return nullptr; }
    const std::vector<std::string>* VConstValsKeys() const { return nullptr; }
    const std::vector<std::string>* VConstTypes() const { return nullptr; }
    const std::vector<runtime::Value>* VConstVals() const { return nullptr; }
    const std::vector<std::string>* FConstValsKeys() const { return nullptr; }
    const std::vector<std::string>* FConstTypes() const { return nullptr; }
    const std::vector<runtime::Value>* FConstVals() const { return nullptr; }
    runtime::Value GetVConstVal(const std::string& /*strKey*/) const { return {}; }
    runtime::Value GetVConstValByIndex(int32_t /*Key*/) const { return {}; }
    runtime::Value GetFConstVal(const std::string& /*strKey*/) const { return {}; }
    runtime::Value GetFConstValByIndex(int32_t /*Key*/) const { return {}; }
};

/// A variant of a shader, put together from effect states.
class DynamicShader {
public:
    explicit DynamicShader(auto&&...) {}

    static void ClearCache() {}
    static void AddDynamicMaterial(auto&&...) {}
    static void AddDynamicShader(auto&&...) {}
    // Null even for something just passed to AddDynamicMaterial, so callers need a path for a
    // missing variant.
    static DynamicShader* GetDynamicMaterial(auto&&...) { return nullptr; }
    static DynamicShader* GetDynamicShader(auto&&...) { return nullptr; }

    uint32_t EffectShaderState() const { return 0; }
    void SetEffectShaderState(uint32_t /*value*/) {}
    uint32_t EffectShaderState1() const { return 0; }
    void SetEffectShaderState1(uint32_t /*value*/) {}
    uint32_t EffectShaderState2() const { return 0; }
    void SetEffectShaderState2(uint32_t /*value*/) {}
    std::string VSCode() const { return {}; }
    void SetVSCode(const std::string& /*value*/) {}
    std::string FSCode() const { return {}; }
    void SetFSCode(const std::string& /*value*/) {}
    int32_t GetRSID(uint32_t /*uPass*/) const { return 0; }
};

/// A compiled program.
class ProgramWrapper {
public:
    explicit ProgramWrapper(auto&&...) {}
    // There is nothing to release, so calling this twice, or not at all, makes no difference.
    void Destroy() {}
    void ReCreate(auto&&...) {}
};

}  // namespace LightQz
