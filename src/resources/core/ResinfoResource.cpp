#include "resources/core/ResinfoResource.h"

#include <utility>

#include "components/option/ComponentConfig.h"
#include "data/csv/CsvWrapperManager.h"
#include "data/shader/ShaderManager.h"
#include "data/stream/ReadCount.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/AllResinfo_Csv.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

/// The smallest entry that consists of a string and an int.
constexpr uint32_t kMinNamedIntSize = RuvoStream::s_ShortSize + RuvoStream::s_IntSize;

/// Clears the string pool of the csv reader however the reading of a pack ends.
struct StringPoolScope {
    StringPoolScope() { CsvEx::ClearStringPool(); }
    ~StringPoolScope() { CsvEx::ClearStringPool(); }
};

/// Reads the string pool at the start of a pack and makes it the current one.
std::shared_ptr<const CsvStringPool> ReadStringPool(RuvoStream& stream) {
    std::shared_ptr<const CsvStringPool> pool;
    if (GlobalConfig::s_nEngineVersion > 1) {
        pool = std::make_shared<const CsvStringPool>(CsvStringPool::Read(stream));
        CsvEx::SetStringPool(pool);
    }
    return pool;
}

void ReadExecutionOrder(RuvoStream& stream) {
    for (int32_t count = ReadCountOrZero(stream, kMinNamedIntSize); count > 0; --count) {
        const std::string name = stream.ReadString();
        const int32_t order = stream.ReadInt();
        if (const auto type = ComponentConfig::m_dicName2Type.find(name);
            type != ComponentConfig::m_dicName2Type.end()) {
            ComponentConfig::m_dicTypeOrder[type->second] = order;
        }
    }
}

}  // namespace

struct ResinfoResource::ReadAhead {
    std::shared_ptr<const CsvStringPool> pool;
    AllResinfo_Csv catalogue;
    // Positions in the stream.
    int32_t tables = 0, catalogueStart = 0, catalogueEnd = 0;
};

ResinfoResource::ResinfoResource(std::shared_ptr<ResInfo> row) : Resource(std::move(row)) {}
ResinfoResource::~ResinfoResource() = default;

void ResinfoResource::_DestoryRes() {
    m_csv = nullptr;
    m_readAhead = nullptr;
}

void ResinfoResource::LoadCustomByParallel(const runtime::Value& /*state*/) {
    m_readAhead = nullptr;
    if (!HasData()) {
        return;
    }
    RuvoStream& stream = *m_Streamdata;
    const StringPoolScope pool;
    try {
        auto ahead = std::make_unique<ReadAhead>();
        ahead->pool = ReadStringPool(stream);
        ahead->tables = stream.GetOffset();
        for (int32_t count = stream.ReadInt(); count > 0 && m_readAhead == nullptr; --count) {
            stream.CheckRest(kMinNamedIntSize);
            const std::string name = stream.ReadString();
            const int32_t length = stream.ReadInt();
            ahead->catalogueStart = stream.GetOffset();
            if (name != GlobalConfig::s_ResInfoName) {
                stream.Skip(length);
            } else if (LoadTable(name, ahead->catalogue, stream)) {
                ahead->catalogueEnd = stream.GetOffset();
                m_readAhead = std::move(ahead);
            } else {
                break;
            }
        }
    } catch (const runtime::Error&) {
        // The main thread reads the pack from the start and reports what is wrong with it.
    }
    stream.Seek(0);
}

void ResinfoResource::OnLoaded(int32_t nUseData) {
    if (!LoadCustom()) {
        LogDamaged();
    }
    Resource::OnLoaded(nUseData);
}

bool ResinfoResource::LoadCustom() {
    m_csv = CsvWrapperManager::Inst->GetCsv<AllResinfo_Csv>(eAllCSV::eResinfo);
    if (!HasData()) {
        return false;
    }
    const bool loaded = LoadTables(*m_Streamdata);
    m_readAhead = nullptr;
    m_Streamdata->Close();
    if (!loaded) {
        return false;
    }
    m_bLoadOk = true;
    SetDownLoadProcess(1);
    if (!GlobalConfig::UseDevelop()) {
        CsvWrapperManager::Inst->ClearUnUsedData(eAllCSV::eCoreEnd);
    }
    return true;
}

