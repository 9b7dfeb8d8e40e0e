/*
 * Builds text lines and regions out of plain rectangles, so that tests can work out expected
 * positions by hand. BlockRow just computes boxes; BlockLine makes them the members of one line,
 * while BlockRegion either keeps them loose in its groups or, through add_line, puts them straight
 * into a fitted line. Coordinates grow downwards, so the bottom of a row is its larger y.
 */
#pragma once
// Regions for tests of text lines: blocks in the place of letters.
#include <memory>
#include <vector>

#include "engine/blocking/line_ops.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"

namespace tevk {

inline CHAR_GROUP* block(const I2BOX& box) {
  CHAR_GROUP* group = group_init();
  group->box = box;
  group->band_top = box.top;
  group->band_bottom = box.bottom;
  return group;
}

/// Lets a block be read as a letter.
inline CHAR_GROUP* read_as(char16_t letter, CHAR_GROUP* group, int distance = 0) {
  CHAR_RESULT* result = result_init_span(group, nullptr, group->box, 1, 40);
  result->choices.append_at_end(choice_new(choice_init_single(CHOICE_SOURCE::FWX, distance, letter)));
  group->starting_results.append_at_end(result);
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

  // The default row covers x 100 to 690 and y 70 to 100, with gaps of 10. A positive slope lowers
  // the blocks to the right in whole pixels: at 0.05 the second block is 1.5 lower, cut to 1.
  I2BOX box(int i) const {
    const int x = left + i * pitch;
    const int y = bottom + static_cast<int>(slope * (x - left));
    return {x, y - height, x + width, y};
  }
};

/// A text line outside of any region.
struct BlockLine {
  explicit BlockLine(const BlockRow& row = {.count = 0}) {
    text_line.blocking_record = std::make_unique<BK_LINE>(&text_line);
    for (int i = 0; i < row.count; ++i) add(row.box(i));
  }
  CHAR_GROUP* add(const I2BOX& box) {
    CHAR_GROUP* member = block(box);
    line_add_component(line(), member);
    return member;
  }
  BK_LINE& line() { return *bk_line_of(text_line); }

  TEXT_LINE text_line;
};

inline std::vector<int> lefts_of(const DLIST<CHAR_GROUP>& groups) {
  std::vector<int> lefts;
  for (const CHAR_GROUP* group : groups) lefts.push_back(group->box.left);
  return lefts;
}

class BlockRegion : public POLY_REGN {
 public:
  explicit BlockRegion(const std::vector<BlockRow>& rows = {}) {
    region_type = TEXT_REGN;
    blocking_record = std::make_unique<BK_REGN>();
    for (const BlockRow& row : rows) {
      for (int i = 0; i < row.count; ++i) add(row.box(i));
    }
  }

  // Leaves the block loose, in no line, and widens the region's box. add_line does neither, so a
  // test that needs the box there has to set it.
  CHAR_GROUP* add(const I2BOX& group_box) {
    CHAR_GROUP* group = block(group_box);
    groups.append_at_end(group);
    box |= group_box;
    return group;
  }

  /// Puts a row into a line, fitted as far as its boxes tell.
  BK_LINE& add_line(const BlockRow& row) {
    auto* text_line = new TEXT_LINE;
    text_line->region = this;
    text_line->blocking_record = std::make_unique<BK_LINE>(text_line);
    text_lines.append_at_end(text_line);
    BK_LINE& line = *bk_line_of(*text_line);
    for (int i = 0; i < row.count; ++i) line_add_component(line, block(row.box(i)));
    // The fit comes before the curve and the extent, because slope and baseline are read from it.
    // A minimum height of 0 lets low blocks count too.
    line_fit(line, 0);
    line_deskewed_extent(line, 0, row.height);
    // The baseline is the height at x = 0, so the curve is given its change over 1000 pixels,
    // which is 1000 times the slope.
    baseline_curve_set_line(text_line->baseline, 1000, 1000 * line.slope, line.baseline);
    auto* size = new TEXT_SIZE;
    size->x_height = row.height;
    size->cap_height = kCapToX * row.height;
    size->descender = row.height / 4.0;
    line.line_sizes.append_at_end(size);
    return line;
  }

  // The list iterator counts from 1, the tests from 0.
  TEXT_LINE& line(int i) { return *DLIST_ITERATOR<TEXT_LINE>(text_lines)[i + 1]; }
  BK_LINE& bk_line(int i) { return *bk_line_of(line(i)); }
};

}  // namespace tevk
