#include "engine/model/groups/line_fit.h"

#include <algorithm>
#include <array>

#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/line_fit_tables.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// Rows as whole numbers that may lie outside a page.
struct Rows {
  int top;
  int mean;
  int base;
  int second;
};
Rows to_rows(const LineRows& rows) { return {rows.top, rows.mean, rows.base, rows.second}; }

/// Where the top and bottom edge of a text may lie, ends included.
struct EdgeRanges {
  int lowest_top;
  int highest_top;
  int lowest_bottom;
  int highest_bottom;

  bool contain(const I2BOX& box) const {
    return lowest_top <= box.top && box.top <= highest_top && lowest_bottom <= box.bottom &&
           box.bottom <= highest_bottom;
  }
};

bool has_no_place(char16_t code) { return code == kRejectCode || code == kJoinCode; }

/// How far an edge may miss its row, for the height of x.
int edge_tolerance(const Rows& rows) {
  constexpr float kShare = 0.09375f;
  return static_cast<int>((rows.base - rows.mean) * kShare + 0.5f);
}
/// The same, kept below half of what capitals rise above x.
int row_tolerance(const Rows& rows) {
  int tolerance = edge_tolerance(rows);
  if (2 * tolerance >= rows.mean - rows.top) tolerance = (rows.mean - rows.top - 1) / 2;
  return std::max(tolerance, 1);
}

/// What the place of a character depends on.
struct PlaceTraits {
  explicit PlaceTraits(char16_t code)
      : fit(line_fit_of_unit(code)),
        accent(U2I(code).accent),
        is_upper(ChrUIsUpper(code)),
        is_lower(ChrUIsLower(code)),
        is_digit(ChrUIsDigit(code)) {}
  PlaceTraits() = default;

  int fit = 0;
  char accent = ' ';
  bool is_upper = false;
  bool is_lower = false;
  bool is_digit = false;
};

PlaceTraits place_traits(char16_t code) {
  static const auto of_latin = [] {
    std::array<PlaceTraits, 0x180> traits;
    for (std::size_t i = 0; i < traits.size(); ++i) traits[i] = PlaceTraits(static_cast<char16_t>(i));
    return traits;
  }();
  return code < of_latin.size() ? of_latin[code] : PlaceTraits(code);
}

/// The edges of one character on a line. The first line that its fit names decides: from above for the lower end of a
/// range, from below for the upper one.
class CodeEdges {
 public:
  CodeEdges(char16_t code, const Rows& rows, int tolerance) : CodeEdges(code, place_traits(code), rows, tolerance) {}

  int lowest_top() const {
    const auto [top, mean, base, second] = rows_;
    if (code_ == u'.' || code_ == u',') return above_base_ + tolerance_;
    if (fit_ & kTopAtCapitals) {
      const int mark = !has_mark_above_ ? 0 : is_lower_ ? mean - top : is_upper_ ? base - mean : 0;
      return top - slack_ - mark;
    }
    if (fit_ & kTopAboveMean) return above_mean_;
    if (fit_ & kTopAtMean) {
      const bool has_tall_mark = accent_ == '\'' || accent_ == ':' || accent_ == '"';
      return has_tall_mark ? 2 * top - mean : mean;
    }
    if (fit_ & kTopBelowMean) return above_base_;
    return fit_ & kTopAtBase ? base : second;
  }

  int highest_top() const {
    const auto [top, mean, base, second] = rows_;
    const int half_rise = (mean - top + 1) / 2;
    if (fit_ & kTopAtSecond) return second;
    if (fit_ & kTopAtBase) return base;
    if (fit_ & kTopBelowMean) return above_base_;
    if (fit_ & kTopAtMean) return accent_ == '\'' || accent_ == '"' ? top + half_rise : mean;
    if (fit_ & kTopAboveMean) return above_mean_;
    return top + slack_ + (has_mark_above_ && is_lower_ ? half_rise : 0);
  }

  int lowest_bottom() const {
    if (fit_ & kBottomAtCapitals) return rows_.top - slack_;
    if (fit_ & kBottomAtMean) return rows_.mean;
    if (fit_ & kBottomAboveBase) return above_base_;
    if (fit_ & kBottomAtBase) return rows_.base;
    return fit_ & kBottomBelowBase ? below_base_ : rows_.second;
  }

  int highest_bottom() const {
    if (fit_ & kBottomAtSecond) return rows_.second;
    if (fit_ & kBottomBelowBase) return below_base_;
    if (fit_ & kBottomAtBase) return rows_.base;
    if (fit_ & kBottomAboveBase) return above_base_;
    return fit_ & kBottomAtMean ? rows_.mean : rows_.top + slack_;
  }

