/*
 * Splits a touching "ct" while a table with a single answer fixes the score of the cuts, and
 * counts the groups that result. The table is global: it has to be set before the split and is
 * emptied after the last check.
 */
#include "engine/chop/vector/group_split.h"

#include <gtest/gtest.h>

#include "engine/chop/class_table.h"
#include "engine/chop/vector/vector_chopper.h"
#include "engine/model/regions/text_line.h"
#include "tests/engine/chop/vector/touching_letters.h"

namespace tevk {
namespace {

/// A table that knows one answer for every cut.
void set_cut_score(int score) {
  CLASS_LOOKUP_TABLE& table = class_lookup_table();
  table.tree = dimtree_of_score(score);
  table.ready = true;
}

std::size_t groups_after_split(int cut_score) {
  set_cut_score(cut_score);
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 42);
  const TouchingLetters letters(face, U"ct", 1);
  CImage image = letters.image();
  ChoppedRegion region(image, letters.rows());
  // The break closes the list, so the last piece is the group before it, and the count returned
  // leaves one off.
  region.groups.append_at_end(group_make_from_code(region.group(), nullptr, BreakKind::real));
  vectchop_group(region.group());
  TEXT_LINE line;
  DLIST_ITERATOR<CHAR_GROUP> place(region.groups, region.groups.front());
  vectchop_split_group(place, line, nullptr, region);
  EXPECT_EQ(*place, region.groups.previous_of(region.groups.back())) << "the last piece";
  return region.groups.size() - 1;
}

TEST(GroupSplit, CutsInAdvanceWhatIsSurelyTwoCharacters) {
  EXPECT_EQ(groups_after_split(-80000), 1u) << "one of ten such cuts parts characters";
  EXPECT_GE(groups_after_split(-1000), 2u);
  // EXPECT lets the test run on after a failure, so the table is reset in that case too.
  class_lookup_table() = {};
}

}  // namespace
}  // namespace tevk
