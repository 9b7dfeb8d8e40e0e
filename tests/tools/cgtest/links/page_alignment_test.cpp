/*
 * Checks how the characters and words of a reference page are matched with those of a result page.
 * Short texts are turned into two pages that one PAGE_PAIR points at. The character tests score
 * whole pages against each other, once leniently and once strictly. The word tests let align_pages
 * fill the spans and links of the pair, which are then written out as text or followed from word
 * to word. Both pages must be filled before anything is aligned.
 */
#include "tools/cgtest/links/page_alignment.h"

#include <gtest/gtest.h>

#include "host/text/utf8.h"
#include "tools/cgtest/links/char_chain.h"

namespace tevk {
namespace {

/// A "/" ends a line, and a "#" a block.
void fill(TEST_PAGE& page, std::string_view text) {
  page.chars.clear();
  for (const char c : text)
    page.chars.push_back({.code = c == '/' ? kLineEnd : c == '#' ? kBlockEnd : static_cast<char16_t>(c)});
}

// The pair points at the two pages beside it in the same object, so a copy of this struct would
// still point at the pages of the one it was copied from. The tests therefore build it in place
// and hand on only the pair.
struct Pages {
  Pages(std::string_view reference_text, std::string_view result_text) {
    fill(reference, reference_text);
    fill(result, result_text);
  }
  TEST_PAGE reference;
  TEST_PAGE result;
  PAGE_PAIR pair{.reference = &reference, .result = &result, .reference_spans = {}, .result_spans = {}};
};

CharRange all_of(const TEST_PAGE& page) { return {0, static_cast<int>(page.chars.size())}; }

// The lenient scores add up from single characters: an equal one gives 10, one in the other case
// 8, and one without a partner takes 1 away. So "wOrd" has 3 * 10 + 8 = 38, "abxc" 30 - 1 = 29 and
// "abxyc" 30 - 2 = 28. The unknown "~" costs 1 in the strict score as well, where a plain extra
// character costs more.
TEST(CharacterAlignment, ScoresWhatBelongsTogether) {
  struct {
    const char *reference, *result;
    int score, strict_score;
  } const cases[] = {
      {"word", "word", 40, 40}, {"word", "wOrd", 38, 20},  // other case
      {"m", "rn", 6, 0},                                   // one character read as two
      {"1", "l", 8, 0},                                    // bars
      {"o", "a", 2, 0},                                    // look alike
      {"abc", "abxc", 29, 20},                             // one too many
      {"abxyc", "abc", 28, 20},                            // two too few
      {"ab~c", "abc", 29, 29},                             // unknown text
      {"abc", "", 0, 0},
  };
  for (const auto& c : cases) {
    const Pages pages(c.reference, c.result);
    const CharRange reference = all_of(pages.reference), result = all_of(pages.result);
    EXPECT_EQ(align_chars(pages.pair, reference, result).score, c.score) << c.reference << " " << c.result;
    EXPECT_EQ(align_chars_strict(pages.pair, reference, result).score, c.strict_score)
        << c.reference << " " << c.result;
  }
}

/// Each word of the reference with those of the result that it is linked to.
std::string links(const PAGE_PAIR& pair) {
  // Each word becomes "reference=result" and a blank, with "+" between several partners, as in
  // "morning=morn+ing ". A word without a link leaves nothing behind the "=", and the blank after
  // the last word belongs to the expected text too. The first link is told from the others by its
  // address, so equal partners do no harm.
  std::string text;
  for (const DIFF_SPAN& word : pair.reference_spans) {
    text += utf8_from_utf16(copy_span_codes(*pair.reference, word.range.start, word.range.end)) + "=";
    for (const DIFF_LINK& link : word.links) {
      if (&link != &word.links.front()) text += "+";
      text += utf8_from_utf16(copy_span_codes(*pair.result, link.other->range.start, link.other->range.end));
    }
    text += " ";
  }
  return text;
}

// Links need not be one to one. Where a space is lost, both "1," and "mice" of the reference are
// linked to the single result word "1,mice", so that word turns up twice in the expected text.
TEST(PageAlignment, LinksWordsWhereverTheyStand) {
  struct {
    const char *what, *reference, *result, *expected;
  } const cases[] = {
      {"equal pages", "one two/three four#", "one two/three four#", "one=one two=two three=three four=four "},
      {"columns in another order", "one two/three four#five six/seven eight#",
       "five six/seven eight#one two/three four#",
       "one=one two=two three=three four=four five=five six=six seven=seven eight=eight "},
      {"lines broken elsewhere", "one two three/four five six#", "one two/three four five/six#",
       "one=one two=two three=three four=four five=five six=six "},
      {"words split and joined", "in the morning/of another day#", "inthe morn ing/of another day#",
       "in=inthe the=inthe morning=morn+ing of=of another=another day=day "},
      {"no word in common", "morning#", "mcrming#", "morning=mcrming "},
      {"small capitals", "Review of Costs#two three#", "REVIEW OF COSTS#two three#",
       "Review=REVIEW of=OF Costs=COSTS two=two three=three "},
      {"a lost space in lines that are alike", "see page 1, mice/see page 2, cats/see page 3, dogs/",
       "see page 1,mice/see page 2,cats/see page 3,dogs/",
       "see=see page=page 1,=1,mice mice=1,mice see=see page=page 2,=2,cats cats=2,cats see=see page=page 3,=3,dogs "
       "dogs=3,dogs "},
      {"a word that isn't like it at all", "one xyz two#", "one 458 two#", "one=one xyz=458 two=two "},
      {"words on one page only", "one two#three#four#", "one two#908 77#four#", "one=one two=two three= four=four "},
      {"an empty page", "one#", "", "one= "},
  };
  for (const auto& c : cases) {
    Pages pages(c.reference, c.result);
    align_pages(pages.pair);
    EXPECT_EQ(links(pages.pair), c.expected) << c.what;
  }
}

/// The engine takes both parts for one word.
TEST(PageAlignment, MakesOneWordOfOneThatALineEndBreaks) {
  Pages pages("the exam-/ple is#", "the exam-/p1e is#");
  // No WORD_ARC exists here: the address only has to be the same for all characters of the word,
  // and nothing may be read through it.
  WORD_ARC* const arc = reinterpret_cast<WORD_ARC*>(&pages);
  // Places 4 to 12 hold "exam-", the line end and "p1e", so the line end carries the arc too. Only
  // the result gets arcs; the broken word of the reference has to be joined by way of its partner.
  for (int i = 4; i < 13; ++i) pages.result.chars[i].arc = arc;
  align_pages(pages.pair);
  EXPECT_EQ(links(pages.pair), "the=the exam-ple=exam-p1e is=is ");
  EXPECT_EQ(pages.pair.result_spans.size(), 3u);
}

/// Rows of a table that are much alike: each goes to its equal.
TEST(PageAlignment, KeepsRowsApartThatAreAlike) {
  std::string reference, result;
  // The reference runs from A to J and the result from J to A, so the order of the lines is no
  // help. "total" and "of" stand in all ten rows, and only the letter at the end shows whether a
  // row has found its equal.
  for (char row = 'A'; row < 'K'; ++row) reference += std::string("total of ") + row + "/";
  for (char row = 'J'; row >= 'A'; --row) result += std::string("total of ") + row + "/";
  Pages pages(reference, result);
  align_pages(pages.pair);
  for (const DIFF_SPAN& word : pages.pair.reference_spans) {
    // This has to stop the test, since the next line takes the first link without looking whether
    // there is one.
    ASSERT_EQ(word.links.size(), 1u);
    const DIFF_SPAN& other = *word.links.front().other;
    EXPECT_EQ(copy_span_codes(pages.reference, word.range.start, word.range.end),
              copy_span_codes(pages.result, other.range.start, other.range.end));
  }
}

}  // namespace
}  // namespace tevk
