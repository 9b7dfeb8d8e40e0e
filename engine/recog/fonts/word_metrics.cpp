/*
 * Finds the x-height, capital height and depth on which the letters of a word fit best. One class
 * walks the letters once for given heights and sums the cost of those that don't fit, while it
 * counts which heights are confirmed. The other starts with the rows of the word's first group,
 * lets the letters propose heights, has each proposal scored by the first class and keeps the
 * cheapest. The functions at the end put the result to use: they change the case of letters to
 * suit given heights, and tell how far heights may differ within one font.
 */
#include "engine/recog/fonts/word_metrics.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <vector>

#include "engine/model/groups/choice.h"
#include "engine/model/groups/line_fit.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

INT_THRESHOLD fontmgr_case_penalty{1};

// Capitals are higher than x by a factor between these.
constexpr double kLeastCapToX = 1.19;
constexpr double kLargestCapToX = 1.8;

/// A letter that doesn't fit costs this less what speaks against its reading.
constexpr int kMisfitCost = 81919;
constexpr int kMixedHeightsCost = 600000;
constexpr int kLeastRise = 3;  // of capitals over x, in pixels

constexpr double kToleranceShare = 0.09375;  // of the x-height

// Rows count downwards, so only the depth is added. Base 100 with heights 20 and 30 and depth 8
// gives second row 108, mean row 80 and top row 70.
LineRows rows_of(const LetterHeights& heights, int base) {
  return {clamp_coordinate(base), clamp_coordinate(base + heights.depth), clamp_coordinate(base - heights.x_height),
          clamp_coordinate(base - heights.cap_height)};
}

constexpr Flags<FitFlag> kMisfits =
    Flags(FitFlag::top_too_high) | FitFlag::top_too_low | FitFlag::bottom_too_low | FitFlag::bottom_too_high;
constexpr Flags<FitFlag> kEvidence = Flags(FitFlag::starts_at_mean) | FitFlag::starts_at_top | FitFlag::ends_at_second;

/// Goes over the letters of a word on the lines that heights give.
class HeightsTest {
 public:
  HeightsTest(const FONT_WORD& word, const LetterHeights& heights, int base)
      : word_(word), heights_(heights), base_(base) {}

  HeightsFit run() {
    for (const FontLetter& letter : word_.letters) {
      if (!is_one_of(letter.code(), {kNoText.data(), kNoText.size()})) add(letter);
    }
    // A first capital that is too high is forgiven when no small letters outweigh it and the
    // capitals don't speak against it. If it took 2 from `caps_` and one other capital fits, the
    // count is -1; giving the 2 back leaves 1, which confirms the capitals.
    if (first_capital_cost_ > 0 && caps_ >= -1 && x_ < 1) {
      caps_ += 2;
      misfit_ -= first_capital_cost_;
    }
    // The lowest capital must begin at least three rows above the highest small letter: tops at 78
    // and 80 differ by 2 and cost the penalty. In a word without small letters the start value
    // 32767 keeps the gap wide.
    if (highest_x_top_ - lowest_cap_top_ < kLeastRise) misfit_ += kMixedHeightsCost;
    return {misfit_, x_ > 0, caps_ > 0, depths_ > 0, height_vote_};
  }

 private:
  static constexpr std::array<char16_t, 3> kNoText = {kRejectCode, kNoSpaceChoice, kEmptyCode};

  void add(const FontLetter& letter) {
    const LineRows rows = rows_of(heights_, base_ == kOwnBaseRows ? letter.group.rows.base : base_);
    const Flags<FitFlag> fit = choice_line_fit(letter.choice, letter.result, false, rows);
    // A join code takes the way of a misfit even when its flags show none.
    if (letter.code() != kJoinCode && !fit.has_any(kMisfits)) {
      add_evidence(letter, letter.choice, fit);
    } else {
      misfit_ += cost_of_misfit(letter, fit, rows);
    }
  }

