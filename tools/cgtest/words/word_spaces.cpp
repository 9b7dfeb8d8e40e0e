/*
 * Counts where the result's word spaces differ from the reference's, by kind of break and by fixed
 * or proportional pitch, and logs the measured gap for many of them. Spaces inside and behind
 * right words are checked directly on the result's characters. Added spaces are found behind the
 * pieces that one reference word is linked to, dropped ones by aligning a joined word with all its
 * reference words. Counters go down from 0, and the characters and groups of the page are only
 * read.
 */
#include "tools/cgtest/words/word_spaces.h"

#include <algorithm>

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/spacing/gap_measure.h"
#include "host/base/log.h"
#include "host/text/characters.h"
#include "host/text/utf8.h"
#include "tools/cgtest/links/char_chain.h"
#include "tools/cgtest/words/word_counters.h"

namespace tevk {
namespace {

const char* char_class(char16_t code) {
  if (ChrUIsLower(code)) return "Lower";
  if (ChrUIsUpper(code)) return "Upper";
  return ChrUIsDigit(code) ? "Digit" : "Punc";
}

bool is_fixed_pitch(const WORD_ARC& word) {
  // The pitch is that of the line where the word starts; a word without a line passes for
  // proportional.
  const TEXT_LINE* line = word.start->text_line;
  return line && line->flags.has(TextLineFlag::fixed_pitch);
}

/// A line for who looks into spacing: the gap between two characters, and from where on it would be a space.
void space_report(const char* label, const TEST_PAGE& page, int left_index, int right_index) {
  // Callers pass neighbours without checking them, so an index before the first or behind the last
  // character just gives no report.
  if (!log_is_on() || left_index < 0 || right_index >= static_cast<int>(page.chars.size())) return;
  const TEST_CHAR& left = page.chars[left_index];
  const TEST_CHAR& right = page.chars[right_index];
  if (!left.result || !right.result || !left.arc || !right.arc || !left.region) return;

  // Stand-alone choices are made from the codes on the page, so the gap is measured for the
  // characters as they stand there.
  const CHOICE left_choice = choice_init_single(CHOICE_SOURCE::SYSTEM, 0, left.code);
  const CHOICE right_choice = choice_init_single(CHOICE_SOURCE::SYSTEM, 0, right.code);
  const GAP_MEASURE gap({*left.result, left_choice, *left.arc}, {*right.result, right_choice, *right.arc},
                        *left.region);
  const std::string left_text = utf8_from_utf16(choice_short_text(left_choice));
  const std::string right_text = utf8_from_utf16(choice_short_text(right_choice));
  const I2BOX& left_box = left.result->box;
  const I2BOX& right_box = right.result->box;
  const auto& [middle, correction, word_gap, letter_gap] = gap.usual;
  log_text(LogModule::trace, 6, "diffstr", __LINE__,
           "%s\t[%s]\t%s\t%s\t%s\t%s\tSpace between %s(%d,%d), %s(%d,%d) gap %.2f/%.2f thr=%.2f,%.2f,%.2f "
           "k_d=%.2f/%.2f(%g), sp_d=%.2f/%.2f(%g)",
           label, is_fixed_pitch(*left.arc) ? "FP" : "VP", left_text.c_str(), char_class(left.code), right_text.c_str(),
           char_class(right.code), left_text.c_str(), left_box.left, left_box.top, right_text.c_str(), right_box.left,
           right_box.top, gap.by_edges, gap.by_widths, letter_gap.mean, middle, word_gap.mean,
           gap.over_letter_gaps(gap.by_edges), gap.over_letter_gaps(gap.by_widths), letter_gap.spread,
           gap.under_word_gaps(gap.by_edges), gap.under_word_gaps(gap.by_widths), word_gap.spread);
}

/// What parts the images of two neighbouring characters.
BreakKind gap_between(const TEST_CHAR& left, const TEST_CHAR& right) {
  // Characters that came from one result, such as a pair read as one shape, have no gap between
  // them.
  if (!left.result || !right.result || left.result == right.result) return BreakKind::none;
  const CHAR_GROUP* gap = left.result->end_group;
  // If the right character starts with the very group that follows the left one, nothing lies
  // between them. Otherwise that group is the gap, and its kind is the answer.
  return gap && gap != right.result->first_group ? gap->space_kind : BreakKind::none;
}

/// Whether something that was taken for noise lies between two words.
bool holds_noise(const I2BOX& gap, const POLY_REGN& region) {
  for (const CHAR_GROUP* group : region.noise_groups) {
    if (group->box.overlaps(gap)) return true;
  }
  return false;
}

}  // namespace

void WordSpaces::count_pitch(int character, int fixed_pitch_counter, int proportional_counter) const {
  const TEST_CHAR& at = pages_.result->chars[character];
  // Without a word to ask, the character's style decides, and a missing proportional flag means
  // fixed pitch.
  const bool is_fixed = at.arc ? is_fixed_pitch(*at.arc) : !at.style.has(LetterStyle::Proportional);
  --counts_[is_fixed ? fixed_pitch_counter : proportional_counter];
}

void WordSpaces::check_word_spaces(const CharRange& result) const {
  const TEST_PAGE& page = *pages_.result;
  const auto count = [&](BreakKind kind, int thin_counter, const char* thin, int thick_counter, const char* thick,
                         int left, int right) {
    // Only breaks that could be doubted are of interest; none and real ones are not counted here.
    if (kind != BreakKind::thin && kind != BreakKind::thick) return;
    --counts_[kind == BreakKind::thin ? thin_counter : thick_counter];
    space_report(kind == BreakKind::thin ? thin : thick, page, left, right);
  };
  for (int i = result.start; i + 1 < result.end; ++i) {
    count(gap_between(page.chars[i], page.chars[i + 1]), kInnerThin, "nosp_thin", kInnerThick, "nosp_thick", i, i + 1);
  }
  // The character behind the word is taken for its space, and another one must follow to measure
  // against. If it is no space, its group's kind lets nothing be counted.
  const int space = result.end;
  if (space + 1 >= static_cast<int>(page.chars.size()) || !page.chars[space].result) return;
  const CHAR_GROUP& group = *page.chars[space].result->first_group;
  if (!page.chars[space - 1].result || !page.chars[space + 1].result || group.flags.has(GroupFlag::line_end)) return;
  count(group.space_kind, kKeptThin, "oksp_thin", kKeptThick, "oksp_thick", space - 1, space + 1);
}

void WordSpaces::count_added(const DIFF_SPAN& reference) const {
  // Three pieces have two spaces between them, so the last piece is left out. The links have to be
  // in the order of the page for this.
  for (std::size_t i = 0; i + 1 < reference.links.size(); ++i) count_added_behind(reference.links[i].other->range);
}

void WordSpaces::count_added_behind(const CharRange& piece) const {
  const TEST_PAGE& page = *pages_.result;
  const TEST_CHAR& last = page.chars[piece.end - 1];
  if (piece.end >= static_cast<int>(page.chars.size())) return;
  const TEST_CHAR& space = page.chars[piece.end];
  // A space without a result has no group to tell its kind, so it counts as a real one and the
  // pitch comes from the character.
  if (!last.region || !last.result || !space.result) {
    count_pitch(piece.end, kAddedFixedPitch, kAddedProportional);
    --counts_[kAddedReal];
    return;
  }
  --counts_[last.region->test_flags(RegionFlag::fixed_pitch) ? kAddedFixedPitch : kAddedProportional];

  struct Kind {
    int counter;
    const char* label;
  };
  // Indexed by the value of BreakKind, so the rows must keep the order none, thin, thick, real.
  // The first row is a placeholder, as none returns before the lookup.
  constexpr Kind kKinds[] = {
      {0, nullptr}, {kAddedThin, "asp_thin"}, {kAddedThick, "asp_thick"}, {kAddedReal, "asp_real"}};
  const CHAR_GROUP& group = *space.result->first_group;
  if (group.space_kind == BreakKind::none) return;
  const auto& [counter, label] = kKinds[static_cast<int>(group.space_kind)];
  --counts_[counter];
  space_report(label, page, piece.end - 1, piece.end + 1);
  I2BOX gap = group.box;
  // The gap is stretched to the height of the character before it, so that noise above or below a
  // low space box is found too.
  gap.top = std::min(gap.top, last.result->box.top);
  gap.bottom = std::max(gap.bottom, last.result->box.bottom);
  if (holds_noise(gap, *last.region)) --counts_[kAddedAtNoise];
}

void WordSpaces::count_dropped(const DIFF_SPAN& result) const {
  // Needs at least one link. The range spans all linked words from the first start to the last
  // end, which takes in the spaces between them.
  CharRange words = result.links.front().other->range;
  for (const DIFF_LINK& link : result.links) {
    words.start = std::min(words.start, link.other->range.start);
    words.end = std::max(words.end, link.other->range.end);
  }
  int wanted = words.start;
  int read = result.range.start;
  for (const DIFF_LINK& match : align_chars(pages_, words, result.range).links) {
    const CharRange& reference_match = match.owner_range;
    const CharRange& result_match = match.other_range;
    // Exactly one reference character was passed over while the result has something unmatched in
    // its place: the space was read as a character. "to day" against "to.day" is such a case, if
    // no break is found around the dot.
    const bool is_noise = wanted + 1 == reference_match.start && read < result_match.start;
    // Starts one character back to include the gap right behind the last match. For "to day" read
    // as "today", the next match is d at 2, so the gap between 1 and 2 is examined.
    int from = std::max(read - 1, result.range.start);
    for (; wanted < reference_match.start; ++wanted) {
      // A found break has already been counted by the call. Only when there is none does the space
      // count as dropped without a trace.
      if (pages_.reference->chars[wanted].code != kWordGap || count_dropped_gap(from, result_match.start)) continue;
      --counts_[kDroppedNone];
      count_pitch(from, kDroppedFixedPitch, kDroppedProportional);
      if (is_noise) {
        --counts_[kDroppedAtNoise];
      } else {
        space_report("dsp_none", *pages_.result, result_match.start - 1, result_match.start);
      }
    }
    wanted = reference_match.end;
    read = result_match.end;
  }
}

bool WordSpaces::count_dropped_gap(int& from, int to) const {
  const TEST_PAGE& page = *pages_.result;
  while (from < to) {
    // The position moves on in the caller's variable, so a second missing space before the same
    // match looks behind the break already used and no break is counted twice.
    const int left = from++;
    const BreakKind kind = gap_between(page.chars[left], page.chars[from]);
    if (kind != BreakKind::thin && kind != BreakKind::thick) continue;
    --counts_[kind == BreakKind::thin ? kDroppedThin : kDroppedThick];
    count_pitch(from, kDroppedFixedPitch, kDroppedProportional);
    space_report(kind == BreakKind::thin ? "dsp_thin" : "dsp_thick", page, left, from);
    return true;
  }
  return false;
}

}  // namespace tevk