/// Returns whether the catalogue table was among the tables that loaded.
bool ResinfoResource::LoadTables(RuvoStream& stream) {
    const StringPoolScope pool;
    bool hasCatalogue = false;
    try {
        if (m_readAhead != nullptr) {
            CsvEx::SetStringPool(m_readAhead->pool);
            stream.Seek(m_readAhead->tables);
        } else {
            ReadStringPool(stream);
        }
        const int32_t count = stream.ReadInt();
        for (int32_t i = 0; i < count; ++i) {
            stream.CheckRest(kMinNamedIntSize);
            const std::string name = stream.ReadString();
            const int32_t length = stream.ReadInt();
            const int32_t start = stream.GetOffset();
            const bool loaded = LoadStreamByName(name, stream);
            hasCatalogue = hasCatalogue || (loaded && name == GlobalConfig::s_ResInfoName);
            // The stored length is used only where the table was not read to its end: it is unknown, damaged or loaded
            // already. A length that leads out of the stream throws and ends the pack.
            if (!loaded || stream.GetOffset() == start) {
                stream.Seek(start);
                stream.Skip(length);
            }
            SetDownLoadProcess(0.6f + 0.1f * static_cast<float>(i));
        }
    } catch (const runtime::Error&) {
        runtime::Log::Caught("The catalogue pack");
    }
    return hasCatalogue;
}

bool ResinfoResource::LoadStreamByName(const std::string& name, RuvoStream& stream) {
    try {
        if (name == "executionorder") {
            ReadExecutionOrder(stream);
            return true;
        }
        if (name == "shaderpropertyinfo") {
            return ShaderManager::Inst->ReadPropertyData(stream);
        }
        if (m_readAhead != nullptr && m_readAhead->catalogueStart == stream.GetOffset()) {
            m_csv->TakeRows(m_readAhead->catalogue);
            stream.Seek(m_readAhead->catalogueEnd);
            return true;
        }
        const std::shared_ptr<CsvWrapper> table = GetCsvByName(name);
        return table != nullptr && LoadTable(name, *table, stream);
    } catch (const runtime::Error&) {
        runtime::Log::Caught("Table " + name + " of the catalogue pack");
        return false;
    }
}

bool ResinfoResource::LoadTable(const std::string& name, CsvWrapper& table, RuvoStream& stream) const {
    if (m_bForceReload) {
        table.ForceReload();
    }
    table.SetCsv(std::make_unique<CsvEx>());  // An earlier attempt may have dropped the raw table or left rows in it.
    table.Csv()->SetFileName(name);
    table.SetIsCombinStr(true);
    const eCsvErrorInfo result = table.LoadStream(&stream);
    table.Destroy();
    if (result != eCsvErrorInfo::eNone) {
        LDebug::Error("Table " + name + " of the catalogue pack: ", CsvErrorInfo::ErrorMessage(result));
    }
    return result == eCsvErrorInfo::eNone;
}

std::shared_ptr<CsvWrapper> ResinfoResource::GetCsvByName(const std::string& name) const {
    std::shared_ptr<CsvWrapper> table = name == GlobalConfig::s_ResInfoName
                                            ? m_csv
                                            : CsvWrapperManager::Inst->GetOrCreateCsv(AllCSV::String2Type(name));
    if (table == nullptr) {
        LDebug::Warning(name, "未知的csv类型", {}, 2);
    }
    return table;
}

AllResinfo_Csv& ResinfoResource::Table() const {
    if (m_csv == nullptr) {
        throw runtime::NullReferenceError("The catalogue is not loaded!");
    }
    return *m_csv;
}

std::shared_ptr<ResInfo> ResinfoResource::GetResInfoByID(int32_t id) const {
    return Table().GetResInfo(id);
}

std::shared_ptr<ResInfo> ResinfoResource::AddOrUpdateResInfo(std::shared_ptr<ResInfo> row) {
    std::shared_ptr<ResInfo>& stored = Table().m_mapResinfo[row->m_ResID];
    return std::exchange(stored, std::move(row));
}

bool ResinfoResource::RemoveOldResInfo(int32_t id) {
    return Table().m_mapResinfo.erase(id) > 0;
}

}  // namespace LightQz