 private:
  CodeEdges(char16_t code, const PlaceTraits& traits, const Rows& rows, int tolerance)
      : code_(code),
        fit_(traits.fit),
        accent_(traits.accent),
        is_upper_(traits.is_upper),
        is_lower_(traits.is_lower),
        has_mark_above_(accent_ != ' ' && accent_ != ','),
        rows_(rows),
        tolerance_(tolerance),
        slack_(is_upper_ || traits.is_digit ? tolerance / 2 : 0) {}

  const char16_t code_;
  const int fit_;
  const char accent_;
  const bool is_upper_;
  const bool is_lower_;
  const bool has_mark_above_;
  const Rows rows_;
  const int tolerance_;
  const int slack_;
  const int above_mean_ = (rows_.top + rows_.mean) / 2;
  const int above_base_ = (rows_.mean + rows_.base) / 2;
  const int below_base_ = (rows_.base + rows_.second) / 2;
};

/// Widens the ranges by those of one character.
void choice_vertical_ranges(char16_t code, const Rows& rows, int tolerance, EdgeRanges& ranges) {
  if (has_no_place(code)) return;
  const CodeEdges edges(code, rows, tolerance);
  ranges.lowest_top = std::min(ranges.lowest_top, edges.lowest_top() - tolerance);
  ranges.highest_top = std::max(ranges.highest_top, edges.highest_top() + tolerance);
  ranges.lowest_bottom = std::min(ranges.lowest_bottom, edges.lowest_bottom() - tolerance);
  ranges.highest_bottom = std::max(ranges.highest_bottom, edges.highest_bottom() + tolerance);
}

/// The next character that looks like this one, or the character itself.
char16_t look_alike(char16_t code) {
  const uint16_t engine_code = engine_code_of(code);
  const uint16_t other = next_look_alike(engine_code);
  return other == engine_code ? code : engine_code_text(other)[0];
}

/// The codes in a pass of the test: the first pass may put look-alikes in their place.
char16_t code_in_pass(char16_t code, bool alternatives) { return alternatives ? look_alike(code) : code; }

bool last_code_has_alternative(const CHOICE& choice) {
  const char16_t last = choice_code_at(choice, choice.code_count - 1);
  return look_alike(last) != last;
}

struct LineFitTest {
  EdgeRanges ranges;
  char16_t last_code;
  bool fits;
};

LineFitTest test_pass(const CHOICE& choice, const I2BOX& box, bool alternatives, const Rows& rows, int tolerance) {
  LineFitTest test{{rows.second, rows.top, rows.second, rows.top}, kEmptyCode, false};
  for (char16_t code : choice_codes(choice)) {
    test.last_code = code_in_pass(code, alternatives);
    choice_vertical_ranges(test.last_code, rows, tolerance, test.ranges);
  }
  test.fits = test.ranges.contain(box);
  return test;
}

LineFitTest test_line_fit(const CHOICE& choice, const I2BOX& box, bool use_alternatives, const Rows& rows) {
  const int tolerance = row_tolerance(rows);
  if (use_alternatives) {
    const LineFitTest test = test_pass(choice, box, true, rows, tolerance);
    if (test.fits || !last_code_has_alternative(choice)) return test;
  }
  return test_pass(choice, box, false, rows, tolerance);
}

}  // namespace

bool choice_misfits_line(const CHOICE& choice, const CHAR_RESULT& result, bool use_alternatives, const LineRows& rows) {
  return has_no_place(choice.codes[0]) || !test_line_fit(choice, result.box, use_alternatives, to_rows(rows)).fits;
}

Flags<FitFlag> choice_line_fit(const CHOICE& choice, const CHAR_RESULT& result, bool use_alternatives,
                               const LineRows& line_rows) {
  Flags<FitFlag> flags;
  if (has_no_place(choice.codes[0])) return flags;
  const Rows rows = to_rows(line_rows);
  const int tolerance = row_tolerance(rows);
  const auto [ranges, code, fits] = test_line_fit(choice, result.box, use_alternatives, rows);
  auto only_at = [tolerance](int row, int lowest, int highest) {
    return lowest == row - tolerance && highest == row + tolerance;
  };

  if (only_at(rows.second, ranges.lowest_bottom, ranges.highest_bottom)) flags.set(FitFlag::ends_at_second);
  if (only_at(rows.mean, ranges.lowest_top, ranges.highest_top)) {
    flags.set(FitFlag::starts_at_mean);
  } else if (only_at(rows.top, ranges.lowest_top, ranges.highest_top) || (code >= u'0' && code <= u'9') ||
             (code >= u'A' && code <= u'Z')) {
    flags = FitFlag::starts_at_top;
  }
  if (result.box.top < ranges.lowest_top) flags.set(FitFlag::top_too_high);
  if (result.box.top > ranges.highest_top) flags.set(FitFlag::top_too_low);
  if (result.box.bottom < ranges.lowest_bottom) flags.set(FitFlag::bottom_too_high);
  if (result.box.bottom > ranges.highest_bottom) flags.set(FitFlag::bottom_too_low);
  return flags;
}

