/*
 * Converts between "_"-separated cell text and numbers. The two parsers treat bad parts
 * differently: floats stop there, so callers check the count, while integers keep every position.
 */
#include "objects/tables/CellNumbers.h"

#include <cmath>

#include "data/csv/CsvEx.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace LightQz::cell_numbers {

std::vector<float> ParseFloats(std::string_view text) {
    std::vector<float> numbers;
    for (const std::string& part : runtime::text::Split(text, "_")) {
        const std::optional<float> number = runtime::ParseFloat(part);
        // "1_2_x_4" gives {1, 2}: stopping here, not skipping, keeps later numbers from sliding
        // into the wrong place.
        if (!number || !std::isfinite(*number)) {
            break;
        }
        numbers.push_back(*number);
    }
    return numbers;
}

std::vector<int32_t> ParseInts(std::string_view text) {
    std::vector<int32_t> numbers;
    for (const std::string& part : runtime::text::Split(text, "_")) {
        numbers.push_back(CsvEx::TextToInt(part));
    }
    return numbers;
}

std::string Join(std::span<const int32_t> numbers) {
    std::string text;
    for (const int32_t number : numbers) {
        // The empty test is enough to find the first number, since to_string never returns an
        // empty string.
        text += (text.empty() ? "" : "_") + std::to_string(number);
    }
    return text;
}

std::string Join(runtime::Vec3 vector) {
    return runtime::ToText(vector.x) + "_" + runtime::ToText(vector.y) + "_" + runtime::ToText(vector.z);
}

}  // namespace LightQz::cell_numbers
