/*
 * Gathers evidence from the figures in words about how a font sets its digits, and adds it to the
 * font's record as running votes and histograms. One path takes a pair of digits, and either notes
 * a wide gap or votes on places of one width. The other looks for a point, comma or hyphen between
 * digits and votes on the room it takes. Both measure against the font's mean digit distance, so
 * they do nothing until that has been summarised.
 */
#include "engine/recog/fonts/digit_votes.h"

#include <algorithm>
#include <cmath>

#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "host/base/numbers.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// How evenly a sign stands between two digits, and how near, in gaps of the font or places of a digit.
DOUBLE_THRESHOLD fontmgr_punct_close{0.25};
DOUBLE_THRESHOLD fontmgr_punct_near{0.375};
DOUBLE_THRESHOLD fontmgr_punct_mid{0.5};
DOUBLE_THRESHOLD fontmgr_punct_far{0.625};

// Outweighs the votes of -2 to 2 that the finer tests give, so one clear case counts for as much
// as ten or more doubtful ones.
constexpr int kStrongVote = 20;

bool fits_place(const CHAR_RESULT& digit, float place) { return static_cast<float>(digit.box.width()) <= place; }

/// The letter that a group was read as, unless it is a leader's dot.
struct ReadGroup {
  // Both pointers are null for a missing group or a leader's dot, and `choice` may be null by
  // itself. Code that dereferences them tests `code()` first and relies on `kEmptyCode` not
  // passing for a digit or a sign.
  const CHAR_RESULT* result = nullptr;
  const CHOICE* choice = nullptr;

  char16_t code() const { return choice ? choice->codes[0] : kEmptyCode; }
};
ReadGroup read_group(const CHAR_GROUP* group) {
  if (!group || group->flags.has(GroupFlag::sure_row_repeat)) return {};
  const CHAR_RESULT* result = result_list_find_single(group->starting_results);
  return {result, result ? result_best_choice(*result) : nullptr};
}

/// The next group of the line that is no space.
const CHAR_GROUP* next_in_line(const CHAR_GROUP* group, const DLIST<CHAR_GROUP>& groups) {
  do {
    group = groups.next_of(group);
  } while (group && group->space_kind != BreakKind::none && !group->flags.has(GroupFlag::line_end));
  // The loop also stops at a space that ends the line. That one is turned into null here, so a
  // search never runs on into the next line.
  return group && group->space_kind == BreakKind::none ? group : nullptr;
}

/// Before words are read, a 1 is an l to most classifiers, and a 0 an O.
bool may_be_digit(char16_t code) { return ChrUIsDigit(code) || code == u'l' || code == u'I' || code == u'O'; }

bool is_number(const FONT_WORD& word) {
  const auto is_digit = [](const FontLetter& letter) { return ChrUIsDigit(letter.code()); };
  const auto is_text = [](const FontLetter& letter) {
    return ChrUIsAlNum(letter.code()) && !may_be_digit(letter.code());
  };
  return std::ranges::any_of(word.letters, is_digit) && std::ranges::none_of(word.letters, is_text);
}

bool begins_number(const CHAR_GROUP* group, const DLIST<CHAR_GROUP>& groups) {
  const char16_t code = read_group(group).code();
  return ChrUIsDigit(code) || (may_be_digit(code) && may_be_digit(read_group(groups.next_of(group)).code()));
}

/// Against the gaps of the font.
int vote_by_gaps(float difference, float widest, double gap) {
  if (difference > fontmgr_punct_mid * gap && widest > fontmgr_punct_far * gap) return -2;
  if (difference < fontmgr_punct_close * gap && widest < fontmgr_punct_mid * gap) return 2;
  return difference <= fontmgr_punct_near * gap || widest <= fontmgr_punct_mid * gap ? 1 : -1;
}

/// Against the place of a digit.
int vote_by_place(float difference, float widest, double place, bool is_point, bool in_table) {
  // A point in a table may stand further off centre. With a place of 20, gaps of 1 and 12 give 2
  // there, as 12 is below 12.5; elsewhere they give -2, as the difference of 11 exceeds 7.5 and
  // the gap of 12 exceeds 10.
  const bool is_loose = in_table && is_point;
  const double most_difference = (is_loose ? fontmgr_punct_far : fontmgr_punct_near) * place;
  const double most_gap = (is_loose ? fontmgr_punct_far : fontmgr_punct_mid) * place;
  if (difference > most_difference && widest > most_gap) return -2;
  const double close = (is_point ? fontmgr_punct_near : fontmgr_punct_close) * place;
  if (difference < close) return widest < fontmgr_punct_mid * place ? 2 : 1;
  return widest < most_difference ? 2 : 0;
}