bool choice_code_misfits_group(uint16_t engine_code, const CHAR_RESULT& result) {
  const char16_t code = engine_code_text(engine_code)[0];
  if (has_no_place(code)) return false;
  const Rows rows = to_rows(result.first_group->rows);
  const int tolerance = std::max(1, edge_tolerance(rows));
  EdgeRanges ranges{rows.second, rows.top, rows.second, rows.top};
  choice_vertical_ranges(code, rows, tolerance, ranges);
  return !ranges.contain(result.box);
}

void choice_mark_misfit(CHOICE& choice, const CHAR_RESULT& result) {
  choice.flags.set(ChoiceFlag::misfit, choice_misfits_line(choice, result, false, result.first_group->rows));
}

bool choice_fix_case(CHOICE& choice, const CHAR_RESULT& result, const LineRows& rows) {
  const char16_t code = choice.codes[0];
  if (choice.code_count > 1 || !ChrUIsAlpha(code)) return false;
  if (!choice_misfits_line(choice, result, false, rows) || choice_misfits_line(choice, result, true, rows)) {
    return false;
  }
  choice_set_code(choice, ChrUIsUpper(code) ? ChrUConv2Lower(code) : ChrUConv2Upper(code));
  if (choice_misfits_line(choice, result, false, rows)) {
    choice_set_code(choice, code);
    return false;
  }
  choice.flags.clear(ChoiceFlag::misfit);
  return true;
}

namespace {

// Rows that stand for the lines themselves: a range tells which lines an edge may lie on.
constexpr Rows kSymbolicRows{0, 2, 4, 6};

/// Gathers what the readings of a choice tell about the rows.
class RowInference {
 public:
  RowInference(const I2BOX& box, int base, const Rows& group_rows)
      : box_(box), base_(base), group_second_(group_rows.second), tolerance_(row_tolerance(group_rows)) {
    inferred_.rows.base = inferred_.rows.second = inferred_.rows.mean = inferred_.rows.top = clamp_coordinate(base);
  }

  void add_reading(const CHOICE& choice, bool alternatives) {
    EdgeRanges ranges{32767, -32768, 32767, -32768};
    for (char16_t code : choice_codes(choice)) {
      choice_vertical_ranges(code_in_pass(code, alternatives), kSymbolicRows, 0, ranges);
    }
    const int top = ranges.lowest_top;
    if (top != ranges.highest_top || (top != kSymbolicRows.top && top != kSymbolicRows.mean)) return;
    const bool is_tall = top == kSymbolicRows.top;
    const bool may_end_at_base = ranges.lowest_bottom == kSymbolicRows.base;
    const bool may_end_below = ranges.highest_bottom > kSymbolicRows.base;
    if (ranges.lowest_bottom < kSymbolicRows.base || ranges.highest_bottom > kSymbolicRows.second) return;
    if (!may_end_at_base && ranges.lowest_bottom != kSymbolicRows.second) return;

    if (may_end_at_base && is_near(box_.bottom, base_)) {
      set_upper_row(is_tall);
    } else if (!may_end_at_base || (may_end_below && is_near(box_.bottom, group_second_))) {
      if (box_.bottom <= base_ + tolerance_ || box_.top >= base_ - tolerance_) return;
      inferred_.rows.second = box_.bottom;
      set_upper_row(is_tall);
    } else {
      (is_tall ? tall_height_ : x_height_) = box_.height();
    }
  }

  InferredRows result() {
    if (inferred_.known || (tall_height_ == 0 && x_height_ == 0)) return inferred_;
    // The character stands on a line of its own.
    LineRows& rows = inferred_.rows;
    rows.base = rows.second = rows.mean = rows.top = box_.bottom;
    if (tall_height_ == 0) {
      rows.mean = clamp_coordinate(box_.bottom - x_height_);
    } else {
      rows.top = clamp_coordinate(box_.bottom - tall_height_);
    }
    inferred_.known = true;
    return inferred_;
  }

 private:
  bool is_near(int row, int other) const { return std::abs(row - other) <= tolerance_; }
  void set_upper_row(bool is_tall) {
    (is_tall ? inferred_.rows.top : inferred_.rows.mean) = box_.top;
    inferred_.known = true;
  }

  const I2BOX& box_;
  int base_;
  int group_second_;
  int tolerance_;
  int tall_height_ = 0;
  int x_height_ = 0;
  InferredRows inferred_;
};

}  // namespace

InferredRows choice_infer_rows(const CHOICE& choice, const CHAR_RESULT& result, int base_row) {
  RowInference inference(result.box, base_row, to_rows(result.first_group->rows));
  if (has_no_place(choice.codes[0])) return inference.result();
  // Letters whose cases differ only in size tell both upper rows; the caller decides which one holds.
  inference.add_reading(choice, true);
  if (last_code_has_alternative(choice)) inference.add_reading(choice, false);
  return inference.result();
}

}  // namespace tevk
