// The bytes of a csv file, whose encoding is detected. They are then decoded and converted to the binary form.

#include "fuzz/Driver.h"
#include "tools/tables/CsvHelper.h"

using namespace LightQz;

namespace {

void ReadCsvEncoding(std::span<const uint8_t> bytes) {
    const TextEncoding encoding = CsvHelper::GetEncoding(bytes);
    const std::string text = CsvHelper::Decode(bytes, encoding);
    // Only UTF-8 passes through unchecked; the decoders of the others replace what is invalid.
    const bool decoded = encoding != TextEncoding::Utf8 && bytes.size() > 4;
    if (decoded && !CsvHelper::IsUTF8Bytes({reinterpret_cast<const uint8_t*>(text.data()), text.size()})) {
        __builtin_trap();
    }
    CsvHelper::ChangeToLess(bytes, "fuzzed");
}

const FuzzTarget fuzzCsvEncoding("CsvEncoding", &ReadCsvEncoding);

}  // namespace
