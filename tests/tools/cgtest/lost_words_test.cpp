// Why words that were read from an image differ from the reference.
#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"
#include "tests/tools/cgtest/counters.h"
#include "tools/cgtest/result_page.h"
#include "tools/cgtest/words/diff_str.h"

namespace tevk {
namespace {

// The line holds the groups of "lron" at 0 to 3, the thin gap at 4 and those of "ore" at 5 to 7. A
// test first adds choices and readings to it, then calls compare(), which makes a result page of
// the line, links it to the wanted words and returns the counters as text. Readings and choices
// stay on the line between calls of compare().
class LostWords : public testing::Test {
 protected:
  // Only the scored kind is used here for a letter that a reading then takes up. The other kind
  // stands for a letter that was among the choices of a group but got into no reading.
  static void add_choice(CHAR_RESULT& result, char16_t code, bool is_scored) {
    choice_list_insert(choice_new(is_scored ? choice_init_from_score(code, CHOICE_SOURCE::RCOMB, -10)
                                            : choice_init_single(CHOICE_SOURCE::FWX, 9, code)),
                       result.choices);
  }
  /// Adds a reading of the groups from the first one on, and takes the first that a word gets.
  void add_reading(WORD_ARC& word, const std::vector<WORD_ENTRY>& entries, WordKind kind) {
    auto* reading = new WORD_CHOICE;
    word_set_entries(*reading, entries);
    reading->kind = kind;
    // The size is taken before the insertion, so the first reading of a word gets 0, the second
    // -1, and so on downwards.
    reading->cls = -static_cast<int>(word.words.size());
    word_list_insert(reading, word.words);
    // The list holds one reading only right after the first was added. Later ones thus stay behind
    // it and don't change what the line is read as.
    if (word.words.size() == 1) line_.word_positions.push_back({&word, reading});
  }
  /// What is counted when the reference has these words, each linked to those of the result.
  std::string compare(const std::vector<std::u16string>& words) {
    TEST_PAGE reference, result;
    ISLIST<POLY_REGN> regions;
    regions.append_at_end(&line_);
    test_page_from_regions(result, regions, NoiseWords::taken);
    PAGE_PAIR pair{&reference, &result, {}, {}};
    for (const std::u16string& word : words) {
      const int start = static_cast<int>(reference.chars.size());
      for (const char16_t code : word) reference.chars.push_back({.code = code});
      pair.reference_spans.push_back({.range = {start, static_cast<int>(reference.chars.size())}});
      reference.chars.push_back({.code = kWordGap});
    }
    int start = 0;
    // A span is closed by the separator behind it, which isn't part of it. Characters behind the
    // last separator would get no span.
    for (int i = 0; i < static_cast<int>(result.chars.size()); ++i) {
      if (!is_separator(result.chars[i].code)) continue;
      pair.result_spans.push_back({.range = {start, i}});
      start = i + 1;
    }
    // Every wanted word is linked to every word read, which suits lines where all words belong
    // together. It comes after both lists are complete because links point at spans, and a growing
    // vector may move these.
    for (DIFF_SPAN& wanted : pair.reference_spans)
      for (DIFF_SPAN& read : pair.result_spans) link_spans(wanted, read);
    DIFF_STR comparison;
    comparison.compare(pair);
    return counters_of(comparison);
  }

  ReadLine line_{u"lron|ore"};
};

TEST_F(LostWords, HaveTheRightReadingBehindAnother) {
  add_reading(line_.word(0), entries_of(line_, 0, 4), WordKind::top_alpha);
  add_choice(line_.result(0), u'I', true);
  std::vector<WORD_ENTRY> right = entries_of(line_, 0, 4);
  ASSERT_EQ(right[0].choice->codes[0], u'I');
  add_reading(line_.word(0), right, WordKind::system_dictionary);
  EXPECT_EQ(compare({u"Iron"}),
            "w_gttotal -1, w_matchtotal -1, w_err_total -1, w_wcherr 1, w_xcha -1, w_oked1 -1, w_dnd_d_n -1, w_wci -1");
  EXPECT_TRUE(line_.result(0).flags.has(ResultFlag::reference));
  EXPECT_TRUE(line_.word(0).flags.has(ArcFlag::reference));
}

// The three comparisons build on each other: without a B among the choices of the first group the
// word is absent, with one it is pruned, although no reading has it. Then a straight quotation
// mark at the second group has to do for the curly one of the reference.
TEST_F(LostWords, CanBeSpelledOrNot) {
  add_reading(line_.word(0), entries_of(line_, 0, 4), WordKind::top_alpha);
  constexpr auto kWrong = "w_gttotal -1, w_matchtotal -1, w_err_total -1, ";
  EXPECT_EQ(compare({u"Bron"}), std::string(kWrong) + "w_absent 1");
  add_choice(line_.result(0), u'B', false);
  EXPECT_EQ(compare({u"Bron"}), std::string(kWrong) + "w_pruned 1");
  add_choice(line_.result(1), u'\'', false);
  EXPECT_EQ(compare({u"B’on"}), std::string(kWrong) + "w_pruned 1") << "whatever quotation marks the reference has";
}

TEST_F(LostWords, ArePartedAtThinGaps) {
  add_reading(line_.word(0), entries_of(line_, 0, 4), WordKind::top_alpha);
  // The second reading starts at 5, so the gap at 4 belongs to neither word. One wanted word then
  // faces two that were read, hence 1 for split_in and -2 for split_out.
  add_reading(line_.word(1), entries_of(line_, 5, 8), WordKind::top_alpha);
  EXPECT_EQ(compare({u"lronore"}),
            "w_gttotal -1, w_split_in 1, w_split_out -2, w_seg_total -1, w_err_total -1, w_asp_thin -1, w_asp_prop -1");
}

TEST_F(LostWords, AreJoinedOverThinGaps) {
  std::vector<WORD_ENTRY> entries = entries_of(line_, 0, 8);
  // The range 0 to 8 takes in the gap, and its entry is set to the choice that means no space.
  // This makes one word of both parts, against two in the reference.
  entries[4].choice = line_.result(4).choices.back();
  ASSERT_EQ(entries[4].choice->codes[0], kNoSpaceChoice);
  add_reading(line_.word(0), entries, WordKind::top_alpha);
  EXPECT_EQ(compare({u"lron", u"ore"}),
            "w_gttotal -2, w_join_in 2, w_join_out -1, w_seg_total -2, w_err_total -2, w_dsp_thin -1, w_dsp_prop -1");
}

}  // namespace
}  // namespace tevk
