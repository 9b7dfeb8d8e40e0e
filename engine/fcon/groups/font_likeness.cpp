/*
 * Decides whether two measured fonts can be one, and makes one record of two. A likeness first
 * passes through tests of case, heights, slant, face, pitch and ink, where a single contradiction
 * gives 0. What is left is graded by how many measures are known, and by how many of them both
 * fonts have. A measure of 0 means unknown and contradicts nothing. The kind of comparison sets
 * how strict the tests are. Merging keeps one font as the base and fills its gaps from the other.
 */
#include "engine/fcon/groups/font_likeness.h"

#include <cstdlib>

#include "engine/fcon/groups/height_counts.h"
#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

/// What is known of a font.
enum KnownMeasure { kCapHeightKnown = 1, kXHeightKnown = 2, kPitchKnown = 4 };
// One pitch, of digits or of letters, is enough for the pitch to be known.
int known_measures(const FONT_GROUP& font, bool with_x_height) {
  return (font.cap_height != 0 ? kCapHeightKnown : 0) | (with_x_height && font.x_height != 0 ? kXHeightKnown : 0) |
         (font.digit_pitch != 0 || font.letter_pitch != 0 ? kPitchKnown : 0);
}

/// Letters that only reach about as high count as a third.
int sure_samples(int samples) { return samples < 0 ? -samples / 3 : samples; }

// Both capital heights must be known, as the ratio divides by the higher one. Where one font lacks
// real capitals, ascenders are compared instead if both fonts have them.
bool cap_heights_agree(const FONT_GROUP& a, const FONT_GROUP& b, FontComparison comparison) {
  const bool by_ascenders = !(has_capitals(a) && has_capitals(b)) && a.ascender_height != 0 && b.ascender_height != 0;
  int FONT_GROUP::*const height = by_ascenders ? &FONT_GROUP::ascender_height : &FONT_GROUP::cap_height;
  const auto [lower, higher] = std::minmax(a.*height, b.*height);
  const int ratio = 100 * lower / higher;
  const int fewer = std::min(sure_samples(a.cap_samples), sure_samples(b.cap_samples));
  // Two letters that only reach about as high make 2 / 3 = 0 sure samples, so such fonts get by
  // with a ratio of 70, except on the page.
  if (fewer == 0 && comparison != FontComparison::page) return ratio >= 70;
  if (higher - lower <= 2) return true;
  if (fewer >= 10 || ratio < 75) return false;
  // Heights of 40 and 50 have the ratio 80: with fewer than ten samples they agree only if exactly
  // one of the fonts has a negative sample count.
  return ratio >= 85 || (a.cap_samples < 0) != (b.cap_samples < 0);
}

struct ComparedHeight {
  int height;
  int samples;
};
bool x_heights_agree(ComparedHeight a, ComparedHeight b) {
  const int difference = std::abs(a.height - b.height);
  // The wider tolerance comes from a's height alone and is only for heights that rest on fewer
  // than ten samples in one of the fonts.
  return difference < 3 || (std::min(a.samples, b.samples) < 10 && difference <= frac(a.height, 13));
}

/// Whether small letters of that height may stand beside the other font's capitals.
bool x_height_fits(int x_height, const FONT_GROUP& other, FontComparison comparison) {
  const int cap_height = other.cap_height;
  if (cap_height == 0) return true;
  // Only with sure capitals, or on the page, is there a lower limit too: half the capital height.
  if (other.cap_samples > 0 || comparison == FontComparison::page)
    return x_height >= cap_height / 2 && x_height <= frac(cap_height, 109);
  // With -12 samples among 20 letters this holds, as 12 is more than 10 and more than half of 20;
  // the stricter limit is used then.
  const bool mostly_others = other.cap_samples < -10 && -other.cap_samples > other.letters / 2;
  return x_height <= frac(cap_height, mostly_others ? 109 : 115);
}

