#include "data/csv/CsvText.h"

#include <algorithm>

#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"

namespace LightQz {

CsvText::CsvText(std::string_view text) {
    if (!text.empty()) {
        *this = CsvStringPool(std::span(std::initializer_list<std::string>{std::string(text)})).Share(0);
    }
}

CsvStringPool::CsvStringPool(std::span<const std::string> texts) {
    std::string all;
    ends_.reserve(texts.size());
    for (const std::string& text : texts) {
        all += text;
        ends_.push_back(all.size());
    }
    chars_ = std::make_shared<const std::string>(std::move(all));
}

CsvStringPool CsvStringPool::Read(RuvoStream& stream) {
    const int32_t count = stream.ReadInt();
    if (count > 0 && static_cast<uint32_t>(count) > stream.GetRest() / RuvoStream::s_ShortSize) {
        throw OutOfRanceError("读取字节超出流限制");
    }
    CsvStringPool pool;
    std::string all;
    pool.ends_.reserve(std::max(count, 0));
    for (int32_t i = 0; i < count; ++i) {
        all += stream.ReadString();
        pool.ends_.push_back(all.size());
    }
    pool.chars_ = std::make_shared<const std::string>(std::move(all));
    return pool;
}

}  // namespace LightQz
