/*
 * Tries to make the image yield a reference word that the current characters don't spell. One way
 * looks for the whole text over the word's groups and then rewrites the page's characters; the
 * other aligns both words, finds where they differ and cuts only those parts again. Since either
 * may change groups, both have the word ranked anew afterwards, which also updates the region's
 * text. Characters, arcs and groups are shared with the page, so later steps see the changes.
 */
#include "tools/cgtest/words/resegmentation.h"

#include <algorithm>
#include <memory>

#include "engine/model/regions/region.h"
#include "engine/params/accuracy.h"
#include "engine/recog/search/chop_search.h"
#include "engine/recog/search/pinned_search.h"
#include "engine/recog/words/word_ranking.h"
#include "host/base/log.h"
#include "host/text/utf8.h"
#include "tools/cgtest/links/char_chain.h"
#include "tools/cgtest/result_page.h"

namespace tevk {
namespace {

int font_of(const WORD_ARC& word) { return static_cast<int>(word.start->font); }

/// Ranks the word's readings anew, and takes the first one for the region's text; null when there is none any more.
const WORD_CHOICE* take_new_reading(WORD_ARC& word, POLY_REGN& region) {
  // The region's text points to one of the word's readings, so after ranking it has to be set to
  // the present first one, or the word's place dropped when no reading is left.
  rerank_word(word, region, RatingMode::after_word_loop);
  WORD_CHOICE* top = word.words.front();
  const auto place = std::ranges::find(region.word_positions, &word, &WORD_POSITION::word);
  if (place == region.word_positions.end()) return top;
  if (top) {
    place->choice = top;
  } else {
    region.word_positions.erase(place);
  }
  return top;
}

/// All characters that were read as one word with those of the range.
CharRange range_of_arc(const TEST_PAGE& page, CharRange range) {
  // Grows the range as long as neighbours belong to the same arc, then drops separators at its
  // end, so that the space behind the word is not overwritten with it.
  const WORD_ARC* arc = page.chars[range.start].arc;
  while (range.start > 0 && page.chars[range.start - 1].arc == arc) --range.start;
  while (range.end < static_cast<int>(page.chars.size()) && page.chars[range.end].arc == arc) ++range.end;
  while (range.end > range.start && is_separator(page.chars[range.end - 1].code)) --range.end;
  return range;
}

std::u16string text_of(const TEST_PAGE& page, const CharRange& range) {
  return copy_span_codes(page, range.start, range.end);
}

/// A part of a word that the result has otherwise than the reference.
struct Gap {
  // The longer side counts, so characters missing on one side still make a gap.
  int length() const { return std::max(reference.length(), result.length()); }

