#pragma once

#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "data/csv/CsvValueType.h"
#include "kernel/config/GlobalConfig.h"
#include "tests/support/Bytes.h"

/// A row of the catalogue table. The type is its name in the type table, such as "tex" or "wgt".
struct CatalogueRow {
    int32_t id = 0;
    std::string name;
    std::string type;
    std::string url = "res/";
    int32_t extra = 0;
    int32_t version = 1;
    int32_t size = 0;
    std::string md5 = std::string(32, 'A');
    std::string extraString{};
};

/// Writes a catalogue pack for a test, from the file layout and without the client's writers.
class CataloguePack {
public:
    using Cells = std::vector<std::string>;

    /// Adds a table. `types` has one letter for each column: "i" for int, "b" for bool and "s" for string.
    void AddTable(std::string name, std::string_view types, const std::vector<Cells>& cells) {
        AddRawTable(std::move(name), TableBody(types, cells));
    }
    void AddRawTable(std::string name, Bytes body) { tables_.emplace_back(std::move(name), std::move(body)); }
    /// Makes a resource depend on others. It has one row in the relation table.
    void AddDependencies(int32_t id, const std::vector<int32_t>& needed) {
        Cells cells(17);
        cells[0] = std::to_string(id);
        for (const int32_t other : needed) {
            cells[1] += (cells[1].empty() ? "" : "_") + std::to_string(other);
        }
        relations_.push_back(std::move(cells));
    }

    /// The pack before compression. The catalogue table comes last.
    std::vector<uint8_t> Build() {
        auto tables = tables_;
        if (!relations_.empty()) {
            tables.emplace_back("resourcereleaseship", TableBody("i" + std::string(16, 's'), relations_));
        }
        std::vector<Cells> cells;
        for (const CatalogueRow& row : rows) {
            cells.push_back({std::to_string(row.id), row.name, std::to_string(row.size), std::to_string(row.version),
                             row.url, row.type, std::to_string(row.extra), row.md5, row.extraString});
        }
        tables.emplace_back("resinfo", TableBody("isiissiSs", cells));

        Bytes pack;
        pack.Int(pool_.size());
        for (const std::string& text : pool_) {
            pack.Text(text);
        }
        pack.Int(tables.size());
        for (const auto& [name, body] : tables) {
            pack.Table(name, body);
        }
        return pack.all;
    }

    std::vector<CatalogueRow> rows{{.id = 1, .name = "resinfo", .type = "resinfo", .url = "bytes/"}};

private:
    /// "S" is a string column that is stored in full and not in the pool.
    Bytes TableBody(std::string_view types, const std::vector<Cells>& cells) {
        std::string names, typeNames;
        for (std::size_t col = 0; col < types.size(); ++col) {
            names += ",c" + std::to_string(col);
            typeNames += types[col] == 'i' ? ",int" : types[col] == 'b' ? ",bool" : ",string";
        }
        Bytes body;
        if (LightQz::GlobalConfig::s_bOpenFastCsvRead) {  // as in the running client
            using enum LightQz::eCsvValueType;
            body.Int(types.size());
            for (const char type : types) {
                body.Int(static_cast<int32_t>(type == 'i' ? eTypeInt : type == 'b' ? eTypeBool : eTypeString));
            }
        } else {
            body.Text("").Text(names).Text(names).Text(typeNames).Text("");
        }
        body.Int(cells.size());
        for (const Cells& row : cells) {
            for (std::size_t col = 0; col < types.size(); ++col) {
                switch (types[col]) {
                    case 'i': body.Int(std::stoi(row[col])); break;
                    case 'b': body.Byte(std::stoi(row[col])); break;
                    case 'S': body.Text(row[col]); break;
                    default: body.Int(PoolIndex(row[col]));
                }
            }
        }
        return body;
    }
    std::size_t PoolIndex(const std::string& text) {
        const auto [entry, isNew] = indices_.try_emplace(text, pool_.size());
        if (isNew) {
            pool_.push_back(text);
        }
        return entry->second;
    }

    std::vector<std::pair<std::string, Bytes>> tables_;
    std::vector<Cells> relations_;
    std::vector<std::string> pool_;
    std::map<std::string, std::size_t> indices_;
};
