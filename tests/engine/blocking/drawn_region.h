#pragma once
#include "tests/engine/blocking/block_page.h"
#include "tests/engine/model/groups/drawn_letters.h"

namespace tevk {

/// A region whose groups are traced from a drawing, one for each connected shape.
class DrawnRegion : public BlockRegion {
 public:
  explicit DrawnRegion(const std::vector<I2BOX>& ink) {
    I2BOX frame;
    for (const I2BOX& box : ink) frame |= box;
    CImage image(frame.right + 1, frame.bottom + 1, 1);
    for (const I2BOX& box : ink) image.SetRect(to_rect(box));
    for (auto& outline : traced(image)) {
      CHAR_GROUP* group = group_init_from_outline(outline.get());
      group->band_top = group->box.top;
      group->band_bottom = group->box.bottom;
      groups.append_at_end(group);
      add_child(outline.release());
    }
  }
};

/// A row of equal letters as ink.
inline std::vector<I2BOX> operator+(std::vector<I2BOX> ink, const BlockRow& row) {
  for (int i = 0; i < row.count; ++i) ink.push_back(row.box(i));
  return ink;
}

}  // namespace tevk