  CharRange reference;
  CharRange result;
};

/// What lies between the characters that both have alike.
std::vector<Gap> find_gaps(const PAGE_PAIR& pages, const CharRange& reference, const CharRange& result) {
  std::vector<Gap> gaps;
  // Both start as empty ranges, so that a difference before the first match becomes a gap too.
  // Later they hold the last match.
  CharRange wanted = {reference.start, reference.start};
  CharRange read = {result.start, result.start};
  const auto close_gap = [&](const CharRange& next_wanted, const CharRange& next_read) {
    const Gap gap{{wanted.end, next_wanted.start}, {read.end, next_read.start}};
    if (gap.length() > 0) gaps.push_back(gap);
    wanted = next_wanted;
    read = next_read;
  };
  for (const DIFF_LINK& match : align_chars(pages, reference, result).links) {
    // Links between different texts are no anchors; what they cover falls into the gap. For
    // "modern" read as "modem", with m, o, d and e linked, the gap is 4 to 6 in the reference and
    // 4 to 5 in the result, "rn" against "m".
    if (text_of(*pages.reference, match.owner_range) != text_of(*pages.result, match.other_range)) continue;
    close_gap(match.owner_range, match.other_range);
  }
  // An empty match at the end closes the gap behind the last real one.
  close_gap({reference.end, reference.end}, {result.end, result.end});
  return gaps;
}

/// Adds the characters beside the gaps, where these lie between two or have no image of their own. Gaps that meet so
/// become one.
std::vector<Gap> widen_gaps(const std::vector<Gap>& gaps, const CharRange& reference, const CharRange& result) {
  std::vector<Gap> widened;
  for (Gap gap : gaps) {
    const bool has_left = gap.reference.start > reference.start && gap.result.start > result.start;
    const bool has_right = gap.reference.end < reference.end && gap.result.end < result.end;
    // A gap with an image at the edge of the word stays as it is. One without an image has to
    // borrow a neighbour, since there would be no groups to cut.
    const bool widens = (has_left && has_right) || gap.result.length() == 0;
    for (CharRange* range : {&gap.reference, &gap.result}) {
      range->start -= widens && has_left ? 1 : 0;
      range->end += widens && has_right ? 1 : 0;
    }
    // Result ranges 2 to 3 and 4 to 5 widen to 1 to 4 and 3 to 6. They share character 3, so they
    // become one gap from 1 to 6 and no group is cut for two texts.
    if (!widened.empty() && gap.result.start < widened.back().result.end) {
      widened.back().reference.end = gap.reference.end;
      widened.back().result.end = gap.result.end;
    } else {
      widened.push_back(gap);
    }
  }
  return widened;
}

bool is_cut_as(const std::u16string& text, const CharRange& range, const TEST_PAGE& page) {
  // An empty range has no character to take groups or font from.
  if (range.length() == 0) return false;
  return search_chops_in_span(groups_of(page, range), text, font_of(*page.chars[range.start].arc));
}

}  // namespace

// The part must not be empty, and its first character needs a region and a result. Only the end is
// searched backwards for a character that has one.
WordSpan groups_of(const TEST_PAGE& page, const CharRange& part) {
  int last = part.end - 1;
  while (last > part.start && !page.chars[last].result) --last;  // a shorter word was put there
  const TEST_CHAR& first = page.chars[part.start];
  return {*first.region, first.result->first_group, page.chars[last].result->end_group};
}

SpellingGrade nr_string_match(TEST_PAGE& page, const CharRange& word, std::u16string_view text) {
  const TEST_CHAR first = page.chars[word.start];
  POLY_REGN& region = *first.region;
  const PinnedReading match = chop_span_to_text(groups_of(page, word), text, font_of(*first.arc));
  if (!match.found) return SpellingGrade::none;

  // The word's full extent on the page is taken before its characters are replaced, as the given
  // range may cover only a part of it.
  const CharRange range = range_of_arc(page, word);
  const std::unique_ptr<WORD_CHOICE> found = word_choice_from_string(span_of(*first.arc, region), text);
  // Runs even if the text was found, because the region's text must follow the changed readings.
  // The found word then goes before the first ranked one.
  const WORD_CHOICE* top = take_new_reading(*first.arc, region);
  const WORD_CHOICE* reading = found ? found.get() : top;
  if (!reading) {
    log_text(LogModule::trace, 6, "diffstr", __LINE__,
             "nr_string_match error: nr returned %d, find returned %d on %s at (%d,%d)", match.regrouped ? 6 : 0,
             static_cast<int>(SpellingGrade::none), utf8_from_utf16(text).c_str(), first.box.left, first.box.top);
    return SpellingGrade::none;
  }
  fill_test_chars(page, range.start, range.end, *reading, *first.arc);
  return match.regrouped ? SpellingGrade::skipped_space : SpellingGrade::exact;
}

bool force_segmentation(const PAGE_PAIR& pages, const CharRange& reference, const CharRange& result) {
  const TEST_CHAR first = pages.result->chars[result.start];
  const auto log_failure = [&](const Gap& gap) {
    log_text(LogModule::trace, 6, "diffstr", __LINE__, "cfs failed to map %s to %s in %s",
             utf8_from_utf16(text_of(*pages.result, gap.result)).c_str(),
             utf8_from_utf16(text_of(*pages.reference, gap.reference)).c_str(),
             utf8_from_utf16(text_of(*pages.reference, reference)).c_str());
    return false;
  };
  const std::vector<Gap> gaps = find_gaps(pages, reference, result);
  for (const Gap& gap : gaps) {
    // The parameter is both switch and limit: at 1, a gap of two characters is refused. All gaps
    // are checked before the first cut, so a refused word keeps its groups.
    if (gap.length() > diffstr_cfs_enabled) return log_failure(gap);
  }
  bool all_are_cut = true;
  for (const Gap& gap : widen_gaps(gaps, reference, result)) {
    all_are_cut = is_cut_as(text_of(*pages.reference, gap.reference), gap.result, *pages.result) || log_failure(gap);
    if (!all_are_cut) break;
  }
  // Needed after a failure as well, since gaps before the failed one may already have been cut.
  take_new_reading(*first.arc, *first.region);
  return all_are_cut;
}

}  // namespace tevk
