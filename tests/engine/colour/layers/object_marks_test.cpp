/*
 * Runs the marking functions on a tree of one outline inside another and compares the flags of the
 * inner one before and after. The whole flag set is compared, so a mark that should have been
 * cleared fails the test as surely as a missing one.
 */
#include "engine/colour/layers/object_marks.h"

#include <gtest/gtest.h>

#include "engine/model/outlines/chain_outline.h"

namespace tevk {
namespace {

TEST(ObjectMarks, TellTextFromLines) {
  constexpr auto kText = NodeFlag::clump, kLine = NodeFlag::line_part, kDrawn = NodeFlag::drawn;
  const Flags<NodeFlag> none;
  const auto marked = [](Flags<NodeFlag> before, auto mark, auto... value) {
    OwnedNodes tree;
    tree.append_at_end(new POLY_STEP);
    auto* inner = new POLY_STEP;
    // The link to the parent is set by hand, besides the entry in the parent's list of children.
    inner->parent = tree.front();
    inner->set_flag(before, true);
    tree.front()->children.append_at_end(inner);
    mark(tree, value...);
    return inner->flags();
  };
  EXPECT_EQ(marked(Flags(kText) | kLine, mark_text_outline_flags), Flags(kText));
  // A line mark alone turns into `drawn` here, while `mark_plain_outlines` leaves it as it is.
  EXPECT_EQ(marked(kLine, mark_text_outline_flags), Flags(kDrawn));
  EXPECT_EQ(marked(none, mark_text_outline_flags), Flags(kLine));
  EXPECT_EQ(marked(kLine, mark_plain_outlines), Flags(kLine));
  EXPECT_EQ(marked(none, mark_plain_outlines), Flags(kText));
  EXPECT_EQ(marked(none, mark_line_parts_in_groups), Flags(kLine));
  EXPECT_EQ(marked(kLine, set_text_marks_recursive, true), Flags(kText));
  EXPECT_EQ(marked(kText, set_text_marks_recursive, false), Flags(kLine));
}

}  // namespace
}  // namespace tevk
