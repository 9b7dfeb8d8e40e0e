#pragma once
#include <cstdint>

namespace tevk {

/// Stands in rows and cached measures for "not known".
constexpr int16_t kUnsetRow = -32767;

/// The rows of a text line at one place of the page; they grow downwards: top < mean < base < second.
struct LineRows {
  int16_t base = kUnsetRow;
  int16_t second = kUnsetRow;  // where descenders end
  int16_t mean = kUnsetRow;    // top of x
  int16_t top = kUnsetRow;     // top of capitals

  constexpr bool operator==(const LineRows&) const = default;
};

}  // namespace tevk
