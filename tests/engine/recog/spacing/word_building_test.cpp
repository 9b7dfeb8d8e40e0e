#include "engine/recog/spacing/word_building.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/model/groups/group_editing.h"
#include "engine/model/words/word.h"
#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

constexpr int kLetterWidth = 50;

/// A region of text with an x-height of 100 and 20 pixels between the letters of a word.
class SpacedRegion : public BlockRegion {
 public:
  /// Letters with the gaps between them; the last gap holds for the rest of the line.
  BK_LINE& add_text(std::u16string_view text, const std::vector<int>& gaps, I2COORD start = {0, 0}) {
    BK_LINE& line = add_line({.count = 0});
    line.line_sizes.front()->x_height = 100;
    line.line_sizes.front()->kern = 20;
    const int base = start.y + 200;
    int x = start.x;
    for (std::size_t i = 0; i < text.size(); ++i) {
      const bool is_tall = text[i] >= u'A' && text[i] <= u'Z';
      CHAR_GROUP* group = read_as(text[i], block({x, base - (is_tall ? 140 : 100), x + kLetterWidth, base}));
      if (text[i] == u'.') group->flags.set(GroupFlag::row_repeat);
      group->rows = {.base = static_cast<int16_t>(base),
                     .second = static_cast<int16_t>(base + 40),
                     .mean = static_cast<int16_t>(base - 100),
                     .top = static_cast<int16_t>(base - 140)};
      line.members.append_at_end(group);
      x += kLetterWidth + (gaps.empty() ? 20 : gaps[std::min(i, gaps.size() - 1)]);
    }
    return line;
  }

  /// The region's groups with '~' for a thin space, '^' for a thick one and ' ' for a real one, and '|' or '/' behind
  /// the space at the end of a line that the next one stands below or beside.
  std::string words() {
    std::string text;
    for (const CHAR_GROUP* group : groups) {
      text += group->space_kind == BreakKind::none
                  ? static_cast<char>(group->starting_results.front()->choices.front()->codes[0])
                  : " ~^ "[static_cast<int>(group->space_kind)];
      if (group->flags.has(GroupFlag::line_end)) text += '|';
      if (group->flags.has(GroupFlag::line_end_in_row)) text += '/';
    }
    return text;
  }
  std::string vote() {
    ISLIST<POLY_REGN> regions;
    regions.append_at_end(this);
    vote_spacing(regions);
    return words();
  }
};

TEST(WordBuilding, TellsWordsByTheGapsOfTheLine) {
  struct Case {
    std::u16string_view text;
    std::vector<int> gaps;
    std::string words;
  };
  const Case cases[] = {
      {u"ab", {-5}, "ab |"},
      {u"ab", {33}, "ab |"},
      {u"ab", {40}, "a~b |"},
      {u"ab", {43}, "a b |"},
      // A digit keeps room around it, and so do some marks; what reaches under a T is closer than it looks.
      {u"12", {48}, "12 |"},
      {u"12", {50}, "1~2 |"},
      {u"a)", {43}, "a) |"},
      {u"aT", {33}, "a^T |"},
      // The gaps between the other words tell that this one is none.
      {u"abcde", {100, 43, 100, 20}, "a bc de |"},
      // A leader is a word of its own.
      {u"a...b", {20, 200, 200, 20}, "a ... b |"},
      // A long dash may part words.
      {u"a-b", {20}, "a~-b |"},
  };
  for (const auto& [text, gaps, words] : cases) {
    SpacedRegion region;
    region.add_text(text, gaps);
    if (text[1] == u'-') region.char_width = 30;
    EXPECT_EQ(region.vote(), words);
  }
}

TEST(WordBuilding, KeepsTheSpaceBeforeADateOfManyOnes) {
  SpacedRegion region;
  BK_LINE& line = region.add_text(u"O(10/12/2015)", {40, 25, 25, 10, 25, 25, 10, 10, 10, 25, 25, 10});
  line.line_sizes.front()->kern = 25;
  EXPECT_EQ(region.vote(), "O (10/12/2015) |");
}

