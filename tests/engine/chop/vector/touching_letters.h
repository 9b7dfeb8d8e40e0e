/*
 * Draws two letters, slides the second until they overlap by a chosen number of columns, and
 * judges how well a cut parts them again. The ink of each letter is kept as a list of pixels, from
 * which the joint image is painted and against which a cut is scored. That image and the letters'
 * rows go into a region with one group and one result, ready for the chopper.
 */
#pragma once
// Two letters that run into each other.
#include <algorithm>
#include <string_view>
#include <vector>

#include "engine/chop/chopper.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/regions/region.h"
#include "tools/typeset/face.h"

namespace tevk {

/// A region with a single group, traced from an image whose base line is known.
class ChoppedRegion : public POLY_REGN {
 public:
  ChoppedRegion(CImage& image, const LineRows& rows) {
    CHAR_GROUP* group = group_from_image(PIXELS(&image), {}, nullptr);
    group_set_line_metrics(*group, rows);
    for (POLY_STEP* outline : group->outlines) add_child(outline);
    groups.append_at_end(group);
    group_add_result(group, nullptr);
  }
  ~ChoppedRegion() override { group_list_clear(groups); }

  CHAR_GROUP& group() const { return *groups.front(); }
  CHAR_RESULT& cell() const { return *group().starting_results.front(); }
};

/// The letters share `overlap` columns in the row where they are closest.
class TouchingLetters {
 public:
  TouchingLetters(const Face& face, std::u32string_view pair, int overlap) : base_(face.pixels()) {
    for (int i : {0, 1}) ink_[i] = ink_of(face, pair.substr(i, 1));
    int least_gap = 1000;
    for (const I2COORD left : ink_[0]) {
      for (const I2COORD right : ink_[1]) {
        if (left.y == right.y) least_gap = std::min(least_gap, right.x - left.x);
      }
    }
    // This turns least_gap into 1 - overlap: with a gap of 5 and an overlap of 2 the letter moves
    // by -6, its nearest pixel lands one column left of the other's, and two columns are shared.
    for (I2COORD& point : ink_[1]) point.x = static_cast<int16_t>(point.x + 1 - least_gap - overlap);
    rows_ = {.base = static_cast<int16_t>(base_),
             .second = static_cast<int16_t>(base_ + face.ink_box(U'p')->bottom),
             .mean = static_cast<int16_t>(base_ + face.ink_box(U'x')->top),
             .top = static_cast<int16_t>(base_ + face.ink_box(U'H')->top)};
  }

  const LineRows& rows() const { return rows_; }
  CImage image() const {
    CImage image(5 * base_, 2 * base_, 1);
    for (const auto& letter : ink_) {
      for (const I2COORD at : letter) image.SetRect(tagRECT{at.x, at.y, at.x + 1, at.y + 1});
    }
    return image;
  }

  /// How much of the smaller letter a cut takes off it, or adds to it.
  double misplaced_ink(const ChopperCut& cut) const {
    int misplaced = 0;
    for (int i : {0, 1}) {
      for (const I2COORD point : ink_[i]) {
        const bool is_shared = std::ranges::find(ink_[1 - i], point) != ink_[1 - i].end();
        // Pixels that belong to both letters are skipped, since no cut could put them on the right
        // side for both.
        misplaced += !is_shared && is_right_of(cut, point) != (i == 1);
      }
    }
    // With 200 and 300 pixels of ink, 30 misplaced ones give 0.15.
    return static_cast<double>(misplaced) / static_cast<double>(std::min(ink_[0].size(), ink_[1].size()));
  }

 private:
  std::vector<I2COORD> ink_of(const Face& face, std::u32string_view letter) const {
    CImage image(3 * base_, 2 * base_, 1);
    face.draw(image, base_, base_, letter);
    std::vector<I2COORD> ink;
    for (int y = 0; y < image.y_size(); ++y) {
      for (int x = 0; x < image.x_size(); ++x) {
        // The leftmost pixel is the highest bit: x = 10 is bit 5 of byte 1.
        if (image.row(y)[x / 8] >> (7 - x % 8) & 1) ink.emplace_back(x, y);
      }
    }
    return ink;
  }

  /// Beyond its ends the cut goes straight on.
  static bool is_right_of(const ChopperCut& cut, I2COORD at) {
    // The chain is taken to start at its lowest point, the one with the largest y. This pointer
    // follows the last point under the row; past either end of the chain its column alone decides.
    const CHOP* below = cut.chain.front();
    for (const CHOP* chop : cut.chain) {
      if (chop->point.y <= at.y && at.y < below->point.y) {
        const I2COORD way = chop->point - below->point;
        // Compares without dividing: from (10, 40) up to (14, 20) the line is at column 12 in row
        // 30, and 2 * 20 >= 4 * 10 counts that pixel as right of the cut.
        return (at.x - below->point.x) * -way.y >= way.x * (below->point.y - at.y);
      }
      if (chop->point.y > at.y) below = chop;
    }
    return at.x >= below->point.x;
  }

  // Must be set before ink_of is called, which sizes its image and places the letter by it.
  int base_;
  LineRows rows_;
  std::vector<I2COORD> ink_[2];
};

}  // namespace tevk
