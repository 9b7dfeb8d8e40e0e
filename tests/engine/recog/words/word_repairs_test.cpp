/*
 * Runs the repair of marked characters with a chopper that halves whatever it gets. The fixture
 * puts find_middle and halve into an entry of the chopper registry; one proposes a cut and the
 * other carries it out. The tests mark a result for cutting or joining, call
 * repair_marked_entries, and then look at the number of groups or for a result that spans two of
 * them.
 */
#include "engine/recog/words/word_repairs.h"

#include <gtest/gtest.h>

#include "engine/chop/chopper.h"
#include "engine/debug/channel.h"
#include "engine/model/groups/group_editing.h"
#include "engine/recog/words/word_grades.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

std::optional<ChopperCut> find_middle(const ChopperInput& input) {
  const I2BOX& box = input.cell.box;
  std::optional<ChopperCut> cut(std::in_place);
  // The cut starts at the bottom centre and runs straight up, since y grows downwards; halve()
  // needs just its x.
  cut->start = {box.centre().x, box.bottom};
  cut->vector = {0, -box.height()};
  return cut;
}

CHAR_GROUP* halve(ChopperCut& cut, DLIST_ITERATOR<CHAR_GROUP>& place, POLY_REGN& region) {
  CHAR_GROUP* group = *place;
  CHAR_GROUP* piece = group_init_copy(*group);
  piece->box = group->box;
  // The copy has taken the full box before this and now becomes the right half; the original keeps
  // the left, and both meet at the cut.
  piece->box.left = group->box.right = cut.start.x;
  group_insert_piece(group, piece, region.groups);
  return piece;
}

/// With a chopper that cuts everything in two.
class WordRepairs : public testing::Test {
 protected:
  WordRepairs() {
    chopper() = {.name = "test",
                 .channel = &debug_channel(ChannelId::unnamed),
                 .flags = kCutsAnywhere,
                 .find_cut = find_middle,
                 .split = halve};
  }
  ~WordRepairs() override { chopper() = before_; }

 private:
  static CHOPPER& chopper() { return chopper_registry()[kKnownLetterChop]; }
  // Members are initialised before the constructor's body runs, so this copy holds the chopper
  // that the body then replaces.
  const CHOPPER before_ = chopper();
};

TEST_F(WordRepairs, CutMarkedCharactersThatAreWideEnough) {
  // Halves are 5 wide: enough for a width of 10, but not for 20, where a piece needs 10. The line
  // starts with five groups, four letters and a space, so a cut makes six.
  for (auto [width, groups] : {std::pair(10, 6U), {20, 5U}}) {
    ReadLine line(u"abcd");
    line.char_width = width;
    WORD_CHOICE reading;
    word_set_entries(reading, entries_of(line, 0, 4));
    clear_entry_marks(reading);
    line.result(1).flags.set(ResultFlag::split_mark);
    EXPECT_EQ(repair_marked_entries(line.word(0), reading, 1, line) > 0, groups == 6);
    EXPECT_EQ(line.groups.size(), groups) << "characters are 10 wide, pieces at least half of " << width;
  }
}

TEST_F(WordRepairs, JoinNoLettersThatReadWell) {
  for (const auto& [cost, is_narrow] : {std::pair(0, false), {-100000, false}, {0, true}, {-100000, true}}) {
    ReadLine line(u"ab");
    line.char_width = 10;
    if (is_narrow) line.result(1).box = line.result(0).box;
    for (const int i : {0, 1}) line.result(i).context_cost = line.result(i).second_context_cost = cost;
    WORD_CHOICE reading;
    word_set_entries(reading, entries_of(line, 0, 2));
    clear_entry_marks(reading);
    line.result(0).flags.set(ResultFlag::join_mark);
    repair_marked_entries(line.word(0), reading, 1, line);
    // A result from the first group up to the third exists once the two letters have been joined.
    EXPECT_EQ(result_over(line.group(0), &line.group(2)) != nullptr, cost != 0) << "narrow: " << is_narrow;
  }
}

TEST_F(WordRepairs, JoinABareStemWithTheLetterBesideIt) {
  const struct {
    const char* what;
    const char16_t* text;
    int top;
    bool is_joined;
  } cases[] = {{"a stem as high as small letters", u"n1", 86, true},
               {"a figure", u"n1", 80, false},
               {"a letter", u"ne", 86, false}};
  for (const auto& [what, text, top, is_joined] : cases) {
    ReadLine line(text);
    line.char_width = 10;
    // The first letter reads well and the second badly, so the outcome hangs on the second: '1'
    // joins at top 86 but not at 80, and 'e' does not even at 86.
    for (const auto& [i, cost] : {std::pair(0, 0), {1, -100000}})
      line.result(i).context_cost = line.result(i).second_context_cost = cost;
    line.result(1).box.top = top;
    WORD_CHOICE reading;
    word_set_entries(reading, entries_of(line, 0, 2));
    clear_entry_marks(reading);
    line.result(1).flags.set(ResultFlag::join_mark);
    repair_marked_entries(line.word(0), reading, 1, line);
    EXPECT_EQ(result_over(line.group(0), &line.group(2)) != nullptr, is_joined) << what;
  }
}

TEST_F(WordRepairs, ReadEachRunOfPieces) {
  ReadLine line(u"a");
  line.char_width = 6;
  WORD_CHOICE reading;
  word_set_entries(reading, entries_of(line, 0, 1));
  clear_entry_marks(reading);
  line.result(0).flags.set(ResultFlag::split_mark);
  repair_marked_entries(line.word(0), reading, 1, line);
  ASSERT_EQ(line.groups.size(), 5U) << "four pieces and a space: each half was cut by itself";
  EXPECT_TRUE(result_over(line.group(1), &line.group(3))) << "what stands on both sides of the first cut";
}

}  // namespace
}  // namespace tevk
