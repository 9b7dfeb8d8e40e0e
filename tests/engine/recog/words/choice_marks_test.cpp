/*
 * Marks the results and choices that the chosen words are made of, and tells lone brackets that
 * stand in a column from noise. Words are taken from a line by hand; the marking then goes by the
 * word positions of the region, and the marks are cleared in a step of their own.
 */
#include "engine/recog/words/choice_marks.h"

#include <gtest/gtest.h>

#include "engine/recog/corrections/bracket_check.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

/// Takes the groups from `first` up to `end` as one word of the line.
WORD_CHOICE& take_word(ReadLine& line, int first, int end) {
  auto* word = new WORD_CHOICE;
  word_set_entries(*word, entries_of(line, first, end));
  // Counts from the word positions, so once these are cleared arc 0 is used again.
  WORD_ARC& arc = line.word(static_cast<int>(line.word_positions.size()));
  word_list_insert(word, arc.words);
  line.word_positions.push_back({&arc, word});
  return *word;
}

// One sign for each group: '#' if the result and its first choice are marked, '+' if only the
// result is, '.' if the result isn't.
std::string chosen_results(ReadLine& line) {
  std::string marks;
  for (const CHAR_GROUP* group : line.groups) {
    const CHAR_RESULT& result = *group->starting_results.front();
    const bool choice = result.choices.front()->flags.has(ChoiceFlag::chosen);
    marks += !result.flags.has(ResultFlag::chosen) ? '.' : choice ? '#' : '+';
  }
  return marks;
}

TEST(ChoiceMarks, StandOnTheChosenWordsAndTheSpacesBehind) {
  ReadLine line(u"ab cd");
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&line);
  take_word(line, 0, 2);
  mark_chosen_choices(regions);
  EXPECT_EQ(chosen_results(line), "###...");

  line.word_positions.clear();
  take_word(line, 3, 4);  // no space follows
  choice_set_code(*line.result(2).choices.front(), kNoSpaceChoice);
  clear_choice_marks(regions);
  mark_chosen_choices(regions);
  EXPECT_EQ(chosen_results(line), "...#..");

  take_word(line, 0, 2);
  mark_chosen_choices(regions);
  EXPECT_EQ(chosen_results(line), "##+#..") << "a space that was read as none has no choice to mark";
}

TEST(BracketCheck, ColumnsOfBracketsAreNoNoise) {
  // One line is moved aside, so a count of 4 leaves three brackets in a column, too few, and 5
  // leaves four, which are enough. The moved one is noise both times.
  for (int count : {4, 5}) {
    std::vector<std::unique_ptr<ReadLine>> lines;
    ISLIST<POLY_REGN> regions;
    for (int i = 0; i < count; ++i) {
      lines.push_back(std::make_unique<ReadLine>(u"        )"));
      ReadLine& line = *lines.back();
      take_word(line, 8, 9);
      line.word_positions.front().word->flags.set(ArcFlag::junk);
      regions.append_at_end(&line);
    }
    lines.front()->group(8).box.translate({20, 0});  // stands elsewhere
    check_legal_parentheses(regions);
    for (int i = 0; i < count; ++i) {
      const bool is_noise = lines[i]->word_positions.front().word->flags.has(ArcFlag::junk);
      EXPECT_EQ(is_noise, count == 4 || i == 0) << count << ' ' << i;
    }
  }
}

}  // namespace
}  // namespace tevk
