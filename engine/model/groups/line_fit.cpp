/*
 * Compares the top and bottom of a character's box with the rows its codes ask for, uses that to
 * correct the case of a letter, and in reverse derives rows from a recognised character. The fit
 * bits of a code become four EdgeRow places, EdgeRows turns these into page rows, and
 * choice_vertical_ranges merges them over the codes of a choice into one EdgeRanges to hold the
 * box against. RowInference takes the same path with symbolic rows, so that the ranges name lines
 * instead of pixels. Rows grow downwards, and the arithmetic expects top, mean, base and second in
 * that order.
 */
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
  // Lowest and highest refer to the row numbers, so the lowest top is the one furthest up the
  // page.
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
  // Adding a half before the cast rounds to the nearest pixel: an x-height of 20 gives 2.375 and
  // so 2.
  return static_cast<int>((rows.base - rows.mean) * kShare + 0.5f);
}
/// The same, kept below half of what capitals rise above x.
int row_tolerance(const Rows& rows) {
  int tolerance = edge_tolerance(rows);
  // Keeps the bands around the top and mean rows apart, or a box could pass for both heights. An
  // x-height of 40 gives 4, but if capitals rise only 7 above it, 8 >= 7 cuts it to 3. The minimum
  // of 1 below takes precedence when the rise is tiny.
  if (2 * tolerance >= rows.mean - rows.top) tolerance = (rows.mean - rows.top - 1) / 2;
  return std::max(tolerance, 1);
}

/// Where an edge may lie.
enum class EdgeRow : uint8_t {
  above_accented_capitals,
  above_accented_letters,
  above_capitals,  // some are a bit larger than others
  capitals,
  below_capitals,
  below_accents,
  above_mean,
  mean,
  above_base,
  below_dot,
  base,
  below_base,
  second,
};

/// The page rows of all places for an edge.
class EdgeRows {
 public:
  EdgeRows(const Rows& rows, int tolerance) : tolerance(tolerance) {
    const auto [top, mean, base, second] = rows;
    const int slack = tolerance / 2;
    const int above_base = (mean + base) / 2;
    // The entries must stay in the order of EdgeRow, whose values index them. Rows 10, 20, 40 and
    // 50 with a tolerance of 2 give -11, 0, 9, 10, 11, 15, 15, 20, 30, 32, 40, 45 and 50; negative
    // rows are fine because these are plain ints.
    rows_ = {top - slack - (base - mean),
             2 * top - mean,
             top - slack,
             top,
             top + slack,
             top + (mean - top + 1) / 2,
             (top + mean) / 2,
             mean,
             above_base,
             above_base + tolerance,
             base,
             (base + second) / 2,
             second};
  }
  int operator[](EdgeRow row) const { return rows_[static_cast<std::size_t>(row)]; }

  const int tolerance;

 private:
  std::array<int, 13> rows_;
};

/// What the place of a character depends on.
struct PlaceTraits {
  explicit PlaceTraits(char16_t code)
      : code(code),
        fit(line_fit_of_unit(code)),
        accent(U2I(code).accent),
        has_mark_above(accent != ' ' && accent != ','),
        is_upper(ChrUIsUpper(code)),
        is_lower(ChrUIsLower(code)),
        varies(is_upper || ChrUIsDigit(code)) {}

  // Members are initialised in the order of declaration, so accent must stay before has_mark_above
  // and is_upper before varies, which read them.
  char16_t code;
  int fit;
  char accent;
  bool has_mark_above;
  bool is_upper;
  bool is_lower;
  bool varies;  // in height
};

/// The edges of one character on a line. The first line that its fit names decides: from above for the lower end of a
/// range, from below for the upper one.
struct CodeEdges {
  CodeEdges() = default;
  explicit CodeEdges(const PlaceTraits& traits)
      : lowest_top(find_lowest_top(traits)),
        highest_top(find_highest_top(traits)),
        lowest_bottom(find_lowest_bottom(traits)),
        highest_bottom(find_highest_bottom(traits)) {}

  EdgeRow lowest_top{};
  EdgeRow highest_top{};
  EdgeRow lowest_bottom{};
  EdgeRow highest_bottom{};

