/*
 * Finds runtime shaders for table ids and loads them from the bundle when they are not yet in
 * memory. Loading comes either from the per-frame update, which walks the table's id list, or from
 * a request that finds nothing ready; both pass through LoadShaderFromAB to AddNewShader, which
 * fills m_mats and the map of transparent variants. Names are registered with the runtime ahead of
 * this, as far as the table has grown. The table must be fetched by PreLoadShader, directly or
 * through SetShaderAB, before an id can be resolved.
 */
#include "data/shader/ShaderManager.h"

#include "data/csv/CsvWrapperManager.h"
#include "data/shader/ShaderLooks.h"
#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/SingletonDeclare.h"
#include "runtime/core/Log.h"

namespace LightQz {

using runtime::Shader;

ShaderManager::ShaderManager()
    : Singleton(true, eSingletonInitDeclare::eShaderManager, eSingletonDeclare::eShaderManager) {}

void ShaderManager::InitSingleton() {
    // These lookups need only property names, so they work before the table or the bundle is
    // there.
    RenderConfig::s_nArrTexId = {Shader::Id(s_MainTexName), Shader::Id(s_NameTexTwo), Shader::Id(s_NameTexThree),
                                 Shader::Id(s_NameTexFour)};
    RenderConfig::s_nColorId = Shader::Id("_Color");
    RenderConfig::s_nEffectSymbol = Shader::Id("_EffectSymbol");
}

void ShaderManager::UnInitSingleton() {
    m_mats.clear();
    m_dicTransparentSet.clear();
    m_shaderCsv = nullptr;
    m_shaderAB = nullptr;
}

void ShaderManager::PreLoadShader() {
    m_shaderCsv = CsvWrapperManager::Inst->GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex);
    // Counting starts again at zero because the position belongs to the table that was just
    // fetched.
    m_nRegisteredNames = 0;
    RegisterNewNames();
}

void ShaderManager::SetShaderAB(ShaderBundle bundle) {
    m_shaderAB = std::move(bundle);
    // Tests the member, since the parameter has been moved from. A null bundle leaves the table
    // and the load position as they are.
    if (m_shaderAB) {
        PreLoadShader();
        m_nLoadIndex = 0;
    }
}

/// Registers the table's shaders with the runtime, where other code finds them by name.
void ShaderManager::RegisterNewNames() {
    if (m_shaderCsv == nullptr) {
        return;
    }
    const std::vector<int32_t>& ids = m_shaderCsv->GetShaderIDs();
    // Resumes where the last call stopped, so rows added to the table later are picked up and
    // earlier ones are not registered twice. Skipped rows count as done too.
    for (; m_nRegisteredNames < ids.size(); ++m_nRegisteredNames) {
        const ShaderindexCsv::Row row = m_shaderCsv->GetShaderCSV(ids[m_nRegisteredNames]);
        if (row == nullptr || row->sMatname.empty()) {
            continue;
        }
        const runtime::ShaderLook* look = FindShaderLook(row->uMatid);
        Shader* shader = look != nullptr ? Shader::Register(row->sMatname, *look) : Shader::Register(row->sMatname);
        // In developer mode the registered shader goes straight into m_mats, so GetShader can find
        // it without a bundle.
        if (GlobalConfig::UseDevelop()) {
            AddNewShader(shader);
        }
    }
}

void ShaderManager::SingletonUpdate(double /*fTime*/, float /*fDTime*/) {
    RegisterNewNames();
    if (!m_shaderAB || m_shaderCsv == nullptr || m_nLoadIndex >= m_shaderCsv->GetShaderIDs().size()) {
        return;
    }
    // The position moves on even if the load fails, so the background pass tries a row once; a
    // later GetShader tries it again.
    const int32_t id = m_shaderCsv->GetShaderIDs()[m_nLoadIndex++];
    if (FindReady(id) == nullptr) {
        LoadShaderFromAB(id, true);
    }
}

