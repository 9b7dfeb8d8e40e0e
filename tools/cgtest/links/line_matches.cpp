/*
 * Pairs lines of the reference with lines of the result where their text is still unmatched.
 * find_unmatched_text splits both pages into lines and words, leaving out characters that are
 * already matched. LineMatcher then works in two stages: shared words, and where needed shared
 * trigrams, give a reference line its ranked candidates, which an alignment of the characters then
 * confirms, narrows to the parts that agree, or drops. When a page yields too many candidates, it
 * turns to rules that try fewer of them, under which a result line is given away only once. Only
 * the reference lines receive links.
 */
#include "tools/cgtest/links/line_matches.h"

#include <algorithm>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/params/accuracy.h"
#include "host/base/log.h"
#include "host/text/characters.h"
#include "tools/cgtest/links/char_chain.h"
#include "tools/cgtest/links/span_order.h"

namespace tevk {
namespace {

/// A word's number is the place of its line; a line's number is that of its block.
void find_lines_and_words(const TEST_PAGE& page, SpanList& lines, SpanList& words) {
  // Counts matched block ends too, so a block keeps its number when more of the page gets matched.
  int block = 0;
  DIFF_SPAN* line = nullptr;
  DIFF_SPAN* word = nullptr;
  for (int i = 0; i < static_cast<int>(page.chars.size()); ++i) {
    const TEST_CHAR& character = page.chars[i];
    if (character.matched || is_separator(character.code)) {
      word = nullptr;
      // A matched character ends the line as well, so one line of the page can give several spans.
      if (character.matched || character.code != kWordGap) line = nullptr;
      block += character.code == kBlockEnd;
      continue;
    }
    if (!line) {
      line = &lines.emplace_back();
      line->range.start = i;
      line->number = block;
    }
    if (!word) {
      word = &words.emplace_back();
      word->range.start = i;
      word->number = static_cast<int>(lines.size()) - 1;
    }
    // The range ends at the last character seen, which leaves gaps at the end of a line out of it.
    line->range.end = word->range.end = i + 1;
    word->box |= character.box;
  }
}

/// Tells in which lines a piece of text occurs.
class LineIndex {
 public:
  void add(const std::u16string& text, int line) {
    std::vector<int>& lines = lines_[text];
    // Looking at the last entry is enough to keep a line from being noted twice, because lines are
    // added in ascending order.
    if (lines.empty() || lines.back() != line) lines.push_back(line);
  }
  const std::vector<int>* find(const std::u16string& text) const {
    const auto found = lines_.find(text);
    return found == lines_.end() ? nullptr : &found->second;
  }

 private:
  std::unordered_map<std::u16string, std::vector<int>> lines_;
};

/// In small letters, so that small capitals find their line too.
template <class Visit>
void for_trigrams(const TEST_PAGE& page, const DIFF_SPAN& line, Visit visit) {
  // Lines of fewer than three characters yield nothing. Word gaps are part of the trigrams.
  for (int i = line.range.start; i + 3 <= line.range.end; ++i) {
    std::u16string trigram = copy_span_codes(page, i, i + 3);
    std::ranges::transform(trigram, trigram.begin(), ChrUConv2Lower);
    visit(trigram);
  }
}

struct MatchedRanges {
  bool hold(const DIFF_LINK& link) const { return reference.holds(link.owner_range) && result.holds(link.other_range); }

  CharRange reference;
  CharRange result;
};
// The chain must not be empty and must be in text order.
MatchedRanges ranges_of(std::span<const DIFF_LINK> chain) {
  const DIFF_LINK &first = chain.front(), &last = chain.back();
  return {{first.owner_range.start, last.owner_range.end}, {first.other_range.start, last.other_range.end}};
}

/// What a good match has of the points that it could have.
constexpr int most_of(int points) { return std::max(1, 7 * points / 10); }

class LineMatcher {
 public:
  LineMatcher(UNMATCHED_TEXT& text, MATCH_MODE& mode)
      : text_(text),
        mode_(mode),
        reference_(*text.lines.reference),
        result_(*text.lines.result),
        result_lines_(text.lines.result_spans),
        scores_(result_lines_.size()),
        is_taken_(result_lines_.size()) {}

