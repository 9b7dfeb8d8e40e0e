/*
 * Multiplies four vectors with 16 columns at once, in registers of four or eight floats. One
 * template does the work for both widths, and the processor is asked at run time which one it can
 * use.
 */
#include "tools/models/numbers/products.h"

#include <cstring>

namespace tevk {
namespace {

using FourFloats = float __attribute__((vector_size(16)));
using EightFloats = float __attribute__((vector_size(32)));

template <class Floats>
[[gnu::always_inline]] inline void multiply(const std::array<const float*, kTileRows>& vectors,
                                            std::span<const TileRow> columns, ProductTile& products) {
  // Registers to a row of the tile: four of four floats or two of eight.
  constexpr int kParts = sizeof(TileRow) / sizeof(Floats);
  Floats sums[kTileRows][kParts]{};
  for (std::size_t i = 0; i < columns.size(); ++i)
#pragma GCC unroll 8
    for (int part = 0; part < kParts; ++part) {
      Floats numbers;
      // Copied because a `TileRow` needn't be aligned as a register is.
      std::memcpy(&numbers, columns[i].data() + part * (kTileColumns / kParts), sizeof numbers);
#pragma GCC unroll 8
      // Each column has its own sum in its own lane, so the width of the registers doesn't change
      // the order of adding.
      for (int row = 0; row < kTileRows; ++row) sums[row][part] += vectors[row][i] * numbers;
    }
  std::memcpy(&products, sums, sizeof sums);
}

#if defined(__x86_64__)
// Most processors have registers of twice the width that all have.
[[gnu::target("avx2")]] void multiply_wide(const std::array<const float*, kTileRows>& vectors,
                                           std::span<const TileRow> columns, ProductTile& products) {
  multiply<EightFloats>(vectors, columns, products);
}
#endif

}  // namespace

ProductTile multiply_tile(const std::array<const float*, kTileRows>& vectors, std::span<const TileRow> columns) {
  ProductTile products;
#if defined(__x86_64__)
  static const bool has_wide_registers = __builtin_cpu_supports("avx2");
  if (has_wide_registers) {
    multiply_wide(vectors, columns, products);
    return products;
  }
#endif
  multiply<FourFloats>(vectors, columns, products);
  return products;
}

}  // namespace tevk
