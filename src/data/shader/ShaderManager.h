#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>

#include "data/shader/ShaderindexCsv.h"
#include "kernel/core/Singleton.h"
#include "runtime/core/Delegate.h"
#include "runtime/graphics/Shader.h"

namespace LightQz {

class RuvoStream;

/// The shader service. It returns runtime shaders by their ids in the shader table. Shaders are loaded from the shader
/// bundle, one per frame in the background or immediately on request. In developer mode they are found by name instead.
///
/// Start-up requests the shaders before the table is loaded from the csv pack, so the service copies nothing from the
/// table and consults it on every request.
class ShaderManager : public Singleton {
public:
    /// Loads the asset at a path in the bundle. The result may be an object of any type, or null.
    using ShaderBundle = runtime::Delegate<runtime::Object*(const std::string& path)>;

    ShaderManager();

    /// Looks up the ids of the shader properties that the engine sets most often.
    void InitSingleton() override;
    void SingletonUpdate(double fTime, float fDTime) override;
    void UnInitSingleton() override;

    /// Takes the shader table from the table service. Until then no shader is known.
    void PreLoadShader();
    /// Sets the bundle that shaders are loaded from, or null. A bundle restarts background loading at the first row.
    void SetShaderAB(ShaderBundle bundle);
    /// Registers a shader that was loaded elsewhere. A shader whose name is not in the table is ignored.
    void AddNewShader(runtime::Shader* shader);

    /// Returns null for an unknown id or a shader that the bundle lacks. Before the bundle is set, only registered
    /// shaders are returned; a miss is not cached.
    runtime::Shader* GetShader(int32_t uID);
    /// Returns the shader's transparent variant, or null if it has none or that is not loaded. Loading a shader also
    /// loads this variant.
    runtime::Shader* GetTransparentShader(const runtime::Shader* shader) const;
    /// Returns the replacement shader for drawing into a texture. If there is none, warns and returns the shader
    /// itself.
    runtime::Shader* GetRtReplaceShader(runtime::Shader* shader) const;
    /// Returns -1 for an unknown name.
    int32_t GetShaderIdByName(const std::string& sname) const;

    /// Reads the table of property numbers that stored materials use. Always returns true; a truncated stream throws
    /// OutOfRanceError.
    bool ReadPropertyData(RuvoStream& stream);

    /// The loaded shaders, by id.
    std::unordered_map<int32_t, runtime::Ref<runtime::Shader>> m_mats;
    /// Map property names to the numbers in stored materials, and those numbers to the runtime's property ids.
    std::unordered_map<std::string, int32_t> m_dicProName2EngineID;
    std::unordered_map<int32_t, int32_t> m_dicProEngineID2NativeID;
    /// Replacement shaders for drawing into textures, by shader name. The engine itself adds none.
    std::unordered_map<std::string, runtime::Ref<runtime::Shader>> m_dRtRelpaceShader;

    static constexpr const char *s_MainTexName = "_MainTex", *s_NameTexTwo = "_Texture2", *s_NameTexThree = "_Texture3",
                                *s_NameTexFour = "_Texture4";
    static inline ShaderManager* Inst = nullptr;

private:
    runtime::Shader* FindReady(int32_t uID) const;
    void LoadShaderFromAB(int32_t uID, bool bLoadTransShader);
    void RegisterNewNames();

    std::shared_ptr<ShaderindexCsv> m_shaderCsv;
    std::unordered_map<int32_t, int32_t>
        m_dicTransparentSet;  // shader's object id -> table id of its transparent variant
    ShaderBundle m_shaderAB;
    std::size_t m_nLoadIndex = 0;        // the next row for background loading
    std::size_t m_nRegisteredNames = 0;  // rows whose names are registered with the runtime
};

}  // namespace LightQz