  void run() {
    const bool all_have_words = find_by_words();
    const int by_words = candidates_;
    note_many_matches(by_words);
    // Trigrams help when some line has no word in common with the result, or when words found
    // nothing at all; on a page with many matches only the latter counts.
    if ((!mode_.many_matches && !all_have_words) || by_words == 0) {
      find_by_trigrams();
      note_many_matches(by_words);
    }
    for (DIFF_SPAN& line : text_.lines.reference_spans) {
      // many_matches may have been set by an earlier pass or just now by the trigrams; with no
      // candidates from words the loose match is used even then.
      if (mode_.many_matches && by_words > 0) {
        match_strictly(line);
      } else {
        match(line);
      }
    }
    if (!mode_.many_matches) drop_weaker_rivals();
  }

 private:
  bool find_by_words();
  void find_by_trigrams();
  bool count_hits(const std::vector<int>* lines, int points) {
    if (!lines) return false;
    for (const int line : *lines) scores_[line] += points;
    return true;
  }
  int score_of(int line) const;
  void add_candidates(DIFF_SPAN& line, int highest_bar);
  void note_many_matches(int by_words);

  bool is_taken(const DIFF_LINK& match) const { return is_taken_[result_lines_.place_of(*match.other)]; }
  void take(DIFF_SPAN& line, const DIFF_LINK& match, int limit) {
    span_insert_link_ranked(line, match, limit);
    is_taken_[result_lines_.place_of(*match.other)] = true;
  }
  void match(DIFF_SPAN& line);
  void match_strictly(DIFF_SPAN& line);
  MatchedRanges whole_words_of(std::span<const DIFF_LINK> chain, const DIFF_LINK& lines) const;
  void drop_weaker_rivals();

