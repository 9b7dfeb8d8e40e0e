/*
 * Makes fonts with a given stroke ratio and a vote for or against boldness, lets
 * unify_font_boldness weigh them together, and reads back which ones count as bold.
 */
#include "engine/recog/fonts/page_boldness.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <vector>

#include "engine/model/fonts/font_record.h"

namespace tevk {
namespace {

struct Votes {
  float stroke_ratio;  // as `font_stroke_ratio` tells it
  int bold;            // negative: for normal strokes
};

std::vector<bool> bold_fonts(std::initializer_list<Votes> page) {
  DLIST<FONT_RECORD> fonts;
  for (const Votes& votes : page) {
    auto* font = new FONT_RECORD;
    font->parent = font;
    font->heights[kXHeight].mean = 100;
    // With the height fixed at 100 the root gives the wanted ratio: 16 makes a stroke 4 wide.
    font->stroke_width.mean = std::sqrt(votes.stroke_ratio);
    font->rel_boldness = votes.bold;
    fonts.append_at_end(font);
  }
  unify_font_boldness(fonts);
  std::vector<bool> are_bold;
  while (!fonts.empty()) {
    // Popping from the front keeps the order of the votes and frees each font.
    const std::unique_ptr<FONT_RECORD> font(fonts.pop_front());
    are_bold.push_back(font->rel_boldness > 0);
  }
  return are_bold;
}

TEST(PageBoldness, IsToldByThePagesOwnFonts) {
  EXPECT_EQ(bold_fonts({{18, -3}, {15, 1}, {24, 4}}), (std::vector{false, false, true})) << "a heavy face";
  // Without a vote of its own, 18 follows the nearer neighbour: 20 here, which is bold, but 16 in
  // the next case, which isn't.
  EXPECT_EQ(bold_fonts({{18, 0}, {12, -3}, {20, 4}}), (std::vector{true, false, true}));
  EXPECT_EQ(bold_fonts({{18, 0}, {16, -3}, {24, 4}}), (std::vector{false, false, true}));
  EXPECT_EQ(bold_fonts({{18, 0}}), std::vector{true}) << "nothing to compare it with";
}

}  // namespace
}  // namespace tevk