 private:
  static EdgeRow find_lowest_top(const PlaceTraits& of) {
    // The tolerance in below_dot cancels the one that choice_vertical_ranges takes off later, so a
    // dot may start no higher than exactly halfway between mean and base.
    if (of.code == u'.' || of.code == u',') return EdgeRow::below_dot;
    if (of.fit & kTopAtCapitals) {
      if (of.has_mark_above && of.is_lower) return EdgeRow::above_accented_letters;
      // The upper end has no case of its own for marked capitals. Their range runs on to
      // below_capitals, so a box that lacks the mark can still fit.
      if (of.has_mark_above && of.is_upper) return EdgeRow::above_accented_capitals;
      return of.varies ? EdgeRow::above_capitals : EdgeRow::capitals;
    }
    if (of.fit & kTopAboveMean) return EdgeRow::above_mean;
    if (of.fit & kTopAtMean) {
      // A colon counts as tall here but not in find_highest_top, so such letters may start
      // anywhere from the accent's height down to the mean row.
      const bool has_tall_mark = of.accent == '\'' || of.accent == ':' || of.accent == '"';
      return has_tall_mark ? EdgeRow::above_accented_letters : EdgeRow::mean;
    }
    if (of.fit & kTopBelowMean) return EdgeRow::above_base;
    return of.fit & kTopAtBase ? EdgeRow::base : EdgeRow::second;
  }

  static EdgeRow find_highest_top(const PlaceTraits& of) {
    if (of.fit & kTopAtSecond) return EdgeRow::second;
    if (of.fit & kTopAtBase) return EdgeRow::base;
    if (of.fit & kTopBelowMean) return EdgeRow::above_base;
    if (of.fit & kTopAtMean) return of.accent == '\'' || of.accent == '"' ? EdgeRow::below_accents : EdgeRow::mean;
    if (of.fit & kTopAboveMean) return EdgeRow::above_mean;
    if (of.has_mark_above && of.is_lower) return EdgeRow::below_accents;
    return of.varies ? EdgeRow::below_capitals : EdgeRow::capitals;
  }

  static EdgeRow find_lowest_bottom(const PlaceTraits& of) {
    if (of.fit & kBottomAtCapitals) return of.varies ? EdgeRow::above_capitals : EdgeRow::capitals;
    if (of.fit & kBottomAtMean) return EdgeRow::mean;
    if (of.fit & kBottomAboveBase) return EdgeRow::above_base;
    if (of.fit & kBottomAtBase) return EdgeRow::base;
    return of.fit & kBottomBelowBase ? EdgeRow::below_base : EdgeRow::second;
  }

  static EdgeRow find_highest_bottom(const PlaceTraits& of) {
    if (of.fit & kBottomAtSecond) return EdgeRow::second;
    if (of.fit & kBottomBelowBase) return EdgeRow::below_base;
    if (of.fit & kBottomAtBase) return EdgeRow::base;
    if (of.fit & kBottomAboveBase) return EdgeRow::above_base;
    if (of.fit & kBottomAtMean) return EdgeRow::mean;
    return of.varies ? EdgeRow::below_capitals : EdgeRow::capitals;
  }
};

CodeEdges code_edges(char16_t code) {
  // Computed once, on the first call, for codes below 0x180; higher ones are worked out each time.
  static const auto of_latin = [] {
    std::array<CodeEdges, 0x180> edges;
    for (std::size_t i = 0; i < edges.size(); ++i) edges[i] = CodeEdges(PlaceTraits(static_cast<char16_t>(i)));
    return edges;
  }();
  return code < of_latin.size() ? of_latin[code] : CodeEdges(PlaceTraits(code));
}

/// Widens the ranges by those of one character.
void choice_vertical_ranges(char16_t code, const EdgeRows& rows, EdgeRanges& ranges) {
  if (has_no_place(code)) return;
  const CodeEdges edges = code_edges(code);
  // The ranges become the hull of what the characters allow, since one box holds them all. If one
  // ends at base 40 and another at second 50, a tolerance of 2 gives bottoms from 38 to 52, and
  // one at 45 passes too.
  ranges.lowest_top = std::min(ranges.lowest_top, rows[edges.lowest_top] - rows.tolerance);
  ranges.highest_top = std::max(ranges.highest_top, rows[edges.highest_top] + rows.tolerance);
  ranges.lowest_bottom = std::min(ranges.lowest_bottom, rows[edges.lowest_bottom] - rows.tolerance);
  ranges.highest_bottom = std::max(ranges.highest_bottom, rows[edges.highest_bottom] + rows.tolerance);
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
  // Needs a choice with at least one code.
  const char16_t last = choice_code_at(choice, choice.code_count - 1);
  return look_alike(last) != last;
}