  void add_evidence(const FontLetter& letter, const CHOICE& choice, Flags<FitFlag> fit) {
    // These look the same in both cases, or differ in height between fonts.
    constexpr std::u16string_view kTellNothing = u"1lI0cCijmMoOsSuUvVwWxXzZ";
    // Both the choice at hand and the first choice of the result must be letters or digits. The
    // first one matters when `try_other_choices` brings another choice here.
    if (!fit.has_any(kEvidence) || !ChrUIsAlNum(choice.codes[0]) || is_one_of(choice.codes[0], kTellNothing) ||
        !ChrUIsAlNum(letter.result.choices.front()->codes[0])) {
      return;
    }
    if (fit.has(FitFlag::starts_at_mean)) {
      ++x_;
      highest_x_top_ = std::min<int>(highest_x_top_, letter.result.box.top);
    } else if (fit.has(FitFlag::starts_at_top)) {
      ++caps_;
      lowest_cap_top_ = std::max<int>(lowest_cap_top_, letter.result.box.top);
    }
    if (fit.has(FitFlag::ends_at_second)) ++depths_;
  }

  int cost_of_misfit(const FontLetter& letter, Flags<FitFlag> fit, const LineRows& rows) {
    const char16_t code = letter.code();
    // Brackets cost nothing, and other signs half as much as letters and digits. They return
    // before the vote and the counts, so signs never deny a height.
    if (!ChrUIsAlNum(code)) return is_one_of(code, u"()[]{}") ? 0 : cost_of(letter) / 2;

    const bool too_high = fit.has(FitFlag::top_too_high);
    const bool too_low = fit.has(FitFlag::top_too_low);
    // The vote is cast before other choices are tried, so a letter that one of them rescues still
    // tells `try_height` which way to move.
    height_vote_ += too_high - too_low;
    if (try_other_choices(letter, rows)) return 0;
    // A denial weighs as much as two confirmations. As a height needs a count above 0, one letter
    // that denies it takes three that confirm it.
    if (fit.has(FitFlag::starts_at_mean)) x_ -= 2;
    if (fit.has(FitFlag::starts_at_top)) caps_ -= 2;
    if (fit.has(FitFlag::ends_at_second)) depths_ -= 2;

    if (!fontmgr_case_penalty) return cost_of(letter);
    // These shapes may be low without cost, but the counts above have already noted that they deny
    // their height.
    if (too_low && is_one_of(code, u"1lIL")) return 0;
    const int cost = cost_of(letter);
    const bool is_first = &letter.group == word_.node.first_group;
    // The cost is only remembered here and still goes into the sum; `run` takes it out again if
    // the rest of the word speaks for capitals.
    if (too_high && is_first && ChrUIsUpper(code)) first_capital_cost_ = cost;
    return too_high && ChrUIsLower(code) ? 2 * cost : cost;
  }

  /// A character that is surely read wrong tells nothing.
  int cost_of(const FontLetter& letter) const { return std::max(letter.reading_cost(word_.region) + kMisfitCost, 0); }

  bool try_other_choices(const FontLetter& letter, const LineRows& rows) {
    for (const CHOICE* choice : letter.result.choices) {
      const char16_t code = choice->codes[0];
      if (choice == &letter.choice || choice->flags.has(ChoiceFlag::duplicate) || code == kJoinCode ||
          is_one_of(code, {kNoText.data(), kNoText.size()})) {
        continue;
      }
      const Flags<FitFlag> fit = choice_line_fit(*choice, letter.result, false, rows);
      if (fit.has_any(kMisfits)) continue;
      // The first other choice that fits stands in for the letter: its evidence counts and the
      // misfit costs nothing.
      add_evidence(letter, *choice, fit);
      return true;
    }
    return false;
  }

  const FONT_WORD& word_;
  const LetterHeights& heights_;
  const int base_;

  int misfit_ = 0;
  int x_ = 0;  // letters that confirm the height, less those that deny it
  int caps_ = 0;
  int depths_ = 0;
  int height_vote_ = 0;
  int first_capital_cost_ = 0;
  int highest_x_top_ = 32767;
  int lowest_cap_top_ = 0;
};

