#pragma once

#include <string>
#include <utility>

#include "data/csv/CsvWrapperManager.h"
#include "data/shader/ShaderManager.h"
#include "ui/core/WgtHelper.h"

/// A shader service that has the UI shaders and their clipping variants. It is the current one while it lives.
class UIShaders {
public:
    UIShaders() {
        using namespace LightQz;
        CsvWrapperManager* const outerTables = std::exchange(CsvWrapperManager::Inst, &tables_);
        ShaderindexCsv::RegisterCSV();
        const auto table = tables_.GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex);
        int32_t nextId = 40000;
        const auto add = [&](const std::string& name, int32_t id) {
            table->AddShaderCSV(std::make_shared<SHADERIND>(SHADERIND{name, id, 0, name}));
        };
        const std::pair<std::string, int32_t> families[] = {
            {"Unlit/Transparent Colored", WgtHelper::s_DefaultShaderID},
            {"Unlit/T2/Transparent Colored_T2", WgtHelper::s_DefaultShaderT2ID},
            {"Unlit/Premultiplied Colored", WgtHelper::s_DefaultPhotoShaderID},
            {"Unlit/Text", nextId++},
            {"Unlit/Transparent Colored Add", nextId++},
            {"Unlit/Transparent Colored UV", nextId++},
            {"Unlit/Transparent Masked", nextId++},
            {"Unlit/Transparent Packed", nextId++},
        };
        for (const auto& [name, id] : families) {
            add(name, id);
            for (const char* suffix : {" 1", " 2", " 3", " (TextureClip)"}) {
                add("Hidden/" + name + suffix, nextId++);
            }
        }
        service_.SetShaderAB(
            [](const std::string& path) -> runtime::Object* { return runtime::Shader::Register(path); });
        CsvWrapperManager::Inst = outerTables;
        ShaderManager::Inst = &service_;
    }
    ~UIShaders() { LightQz::ShaderManager::Inst = outer_; }

private:
    LightQz::ShaderManager* const outer_ = LightQz::ShaderManager::Inst;
    LightQz::CsvWrapperManager tables_;
    LightQz::ShaderManager service_;
};
