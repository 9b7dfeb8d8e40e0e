/*
 * Checks which words are rated as junk, by cost, kind, text and the shape of their boxes. A case
 * builds a line with one word, lowers the costs of its choices, puts the word with its reading
 * into word_positions and looks for the junk flag after rate_word_entry_junk. The position points
 * at a reading that is destroyed before the line, so word_positions is emptied at the end of each
 * round.
 */
#include "engine/recog/words/word_junk.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

TEST(WordJunk, IsAWordWithoutALikelyCharacter) {
  struct Case {
    std::u16string text;
    WordKind kind;
    std::vector<int> costs;  // of its characters
    bool is_junk;
  };
  // Likely characters save a word, as the two costs of 0 in the second row do. The same low costs
  // make junk of a Viterbi reading but not of a dictionary word, yet a lone '1' is junk even from
  // the dictionary.
  for (const Case& c : {Case{u"abc", WordKind::viterbi, {-70000, -60000, -50000}, true},
                        Case{u"abc", WordKind::viterbi, {0, -100000, 0}, false},
                        Case{u"abc", WordKind::system_dictionary, {-70000, -60000, -50000}, false},
                        Case{u"3.75", WordKind::viterbi, {-60000, -60000, -60000, -60000}, false},
                        Case{u"37.", WordKind::viterbi, {-60000, -60000, -60000}, true},
                        Case{u"a", WordKind::system_dictionary, {-60000}, false},
                        Case{u"1", WordKind::system_dictionary, {-60000}, true}}) {
    ReadLine line(c.text);
    // CLP holds a tenth of the cost: -100000 is stored as -10000, which fits into 16 bits.
    for (std::size_t i = 0; i < c.costs.size(); ++i)
      line.result(static_cast<int>(i)).choices.front()->CLP = static_cast<int16_t>(c.costs[i] / 10);
    WORD_CHOICE reading;
    word_set_entries(reading, entries_of(line, 0, static_cast<int>(c.text.size())));
    reading.kind = c.kind;
    line.word_positions = {{&line.word(0), &reading}};
    rate_word_entry_junk(line, 0, 1);
    EXPECT_EQ(line.word(0).flags.has(ArcFlag::junk), c.is_junk) << testing::PrintToString(c.text) << c.costs[0];
    line.word_positions.clear();
  }
}

TEST(WordJunk, IsNotWhatIsClearlyPrintedAndReadAsItsDouble) {
  for (const char16_t clear : {u'l', u'x'}) {
    ReadLine line(u"11");
    WORD_CHOICE reading;
    // The entries are taken before the better choice goes in front, so the reading stays '11' at
    // -20000 while each cell then begins with 'l' or 'x'.
    word_set_entries(reading, entries_of(line, 0, 2));
    for (int i = 0; i < 2; ++i) {
      line.result(i).choices.front()->CLP = -20000;
      CHOICE* best = choice_new(choice_init_from_score(clear, CHOICE_SOURCE::RCOMB, -100));
      best->flags.set(ChoiceFlag::scored);
      line.result(i).choices.insert_at_front(best);
    }
    line.word_positions = {{&line.word(0), &reading}};
    rate_word_entry_junk(line, 0, 1);
    EXPECT_EQ(line.word(0).flags.has(ArcFlag::junk), clear == u'x');
    line.word_positions.clear();
  }
}

TEST(WordJunk, IsNoLongLevelStrokeAmongWords) {
  // The first box alone passes: 5 x 1 is too short, 20 x 6 too thick and 90 x 2 too long.
  for (const auto& [width, height, is_junk] : {std::tuple(20, 2, false), {5, 1, true}, {20, 6, true}, {90, 2, true}}) {
    ReadLine line(u"-");
    line.result(0).box = {0, 92, width, 92 + height};
    line.result(0).choices.front()->CLP = -20000;
    WORD_CHOICE reading;
    word_set_entries(reading, entries_of(line, 0, 1));
    line.word_positions = {{&line.word(0), &reading}};
    rate_word_entry_junk(line, 0, 1);
    EXPECT_EQ(line.word(0).flags.has(ArcFlag::junk), is_junk) << width << " x " << height;
    line.word_positions.clear();
  }
}

TEST(WordJunk, IsNoRowOfWideLettersOfOneHeight) {
  enum class Row { even, narrow, uneven };
  for (const Row row : {Row::even, Row::narrow, Row::uneven}) {
    ReadLine line(u"MMANE");
    for (int i = 0; i < 5; ++i) {
      CHAR_RESULT& letter = line.result(i);
      letter.choices.front()->CLP = -6000;
      // The even and the uneven row both have letters widened by two; in the uneven one the fourth
      // letter also starts five lower.
      if (row != Row::narrow) letter.box.right += 2;
      if (row == Row::uneven && i == 3) letter.box.top += 5;
    }
    WORD_CHOICE reading;
    word_set_entries(reading, entries_of(line, 0, 5));
    reading.kind = WordKind::viterbi;
    line.word_positions = {{&line.word(0), &reading}};
    rate_word_entry_junk(line, 0, 1);
    EXPECT_EQ(line.word(0).flags.has(ArcFlag::junk), row != Row::even) << static_cast<int>(row);
    line.word_positions.clear();
  }
}

}  // namespace
}  // namespace tevk