// Positive when the sign seems to take the place of a digit, negative when it doesn't. The results
// and choices of both digits and the result of the sign must be set.
int vote_on_sign(const FONT_RECORD& font, const ReadGroup& left, const ReadGroup& sign, const ReadGroup& right,
                 const POLY_REGN& region) {
  const ReadCharacter before{*left.result, *left.choice};
  const ReadCharacter behind{*right.result, *right.choice};
  const float place = font.digit_distance.mean;
  const auto [strokes, boxes] = pair_centre_offset(before, behind, region.groups);
  const auto both_between = [&](double least, double most) {
    return std::min(strokes, boxes) > least * place && std::max(strokes, boxes) < most * place;
  };
  const double wide = spacing_digit_gap_factor;
  // A sign with a place of its own puts the digits two places apart. With a factor of 1.4 and a
  // place of 20, distances below 32, or between 48 and 52, speak clearly against that. A hyphen
  // abstains instead.
  if (std::max(strokes, boxes) < (3 - wide) * place || both_between(wide + 1, 4 - wide)) {
    return sign.code() == u'-' ? 0 : -kStrongVote;
  }
  const SignGaps gaps = gaps_around_sign(before, *sign.result, behind, place, region.groups);
  const float difference = std::abs(gaps.behind - gaps.before);
  const float widest = std::max(gaps.before, gaps.behind);
  // The digits are far apart although neither gap fills a place, so the sign itself takes up the
  // room.
  if (std::min(strokes, boxes) > 2.5F * place && widest < place) return -kStrongVote;
  return vote_by_gaps(difference, widest, font.word_gap.mean + font.letter_gap.mean) +
         vote_by_place(difference, widest, place, sign.code() == u'.', region.alignment == Alignment::irregular);
}

}  // namespace

CentreOffset digit_distance(const FontLetter& left, const FontLetter& right, const POLY_REGN& region) {
  return pair_centre_offset({left.result, left.choice}, {right.result, right.choice}, region.groups);
}

// Wide gaps go to the histograms and cast no vote, as they may be spaces. Closer pairs are judged
// by whether their centres lie about one place apart.
void vote_digit_gap(FONT_RECORD& font, const FontLetter& left, const FontLetter& right, float gap,
                    const POLY_REGN& region) {
  if (font.digit_distance.count <= 0) return;
  const float place = font.digit_distance.mean;
  const auto [strokes, boxes] = digit_distance(left, right, region);
  // Both measures of the distance must exceed the limit, so a disagreement between strokes and
  // boxes doesn't make a gap wide.
  if (std::min(strokes, boxes) > spacing_digit_gap_factor * place && fits_place(left.result, place) &&
      fits_place(right.result, place) && gap >= font.word_gap_low) {
    font.digit_gaps.add(round_half_away(gap));
    font.wide_digit_distances.add(trunc_plus_half(strokes));
    return;
  }
  const double least = (1 - spacing_digit_tolerance) * place;
  const double most = (1 + spacing_digit_tolerance) * place;
  const int width = left.result.box.width();
  const bool is_one = left.code() == u'1';
  // With a place of 20 and a tolerance of 0.1, the distance should lie from 18 to 22. A left digit
  // wider than its place, one too narrow for it, or a distance below 18 counts against fixed
  // places. A 1 is naturally narrow, so it skips the width minimum and weighs little here.
  if (most < width - 1 || (!is_one && width < spacing_digit_min_width * place) || std::max(strokes, boxes) < least) {
    font.digit_gap_vote -= is_one ? 1 : kStrongVote;
  } else if (std::min(strokes, boxes) <= most) {
    // A narrow 1 that still keeps the full distance is strong evidence of fixed places. A distance
    // above the upper limit on either measure of the two may pass, but when both exceed it there
    // is no vote.
    font.digit_gap_vote += is_one || right.code() == u'1' ? kStrongVote : 1;
  }
}

void vote_digit_punct_spacing(FONT_RECORD& font, const FONT_WORD& word) {
  const float place = font.digit_distance.mean;
  if (font.digit_distance.count <= 0) return;
  const DLIST<CHAR_GROUP>& groups = word.region.groups;
  const bool in_number = is_number(word);
  for (const FontLetter& letter : word.letters) {
    const ReadGroup left = read_group(&letter.group);
    // Letters that resemble digits count as such only in a word already known to be a number, else
    // the l of ordinary text would start a search.
    const bool is_digit = in_number ? may_be_digit(left.code()) : ChrUIsDigit(left.code());
    if (!is_digit || !fits_place(*left.result, place)) continue;
    const CHAR_GROUP* next = next_in_line(&letter.group, groups);
    const ReadGroup sign = read_group(next);
    if (sign.code() != u'.' && sign.code() != u',' && sign.code() != u'-') continue;
    const CHAR_GROUP* behind = next_in_line(next, groups);
    const ReadGroup right = read_group(behind);
    if (!begins_number(behind, groups) || !fits_place(*right.result, place)) continue;
    font.digit_punctuation_vote += vote_on_sign(font, left, sign, right, word.region);
  }
}

}  // namespace tevk
