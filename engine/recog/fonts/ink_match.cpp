/*
 * Compares a word's ink with a font in votes. Each letter's area, corrected for the place on the
 * page, is set against the font's statistics for the same character, and its vote weighs more the
 * more samples there are. Where many letters are neutral or unknown to the font, votes on stroke
 * width are added. Match and mismatch are the same balance with opposite signs, but each has its
 * own answer when the strokes of the whole word clearly differ.
 */
#include "engine/recog/fonts/ink_match.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/model/fonts/font_statistics.h"
#include "engine/model/groups/line_fit.h"
#include "engine/model/regions/region.h"
#include "engine/recog/fonts/student_test.h"
#include "engine/recog/recog_context.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// Smaller differences of area never count against a letter.
INT_THRESHOLD fontmgr_min_weight_diff{6};  // pixels of ink
INT_THRESHOLD fontmgr_vote_mode{0};        // 0: plain votes, otherwise by t tests

// Values within these factors may be the same.
DOUBLE_THRESHOLD fontmgr_ratio_t99{1.0625};
DOUBLE_THRESHOLD fontmgr_ratio_t95{1.1875};
DOUBLE_THRESHOLD fontmgr_ratio_t95_fixed{1.21875};
DOUBLE_THRESHOLD fontmgr_ratio_same{1.0625};
DOUBLE_THRESHOLD fontmgr_ratio_same_loose{1.21875};
DOUBLE_THRESHOLD fontmgr_ratio_simple_same{1.0625};
DOUBLE_THRESHOLD fontmgr_ratio_simple_diff{1.1875};

// How far the strokes of a word may differ from those of a font with more than 20, and more than 50, of them.
DOUBLE_THRESHOLD fontmgr_stroke_limit_21{1.3};
DOUBLE_THRESHOLD fontmgr_stroke_limit_51{1.2};

// Costs of readings that are right in 75, 90 and 95 of 100 cases.
constexpr int kDoubtfulCost = -10235;
constexpr int kLikelyCost = -3748;
constexpr int kVeryLikelyCost = -1825;
constexpr int kEvenOdds = 24660;

constexpr float kLeastInkSpread = 1.0F;
constexpr float kLeastStrokeSpread = 0.05F;
constexpr int kShortOutline = 33;  // pixels

int freedom_of(const SampleSummary& sample) { return std::min(sample.count - 1, 25); }
// Up to 10 samples give level 1, 11 to 20 give 2, and 21 or more give 3, as the freedom stops at
// 25.
int level_of(const SampleSummary& sample) { return freedom_of(sample) / 10 + 1; }

/// By t tests: 1 to `level` for a value of the sample, down to -`credit` for a foreign one. Differences up to `gate`
/// are none.
struct VoteRange {
  int level;
  int credit;
  float gate = 0;
};
int detailed_vote(float value, SampleSummary sample, const VoteRange& range) {
  const auto is_within = [&](double factor) { return approximately_equal_double(value, sample.mean, factor); };
  const float difference = std::abs(sample.mean - value);
  const int freedom = freedom_of(sample);
  // These stay for a single sample, which has no spread to test by. The t99 test then passes, the
  // others fail, and the ratios alone decide.
  float by_t99 = 0, by_t95 = 2, by_last_t95 = 2, by_t80 = 2;
  if (freedom >= 1) {
    // The spread for one new value includes the doubt about the mean itself: 4 samples widen it by
    // the root of 1.25, about 1.12.
    const float as_new = difference / (std::sqrt(1.0F / static_cast<float>(sample.count) + 1) * sample.spread);
    by_t99 = as_new / student_t99(freedom);
    by_t95 = as_new / student_t95(freedom);
    // Uses the limit for the highest freedom, which is narrower than that of a small sample.
    by_last_t95 = difference / sample.spread / student_t95(25);
    by_t80 = difference / sample.spread / student_t80(std::max(freedom, 2));
  }
  // A failed t test is forgiven when the ratio is small enough, so a font with very even ink
  // doesn't reject a letter over little.
  const bool fits_all = (by_t99 <= 1 || is_within(fontmgr_ratio_t99)) &&
                        (by_t95 <= 1 || is_within(fontmgr_ratio_t95)) &&
                        (by_last_t95 < 1 || is_within(fontmgr_ratio_t95_fixed));
  if (difference > range.gate && !fits_all) {
    // Beyond t99 and with a ratio of 1.4 this makes -2 - 2 = -4, which a credit of 2 cuts to -2.
    const int vote = (by_t99 > 1 ? -2 : by_t95 > 1 ? -1 : 0) - (is_within(fontmgr_ratio_same_loose) ? 0 : 2);
    return std::max(vote, -range.credit);
  }
  const bool is_same = is_within(fontmgr_ratio_same);
  if (!is_same && (by_last_t95 >= 1 || !is_within(fontmgr_ratio_same_loose))) return 0;
  // At least 1 here. A ratio of 1.03 that fails t80 but passes the last t95 makes 2 + 1 = 3, which
  // level 2 cuts to 2.
  const int vote = (is_same ? 2 : 0) + (by_t80 < 1 ? 2 : by_last_t95 < 1 ? 1 : 0);
  return std::min(vote, range.level);
}

