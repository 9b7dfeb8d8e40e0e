#pragma once
// Regions for tests of text lines: blocks in the place of letters.
#include <memory>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/model/region.h"

namespace tevk {

inline CHAR_GROUP* block(const I2BOX& box) {
  CHAR_GROUP* group = group_init();
  group->box = box;
  group->band_top = box.top;
  group->band_bottom = box.bottom;
  return group;
}

/// A row of equal blocks.
struct BlockRow {
  int left = 100;
  int bottom = 100;
  int count = 20;
  int width = 20;
  int height = 30;
  int pitch = 30;
  double slope = 0;

  I2BOX box(int i) const {
    const int x = left + i * pitch;
    const int y = bottom + static_cast<int>(slope * (x - left));
    return {x, y - height, x + width, y};
  }
};

class BlockRegion : public POLY_REGN {
 public:
  explicit BlockRegion(const std::vector<BlockRow>& rows = {}) {
    region_type = TEXT_REGN;
    extension_a = std::make_unique<BK_REGN>();
    for (const BlockRow& row : rows) {
      for (int i = 0; i < row.count; ++i) {
        groups.append_at_end(block(row.box(i)));
        box |= row.box(i);
      }
    }
  }

  TEXT_LINE& line(int i) const { return *DLIST_ITERATOR<TEXT_LINE>(const_cast<DLIST<TEXT_LINE>&>(text_lines))[i + 1]; }
  BK_LINE& bk_line(int i) const { return *bk_line_of(line(i)); }
};

}  // namespace tevk
