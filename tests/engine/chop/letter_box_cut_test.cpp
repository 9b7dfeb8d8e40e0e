/*
 * Checks chop_word_image, which cuts a cell at the known box of a letter and returns the result
 * for that letter's piece, or null if there is none. Each case builds groups from rectangles,
 * gives them results and takes a cell over all of them. The columns of the groups in the returned
 * piece are then written as text and compared.
 */
#include "engine/chop/letter_box_cut.h"

#include <gtest/gtest.h>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(LetterBoxCut, CutsALetterOffWhereItIsKnownToEnd) {
  // Where the next letter is given, the boxes may overlap: one ends at 22, the other starts at 18,
  // and the cut falls between them at 20. A letter that ends one column before its block does
  // gives no piece.
  struct Case {
    I2BOX letter;
    std::optional<I2BOX> next;
    std::vector<I2BOX> groups;
    std::string piece;  // the columns of its groups
  };
  const I2BOX block{0, 0, 40, 20};
  const Case cases[] = {{{1, 0, 14, 20}, {}, {block}, "0-14 "},
                        {{14, 0, 40, 20}, {}, {block}, "14-40 "},
                        {{0, 0, 22, 20}, I2BOX{18, 0, 40, 20}, {block}, "0-20 "},  // no path leads through solid ink
                        {{0, 0, 39, 19}, {}, {block}, ""},
                        // The group that is cut loses a half, the others belong to the letter.
                        {{0, 0, 14, 20}, {}, {block, {2, 22, 8, 24}}, "0-14 2-8 "},
                        {{14, 0, 40, 20}, {}, {{20, -4, 24, -2}, block}, "20-24 14-40 "},
                        {{14, 0, 40, 20}, {}, {{14, 0, 20, 20}, {0, 0, 10, 20}, {24, 0, 40, 20}}, "14-20 24-40 "}};
  for (const Case& each : cases) {
    POLY_REGN region;
    for (const I2BOX& box : each.groups) {
      POLY_STEP* const outline = make_rectangle(box).release();
      region.add_child(outline);
      region.groups.append_at_end(group_init_from_outline(outline));
    }
    // Results are added once all groups are in the list, because each call needs the group that
    // follows.
    for (CHAR_GROUP* group : region.groups) group_add_result(group, region.groups.next_of(group));
    CHAR_GROUP* const first = region.groups.front();
    // A single group already has a result to serve as the cell; several need one that spans from
    // the first to the end of the list.
    CHAR_RESULT& cell = each.groups.size() == 1 ? *first->starting_results.front()
                                                : *result_make_span(first, nullptr, region.groups, false);
    std::string columns;
    if (const CHAR_RESULT* piece = chop_word_image(cell, each.letter, each.next ? &*each.next : nullptr, region)) {
      for (const CHAR_GROUP* group : result_groups(*piece, region.groups)) {
        columns += std::to_string(group->box.left) + "-" + std::to_string(group->box.right) + " ";
      }
    }
    EXPECT_EQ(columns, each.piece);
    // The results must still fit the groups afterwards, whether or not a cut was made.
    EXPECT_TRUE(group_check_results({region.groups.front(), nullptr, region.groups}));
  }
}

}  // namespace
}  // namespace tevk