int simple_vote(float value, const SampleSummary& sample, const VoteRange& range) {
  const auto is_within = [&](double factor) { return approximately_equal_double(value, sample.mean, factor); };
  const float difference = std::abs(sample.mean - value);
  const float n = static_cast<float>(sample.count);
  // The root turns a spread over n - 1 into one over n: 5 samples with spread 4 give about 7.2. A
  // single sample is taken to have a spread of 1.
  const float twice_spread = 2 * (sample.count > 1 ? sample.spread * std::sqrt((n - 1) / n) : 1.0F);
  // All three must hold. With mean 100, that 7.2 and a gate of 6, 125 votes against the font, 110
  // votes 0 and 105 votes for it.
  if (difference > range.gate && difference > twice_spread && !is_within(fontmgr_ratio_simple_diff)) {
    return -range.credit;
  }
  return !is_within(fontmgr_ratio_simple_same) && difference >= twice_spread ? 0 : range.level;
}

/// A letter that seems out of place may only be out of its own line.
bool fits_font_lines(const FontLetter& letter, const FONT_RECORD& font) {
  const FontSizes sizes = font_get_sizes(font);
  // The font's lines are laid from the letter's own base row. Rows grow downwards, so heights are
  // subtracted and depth is added.
  const int base = letter.group.rows.base;
  return !choice_misfits_line(letter.choice, letter.result, true,
                              {clamp_coordinate(base), clamp_coordinate(base + sizes.depth),
                               clamp_coordinate(base - sizes.x_height), clamp_coordinate(base - sizes.cap_height)});
}

int certainty_cost(const FontLetter& letter, const FONT_RECORD& font, const POLY_REGN& region) {
  const int cost = letter.reading_cost(region) + letter.result.least_context_cost;
  const bool is_misfit = letter.choice.flags.has(ChoiceFlag::misfit) && ChrUIsAlNum(letter.code());
  // A doubtful misfit that fits the font's lines is lifted: -20000 becomes 4660 and counts in
  // full, while -40000 becomes -15340 and stays doubtful.
  return cost < kDoubtfulCost && is_misfit && fits_font_lines(letter, font) ? cost + kEvenOdds : cost;
}

// Limits only votes against the font, so a poor reading can't reject it strongly. Level 3 with a
// cost of -2000 has credit 2, and with -5000 credit 1; level 1 stays 1.
int credit_for(int level, int cost) {
  if (level >= 2 && cost < kLikelyCost) return 1;
  return level == 3 && cost < kVeryLikelyCost ? 2 : level;
}

/// The strokes of the whole word against those of the font.
bool strokes_differ(const FONT_WORD& word, const FONT_RECORD& font) {
  constexpr float kFullHeight = 0.8F;  // of the x-height
  float sum = 0;
  int count = 0;
  for (const FontLetter& letter : word.letters) {
    // Low marks are left out: with an x-height of 20, anything under 16 pixels.
    if (static_cast<float>(letter.group.box.height()) < kFullHeight * font.heights[kXHeight].mean) continue;
    sum += letter.stroke();
    ++count;
  }
  if (count < 2) return false;
  const StatBlock& strokes = font.stroke_width;
  const float mean = sum / static_cast<float>(count);
  if (strokes.count >= 3 && std::abs(strokes.mean - mean) > 3 * strokes.spread) return true;
  if (count < 3 || mean <= 0) return false;
  // The larger over the smaller, so it is at least 1 either way. The 0.01 keeps a font without
  // stroke width from dividing by zero.
  const float ratio = strokes.mean < mean ? mean / std::max(strokes.mean, 0.01F) : strokes.mean / mean;
  // Regions with many split or joined letters are allowed more. Rates of 0.05 and 0.02 make the
  // limit 1.27 for 51 strokes and 1.37 for 21, so a ratio of 1.3 differs only for the former.
  const float allowance = word.region.split_rate + word.region.join_rate;
  return (strokes.count >= 21 && ratio > allowance + fontmgr_stroke_limit_21) ||
         (strokes.count >= 51 && ratio > allowance + fontmgr_stroke_limit_51);
}

