/*
 * Takes a table from a binary stream or from text to the subclass's records. Each load clears the
 * old content, lets the raw table parse its input, notes the row count and then calls `_Load` for
 * the conversion. `m_bLoaded` is set only at the end and blocks further loads until `ForceReload`
 * resets it. The remaining functions forward to the raw table and accept that it may be gone.
 */
#include "data/csv/CsvWrapper.h"

#include <algorithm>
#include <memory>

#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace LightQz {

// One shared empty table stands in after `Destroy`, so the accessors need no null checks of their
// own.
const CsvEx& CsvWrapper::Table() const {
    static const CsvEx kNone;
    return m_csv != nullptr ? *m_csv : kNone;
}

void CsvWrapper::SetIsCombinStr(bool value) {
    if (m_csv != nullptr) {
        m_csv->m_bCombineStr = value;
    }
}

void CsvWrapper::LogDamagedRow(std::size_t index) const {
    runtime::Log::Caught("Row " + std::to_string(index + 1) + " of the table " + m_csv->FileName());
}

eCsvErrorInfo CsvWrapper::LoadStream(RuvoStream* stream) {
    if (m_bLoaded) {
        runtime::Log::Error("m_bLoaded is true");
        return eCsvErrorInfo::eNone;
    }
    if (stream == nullptr) {
        return eCsvErrorInfo::eNullStream;
    }
    // The call is virtual, so a subclass also drops its old records before `_Load` adds new ones.
    ClearCsv();
    if (m_csv == nullptr) {
        m_csv = std::make_unique<CsvEx>();
    }
    // The table must not keep the stream after this function, even if an exception is thrown.
    const auto leave = [](CsvEx* table) {
        table->SetFaseRead(nullptr, nullptr);
        table->SetIsBytes(true);
    };
    // This pointer owns nothing: its deleter only detaches the stream, and `m_csv` still frees the
    // table. It stays null without fast reading, and then the deleter does not run.
    std::unique_ptr<CsvEx, decltype(leave)> reading;
    if (GlobalConfig::s_bOpenFastCsvRead) {
        m_csv->SetFaseRead(stream, mapSkipStrPool());
        m_csv->SetIsBytes(false);
        reading.reset(m_csv.get());
    }
    const eCsvErrorInfo code = m_csv->LoadStream(stream, mapSkipStrPool());
    if (code == eCsvErrorInfo::eNone) {
        m_loadedRows = m_csv->GetRows();
        _Load();
        // Tested after `_Load`, because fast reading takes the rows from the stream during the
        // conversion. Returning here leaves `m_bLoaded` false, so another load is possible.
        if (reading != nullptr && reading->HasCorruptRowCount()) {
            return eCsvErrorInfo::eCSVRuleError;
        }
        m_bLoaded = true;
    }
    return code;
}

eCsvErrorInfo CsvWrapper::LoadByByteData(RuvoStream& stream) {
    if (stream.IsInvalild()) {
        stream.Close();
        return eCsvErrorInfo::eNullStream;
    }
    return LoadStream(&stream);
}

eCsvErrorInfo CsvWrapper::LoadByString(std::string_view text) {
    if (m_bLoaded) {
        return eCsvErrorInfo::eNone;
    }
    if (text.empty()) {
        return eCsvErrorInfo::eNullStream;
    }
    ClearCsv();
    if (m_csv == nullptr) {
        m_csv = std::make_unique<CsvEx>();
    }
    const eCsvErrorInfo code = m_csv->LoadStreamByString(text);
    if (code == eCsvErrorInfo::eNone) {
        m_loadedRows = m_csv->GetRows();
        // When the conversion is skipped, the table still counts as loaded and only the raw table
        // is filled. `Load` can create the records later.
        if (!m_bOnlyLoadCsv || GlobalConfig::s_CsvDataLoadAndInit) {
            _Load();
        }
        m_bLoaded = true;
    }
    return code;
}

void CsvWrapper::Load() {
    if (m_csv != nullptr) {
        m_loadedRows = m_csv->GetRows();
        _Load();
        m_bLoaded = true;
    }
}

// The records stay until the next load clears them. After `Destroy` a new raw table is needed to
// read into.
void CsvWrapper::ForceReload() {
    m_bLoaded = false;
    if (m_csv != nullptr) {
        m_csv->ForceReload();
    } else {
        m_csv = std::make_unique<CsvEx>();
    }
}

void CsvWrapper::ClearCsv() {
    m_loadedRows = 0;
    if (m_csv != nullptr) {
        m_csv->Clear(false);
    }
}

// `m_bLoaded` keeps its value, so a loaded table still refuses another load after this.
void CsvWrapper::Destroy() {
    m_csv.reset();
}

std::string CsvWrapper::GetTitle() const {
    return GetChineseName() + "," + GetEnglishName() + "," + GetTypeName();
}

void CsvWrapper::SetTitle(CsvEx::Names chineseNames, CsvEx::Names englishNames, CsvEx::Types types) {
    if (m_csv != nullptr) {
        m_csv->SetTitle(std::move(chineseNames), std::move(englishNames), std::move(types));
    }
}

void CsvWrapper::_Save(bool bClearOldData) {
    // Clears the raw table directly. The virtual `ClearCsv` would also drop the subclass's
    // records, which are about to be written.
    if (bClearOldData && m_csv != nullptr) {
        m_csv->Clear(false);
    }
}

runtime::Value CsvWrapper::Neighbour(const runtime::Value& key, int step) const {
    const std::vector<std::string> keys = runtime::text::Split(GetAllKeyString(), ";");
    const auto count = std::ssize(keys) - 1;  // each key ends with the separator
    const auto found = std::find(keys.begin(), keys.begin() + count, key.ToText());
    if (found == keys.begin() + count) {
        return int32_t{0};
    }
    // Adding `count` keeps the dividend from going negative. With the keys "5;7;9;", stepping back
    // from 5 gives (0 - 1 + 3) % 3 = 2, which is 9.
    const std::string& next = keys[(found - keys.begin() + step + count) % count];
    return next == "TRUE" ? 1u : runtime::ParseUInt(next).value_or(0);
}

// Goes column by column and gives an index only to text not yet in `indexes`. For the cells a, b,
// a and `next` 10, a gets 10, b gets 11 and the result is 12.
int32_t CsvWrapper::CollectStrPool(std::unordered_map<std::string, int32_t>& indexes, std::vector<std::string>& list,
                                   int32_t next) const {
    if (m_csv == nullptr) {
        return next;
    }
    const int32_t rows = m_csv->GetRows();
    for (int32_t col = 0; col < m_csv->GetCols(); ++col) {
        if (!CsvValueType::IsText(m_csv->GetCsvType(col)) || IsSkipStrPool(col)) {
            continue;
        }
        for (int32_t row = 0; row < rows; ++row) {
            std::string text = m_csv->CellText(row, col);
            // The map copies `text` as its key, so the string can still be moved into the list.
            if (indexes.try_emplace(text, next).second) {
                list.push_back(std::move(text));
                ++next;
            }
        }
    }
    return next;
}

}  // namespace LightQz