  UNMATCHED_TEXT& text_;
  MATCH_MODE& mode_;
  const TEST_PAGE& reference_;
  const TEST_PAGE& result_;
  // Must come before scores_ and is_taken_, which take their size from it.
  const SpanOrder result_lines_;
  // By result line
  std::vector<int> scores_;  // of the reference line in work
  std::vector<bool> is_taken_;
  int candidates_ = 0;
};

/// False when there is a line that has no word in common with any other.
bool LineMatcher::find_by_words() {
  LineIndex index;
  for (const DIFF_SPAN& word : text_.words.result_spans)
    index.add(copy_span_codes(result_, word.range.start, word.range.end), word.number);
  bool all_have_words = true;
  auto word = text_.words.reference_spans.begin();
  for (DIFF_SPAN& line : text_.lines.reference_spans) {
    std::ranges::fill(scores_, 0);
    int words = 0;
    bool has_hits = false;
    // The words follow the order of the lines, so one iterator runs through all of them once.
    for (; word != text_.words.reference_spans.end() && word->range.start < line.range.end; ++word, ++words) {
      const std::u16string text = copy_span_codes(reference_, word->range.start, word->range.end);
      has_hits |= count_hits(index.find(text), line.range.length());
    }
    // Each word found is worth the line's length. A line of 20 characters and 4 words can get 80
    // points, and the bar is 56 at most, so three shared words are enough with 60.
    if (has_hits) add_candidates(line, most_of(line.range.length() * words));
    all_have_words &= has_hits;
  }
  return all_have_words;
}

void LineMatcher::find_by_trigrams() {
  LineIndex index;
  for (int i = 0; i < result_lines_.size(); ++i)
    for_trigrams(result_, *result_lines_.at(i), [&](const std::u16string& trigram) { index.add(trigram, i); });
  for (DIFF_SPAN& line : text_.lines.reference_spans) {
    // Lines that got candidates from their words keep those.
    if (!line.links.empty()) continue;
    std::ranges::fill(scores_, 0);
    for_trigrams(reference_, line, [&](const std::u16string& trigram) { count_hits(index.find(trigram), 1); });
    // A line has two trigrams fewer than characters: 12 characters give 10, and the bar is 7 at
    // most.
    add_candidates(line, most_of(line.range.length() - 2));
  }
}

/// At first, lines that hold little else count for more.
int LineMatcher::score_of(int line) const {
  const int score = scores_[line];
  // With 60 points, a result line of 20 characters rises to 65 and one of 100 falls to 55.
  return mode_.is_first_pass ? score + (score - result_lines_.at(line)->range.length()) / 8 : score;
}

void LineMatcher::add_candidates(DIFF_SPAN& line, int highest_bar) {
  // The bar becomes the best score, but no higher than highest_bar: all lines that reach that are
  // taken, or else those that share the best score. It starts at 1, so lines without a hit stay
  // out.
  int bar = 1;
  for (int i = 0; i < result_lines_.size() && bar < highest_bar; ++i)
    if (scores_[i] > 0) bar = std::max(bar, score_of(i));
  bar = std::min(bar, highest_bar);
  for (int i = 0; i < result_lines_.size(); ++i) {
    const int score = score_of(i);
    if (score < bar) continue;
    DIFF_SPAN& candidate = *result_lines_.at(i);
    span_insert_link_ranked(line, {&line, &candidate, line.range, candidate.range, score}, bar);
    ++candidates_;
  }
}

void LineMatcher::note_many_matches(int by_words) {
  const double lines = static_cast<double>(text_.lines.reference_spans.size());
  // Without reference lines both sides are 0 and this returns, before the division below.
  if (mode_.many_matches || candidates_ <= diffstr_linematch_limit * lines) return;
  mode_.many_matches = true;
  log_text(LogModule::trace, 6, "diffall", __LINE__, "Mean matches per line=%f", by_words / lines);
}

/// The range with the words at its ends made whole.
CharRange widened_to_words(const TEST_PAGE& page, CharRange range, CharRange line) {
  while (range.start > line.start && page.chars[range.start - 1].code != kWordGap) --range.start;
  while (range.end < line.end && page.chars[range.end].code != kWordGap) ++range.end;
  return range;
}

/// The range without words that it only holds a part of.
CharRange narrowed_to_words(const TEST_PAGE& page, CharRange range, CharRange line) {
  const auto is_gap = [&page](int i) { return page.chars[i].code == kWordGap; };
  // In "the cat sat", a range from 1 to 7 begins inside a word, moves to the gap at 3 and then
  // past it to 4, leaving "cat".
  if (range.start > line.start && !is_gap(range.start - 1)) {
    while (range.start < range.end && !is_gap(range.start)) ++range.start;
    // Without a gap in the range this goes past the end; the negative length tells the caller that
    // no whole word is left.
    ++range.start;
  }
  if (range.end < line.end && !is_gap(range.end)) {
    while (range.end > range.start && !is_gap(range.end - 1)) --range.end;
    --range.end;
  }
  return range;
}

/// Makes matches of the line's candidates; with many matches on the page only the first one that is left gets a chance.
void LineMatcher::match(DIFF_SPAN& line) {
  const int limit = most_of(kEqualCharacter * line.range.length());
  // The candidates are taken out of the line, so that its links hold only confirmed matches from
  // here on.
  for (DIFF_LINK candidate : std::exchange(line.links, {})) {
    if (mode_.many_matches && is_taken(candidate)) continue;
    const CHAR_CHAIN chain = align_chars(text_.lines, line.range, candidate.other->range);
    const bool is_good = chain.score >= limit || line.links.empty() || chain.score > line.links.back().weight;
    if (is_good && !chain.links.empty()) {
      const MatchedRanges ranges = ranges_of(chain.links);
      candidate.weight = chain.score;
      candidate.owner_range = widened_to_words(reference_, ranges.reference, line.range);
      candidate.other_range = widened_to_words(result_, ranges.result, candidate.other->range);
      take(line, candidate, limit);
    }
    if (mode_.many_matches) return;
  }
}

/// What is left of a chain without words that it holds only a part of, on either side; empty for nothing.
MatchedRanges LineMatcher::whole_words_of(std::span<const DIFF_LINK> chain, const DIFF_LINK& lines) const {
  // Each turn drops one link and narrows anew, since a link dropped for one text also shortens the
  // range in the other.
  while (!chain.empty()) {
    const MatchedRanges all = ranges_of(chain);
    const MatchedRanges words{narrowed_to_words(reference_, all.reference, lines.owner->range),
                              narrowed_to_words(result_, all.result, lines.other->range)};
    if (!words.hold(chain.front())) {
      chain = chain.subspan(1);
    } else if (!words.hold(chain.back())) {
      chain = chain.first(chain.size() - 1);
    } else {
      return words;
    }
  }
  return {};
}

/// The first candidate that has whole words in common becomes the line's only match.
void LineMatcher::match_strictly(DIFF_SPAN& line) {
  for (DIFF_LINK candidate : std::exchange(line.links, {})) {
    if (is_taken(candidate)) continue;
    const CHAR_CHAIN chain = align_chars_strict(text_.lines, line.range, candidate.other->range);
    if (chain.links.empty()) continue;
    const MatchedRanges ranges = whole_words_of(chain.links, candidate);
    if (ranges.reference.length() <= 0) continue;
    // The score is that of the whole chain, including links that whole_words_of has dropped.
    candidate.weight = chain.score;
    candidate.owner_range = ranges.reference;
    candidate.other_range = ranges.result;
    take(line, candidate, chain.score);
    return;
  }
}

/// Of matches that want the same part of a result line, those go that are much weaker than another.
void LineMatcher::drop_weaker_rivals() {
  constexpr int kDropped = -1;
  std::unordered_map<DIFF_SPAN*, std::vector<DIFF_LINK*>> matches_of;
  for (DIFF_SPAN& line : text_.lines.reference_spans)
    for (DIFF_LINK& match : line.links) matches_of[match.other].push_back(&match);
  for (auto& [line, matches] : matches_of) {
    // With the heaviest first, each match needs to be compared only with those behind it.
    std::ranges::stable_sort(matches, std::greater(), &DIFF_LINK::weight);
    for (std::size_t i = 0; i < matches.size(); ++i) {
      const double limit = diffstr_yfilter_fraction * matches[i]->weight;
      // A match that is dropped itself no longer drops others.
      for (std::size_t k = i + 1; k < matches.size() && matches[i]->weight != kDropped; ++k)
        if (matches[i]->other_range.overlaps(matches[k]->other_range) && limit > matches[k]->weight)
          matches[k]->weight = kDropped;
    }
  }
  // Erased only now, because matches_of points into these lists.
  for (DIFF_SPAN& line : text_.lines.reference_spans)
    std::erase_if(line.links, [](const DIFF_LINK& match) { return match.weight == kDropped; });
}

}  // namespace

UNMATCHED_TEXT find_unmatched_text(const PAGE_PAIR& pages) {
  UNMATCHED_TEXT text;
  for (PAGE_PAIR* part : {&text.lines, &text.words}) {
    part->reference = pages.reference;
    part->result = pages.result;
  }
  find_lines_and_words(*pages.reference, text.lines.reference_spans, text.words.reference_spans);
  find_lines_and_words(*pages.result, text.lines.result_spans, text.words.result_spans);
  return text;
}

// many_matches is set here but not cleared, so it carries over to later calls with the same mode.
void match_lines(UNMATCHED_TEXT& text, MATCH_MODE& mode) { LineMatcher(text, mode).run(); }

}  // namespace tevk
