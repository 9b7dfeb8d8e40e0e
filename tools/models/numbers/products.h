#pragma once
#include <array>
#include <span>

namespace tevk {

/// Columns of a matrix side by side: each element holds a row of theirs.
constexpr int kTileColumns = 16;
using TileRow = std::array<float, kTileColumns>;

constexpr int kTileRows = 4;
using ProductTile = std::array<TileRow, kTileRows>;

/// The products of four vectors with 16 columns. Each one is added up from the first element to the last, so that every
/// processor finds the same.
ProductTile multiply_tile(const std::array<const float*, kTileRows>& vectors, std::span<const TileRow> columns);

}  // namespace tevk
