#include "engine/chop/letter_box_cut.h"

#include <gtest/gtest.h>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(LetterBoxCut, CutsALetterOffWhereItIsKnownToEnd) {
  struct Case {
    I2BOX letter;
    std::optional<I2BOX> next;
    std::string piece;  // its columns
  };
  const Case cases[] = {{{1, 0, 14, 20}, {}, "0-14"},
                        {{14, 0, 40, 20}, {}, "14-40"},
                        {{0, 0, 22, 20}, I2BOX{18, 0, 40, 20}, "0-20"},  // no path leads through solid ink
                        {{0, 0, 39, 19}, {}, "none"}};
  for (const Case& each : cases) {
    POLY_REGN region;
    ISLIST<POLY_STEP> outlines;
    outlines.append_at_end(make_rectangle({0, 0, 40, 20}).release());
    region.add_child(outlines.front());
    CHAR_GROUP* group = group_init();
    group_move_outline_boxes(*group, outlines);
    region.groups.append_at_end(group);
    CHAR_RESULT& cell = *group_add_result(group, nullptr);
    const CHAR_RESULT* piece = chop_word_image(cell, each.letter, each.next ? &*each.next : nullptr, region);
    EXPECT_EQ(piece ? std::to_string(piece->box.left) + "-" + std::to_string(piece->box.right) : "none", each.piece);
  }
}

}  // namespace
}  // namespace tevk