bool slants_agree(const FONT_GROUP& a, const FONT_GROUP& b, FontComparison comparison) {
  const int difference = std::abs(a.slant - b.slant);
  const int votes = std::min(a.slant_votes, b.slant_votes);
  // An unknown slant passes here. With 2 and 4, five votes on each side are too few to part
  // neighbours, but ten do; with 1 and 3, two are enough.
  if (a.slant != 0 && b.slant != 0 && difference > 1) {
    if (comparison == FontComparison::page || votes >= 10 || (difference > 3 && votes > 5)) return false;
    if (std::min(a.slant, b.slant) == 1 && votes >= 2) return false;
  }
  // This test isn't symmetric: only b may be the one that leans, and a's slant may be unknown.
  // With slants 0 and 5, and 4 votes among b's 30 letters, 16 < 30 rejects the pair.
  const bool leans_by_few_letters = 4 * b.slant_votes < b.letters || 4 * a.slant_votes < a.letters;
  return !(b.slant - a.slant > 4 && a.slant < 2 && std::max(a.letters, b.letters) > 20 && leans_by_few_letters);
}

bool pitches_agree(int a, int b) {
  if (a == 0 || b == 0) return true;
  const int difference = std::abs(std::abs(a) - std::abs(b));
  // The sign doesn't count in the difference, but a pitch of -1 gets no wider tolerance.
  return difference < 2 || (a != -1 && b != -1 && difference <= frac(std::abs(a), 13));
}

}  // namespace

int font_likeness(const FONT_GROUP& a, const FONT_GROUP& b, FontComparison comparison) {
  int bonus = 0;
  // Small capitals and capitals of which it isn't known whether they are small ones
  bool crosses_case = false;
  // Small capitals never match a font of mixed case. Against other fonts their capitals may
  // disagree for now, since the other's may be as high as the small ones.
  if (a.case_mode == CaseMode::small_capitals || b.case_mode == CaseMode::small_capitals) {
    if (a.case_mode == CaseMode::mixed || b.case_mode == CaseMode::mixed) return 0;
    crosses_case = a.case_mode != b.case_mode;
    bonus += !crosses_case;
  }
  if (a.cap_height != 0 && b.cap_height != 0) {
    const bool agree = cap_heights_agree(a, b, comparison);
    if (!agree && !crosses_case) return 0;
    if (agree) crosses_case = false;
  }

  ComparedHeight small_a{a.x_height, a.x_samples};
  ComparedHeight small_b{b.x_height, b.x_samples};
  // The capitals of one font stand in for its small letters. With small capitals of 30 and 22 in
  // a, and capitals of 22 in b, 30 and 22 disagree, but 22 and 22 then match.
  if (crosses_case)
    (a.x_height != 0 ? small_b : small_a) = a.x_height != 0 ? ComparedHeight{b.cap_height, sure_samples(b.cap_samples)}
                                                            : ComparedHeight{a.cap_height, sure_samples(a.cap_samples)};
  if (small_a.height != 0 && small_b.height != 0) {
    if (!x_heights_agree(small_a, small_b)) return 0;
    if (crosses_case && comparison == FontComparison::page &&
        std::abs(small_a.height - small_b.height) >= frac(small_a.height, 13))
      return 0;
  } else if (!crosses_case && (a.x_height != 0 || b.x_height != 0)) {
    // Just one of the x-heights is known here, so the sum is that one, and it is held against the
    // capitals of the font without it.
    if (!x_height_fits(a.x_height + b.x_height, a.x_height != 0 ? b : a, comparison)) return 0;
  }

  if (!slants_agree(a, b, comparison)) return 0;
  bonus += a.slant != 0 && b.slant != 0 && std::abs(a.slant - b.slant) <= 1;
  if (a.face != FaceForm::none && b.face != FaceForm::none) {
    if (a.face != b.face) return 0;
    ++bonus;
  }
  if (!pitches_agree(a.digit_pitch, b.digit_pitch) || !pitches_agree(a.letter_pitch, b.letter_pitch)) return 0;
  if (comparison == FontComparison::page && std::min(a.letters, b.letters) > 10 && a.ink_percent != 0 &&
      b.ink_percent != 0 && !is_within(percent_of(a.ink_percent, b.ink_percent), 65, 150))
    return 0;

  // Bonuses only help to choose a font for a few letters; otherwise the result stays within 6, and
  // thresholds in callers rely on that.
  if (comparison != FontComparison::few_letters) bonus = 0;
  const int known_a = known_measures(a, !crosses_case);
  const int known_b = known_measures(b, !crosses_case);
  constexpr int kAll = kCapHeightKnown | kXHeightKnown | kPitchKnown;
  if ((known_a & known_b) == kAll) return 6 + bonus;
  // From 4 up, both fonts share a measure. If one knows capitals and x-height, the other capitals
  // and pitch, they share one and together know all three, which gives 5.
  if ((known_a & known_b) != 0) return ((known_a | known_b) == kAll ? 5 : 4) + bonus;
  if (known_a == 0 || known_b == 0) return 2 + bonus;
  return ((known_a | known_b) & (kCapHeightKnown | kXHeightKnown)) == 0 ? 1 : 3 + bonus;
}