/// The x-height of capitals that rise as little as they may, and the least capitals over an x-height.
int largest_x_height(int cap_height) { return static_cast<int>(cap_height / kLeastCapToX - 0.5); }
int least_cap_height(int x_height) { return trunc_plus_half(x_height * kLeastCapToX) + 1; }

/// Starts with the rows of the text line, and lets each letter that shows a height propose a better one.
class MetricsSearch {
 public:
  explicit MetricsSearch(const FONT_WORD& word) : word_(word) { start(); }

  WordMetrics run() {
    if (best_.misfit < 1) return best_;
    for (const FontLetter& letter : word_.letters) {
      const LineRows& own = letter.group.rows;
      // Letters whose line rows are unset or give no positive height are passed over; `try_height`
      // divides by both heights.
      if (own.base <= own.mean || own.base <= own.top || own.mean == kUnsetRow || own.top == kUnsetRow) continue;
      const InferredRows shown = choice_infer_rows(letter.choice, letter.result, own.base);
      if (!shown.known) continue;
      // A row equal to the base is one that the letter doesn't show. A letter that shows both rows
      // makes two proposals.
      if (shown.rows.top != shown.rows.base) try_height(shown.rows, own, true);
      if (shown.rows.mean != shown.rows.base) try_height(shown.rows, own, false);
    }
    return best_;
  }

 private:
  void start() {
    const LineRows& rows = word_.node.first_group->rows;
    const int x = rows.base - rows.mean;
    const int cap = rows.base - rows.top;
    const int depth = rows.second - rows.base;
    LetterHeights heights{x, cap, depth};
    HeightsFit fit;
    // Rows that lie too close can't both be right, so either the capitals are kept and x is
    // lowered, or x is kept and the capitals are raised. For x 20 and capitals 22 the product is
    // 23.8, and the first trial is 17 and 22. On equal misfit that one stays.
    if (dblmuldbl(x, kLeastCapToX) < static_cast<float>(cap)) {
      fit = score(heights, kOwnBaseRows);
    } else {
      heights.x_height = largest_x_height(cap);
      fit = score(heights, kOwnBaseRows);
      const LetterHeights by_x{x, least_cap_height(x), depth};
      const HeightsFit fit_by_x = score(by_x, kOwnBaseRows);
      if (fit_by_x.misfit < fit.misfit) {
        heights = by_x;
        fit = fit_by_x;
      }
    }
    best_ = {heights, !fit.x_confirmed, !fit.cap_confirmed, !fit.depth_confirmed, fit.misfit};
  }

  /// A letter that begins at the top of capitals, or of x, tells that height; the other one follows from its line or
  /// stays as it is.
  void try_height(const LineRows& shown, const LineRows& own, bool is_capital) {
    // When the letter shows another base than its line, that base is put under all letters of the
    // word.
    const int base = shown.base == own.base ? kOwnBaseRows : shown.base;
    const int line_x = own.base - own.mean;
    const int line_cap = own.base - own.top;
    const int line_depth = own.second - own.base;
    const bool has_depth = shown.second != shown.base;

    LetterHeights derived;
    if (is_capital) {
      derived.cap_height = shown.base - shown.top;
      // The line's proportions carry over: with x 20 and capitals 30 in the line, a capital of 36
      // suggests 20 * 36 / 30 = 24. The limit from the least ratio, here 29, only matters when the
      // line's two rows are too close.
      derived.x_height = std::min(line_x * derived.cap_height / line_cap, largest_x_height(derived.cap_height));
    } else {
      derived.x_height = shown.base - shown.mean;
      derived.cap_height = std::max(line_cap * derived.x_height / line_x, least_cap_height(derived.x_height));
    }
    derived.depth = has_depth ? shown.second - shown.base : line_depth * derived.x_height / line_x;

    HeightsFit derived_fit = score(derived, base);
    // When letters that are too high outnumber those that are too low by two or more, or the other
    // way round, one step of a pixel in that direction is tried. It stays only if it lowers the
    // misfit.
    if (derived_fit.misfit > 0 && std::abs(derived_fit.height_vote) >= 2) {
      const int step = derived_fit.height_vote > 0 ? 1 : -1;
      const LetterHeights neighbour{derived.x_height + step, derived.cap_height + step, derived.depth};
      const HeightsFit fit = score(neighbour, base);
      if (fit.misfit < derived_fit.misfit) {
        derived = neighbour;
        derived_fit = fit;
      }
    }

    LetterHeights kept = best_.heights;
    (is_capital ? kept.cap_height : kept.x_height) = is_capital ? derived.cap_height : derived.x_height;
    // The second candidate changes just the height that the letter shows and keeps the rest of the
    // best so far. The misfit set here is one worse than the derived one, so an implausible pair
    // that isn't scored loses to it.
    HeightsFit kept_fit{.misfit = derived_fit.misfit + 1};
    if (is_plausible(kept)) kept_fit = score(kept, base);

    // Only a lower misfit replaces the best, so among equals the earliest proposal stands.
    if (std::min(derived_fit.misfit, kept_fit.misfit) >= best_.misfit) return;
    if (derived_fit.misfit < kept_fit.misfit) {
      // The height that the letter shows counts as told and the other as estimated, whatever the
      // score confirmed. Equal misfits go to the branch below, which changes less.
      best_ = {derived, is_capital, !is_capital, !has_depth || !derived_fit.depth_confirmed, derived_fit.misfit};
    } else {
      best_ = {kept, !kept_fit.x_confirmed, !kept_fit.cap_confirmed, !kept_fit.depth_confirmed, kept_fit.misfit};
    }
  }

