/*
 * Builds a small region of words from a string of signs, runs a spacing fix on it and writes the
 * words back as text to compare. Boxes are laid out from the gaps in the signs, groups are strung
 * into words, and the fix changes them in place. It goes by the shared page fonts, which are built
 * with the region and cleared with it, and in the last test by the shared dictionary as well.
 */
#include "engine/recog/spacing/spacing_fixes.h"

#include <gtest/gtest.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <string>

#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "host/text/dictionary.h"

namespace tevk {
namespace {

constexpr int kLetterWidth = 10, kWidthOfOne = 2;

/// A region of read words in a font with 2 pixels between letters and 12 between words.
class SpacedWords {
 public:
  /// Letters, with ' ' for a real space and '~' for a thin one; a digit is the gap before what follows in pixels, '^'
  /// one of 12. '!' stands for the figure 1, '?' for a 5.
  explicit SpacedWords(std::string_view text) {
    make_font();
    region_.language = 0;
    // Holds for one letter: the exchange below puts it back to 2, the usual gap of the font.
    int gap = 2;
    for (const char c : text) {
      if (c >= '0' && c <= '9') {
        gap = c - '0';
      } else if (c == '^') {
        gap = 12;
      } else if (c == ' ' || c == '~') {
        // Kept until the next letter comes, as a space is made from the groups on both sides of
        // it.
        pending_ = c == ' ' ? BreakKind::real : BreakKind::thin;
      } else {
        add_letter(c == '!' ? '1' : c == '?' ? '5' : c, std::exchange(gap, 2));
      }
    }
    // make_words closes a word only at a space, so without this one the last word would be lost.
    add_space(BreakKind::real, nullptr);
    make_words();
  }
  ~SpacedWords() { fonttab_clear(page_fonts()); }

  /// The words of the region after the fixes, parted as above.
  std::string fixed(void (*fix)(const ISLIST<POLY_REGN>&) = fix_spacing_with_fonts) {
    ISLIST<POLY_REGN> regions;
    regions.append_at_end(&region_);
    fix(regions);
    std::string text;
    for (const WORD_GRAPH_NODE* node : region_.graph_nodes) {
      if (!node->first_group) continue;
      for (const CHAR_GROUP* group : GroupRun(node->first_group, node->end_group, region_.groups)) {
        text += static_cast<char>(group->starting_results.front()->choices.front()->codes[0]);
      }
      const bool is_read = node->end_group->starting_results.front()->choices.front()->codes[0] == kSpaceChoice;
      text += is_read ? " ~- "[static_cast<int>(node->end_group->space_kind)] : '|';
      // The fix may split or join words, yet each arc must still lead from its node to the next
      // one in the list.
      EXPECT_EQ(node->outgoing.front()->last, node);
      EXPECT_EQ(node->outgoing.front()->target, region_.graph_nodes.next_of(node));
    }
    text.pop_back();
    return text;
  }

 private:
  static void make_font() {
    auto* font = new FONT_RECORD;
    font_alloc_class_stats(*font, 1, 0);
    // The middle between both means is 7, so a gap of 6 is close enough to it to stay in doubt.
    font->letter_gap = {.mean = 2, .spread = 1, .count = 100};
    font->word_gap = {.mean = 12, .spread = 1, .count = 100};
    DLIST<FONT_RECORD> fonts;
    fonts.append_at_end(font);
    fonttab_build(page_fonts(), fonts, {});
  }

  void add_letter(char letter, int gap) {
    // Fetched before a pending space goes in, so the gap counts from the last letter: in "ab 2cd"
    // the 'b' ends at 22 and the 'c' starts at 24.
    CHAR_GROUP* previous = region_.groups.back();
    const int left = previous ? previous->box.right + gap : 0;
    CHAR_GROUP* group = group_init();
    group->box = {left, 0, left + (letter == '1' ? kWidthOfOne : kLetterWidth), 20};
    group->rows = {.base = 20, .second = 26, .mean = 6, .top = 0};
    if (pending_ != BreakKind::none) add_space(std::exchange(pending_, BreakKind::none), group);
    append(group);
    CHAR_RESULT* result = group_add_result(group, nullptr);
    result->box = group->box;
    result->least_context_cost = 0;
    const CHOICE choice = choice_init_from_score(static_cast<char16_t>(letter), CHOICE_SOURCE::RCOMB, 0);
    choice_list_insert(choice_new(choice), result->choices);
  }
  // Needs a group in the region already, so the signs can't begin with a space.
  void add_space(BreakKind kind, CHAR_GROUP* next) {
    append(group_make_from_code(*region_.groups.back(), next, kind));
    if (!next) region_.groups.back()->flags.set(GroupFlag::line_end);
  }
  // A result ends where the next group begins, so the group before must have its result by now;
  // add_letter gives it one right after appending.
  void append(CHAR_GROUP* group) {
    if (CHAR_GROUP* previous = region_.groups.back()) {
      result_set_end(*previous->starting_results.front(), group);
    }
    region_.groups.append_at_end(group);
  }

