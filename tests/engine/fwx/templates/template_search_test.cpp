/*
 * Exercises the steps around a template search: cleaning up the list of matches, thinning bold
 * cells, and telling shapes apart by tests on the packed template. Matches are written as text in
 * their final order, so ranking and scores are checked together; shapes are drawn as rows of
 * characters.
 */
#include "engine/fwx/templates/template_search.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "engine/fwx/templates/bold_erosion.h"
#include "engine/fwx/templates/match_cleanup.h"
#include "engine/fwx/templates/template_tests.h"
#include "tests/engine/fwx/drawn_bitmap.h"

namespace tevk {
namespace {

std::string cleaned(std::vector<FWX_MATCH> matches, int rows = 20) {
  FWX_MATCHES found{.matches = std::move(matches)};
  fwx_clean_matches(found, 0, rows);
  std::string text;
  for (const FWX_MATCH& match : found.matches) {
    text += static_cast<char>(match.character_class) + std::to_string(match.score) + ' ';
  }
  return text;
}

TEST(TemplateSearch, KeepsTheBestMatchOfEachClass) {
  EXPECT_EQ(cleaned({{'a', 500}, {'e', 800}, {'a', 900}, {'e', 700}}), "a900 e800 ");
  EXPECT_EQ(cleaned({{'e', 800}, {'a', 800}}), "e800 a800 ") << "of equal ones the first";
  // Half of 900 is 450, which still stays.
  EXPECT_EQ(cleaned({{'a', 900}, {'e', 449}, {'o', 450}}), "a900 o450 ") << "none below half the best";
  EXPECT_EQ(cleaned({}), "");
}

TEST(TemplateSearch, MatchesOfOtherSizesScoreLess) {
  // The third value is how far the size is off, the fourth how much of that is tolerated. Being 2
  // off takes a from 900 to 756 and so behind e.
  EXPECT_EQ(cleaned({{'a', 900, 2}, {'e', 800, 0}}), "e800 a756 ");
  EXPECT_EQ(cleaned({{'a', 900, 2, 2}, {'e', 800, 0}}), "a900 e800 ") << "tolerated";
  // Sizes are compared with the nearest one found: e is 4 off and loses nothing, a is one further
  // and drops to 796.
  EXPECT_EQ(cleaned({{'a', 900, 5}, {'e', 800, 4}}), "e800 a796 ") << "the nearest size counts";
  EXPECT_EQ(cleaned({{'a', 900, 5}}), "a900 ") << "nothing to compare with";
}

TEST(TemplateSearch, LowCellsHoldMarks) {
  // With 3 rows the letter goes although it scores higher; from 4 rows on it stays.
  EXPECT_EQ(cleaned({{'a', 900}, {'.', 800}}, 3), ".800 ");
  EXPECT_EQ(cleaned({{'a', 900}, {'.', 800}}, 4), "a900 .800 ");
}

TEST(TemplateSearch, ThinsBoldStrokes) {
  FWX_BITMAP bold(24, 24);
  for (int y = 0; y < 24; ++y) {
    // An H with uprights 10 and 8 wide and a bar 8 high has 18 * 24 + 6 * 8 = 480 black pixels, so
    // fewer than 432 may remain.
    for (int x = 0; x < 24; ++x) bold.row(y)[x] = x < 10 || x >= 16 || (y >= 8 && y < 16);
  }
  const FwxInkRows thinner = fwx_erode_bold(bold);
  ASSERT_FALSE(thinner.empty());
  EXPECT_LT(thinner.ink_in_rows(0, thinner.height()), std::ranges::count(bold.pixels, 1) * 9 / 10);
  FWX_BITMAP plain(24, 24);
  // A single upright of the same width is not thinned: an empty result means that there is no
  // thinner form.
  for (int y = 0; y < 24; ++y) std::fill_n(plain.row(y), 10, 1);
  EXPECT_TRUE(fwx_erode_bold(plain).empty());
  EXPECT_TRUE(fwx_erode_bold(FWX_BITMAP(11, 24)).empty()) << "too small";
}

FWX_TEMPLATE bits_of(const std::vector<std::string>& rows) {
  FWX_TEMPLATE_PIXELS pixels;
  // The rows must be twelve of twelve characters: fewer would leave pixels unset, more would run
  // past the end.
  std::ranges::copy(drawn(rows).pixels, pixels.begin());
  return fwx_template_pack(pixels);
}

TEST(TemplateSearch, BarsMakeAYen) {
  std::vector<std::string> rows = {"##........##", "###......###", ".###....###.", "..###..###..",
                                   "...######...", "....####....", "....####....", "....####....",
                                   "....####....", "....####....", "....####....", "....####...."};
  EXPECT_FALSE(fwx_has_yen_bars(bits_of(rows)));
  // Row 7 between the bars keeps only the stem, so they remain two separate bars.
  rows[6] = rows[8] = ".##########.";
  EXPECT_TRUE(fwx_has_yen_bars(bits_of(rows)));
}

TEST(TemplateSearch, TheTopOfAOneIsASingleStroke) {
  std::vector<std::string> rows(12, "....####....");
  rows[1] = rows[2] = ".###........";
  EXPECT_TRUE(fwx_has_top_of_one(bits_of(rows)));
  // A gap splits row 1 into two strokes. The last shape has one stroke in each row and is refused
  // all the same.
  rows[1] = ".#.#........";
  EXPECT_FALSE(fwx_has_top_of_one(bits_of(rows)));
  rows[1] = ".###........";
  rows[2] = rows[3] = "..####......";
  EXPECT_FALSE(fwx_has_top_of_one(bits_of(rows)));
}

}  // namespace
}  // namespace tevk