void ShaderManager::LoadShaderFromAB(int32_t uID, bool bLoadTransShader) {
    // Must come before the bundle check: without a bundle, this is the step that can still make a
    // shader ready.
    RegisterNewNames();
    const ShaderindexCsv::Row row = m_shaderCsv != nullptr ? m_shaderCsv->GetShaderCSV(uID) : nullptr;
    if (row == nullptr || !m_shaderAB) {
        return;
    }
    if (!row->strPath.empty()) {
        // An asset of another type becomes null in the cast, and AddNewShader ignores null.
        AddNewShader(dynamic_cast<Shader*>(m_shaderAB(row->strPath)));
    }
    if (bLoadTransShader && row->strTransId > 0) {
        // Passing false stops after one level, so two rows that name each other as variants cannot
        // recurse forever.
        LoadShaderFromAB(row->strTransId, false);
    }
}

void ShaderManager::AddNewShader(Shader* shader) {
    const ShaderindexCsv::Row row =
        shader != nullptr && m_shaderCsv != nullptr ? m_shaderCsv->GetShaderCSVByString(shader->Name()) : nullptr;
    if (row == nullptr) {
        return;
    }
    // Files the shader under the row that bears its name, not under the id that was requested. If
    // a path yields a shader named in another row, the requested id stays unready.
    m_mats[row->uMatid] = shader;
    if (row->strTransId != 0) {
        // Object:: selects the id of this object; plain Id is the lookup of property names.
        m_dicTransparentSet.try_emplace(shader->Object::Id(), row->strTransId);
    }
}

Shader* ShaderManager::FindReady(int32_t uID) const {
    const auto found = m_mats.find(uID);
    return found != m_mats.end() ? found->second.Get() : nullptr;
}

Shader* ShaderManager::GetShader(int32_t uID) {
    if (Shader* ready = FindReady(uID)) {
        return ready;
    }
    LoadShaderFromAB(uID, true);
    // Looks again instead of trusting the load, which reports no result and may have added
    // nothing.
    return FindReady(uID);
}

// Goes from object id to table id to m_mats, and never triggers a load itself.
Shader* ShaderManager::GetTransparentShader(const Shader* shader) const {
    const auto twin = shader != nullptr ? m_dicTransparentSet.find(shader->Object::Id()) : m_dicTransparentSet.end();
    return twin != m_dicTransparentSet.end() ? FindReady(twin->second) : nullptr;
}

Shader* ShaderManager::GetRtReplaceShader(Shader* shader) const {
    if (shader == nullptr) {
        return nullptr;
    }
    const auto found = m_dRtRelpaceShader.find(shader->Name());
    if (found != m_dRtRelpaceShader.end() && found->second) {
        return found->second.Get();
    }
    runtime::Log::Warning("没有找到替换的RenderTarget shader --" + shader->Name());
    return shader;
}

int32_t ShaderManager::GetShaderIdByName(const std::string& sname) const {
    const ShaderindexCsv::Row row = m_shaderCsv != nullptr ? m_shaderCsv->GetShaderCSVByString(sname) : nullptr;
    return row != nullptr ? row->uMatid : -1;
}

bool ShaderManager::ReadPropertyData(RuvoStream& stream) {
    constexpr uint32_t kMinEntrySize = 2 + 4;  // an empty name and a number
    const int32_t count = stream.ReadInt();
    for (int32_t i = 0; i < count; ++i) {
        // Checks for 6 bytes before each entry, so an oversized count fails at the first missing
        // entry. A zero or negative count reads no entries.
        stream.CheckRest(kMinEntrySize);
        const std::string name = stream.ReadASCIIString();
        const int32_t number = stream.ReadInt();
        // If a name occurs twice, the later number wins here, while both numbers stay mapped to
        // the property id below.
        m_dicProName2EngineID[name] = number;
        m_dicProEngineID2NativeID[number] = Shader::Id(name);
    }
    return true;
}

}  // namespace LightQz
