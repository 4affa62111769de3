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

/// The shader service: gives out the runtime's shaders by their ids in the shader table. They come from the shader
/// bundle, one a frame and at once when asked for. Without a bundle they come straight from the runtime's list.
///
/// The start-up asks for the shaders before the table is read from the csv pack. So the service takes nothing out of
/// the table in advance: it looks into it whenever a shader is wanted.
class ShaderManager : public Singleton {
public:
    /// Loads the asset at a path of the bundle: an object of any kind, or null.
    using ShaderBundle = runtime::Delegate<runtime::Object*(const std::string& path)>;

    ShaderManager();

    /// Finds the numbers of the properties that the engine sets most.
    void InitSingleton() override;
    void SingletonUpdate(float fTime, float fDTime) override;
    void UnInitSingleton() override;

    /// Takes the shader table from the table service. Until then no shader is known.
    void PreLoadShader();
    /// The bundle that shaders are loaded from, or null. Its shaders are then made ready from the first on.
    void SetShaderAB(ShaderBundle bundle);
    /// For a shader that was loaded elsewhere. One whose name is not in the table is ignored.
    void AddNewShader(runtime::Shader* shader);

    /// Null for an unknown id, and for a shader that the bundle lacks.
    runtime::Shader* GetShader(int32_t uID);
    /// Null when it has none, or none that was made ready: loading a shader makes its twin ready, too.
    runtime::Shader* GetTransparentShader(const runtime::Shader* shader) const;
    /// The shader to use when drawing into a texture. Warns, and gives the shader itself, where there is no other.
    runtime::Shader* GetRtReplaceShader(runtime::Shader* shader) const;
    /// -1 for an unknown name.
    int32_t GetShaderIdByName(const std::string& sname) const;

    /// Reads the numbers by which stored materials name their properties. Always true; a stream that ends too early
    /// throws OutOfRanceError.
    bool ReadPropertyData(RuvoStream& stream);

    /// Shaders made ready, by id.
    std::unordered_map<int32_t, runtime::Ref<runtime::Shader>> m_mats;
    /// From property names to the numbers in stored materials, and from those to the runtime's.
    std::unordered_map<std::string, int32_t> m_dicProName2EngineID;
    std::unordered_map<int32_t, int32_t> m_dicProEngineID2NativeID;
    /// By shader name. Empty unless somebody has shaders for drawing into textures.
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
        m_dicTransparentSet;  // from the shader's object id to the table id of its twin
    ShaderBundle m_shaderAB;
    std::size_t m_nLoadIndex = 0;        // how many of the table's shaders were made ready from the bundle
    std::size_t m_nRegisteredNames = 0;  // how many of their names the runtime knows
};

}  // namespace LightQz