/// Letters whose strokes differ from the font's less those whose strokes agree.
int word_stroke_votes(const FONT_WORD& word, const FONT_RECORD& font, float weight_offset) {
  SampleSummary strokes = summary_of(font.stroke_width);
  if (!font.stroke_width.is_measured()) return 0;
  // Keeps the t tests from dividing by a spread of almost nothing.
  strokes.spread = std::max(strokes.spread, kLeastStrokeSpread);
  const int level = level_of(strokes);
  int votes = 0;
  for (const FontLetter& letter : word.letters) {
    if (!ChrUIsAlNum(letter.code()) || !ChrUIsAlNum(letter.result.choices.front()->codes[0])) continue;
    // The sign is turned: strokes that agree lower the sum, so subtracting it from the ink's net
    // raises the agreement.
    votes -= detailed_vote(letter.stroke() + weight_offset, strokes, {level, level});
  }
  return votes;
}

/// What the ink votes say, with the strokes' where those are too few.
int net_agreement(const InkVotes& votes, const FONT_WORD& word, const FONT_RECORD& font, float weight_offset) {
  const auto& [agree, disagree, neutral, unknown, offset] = votes;
  const int net = agree - disagree;
  // With 5 for, 1 against, 2 neutral and 1 unknown, 3 undecided are within the net of 4, and the
  // ink decides. With 4 neutral they are 5, and the strokes are asked too.
  const bool is_decisive = unknown <= disagree + agree + neutral && neutral + unknown <= std::abs(net);
  return is_decisive ? net : net - word_stroke_votes(word, font, weight_offset);
}

bool is_one_sided(const InkVotes& votes) { return (votes.agree == 0) != (votes.disagree == 0); }

}  // namespace

InkVotes word_class_weight_votes(const FONT_WORD& word, const FONT_RECORD& font, float weight_offset) {
  InkVotes votes{.weight_offset = weight_offset};
  float offset_sum = 0;
  for (const FontLetter& letter : word.letters) {
    const int cost = certainty_cost(letter, font, word.region);
    if (cost < kDoubtfulCost || !ChrUIsAlNum(letter.code())) {
      ++votes.neutral;
      continue;
    }
    const FONT_CLASS_STATS* stats =
        font_class(font, classind_find(recog_context().model.classes, choice_codes(letter.choice)));
    if (!stats || !stats->area.is_measured()) {
      ++votes.unknown;
      continue;
    }
    SampleSummary ink = summary_of(stats->area);
    ink.spread = std::max(ink.spread, kLeastInkSpread);
    const int level = level_of(ink);
    const VoteRange range{level, credit_for(level, cost), static_cast<float>(fontmgr_min_weight_diff)};
    // An area of 120 with an outline of 40 and an offset of 0.5 counts as 140.
    const float value = static_cast<float>(letter.area) + static_cast<float>(letter.perimeter) * weight_offset;
    const int vote = fontmgr_vote_mode ? detailed_vote(value, ink, range) : simple_vote(value, ink, range);
    if (vote < 0) {
      votes.disagree -= vote;
    } else if (vote == 0) {
      // Weighed by level like the other votes, whereas a doubtful letter above adds just 1.
      votes.neutral += level;
    } else {
      votes.agree += vote;
      // Outlines under 33 pixels are taken as 32, so that a tiny mark doesn't give a huge offset.
      const float by_outline = letter.perimeter < kShortOutline ? 0.03125F : 1 / static_cast<float>(letter.perimeter);
      // Measured from the raw area, so the result is a whole offset and not a change to the given
      // one. If no letter agrees, the given one is returned.
      offset_sum += static_cast<float>(vote) * (ink.mean - static_cast<float>(letter.area)) * by_outline;
    }
  }
  if (votes.agree > 0) votes.weight_offset = offset_sum / static_cast<float>(votes.agree);
  return votes;
}

int word_font_match(const FONT_WORD& word, const FONT_RECORD& font, float weight_offset) {
  const InkVotes votes = word_class_weight_votes(word, font, weight_offset);
  const int match = net_agreement(votes, word, font, weight_offset);
  // Ink that agrees is overruled by strokes that don't, but only down to no match.
  if (match > 0 && strokes_differ(word, font)) return 0;
  return is_one_sided(votes) ? 2 * match : match;
}

int word_font_mismatch(const FONT_WORD& word, const FONT_RECORD& font, float weight_offset) {
  const InkVotes votes = word_class_weight_votes(word, font, weight_offset);
  const int mismatch = -net_agreement(votes, word, font, weight_offset);
  // 2 is the least value that makes the word foreign to the font, whatever its ink says.
  if (mismatch <= 0 && strokes_differ(word, font)) return 2;
  // Votes all on one side count double, so a single vote against the font already makes 2 if the
  // strokes add nothing.
  return is_one_sided(votes) ? 2 * mismatch : mismatch;
}

}  // namespace tevk