std::optional<int> height_distance(const FONT_GROUP& a, const FONT_GROUP& b) {
  int sum = 0, count = 0;
  for (int FONT_GROUP::*height : {&FONT_GROUP::cap_height, &FONT_GROUP::x_height}) {
    if (a.*height == 0 || b.*height == 0) continue;
    sum += std::abs(a.*height - b.*height);
    ++count;
  }
  if (count == 0) return {};
  // Only heights known in both fonts count: 30 and 20 against 33 and 21 give (3 + 1) / 2 = 2.
  return sum / count;
}

FONT_GROUP merged_font(const FONT_GROUP& a, const FONT_GROUP& b) {
  const auto has_small_capitals = [](const FONT_GROUP& each) { return each.case_mode == CaseMode::small_capitals; };
  // A font of small capitals stays the base however few letters it has, because its two heights
  // tell where the other's capitals belong. Otherwise the font with more letters stays, a when
  // they are equal.
  const bool a_stays = has_small_capitals(a) != has_small_capitals(b) ? has_small_capitals(a) : a.letters >= b.letters;
  FONT_GROUP font = a_stays ? a : b;
  FONT_GROUP other = a_stays ? b : a;
  // Counts may be negative; as weights and in sums they must not cancel each other.
  for (FONT_GROUP* each : {&font, &other})
    for (int FONT_GROUP::*count :
         {&FONT_GROUP::cap_samples, &FONT_GROUP::x_samples, &FONT_GROUP::face_votes, &FONT_GROUP::slant_votes})
      each->*count = std::abs(each->*count);

  if (!has_capitals(font) && has_capitals(other)) font.cap_height = other.cap_height;
  if (has_small_capitals(font) && !has_small_capitals(other) && other.cap_height != 0) {
    // The other's capitals are large or small ones here.
    const bool are_small = 2 * other.cap_height < font.cap_height + font.x_height;
    int& height = are_small ? font.x_height : font.cap_height;
    int& samples = are_small ? font.x_samples : font.cap_samples;
    const int all = samples + other.cap_samples;
    if (all > 0) height = (height * samples + other.cap_height * other.cap_samples) / all;
    samples = all;
  } else {
    // The base keeps its heights here; only the samples behind them add up.
    font.cap_samples += other.cap_samples;
    font.x_samples += other.x_samples;
  }
  if (const int letters = font.letters + other.letters; letters > 0)
    font.ink_percent = (font.ink_percent * font.letters + other.ink_percent * other.letters + letters / 2) / letters;
  font.letters += other.letters;
  font.capitals = std::max(font.capitals, other.capitals);
  font.face_votes += other.face_votes;
  for (int FONT_GROUP::*measure : {&FONT_GROUP::cap_height, &FONT_GROUP::x_height, &FONT_GROUP::ascender_height,
                                   &FONT_GROUP::letter_pitch, &FONT_GROUP::digit_pitch})
    if (font.*measure == 0) font.*measure = other.*measure;
  // Characters before 'O' in the list keep the base's entries; from there on the entry with the
  // larger count wins.
  for (std::size_t i = kTellingCharacters.find('O'); i < kTellingCharacters.size(); ++i)
    if (other.telling[i].count > font.telling[i].count) font.telling[i] = other.telling[i];
  if (font.face == FaceForm::none) {
    font.face = other.face;
    font.is_face_sure = other.is_face_sure;
  }
  // A slant comes together with its own votes, so votes for different slants are never added up.
  if (font.slant == 0) {
    font.slant = other.slant;
    font.slant_votes = other.slant_votes;
  }
  return font;
}

}  // namespace tevk
