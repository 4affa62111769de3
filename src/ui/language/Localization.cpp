/*
 * Reads the texts of one language from a binary stream and looks them up by key. A load empties
 * the old tables, then reads image translations, label translations and image lines in that fixed
 * order, and finally passes the same stream on for the label styles. Text lookups end in
 * Translate, which gives the key back when its table has no entry.
 */
#include "ui/language/Localization.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"
#include "resources/core/Resource.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "ui/language/style/UILabelStyleManager.h"

namespace LightQz::Language {
namespace {

// The least size of a table entry: two strings, each at least a short even when empty.
constexpr uint32_t kMinStringPairSize = 2 * RuvoStream::s_ShortSize;

}  // namespace

Localization& Localization::Inst() {
    static Localization instance;
    return instance;
}

void Localization::Clear() {
    _dicImgTranslater.clear();
    _dicTranslater.clear();
    _dicImageText.clear();
}

void Localization::LoadFormResource(Resource& resource) {
    if (resource.GetStream() == nullptr) {
        Clear();
        runtime::Log::Error("翻译资源加载失败！");
        return;
    }
    runtime::Log::Information("start load translater");
    Load(*resource.GetStream());
    runtime::Log::Information("end load translater");
}

void Localization::Load(RuvoStream& stream) {
    Clear();
    // The counter may already be above zero, so only its rise during this load matters.
    const uint32_t shortReads = stream.ShortReads();
    stream.ReadInt();  // This value is not used.
    ReadTable(stream, _dicImgTranslater);
    ReadTable(stream, _dicTranslater);
    for (int32_t images = ReadCountOrZero(stream, kMinStringPairSize); images > 0; --images) {
        const std::string key = stream.ReadString();
        std::vector<ImageText> lines;
        for (int32_t left = ReadCountOrZero(stream, kMinStringPairSize); left > 0; --left) {
            ImageText& line = lines.emplace_back();
            line.text = stream.ReadString();
            if (const std::string style = stream.ReadString(); !style.empty()) {
                line.style = runtime::FromJson<ImageTextStyle>(style);
            }
        }
        // If an image key repeats, the last entry wins, whereas ReadTable keeps the first.
        _dicImageText[key] = std::move(lines);
    }
    if (stream.ShortReads() != shortReads) {
        throw OutOfRanceError("The translation resource is incomplete");
    }
    UILabelStyleManager::InitData(&stream);
}

void Localization::ReadTable(RuvoStream& stream, Table& table) {
    for (int32_t left = ReadCountOrZero(stream, kMinStringPairSize); left > 0; --left) {
        // Key and text are read in separate statements because the order in which call arguments
        // are evaluated is not fixed.
        std::string key = stream.ReadString();
        std::string text = stream.ReadString();
        table.try_emplace(std::move(key), std::move(text));
    }
}

std::string Localization::Translate(const Table& table, const std::string& key) {
    const auto found = table.find(key);
    return found != table.end() ? found->second : key;
}

std::vector<std::string> Localization::GetImageText(const std::string& key,
                                                    const std::vector<ImageText>*& entries) const {
    const auto found = _dicImageText.find(key);
    entries = found != _dicImageText.end() ? &found->second : nullptr;
    std::vector<std::string> texts;
    if (entries != nullptr) {
        for (const ImageText& line : *entries) {
            // Pushes one text for each line, so an index into the result also fits `entries`.
            texts.push_back(Translate(_dicImgTranslater, line.text));
        }
    }
    return texts;
}

}  // namespace LightQz::Language
