/*
 * Links the words of two pages from matches of their lines. Characters are aligned first, and
 * aligned characters link the words around them; then single words left between linked neighbours
 * are paired, and last the halves of words broken at a line end are merged on both pages. Each
 * step reads the links made before it, so the order counts.
 */
#include "tools/cgtest/links/word_links.h"

#include <algorithm>

#include "tools/cgtest/links/char_chain.h"
#include "tools/cgtest/links/span_order.h"

namespace tevk {
namespace {

bool are_linked(const DIFF_SPAN& a, const DIFF_SPAN& b) {
  return std::ranges::find(a.links, &b, &DIFF_LINK::other) != a.links.end();
}

void join(DIFF_SPAN& reference, DIFF_SPAN& result) {
  // Many characters of a word lead to the same partner, so a pair that is already linked is passed
  // over.
  if (are_linked(reference, result)) return;
  link_spans(reference, result);
  reference.matched_box |= result.box;
  result.matched_box |= reference.box;
}

void link_by_characters(PAGE_PAIR& words, std::span<const DIFF_LINK> line_matches) {
  const SpanOrder result_words(words.result_spans);
  // Both the words and the matches must be in reference order, as this only moves forward.
  auto match = line_matches.begin();
  auto chained = line_matches.end();
  CHAR_CHAIN chain;
  for (DIFF_SPAN& word : words.reference_spans) {
    while (match != line_matches.end() && match->owner_range.end <= word.range.start) ++match;
    if (match == line_matches.end()) return;
    if (!match->owner_range.overlaps(word.range)) continue;
    // Aligning is done once for each match and kept for the further words of the same lines.
    if (chained != match) chain = align_chars(words, match->owner_range, match->other_range);
    chained = match;
    for (const DIFF_LINK& character : chain.links)
      if (character.owner_range.overlaps(word.range))
        if (DIFF_SPAN* result = result_words.around(character.other_range.start)) join(word, *result);
  }
}

/// A result word without links that stands where the word should.
DIFF_SPAN* find_left_over(const DIFF_SPAN& word, const SpanOrder& reference, const SpanOrder& result) {
  const DIFF_SPAN* before = reference.before(word);
  const DIFF_SPAN* after = reference.after(word);
  if (before) {
    for (const DIFF_LINK& link : before->links) {
      DIFF_SPAN* candidate = result.after(*link.other);
      if (!candidate || !candidate->links.empty()) continue;
      const DIFF_SPAN* next = result.after(*candidate);
      // With A B C against A X C, where A and C are linked, B gets X, as X follows A's partner and
      // C's comes next. At the end of the pages nothing may follow on either. Two reference words
      // in a row without links fail this test.
      if (next && after ? are_linked(*next, *after) : !next && !after) return candidate;
    }
  } else if (after) {
    for (const DIFF_LINK& link : after->links) {
      DIFF_SPAN* candidate = result.before(*link.other);
      // The first word of the reference can only go to the first word of the result.
      if (candidate && candidate->links.empty() && !result.before(*candidate)) return candidate;
    }
  }
  return nullptr;
}

void fill_word_gaps(PAGE_PAIR& words) {
  const SpanOrder reference(words.reference_spans), result(words.result_spans);
  for (DIFF_SPAN& word : words.reference_spans)
    if (word.links.empty())
      if (DIFF_SPAN* left_over = find_left_over(word, reference, result)) join(word, *left_over);
}

using WordPlace = SpanList::iterator;

/// Puts the word behind into this one. The links of both are taken over.
void absorb_next(SpanList& words, DIFF_SPAN& word, WordPlace next) {
  word.range.end = next->range.end;
  word.box |= next->box;
  word.matched_box |= next->matched_box;
  for (const DIFF_LINK& link : next->links) {
    // Links point at spans, so those back to the absorbed word must go before it is erased.
    std::erase_if(link.other->links, [&next](const DIFF_LINK& back) { return back.other == &*next; });
    if (!are_linked(word, *link.other)) link_spans(word, *link.other);
  }
  // Erasing must leave the other spans where they are, because links hold their addresses.
  words.erase(next);
  // Each link needs its counterpart on the other side, which has to learn the grown range too.
  for (DIFF_LINK& link : word.links) {
    link.owner_range = word.range;
    std::ranges::find(link.other->links, &word, &DIFF_LINK::other)->other_range = word.range;
  }
}

bool ends_line(const TEST_PAGE& page, const DIFF_SPAN& word) {
  return word.range.end < static_cast<int>(page.chars.size()) && page.chars[word.range.end].code == kLineEnd;
}

/// Whether the result read both as one word, and the reference has it in two lines as well.
bool is_broken_word(const PAGE_PAIR& words, const DIFF_SPAN& word, const DIFF_SPAN& next) {
  const TEST_PAGE& page = *words.result;
  const WORD_ARC* arc = page.chars[word.range.end - 1].arc;
  return arc && arc == page.chars[next.range.start].arc && ends_line(page, word) && word.links.size() == 1 &&
         next.links.size() == 1 && ends_line(*words.reference, *word.links.front().other);
}

void join_split_words(PAGE_PAIR& words) {
  for (auto word = words.result_spans.begin(); word != words.result_spans.end(); ++word) {
    const auto next = std::next(word);
    if (next == words.result_spans.end() || !is_broken_word(words, *word, *next)) continue;
    DIFF_SPAN& reference = *word->links.front().other;
    const DIFF_SPAN* other_part = next->links.front().other;
    const auto place = std::ranges::find(words.reference_spans, &reference, [](DIFF_SPAN& span) { return &span; });
    const auto next_place = std::next(place);
    if (next_place == words.reference_spans.end() || &*next_place != other_part) continue;
    // After the first call the result word is linked to both halves of the reference; the second
    // folds these into one link.
    absorb_next(words.result_spans, *word, next);
    absorb_next(words.reference_spans, reference, next_place);
  }
}

}  // namespace

void link_words(PAGE_PAIR& words, std::span<const DIFF_LINK> line_matches) {
  link_by_characters(words, line_matches);
  fill_word_gaps(words);
  join_split_words(words);
}

}  // namespace tevk