struct LineFitTest {
  EdgeRanges ranges;
  char16_t last_code;
  bool fits;
};

LineFitTest test_pass(const CHOICE& choice, const I2BOX& box, bool alternatives, const EdgeRows& rows) {
  const int top = rows[EdgeRow::capitals], second = rows[EdgeRow::second];
  // The ranges start inside out, lowest at the second row and highest at the top, so that the
  // first character with a place sets both ends. Characters without a place leave them as they
  // are.
  LineFitTest test{{second, top, second, top}, kEmptyCode, false};
  for (char16_t code : choice_codes(choice)) {
    test.last_code = code_in_pass(code, alternatives);
    choice_vertical_ranges(test.last_code, rows, test.ranges);
  }
  test.fits = test.ranges.contain(box);
  return test;
}

LineFitTest test_line_fit(const CHOICE& choice, const I2BOX& box, bool use_alternatives, const Rows& rows) {
  const EdgeRows edge_rows(rows, row_tolerance(rows));
  if (use_alternatives) {
    const LineFitTest test = test_pass(choice, box, true, edge_rows);
    // The plain pass runs only if look-alikes failed and the last code has one. The ranges
    // returned then belong to the choice's own codes, not to the look-alikes.
    if (test.fits || !last_code_has_alternative(choice)) return test;
  }
  return test_pass(choice, box, false, edge_rows);
}

}  // namespace

bool choice_misfits_line(const CHOICE& choice, const CHAR_RESULT& result, bool use_alternatives, const LineRows& rows) {
  // A choice that begins with a reject or join mark counts as a misfit here, whereas
  // choice_line_fit gives it no flags and choice_code_misfits_group lets it pass.
  return has_no_place(choice.codes[0]) || !test_line_fit(choice, result.box, use_alternatives, to_rows(rows)).fits;
}

Flags<FitFlag> choice_line_fit(const CHOICE& choice, const CHAR_RESULT& result, bool use_alternatives,
                               const LineRows& line_rows) {
  Flags<FitFlag> flags;
  if (has_no_place(choice.codes[0])) return flags;
  const Rows rows = to_rows(line_rows);
  const int tolerance = row_tolerance(rows);
  const auto [ranges, code, fits] = test_line_fit(choice, result.box, use_alternatives, rows);
  // True when the characters agree on a single row: with second at 50 and a tolerance of 2, the
  // range must be exactly 48 to 52. This works only with the same tolerance that test_line_fit
  // used.
  auto only_at = [tolerance](int row, int lowest, int highest) {
    return lowest == row - tolerance && highest == row + tolerance;
  };

  if (only_at(rows.second, ranges.lowest_bottom, ranges.highest_bottom)) flags.set(FitFlag::ends_at_second);
  // Capitals and digits have slack around the top row, so from a tolerance of 2 on their range is
  // wider than a single row, and the last tested code has to identify them.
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
  // Not limited by the rise of capitals as in row_tolerance: an x-height of 40 with a rise of 7
  // keeps 4 here instead of 3.
  const int tolerance = std::max(1, edge_tolerance(rows));
  EdgeRanges ranges{rows.second, rows.top, rows.second, rows.top};
  choice_vertical_ranges(code, EdgeRows(rows, tolerance), ranges);
  return !ranges.contain(result.box);
}

void choice_mark_misfit(CHOICE& choice, const CHAR_RESULT& result) {
  // Look-alikes are left out, so the mark speaks for the choice's own codes. The result must have
  // a first group.
  choice.flags.set(ChoiceFlag::misfit, choice_misfits_line(choice, result, false, result.first_group->rows));
}