TEST(WordBuilding, TellsWordsByTheCellsOfFixedPitch) {
  struct Case {
    int gap;
    std::vector<int> cells;
    std::string words;
  };
  const Case cases[] = {
      {60, {0, 50}, "ab |"},   {62, {0, 50}, "a~b |"}, {73, {0, 50}, "a^b |"},
      {80, {0, 50}, "a b |"},  {80, {0, 90}, "ab |"},  // the gap reaches as far into both cells
      {100, {0, 90}, "a b |"}, {62, {}, "a~b |"},      // no cells: by the height of the letters
      {49, {}, "ab |"},
  };
  for (const auto& [gap, cells, words] : cases) {
    SpacedRegion region;
    BK_LINE& line = region.add_text(u"ab", {gap});
    for (int x : cells) line.pitch_gaps.push_back({static_cast<int16_t>(x), PITCH_GAP::white});
    line.owner->flags.set(TextLineFlag::fixed_pitch);
    line.owner->pitch = 100;
    EXPECT_EQ(region.vote(), words) << gap;
  }
}

TEST(WordBuilding, JoinsWordsThatHaveSpacesBetweenTheirLetters) {
  struct Case {
    std::u16string_view text;
    std::vector<int> gaps;
    std::string words;
  };
  const Case cases[] = {
      {u"titleof", {60, 60, 60, 60, 120, 20}, "title of |"},
      {u"title", {60, 60, 60, 120}, "title |"},  // the space before the last letter goes, however wide
      {u"abc", {60}, "a b c |"},                 // too short to be sure
      {u"1234", {60}, "1 2 3 4 |"},
  };
  for (const auto& [text, gaps, words] : cases) {
    SpacedRegion region;
    region.add_text(text, gaps);
    EXPECT_EQ(region.vote(), words);
    const bool is_joined = region.groups.front()->starting_results.front()->flags.has(ResultFlag::letter_spaced);
    EXPECT_EQ(is_joined, text.starts_with(u"title"));
  }
}

TEST(WordBuilding, EndsLinesByWhereTheNextOneStands) {
  SpacedRegion region;
  region.add_text(u"abc-", {20, 100, 20}, {100, 0});
  region.add_text(u"", {});
  region.add_text(u"ab-", {20}, {0, 300});
  region.add_text(u"a-", {100}, {0, 600});
  region.add_text(u"b", {}, {1000, 600});
  // A word may go on behind a hyphen, but not where the line holds nothing else, or ends beside the next one.
  EXPECT_EQ(region.vote(), "ab c-~|ab- |a - /b |");
}

TEST(WordBuilding, BuildsTheGraphOfWords) {
  SpacedRegion region;
  region.add_text(u"abc", {20, 100});
  region.add_text(u"", {});
  region.add_text(u"d", {}, {0, 300});
  ASSERT_EQ(region.vote(), "ab c |d |");

  std::string words;
  for (const WORD_GRAPH_NODE* node : region.graph_nodes) {
    if (!node->first_group) continue;
    const WORD_ARC* arc = node->outgoing.front();
    EXPECT_EQ(arc->target, region.graph_nodes.next_of(node));
    EXPECT_EQ(arc->target->incoming.front(), arc);
    for (const CHAR_GROUP* group : word_groups(*arc, region)) {
      words += static_cast<char>(group->starting_results.front()->choices.front()->codes[0]);
      EXPECT_EQ(group->starting_results.front()->end_group, region.groups.next_of(group));
    }
    words += node->text_line == &region.line(0) ? '1' : '3';
  }
  EXPECT_EQ(words, "ab1c1d3");
  EXPECT_EQ(region.graph_nodes.size(), 4u);
  EXPECT_EQ(region.graph_nodes.back()->first_group, nullptr);
  EXPECT_EQ(region.line(0).last_word, region.graph_nodes.previous_of(region.line(2).first_word));
  EXPECT_EQ(region.line(1).first_word, nullptr);
  EXPECT_EQ(region.line(2).first_word, region.line(2).last_word);
}

TEST(WordBuilding, TakesLinesForWordsWithoutAVote) {
  SpacedRegion region;
  region.add_text(u"abc", {20, 100});
  region.add_text(u"d", {}, {0, 300});
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&region);
  build_words_plain(regions);
  EXPECT_EQ(region.words(), "abc d^|");
  EXPECT_EQ(region.graph_nodes.size(), 3u);
}

}  // namespace
}  // namespace tevk
