// The slant of a letter from where its outline crosses two rows.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>

#include "engine/model/outlines/chain_cursor.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/stroke_slant.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kFar = 9999999;
// A side that moves further sideways on a row, or between the rows, is no stroke.
constexpr int kMaxRowRun = 3;

/// Walks round an outline and notes where its sides cross the two rows.
class RowCrossings {
 public:
  RowCrossings(int upper_row, int lower_row, std::optional<float> longest_leaning_run)
      : upper_(upper_row), lower_(lower_row), longest_leaning_run_(longest_leaning_run) {}

  void walk(const POLY_STEP& outline) {
    ChainCursor at(outline);
    int skipped = 0;
    do {
      at.forward();
    } while (is_on_row(at.y()) && ++skipped < outline.step_count);
    for (int i = 0; i < outline.step_count && !upright_; ++i, at.forward()) visit(at);
  }

  /// A side runs on without a step sideways: the letter stands upright.
  bool is_upright() const { return upright_; }
  bool is_wide() const { return wide_; }
  bool has_left() const { return left_upper_ != kFar && left_lower_ != kFar; }
  bool has_right() const { return right_upper_ != -kFar && right_lower_ != -kFar; }

  /// Columns by which the sides lean over the band.
  double lean(SlantSides sides) const {
    const double left = left_upper_ - left_lower_;
    const double right = right_upper_ - right_lower_;
    switch (sides) {
      case SlantSides::all:
        return ((up_upper_ - up_lower_) + left + (down_upper_ - down_lower_) + right) * 0.25;
      case SlantSides::left:
        return left;
      case SlantSides::right:
        return right;
      case SlantSides::outer:
        return (left + right) * 0.5;
    }
    return 0;
  }

 private:
  /// The last crossing; a side counts when two follow each other in its direction.
  enum class State { none, up_at_upper, down_at_upper, up_at_lower, down_at_lower };

  bool is_on_row(int y) const { return y == upper_ || y == lower_; }
  static bool is_vertical(int code) { return code == NORTH || code == SOUTH; }

  void visit(const ChainCursor& at) {
    const int code = at.leaving_code();
    const bool between = at.y() > upper_ && at.y() < lower_;
    if (longest_leaning_run_) measure_run(is_vertical(code) && between);
    if (upright_) return;
    if (is_on_row(at.y())) {
      sideways_ = 0;
      follow_row(at, code);
    } else if (between) {
      if (!is_vertical(code)) {
        ++sideways_;
        return;
      }
      if (sideways_ > kMaxRowRun) leave_stroke();
      sideways_ = 0;
    }
  }

  void measure_run(bool goes_on) {
    if (goes_on) {
      ++run_length_;
      return;
    }
    upright_ = static_cast<float>(run_length_) > *longest_leaning_run_;
    run_length_ = 0;
  }

  void leave_stroke() {
    wide_ = true;
    state_ = State::none;
  }

  void follow_row(const ChainCursor& at, int code) {
    if (!is_vertical(code)) {
      if (!run_.is_open) run_ = {true, at.arriving_code(), at.x()};
      return;
    }
    const bool is_upper = at.y() == upper_;
    if (!run_.is_open) {
      record(at.x(), code, is_upper);
    } else if (run_.arriving_code != code) {
      // The outline turned back on the row: it only counts as the end of a side begun on the other one.
      const bool ends_side =
          is_upper ? state_ == State::down_at_upper && code == SOUTH : state_ == State::up_at_lower && code == NORTH;
      if (ends_side) record(at.x(), code, is_upper);
    } else if (std::abs(at.x() - run_.x) > kMaxRowRun) {
      leave_stroke();
    } else {
      record((at.x() + run_.x) / 2, code, is_upper);
    }
    run_.is_open = false;
  }

  void record(int x, int code, bool is_upper) {
    if (code == NORTH && is_upper) {
      up_upper_ = std::min(up_upper_, x);
      if (state_ == State::up_at_lower) {
        right_lower_ = pending_right_;
        right_upper_ = std::max(right_upper_, x);
      }
      state_ = State::up_at_upper;
    } else if (code == NORTH) {
      up_lower_ = std::min(up_lower_, x);
      pending_right_ = std::max(x, right_lower_);
      state_ = State::up_at_lower;
    } else if (is_upper) {
      pending_left_ = std::min(x, left_upper_);
      down_upper_ = std::max(down_upper_, x);
      state_ = State::down_at_upper;
    } else {
      down_lower_ = std::max(down_lower_, x);
      if (state_ == State::down_at_upper) {
        left_upper_ = pending_left_;
        left_lower_ = std::min(left_lower_, x);
      }
      state_ = State::down_at_lower;
    }
  }

  /// A walk along one of the rows, with the step that led to it.
  struct RowRun {
    bool is_open = false;
    int arriving_code = 0;
    int x = 0;
  };

  int upper_;
  int lower_;
  std::optional<float> longest_leaning_run_;
  State state_ = State::none;
  RowRun run_;
  int sideways_ = 0;  // steps between the rows since the last vertical one
  int run_length_ = 0;
  bool wide_ = false;
  bool upright_ = false;

  int up_upper_ = kFar;
  int up_lower_ = kFar;
  int down_upper_ = -kFar;
  int down_lower_ = -kFar;
  int left_upper_ = kFar;
  int left_lower_ = kFar;
  int pending_left_ = kFar;
  int right_upper_ = -kFar;
  int right_lower_ = -kFar;
  int pending_right_ = -kFar;
};

}  // namespace

I2COORD crossing_slant(const POLY_STEP& outline, const CrossingRows& rows, SlantSides sides, int limit,
                       bool straight_is_upright) {
  constexpr I2COORD kNoSlant{0, 1};
  if (outline.step_count == 0) return kNoSlant;
  const auto [top, bottom, upper_share, lower_share] = rows;
  const int upper_row = static_cast<int>(std::floor((1 - upper_share) * bottom + upper_share * top));
  const int lower_row = static_cast<int>(
      std::floor((1 - static_cast<double>(lower_share)) * bottom + static_cast<double>(lower_share) * top + 0.999));
  std::optional<float> longest_leaning_run;
  if (straight_is_upright) longest_leaning_run = std::max(3.0f, dblmuldbl(bottom - top, 0.38));

  RowCrossings crossings(upper_row, lower_row, longest_leaning_run);
  crossings.walk(outline);
  if (!crossings.has_left() && !(sides == SlantSides::right && crossings.has_right())) {
    constexpr float kNarrowBand = 0.3125f;
    const bool can_narrow = crossings.is_wide() && lower_share <= 0.3f;
    return can_narrow
               ? crossing_slant(outline, {top, bottom, 1 - kNarrowBand, kNarrowBand}, sides, limit, straight_is_upright)
               : kNoSlant;
  }

  const double lean = crossings.lean(sides) * 10;
  const int height = (lower_row - upper_row) * 10;
  int dx = 0;
  if (std::abs(lean) >= 0.001) dx = static_cast<int>(std::floor(lean + (height / lean <= limit ? 0.9 : 0.1)));
  if (crossings.is_upright() || height < 1.5 * dx) dx = 0;
  // A side that was crossed only once lies far off.
  return {clamp_coordinate(dx), clamp_coordinate(-height)};
}

}  // namespace tevk