  static bool is_plausible(const LetterHeights& heights) {
    // Capitals of 30 pixels go with an x-height between 17.2 and 24.7, that is from 18 to 24.
    return heights.cap_height / kLeastCapToX - 0.5 >= heights.x_height &&
           heights.x_height >= heights.cap_height / kLargestCapToX + 0.5;
  }

  /// Heights that were tried before aren't tried again, also over another base row.
  HeightsFit score(const LetterHeights& heights, int base) {
    for (const Trial& trial : trials_) {
      // The depth isn't compared either: the first fit found for a pair of heights answers for
      // each later one.
      if (trial.x_height == heights.x_height && trial.cap_height == heights.cap_height) return trial.fit;
    }
    trials_.push_back({heights.x_height, heights.cap_height, score_word_metrics(word_, heights, base)});
    return trials_.back().fit;
  }

  struct Trial {
    int x_height;
    int cap_height;
    HeightsFit fit;
  };

  const FONT_WORD& word_;
  std::vector<Trial> trials_;
  WordMetrics best_;
};

}  // namespace

HeightsFit score_word_metrics(const FONT_WORD& word, const LetterHeights& heights, int base) {
  return HeightsTest(word, heights, base).run();
}

WordMetrics fit_word_metrics(const FONT_WORD& word) { return MetricsSearch(word).run(); }

void fix_letter_case_by_metrics(FONT_WORD& word, const LetterHeights& heights) {
  for (FontLetter& letter : word.letters) {
    const LineRows rows = rows_of(heights, letter.group.rows.base);
    // The other choices are touched only when the letter's own choice is changed, so a letter that
    // already suits the heights keeps its alternatives as they were.
    if (!choice_fix_case(letter.choice, letter.result, rows)) continue;
    for (CHOICE* choice : letter.result.choices) choice_fix_case(*choice, letter.result, rows);
  }
}

HeightTolerance height_tolerance(const FontSizes& font, const LetterHeights& word) {
  // Half the rise from x to capitals bounds both tolerances, so that a small letter isn't taken
  // for a capital. Font heights of 32 and 44 with word heights of 31 and 42 give a rise of 11, and
  // tolerances of 3 and 5. The least rise of 2 leaves one pixel for each.
  const int rise = std::max(std::min(word.cap_height - word.x_height, font.cap_height - font.x_height), 2);
  const int x = std::max(trunc_plus_half(kToleranceShare * font.x_height), 1);
  return {std::min(x, rise / 2), std::min((3 * x + 1) / 2, (rise + 1) / 2)};
}

}  // namespace tevk
