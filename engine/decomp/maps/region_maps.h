#pragma once
#include <vector>

#include "engine/decomp/cell_map.h"
#include "engine/model/regions/text_line.h"

namespace tevk {

class POLY_REGN;

/// The maps that a region keeps.
class TTBK_INFO : public EXTENDER {
 public:
  TTBK_INFO() : EXTENDER(ExtenderKind::text_map) {}

  /// Makes both maps anew, all cells 0.
  void set_size(int width, int height);

  CellMap class_map() { return {classes_.data(), width_, height_}; }
  CellMap score_map() { return {scores_.data(), width_, height_}; }

 private:
  int width_ = 0;
  int height_ = 0;
  std::vector<uint8_t> classes_;
  std::vector<uint8_t> scores_;
};

/// The region's maps; made over its box when it has none yet.
RegionMaps maps_of(POLY_REGN& region);

}  // namespace tevk