  // Collects letters up to a space, then closes the word there and opens the next node. "ab cd"
  // gives two arcs and three nodes, the last one empty.
  void make_words() {
    auto* node = new WORD_GRAPH_NODE;
    region_.graph_nodes.append_at_end(node);
    std::vector<WORD_ENTRY> entries;
    for (CHAR_GROUP* group : region_.groups) {
      if (!node->first_group) node->first_group = group;
      if (group->space_kind == BreakKind::none) {
        CHAR_RESULT* result = group->starting_results.front();
        entries.push_back({result, result->choices.front()});
        continue;
      }
      node->end_group = group;
      auto* next = new WORD_GRAPH_NODE;
      region_.graph_nodes.append_at_end(next);
      WORD_ARC* word = wordgraph_add_arc(*node, *node, *next, {}, 1);
      word->font = 1;
      auto* reading = new WORD_CHOICE;
      word_set_entries(*reading, entries);
      word->words.append_at_end(reading);
      region_.word_positions.push_back({word, reading});
      entries.clear();
      node = next;
    }
  }

  POLY_REGN region_;
  BreakKind pending_ = BreakKind::none;
};

TEST(SpacingFixes, FollowTheGapsOfTheFont) {
  struct {
    std::string_view words;
    std::string_view fixed;
  } const cases[] = {
      {"ab ^cd", "ab cd"}, {"ab^cd", "ab cd"},  // a word gap without a space
      {"ab 2cd", "abcd"},                       // a space between letters that stand as close as others
      {"ab~^cd", "ab cd"},                      // sure now
      {"ab 6cd", "ab~cd"},                      // halfway: may be none
      {"ab6cd", "abcd"},   {"a 2b^c", "ab c"},
  };
  for (const auto& [words, fixed] : cases) EXPECT_EQ(SpacedWords(words).fixed(), fixed) << words;
}

// In "ab,6cd" the comma stands 2 from 'b' and 6 from 'c', so it stays with the first word; in
// "ab^(3cd" the bracket is 12 from 'b' and 3 from 'c' and goes with the second.
TEST(SpacingFixes, LetSignsGoWithTheNearerWord) {
  struct {
    std::string_view words;
    std::string_view fixed;
  } const cases[] = {
      {"ab,6cd", "ab, cd"},  // halfway, but nothing else parts the words
      {"ab 6,^cd", "ab, cd"}, {"ab^(3cd", "ab (cd"}, {"ab ^cd", "ab cd"}, {"ab 2cd", "abcd"},
  };
  for (const auto& [words, fixed] : cases) EXPECT_EQ(SpacedWords(words).fixed(fix_spacing), fixed) << words;
}

// A gap of 8 parts two 5s but not a 1 from a 5; one of 12 parts even those.
TEST(SpacingFixes, LeaveRoomAroundTheFigureOne) {
  EXPECT_EQ(SpacedWords("?! 8?").fixed(), "515") << "the font tells no places for figures";
  EXPECT_EQ(SpacedWords("?! ^?").fixed(), "51 5");
  EXPECT_EQ(SpacedWords("?? 8?").fixed(), "55 5");
}

TEST(SpacingFixes, LeaveWordsAloneWithoutAFont) {
  SpacedWords words("ab 2cd");
  // The constructor has built the fonts, so they are cleared after it; with them this space would
  // go.
  fonttab_clear(page_fonts());
  EXPECT_EQ(words.fixed(), "ab cd");
}

TEST(SpacingFixes, PartNamesOfTwoKnownWords) {
  const std::filesystem::path folder = testing::TempDir() + "names";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "en.words") << "he\nlens\npoint\npower\n";
  dict_mgr().set_folder(folder);
  dict_mgr().set_langs(std::array{0});
  EXPECT_EQ(SpacedWords("PowerPoint").fixed(), "Power|Point") << "which reads as no space";
  EXPECT_EQ(SpacedWords("Power3Point").fixed(), "Power Point") << "the widest gap is a space";
  // Two gaps of 3 are equally wide, so neither is the widest and the names are parted without a
  // real space.
  EXPECT_EQ(SpacedWords("Po3wer3Point").fixed(), "Power|Point");
  EXPECT_EQ(SpacedWords("ab^cd ^Power3Point").fixed(), "ab cd Power Point") << "whatever was parted before";
  EXPECT_EQ(SpacedWords("He3lens").fixed(), "He|lens") << "an 'l' is hardly a capital";
  EXPECT_EQ(SpacedWords("Power3Pint").fixed(), "PowerPint");
  dict_mgr().clear();
  std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace tevk