bool choice_fix_case(CHOICE& choice, const CHAR_RESULT& result, const LineRows& rows) {
  const char16_t code = choice.codes[0];
  if (choice.code_count > 1 || !ChrUIsAlpha(code)) return false;
  const char16_t other = ChrUIsUpper(code) ? ChrUConv2Lower(code) : ChrUConv2Upper(code);
  // An "l" looks like an "I", but not like its capital.
  if (look_alike(code) != other && look_alike(other) != code) return false;
  // Goes on only if the letter itself misfits and its look-alike fits. That look-alike need not be
  // the other case, as the check above accepts a link in either direction, so the new code is
  // tested again and taken back if it fails.
  if (!choice_misfits_line(choice, result, false, rows) || choice_misfits_line(choice, result, true, rows)) {
    return false;
  }
  choice_set_code(choice, other);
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
    // Without tolerance, the ends of a range are the line numbers themselves. The even spacing
    // leaves odd numbers for places between lines: 1 lies between top and mean, 5 between base and
    // second.
    static const EdgeRows symbolic_rows(kSymbolicRows, 0);
    EdgeRanges ranges{32767, -32768, 32767, -32768};
    for (char16_t code : choice_codes(choice)) {
      choice_vertical_ranges(code_in_pass(code, alternatives), symbolic_rows, ranges);
    }
    const int top = ranges.lowest_top;
    // A reading helps only if its top can lie on just one line, top or mean. A marked capital
    // ranges from -2 to 0 and is passed over, as is a choice whose ranges were never set.
    if (top != ranges.highest_top || (top != kSymbolicRows.top && top != kSymbolicRows.mean)) return;
    const bool is_tall = top == kSymbolicRows.top;
    const bool may_end_at_base = ranges.lowest_bottom == kSymbolicRows.base;
    const bool may_end_below = ranges.highest_bottom > kSymbolicRows.base;
    if (ranges.lowest_bottom < kSymbolicRows.base || ranges.highest_bottom > kSymbolicRows.second) return;
    // A bottom range that starts at 5, between base and second, names no line to learn from.
    if (!may_end_at_base && ranges.lowest_bottom != kSymbolicRows.second) return;

    // A box that ends at the expected base tells just its upper row. One that could end there but
    // meets neither base nor second leaves only its height, for result() to use.
    if (may_end_at_base && is_near(box_.bottom, base_)) {
      set_upper_row(is_tall);
    } else if (!may_end_at_base || (may_end_below && is_near(box_.bottom, group_second_))) {
      // A descender must cross the base row clearly on both sides. With base 100 and a tolerance
      // of 2, a box from 80 to 112 sets second to 112, while one from 99 to 112 tells nothing.
      if (box_.bottom <= base_ + tolerance_ || box_.top >= base_ - tolerance_) return;
      inferred_.rows.second = box_.bottom;
      set_upper_row(is_tall);
    } else {
      (is_tall ? tall_height_ : x_height_) = box_.height();
    }
  }

  InferredRows result() {
    // Rows matched against the given base win over bare heights; with neither, the rows all equal
    // the base and known stays false.
    if (inferred_.known || (tall_height_ == 0 && x_height_ == 0)) return inferred_;
    // The character stands on a line of its own.
    LineRows& rows = inferred_.rows;
    rows.base = rows.second = rows.mean = rows.top = box_.bottom;
    // The tall height has precedence if both were found. A bottom of 150 and a tall height of 20
    // put top at 130 and leave the other rows at 150.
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

  // Held by reference, so the result that owns the box must outlive this object.
  const I2BOX& box_;
  int base_;
  int group_second_;
  int tolerance_;
  // Zero means that no reading has left a height.
  int tall_height_ = 0;
  int x_height_ = 0;
  InferredRows inferred_;
};

}  // namespace

InferredRows choice_infer_rows(const CHOICE& choice, const CHAR_RESULT& result, int base_row) {
  // Built before the check for marks, so that even a reject returns rows filled with the base row.
  RowInference inference(result.box, base_row, to_rows(result.first_group->rows));
  if (has_no_place(choice.codes[0])) return inference.result();
  // Letters whose cases differ only in size tell both upper rows; the caller decides which one holds.
  inference.add_reading(choice, true);
  // The two readings add up: if one is tall and the other small, both top and mean are set to the
  // top of the box.
  if (last_code_has_alternative(choice)) inference.add_reading(choice, false);
  return inference.result();
}

}  // namespace tevk
