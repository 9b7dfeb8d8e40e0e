// Comparisons over words that are linked already.
#include <gtest/gtest.h>

#include "tests/tools/cgtest/counters.h"
#include "tools/cgtest/diff_attr.h"
#include "tools/cgtest/diff_zone.h"
#include "tools/cgtest/words/diff_str.h"

namespace tevk {
namespace {

/// Two pages of words. Word i of one side is linked to those of the other that `links` names.
class WordPair {
 public:
  // Links are pairs of indexes, reference first. A word may occur in several links, which is how
  // splits and joins are described, or in none, which makes it a lost or an added word.
  WordPair(const std::vector<std::u16string>& reference, const std::vector<std::u16string>& result,
           const std::vector<std::pair<int, int>>& links) {
    const std::vector<DIFF_SPAN*> wanted = fill(reference_, pair_.reference_spans, reference);
    const std::vector<DIFF_SPAN*> read = fill(result_, pair_.result_spans, result);
    for (const auto& [from, to] : links) link_spans(*wanted[from], *read[to]);
    // The pair points at the two pages of this same object, so a WordPair mustn't be copied or
    // moved once it is built.
    pair_.reference = &reference_;
    pair_.result = &result_;
  }

  // May be called repeatedly with one comparison: each call is expected to give the counts of this
  // pair alone, not a running sum.
  std::string count(ERR_COUNT& comparison) const {
    comparison.compare(pair_);
    return counters_of(comparison);
  }
  void set_style(LetterStyle reference, LetterStyle result) {
    for (TEST_CHAR& letter : reference_.chars) letter.style = reference;
    for (TEST_CHAR& letter : result_.chars) letter.style = result;
  }

 private:
  static std::vector<DIFF_SPAN*> fill(TEST_PAGE& page, SpanList& spans, const std::vector<std::u16string>& words) {
    std::vector<DIFF_SPAN*> made;
    for (const std::u16string& word : words) {
      const int start = static_cast<int>(page.chars.size());
      for (const char16_t code : word) page.chars.push_back({.code = code});
      // The range ends before the gap that follows each word, the last one included: "one" and
      // "two" get {0, 3} and {4, 7}.
      spans.push_back({.range = {start, static_cast<int>(page.chars.size())}});
      // These pointers are used after more spans were added, so SpanList must leave its elements
      // in place as it grows.
      made.push_back(&spans.back());
      page.chars.push_back({.code = kWordGap});
    }
    return made;
  }

  TEST_PAGE reference_;
  TEST_PAGE result_;
  PAGE_PAIR pair_;
};

TEST(DIFF_STR, TellsMatchesFromSplitsJoinsAndLostWords) {
  DIFF_STR words;
  struct Case {
    std::vector<std::u16string> reference, result;
    std::vector<std::pair<int, int>> links;
    std::string counters;
  };
  // Errors are counted in words of both sides: a lost word and an added one make w_err_total -2. A
  // split counts its one reference word and a join its two. In the last case a is linked to c and
  // d, and d to both a and b, which is neither a split nor a join, so the four words form one
  // group that counts as w_misclv_grp.
  const Case cases[] = {
      {{u"one", u"two"}, {u"one", u"two"}, {{0, 0}, {1, 1}}, "w_ok -2, w_gttotal -2"},
      {{u"one", u"two"},
       {u"one", u"of"},
       {{0, 0}},
       "w_ok -1, w_gttotal -2, w_add 1, w_drop 1, w_seg_total -2, w_err_total -2"},
      {{u"into"},
       {u"in", u"to"},
       {{0, 0}, {0, 1}},
       "w_gttotal -1, w_split_in 1, w_split_out -2, w_seg_total -1, w_err_total -1, w_asp_real -1, w_asp_fp -1"},
      {{u"in", u"to"},
       {u"into"},
       {{0, 0}, {1, 0}},
       "w_gttotal -2, w_join_in 2, w_join_out -1, w_seg_total -2, w_err_total -2, w_dsp_none -1, w_dsp_fp -1"},
      {{u"a", u"b"},
       {u"c", u"d"},
       {{0, 0}, {0, 1}, {1, 1}},
       "w_gttotal -2, w_misclv_in 2, w_misclv_out -2, w_misclv_grp -1, w_seg_total -2, w_err_total -2"},
  };
  for (const auto& [reference, result, links, counters] : cases) {
    EXPECT_EQ(WordPair(reference, result, links).count(words), counters);
  }
}

TEST(DIFF_STR, ForgivesQuotesAndUnknownText) {
  // Gives the name of the first counter above 0, which is the kind of error, or "right" if there
  // is none and the word was counted as correct. Names and values run in parallel.
  const auto judge = [](const std::u16string& reference, const std::u16string& result) {
    DIFF_STR words;
    WordPair({reference}, {result}, {{0, 0}}).count(words);
    for (std::size_t i = 0; i < words.names().size(); ++i) {
      if (words.values()[i] > 0) return words.names()[i];
    }
    return words.values()[kCorrect] == -1 ? std::string("right") : "?";
  };
  EXPECT_EQ(judge(u"“so”", u"\"so\""), "right");
  // A ~ in the reference stands for text that nobody could tell. It need not match letter for
  // letter: the single one in "a~" covers "bcd". What surrounds it still has to agree, so "a~d"
  // fails against "abce".
  EXPECT_EQ(judge(u"a~~d", u"abcd"), "right");
  EXPECT_EQ(judge(u"a~", u"abcd"), "right");
  EXPECT_EQ(judge(u"a~d", u"abce"), "w_absent");
  EXPECT_EQ(judge(u"Word", u"word"), "w_case");
  EXPECT_EQ(judge(u"word", u"words"), "w_absent");
  EXPECT_EQ(judge(u"word", u"ward"), "w_absent");
}

TEST(DIFF_ATTR, CountsTheFirstDifferenceOfAWord) {
  WordPair word({u"bold"}, {u"bold"}, {{0, 0}});
  DIFF_ATTR attributes;
  // All four letters differ in style, but the word is counted once.
  word.set_style(LetterStyle::Regular, LetterStyle::Bold);
  EXPECT_EQ(word.count(attributes), "a_gttotal -1, a_matchtotal -1, a_bold_add 1");
  word.set_style(LetterStyle::StruckThrough, LetterStyle::Regular);
  EXPECT_EQ(word.count(attributes), "a_gttotal -1, a_matchtotal -1, a_strike_drop 1");
  word.set_style(LetterStyle::Upright, LetterStyle::Bold);  // says nothing of the other's weight
  EXPECT_EQ(word.count(attributes), "a_ok -1, a_gttotal -1");
}

TEST(DIFF_ZONE, CountsWordsThatStandBeforeTheirPredecessor) {
  DIFF_ZONE order;
  // The result reads a, c, b. Here c comes before b, its predecessor in the reference, and is the
  // one error; a and b are in order. The word d has no link, so it adds to the total of 4 but is
  // neither right nor wrong.
  const WordPair words({u"a", u"b", u"c", u"d"}, {u"a", u"c", u"b"}, {{0, 0}, {1, 2}, {2, 1}});
  EXPECT_EQ(words.count(order), "z_ok -2, z_gttotal -4, z_matchtotal 1");
  // The text gives the same counters without their signs.
  EXPECT_EQ(order.values_text(), "\t2\t4\t1");
  EXPECT_EQ(order.count_shown_errors(), 1);
}

}  // namespace
}  // namespace tevk
