// Comparisons over the regions of two pages, and letters that are known by their places.
#include <gtest/gtest.h>

#include "engine/model/cuts/chop.h"
#include "engine/model/files/box_file.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/known_letters.h"
#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"
#include "tests/tools/cgtest/counters.h"
#include "tools/cgtest/diff_chop.h"
#include "tools/cgtest/diff_grp.h"
#include "tools/cgtest/known_letter_plugins.h"

namespace tevk {
namespace {

// A solid rectangle from left to right, 20 high, and the text read in it, which may be several
// letters, such as "ab".
struct Cell {
  int left;
  int right;
  std::u16string text;
};
struct Cut {
  int x;
  int type;
};

/// A page with one line of solid cells.
class CellPage {
 public:
  explicit CellPage(const std::vector<Cell>& cells) {
    for (const auto& [left, right, text] : cells) {
      ISLIST<POLY_STEP> outlines;
      outlines.append_at_end(make_rectangle({left, 0, right, 20}).release());
      region_.add_child(outlines.front());
      CHAR_GROUP* group = group_init();
      group_move_outline_boxes(*group, outlines);
      // Results of the previous group must end at this one for the cells to form a chain. This
      // comes before the group is appended, as back() would otherwise be the group itself.
      if (CHAR_GROUP* previous = region_.groups.back()) result_set_end(*previous->starting_results.front(), group);
      region_.groups.append_at_end(group);
      CHAR_RESULT* cell = group_add_result(group, nullptr);
      choice_list_insert(choice_new(choice_init_codes(CHOICE_SOURCE::CSEL, 0, text)), cell->choices);
    }
    page.regions = {&region_};
  }
  /// Cuts the first cell, from its upper edge to its lower one.
  void cut(const std::vector<Cut>& cuts) {
    POLY_STEP& outline = *region_.groups.front()->outlines.front();
    for (const auto& [x, type] : cuts) {
      // Each cut is a pair of chops at the same x, one on the edge at y = 0 and one at y = 20,
      // facing opposite ways and made partners before they join the outline's list.
      CHOP* top = make_chop({x, 0}, -1, false, outline, 0);
      CHOP* bottom = make_chop({x, 20}, 1, false, outline, 0);
      chop_set_partner(*top, bottom, 0);
      // Only the upper chop of the pair is given the type.
      top->type = static_cast<uint8_t>(type);
      outline.chop_list().append_at_end(top);
      outline.chop_list().append_at_end(bottom);
    }
  }

  TEST_PAGE page;

 private:
  // The page holds a pointer to this region, so a CellPage has to stay where it was built for as
  // long as its page is used.
  POLY_REGN region_;
};

TEST(DIFF_GRP, TellsMisreadCellsFromOthersThatWereCutOtherwise) {
  struct Case {
    std::vector<Cell> reference, result;
    std::string counters;
  };
  // Errors are positive; right cells, totals and the result's share of a split are negative. In
  // the second case m covers both r and n, which gives g_split_in 1 and g_split_out -2 but a
  // single segmentation error. In the third, a and b together say what the wide cell says, so the
  // different cut is no error. In the fourth, b stands elsewhere: one cell is dropped and another
  // added, which makes two errors.
  const Case cases[] = {
      {{{0, 9, u"a"}, {10, 20, u"B"}, {30, 40, u"c"}},
       {{0, 9, u"o"}, {10, 20, u"b"}, {30, 40, u"c"}},
       "g_ok -1, g_gttotal -3, g_matchtotal -2, g_err_total -2, g_case 1, g_misrec 1"},
      {{{0, 20, u"m"}},
       {{0, 9, u"r"}, {10, 20, u"n"}},
       "g_gttotal -1, g_split_in 1, g_split_out -2, g_seg_total -1, g_err_total -1"},
      {{{0, 20, u"ab"}}, {{0, 9, u"a"}, {10, 20, u"b"}}, "g_ok -1, g_gttotal -1"},
      {{{0, 9, u"a"}, {10, 20, u"b"}},
       {{0, 9, u"a"}, {30, 40, u"b"}},
       "g_ok -1, g_gttotal -2, g_add 1, g_drop 1, g_seg_total -2, g_err_total -2"},
      // Neighbours that run into each other belong to their like alone.
      {{{0, 12, u"f"}, {8, 20, u"j"}}, {{0, 12, u"f"}, {8, 20, u"j"}}, "g_ok -2, g_gttotal -2"},
  };
  for (const auto& [reference, result, counters] : cases) {
    CellPage wanted(reference);
    CellPage read(result);
    DIFF_GRP cells;
    cells.diff_cells(wanted.page, read.page);
    EXPECT_EQ(counters_of(cells), counters);
  }
}

TEST(DIFF_CHOP, CountsCutsByTheirTypes) {
  CellPage wanted({{0, 60, u"abc"}});
  CellPage read({{0, 60, u"abc"}});
  // The cut at 10 is the same on both sides, and the one at 20 changes its type from 0 to 3. The
  // cut at 30 is missing from the result and counts as an early one by its type 1; the one at 40
  // is extra and counts as a late one by its type 2.
  wanted.cut({{10, 0}, {20, 0}, {30, 1}});
  read.cut({{10, 0}, {20, 3}, {40, 2}});
  DIFF_CHOP cuts;
  cuts.diff_chops(wanted.page, read.page);
  EXPECT_EQ(counters_of(cuts),
            "c_ok -1, c_gttotal -3, c_matchtotal -2, c_err_total -2, c_drop_early 1, c_add_late 1, c_typechange 1");
  // Three counters above are positive, yet two errors are shown, so this isn't their plain sum.
  EXPECT_EQ(cuts.count_shown_errors(), 2);
}

TEST(KnownLetters, AreReadWhereTheyStand) {
  // The record's right and bottom edges belong to the letter, while those of an I2BOX lie one past
  // it: 100 to 119 and 50 to 79 match the box {100, 50, 120, 80}.
  XY_RECORD letter{.left = 100, .right = 119, .top = 50, .bottom = 79};
  letter.code = u'A';
  known_letters_build(box_file_letters(), {&letter, 1});
  const auto read = [](const I2BOX& box) {
    CHAR_RESULT* piece = result_init();
    piece->box = box;
    const std::u16string codes = known_letter_codes(*piece);
    EXPECT_EQ(piece->flags.has(ResultFlag::reference), codes == u"A");
    return codes;
  };
  EXPECT_EQ(read({100, 50, 120, 80}), u"A");
  // Edges may be off by 2, inwards at the sides and outwards above and below.
  EXPECT_EQ(read({102, 48, 118, 82}), u"A");
  // With 3 missing at the right the piece is only part of the letter, which gives the split code.
  // Reaching 3 beyond its left edge is a reject instead, and so is a place without a letter.
  EXPECT_EQ(read({100, 50, 117, 80}), std::u16string{kSplitCode});
  EXPECT_EQ(read({97, 50, 120, 80}), std::u16string{kRejectCode});
  EXPECT_EQ(read({200, 50, 220, 80}), std::u16string{kRejectCode});
  // The letters are shared by the whole process, so they are emptied for whatever runs next.
  box_file_letters() = {};
}

}  // namespace
}  // namespace tevk
