/*
 * Computes the squares and reciprocal roots for normalising zones, and writes the tables behind a
 * list of their offsets.
 */
#include "tools/models/csel/norm_tables.h"

#include <cmath>

#include "tools/models/csel/csel_block.h"

namespace tevk {

CSEL_NORM_TABLES make_norm_tables() {
  CSEL_NORM_TABLES tables;
  for (uint32_t i = 0; i < tables.squares.size(); ++i) tables.squares[i] = i * i;
  // For i = 0 this is 512 - 256 = 256, cut to 255 to fit a byte; for i = 128 it is 362 - 256 =
  // 106.
  for (std::size_t i = 0; i < tables.roots.size(); ++i)
    tables.roots[i] = static_cast<uint8_t>(std::min(255.0, std::round(65536 / std::sqrt(128.0 * (i + 128))) - 256));
  return tables;
}

void write_norm_file(const std::filesystem::path& path, const CSEL_NORM_TABLES& tables) {
  // Each offset builds on the one before, so their order must match that of the tables' members.
  struct Offsets {
    int32_t squares = sizeof(Offsets);
    int32_t roots = squares + sizeof(CSEL_NORM_TABLES::squares);
    int32_t first_steps = roots + sizeof(CSEL_NORM_TABLES::roots);
    int32_t second_steps = first_steps + sizeof(CSEL_NORM_TABLES::first_steps);
  };
  CselBlock block;
  block.add(std::vector{Offsets{}});
  block.add(std::vector{tables});
  write_csel_file(path, {&block, 1});
}

}  // namespace tevk
