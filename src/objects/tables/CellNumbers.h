#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/math/Vectors.h"

/// Reads and writes lists of numbers separated by "_", the form in which the object tables store them in one cell.
namespace LightQz::cell_numbers {

/// Returns the leading floats, up to the first part that is not a finite number.
std::vector<float> ParseFloats(std::string_view text);
/// A part that is not a number gives 0, so an empty string gives one 0.
std::vector<int32_t> ParseInts(std::string_view text);

std::string Join(std::span<const int32_t> numbers);
std::string Join(runtime::Vec3 vector);

}  // namespace LightQz::cell_numbers
