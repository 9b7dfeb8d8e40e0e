#pragma once
// Printed letters as the table classifier sees them.
#include <span>
#include <string>
#include <vector>

#include "engine/csel/csel_records.h"
#include "tools/models/csel/shape_index.h"

namespace tevk {

struct LetterSample {
  uint16_t code = 0;
  uint16_t aspect_percent = 0;  // height for width
  Shape shape{};
  std::array<uint8_t, kTupleCount> tuple_values{};
  std::array<uint8_t, 2> list_sets{};  // by its place on the line; of ordinary text, and where look-alikes must fit it
};

/// Prints each character several times in each font, each time with other flaws.
std::vector<LetterSample> print_samples(std::span<const uint16_t> codes, std::span<const std::string> fonts,
                                        const CSEL_NORM_TABLES& norm_tables);

}  // namespace tevk
