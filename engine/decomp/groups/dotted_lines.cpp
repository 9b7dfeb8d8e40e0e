#include "engine/decomp/groups/dotted_lines.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/decomp/alignment/group_lanes.h"
#include "engine/decomp/alignment/group_neighbours.h"
#include "engine/decomp/groups/group_repeats.h"
#include "engine/decomp/limits.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"
#include "host/base/statistics.h"

namespace tevk {
namespace {

constexpr double kStartReach = 8.5;  // thicknesses of the first piece
constexpr int kWidestPitch = 15;     // sizes of the first piece

// Where the next piece is looked for.
constexpr double kNextPitch = 1.2;
constexpr double kNextGap = 0.8;
constexpr double kSecondPitch = 2.2;  // when a piece is missing

constexpr double kLikeRatio = 1.2;
constexpr int kLikeDifference = 4;  // pixels
constexpr int kPairDifference = 6;

constexpr double kSteepest = 0.05;
constexpr double kStraight = 0.3;  // mean thicknesses off the line, a piece
constexpr double kLongStraight = 0.7;
constexpr std::size_t kLongChain = 101;
constexpr double kSureShare = 1.5;
constexpr int kDashLength = 3;  // thicknesses

struct LineRule : RepeatKind {
  ClumpKind kind;  // also the shape class and the tag of what is in such a line
  std::size_t fewest;

  int tag() const { return static_cast<int>(kind); }
};
constexpr LineRule kRow{kRowRepeat, ClumpKind::row, 4};
constexpr LineRule kColumn{kColumnRepeat, ClumpKind::column, 6};

bool is_like(double a, double b, int difference = kLikeDifference) {
  return approximately_equal_double(a, b, kLikeRatio) || std::abs(a - b) < difference;
}

/// Distances from the first piece to the nearest other one.
struct Pitch {
  int centres;
  int gap;
  bool only_dashes;  // dots that follow one another stay as they are
};

/// Dots are joined only on grids with more cells along the line than the search has pixels. On pages of usual size
/// leaders stay in their text lines, which know how to treat them; dashes would be read there.
std::optional<Pitch> start_pitch(const CLUMP_LANES& lanes, const FiledClump& start, const LineRule& rule) {
  const Axis across = cross_axis(rule.axis);
  const int centre = along(start.box.centre(), rule.axis);
  std::optional<Pitch> nearest;
  int reach = static_cast<int>(kStartReach * std::max(extent(start.box, across), kMinWindow));
  const int cells = lanes.grid().cell_count(rule.axis);
  const bool only_dashes = reach >= cells;
  const int farthest = only_dashes ? cells * kBucketSize : cells;
  for (; !nearest && reach < farthest; reach *= 2) {
    for (const int step : {1, -1}) {
      const FiledClump* other =
          next_clump(lanes, start, rule.axis,
                     {centre, centre + step * reach, low_side(start.box, across), high_side(start.box, across)});
      if (!other || !other->clump->flags.has_any(Flags(rule.repeat) | rule.sure_repeat)) continue;
      const int distance = std::abs(along(other->box.centre(), rule.axis) - centre);
      if (nearest && distance >= nearest->centres) continue;
      nearest = {distance, -overlap(start.box, other->box, rule.axis), only_dashes};
    }
  }
  return nearest;
}

/// A row or column of pieces that follow one another in even steps.
class Chain {
 public:
  Chain(const CLUMP_LANES& lanes, const LineRule& rule, const FiledClump& start, const Pitch& pitch)
      : lanes_(lanes),
        rule_(rule),
        axis_(rule.axis),
        across_(cross_axis(rule.axis)),
        pitch_(pitch),
        start_(start),
        pieces_{start.clump},
        low_(low_side(start.box, axis_)),
        high_(high_side(start.box, axis_)),
        thickness_sum_(extent(start.box, across_)),
        length_sum_(extent(start.box, axis_)),
        gap_(pitch.gap) {}

  /// Adds the pieces that follow the first one in a direction.
  void walk(int step) {
    const FiledClump* end = &start_;
    int offset = 0;  // from the end's centre on, where the last unit of a pair stands
    while (const FiledClump* next = find_next(*end, step)) {
      if (next->clump->shape_class == rule_.tag() || !lies_beyond(next->box, end->box, step)) return;
      const int distance = step * (along(next->box.centre(), axis_) - along(end->box.centre(), axis_)) - offset;
      const Match match = match_of(next->box, distance);
      if (match == Match::none) {
        if (axis_ == Axis::vertical && is_short_end(next->box, end->box)) add(*next->clump, Match::unit);
        return;
      }
      add(*next->clump, match);
      offset = match == Match::pair ? pitch_.centres / 2 : 0;
      end = next;
    }
  }

  /// Makes a rule line of the chain, or marks its pieces as tried.
  void settle() {
    std::ranges::stable_sort(pieces_, {}, [this](const CHAR_GROUP* piece) { return low_side(piece->box, axis_); });
    const bool is_text = axis_ == Axis::vertical && (reads_as_strokes() || stand_in_words());
    const std::optional<Fit> fit = is_text ? std::nullopt : fit_line();
    if (fit) return make_line(*fit);
    for (CHAR_GROUP* piece : pieces_) {
      piece->flags.set(GroupFlag::rejected_chain);
      if (is_text) piece->flags.clear(rule_.sure_repeat);
    }
  }

 private:
  enum class Match { none, unit, pair, after_missing };

  /// The place across the line at a place along it.
  struct Fit {
    double slope;
    double start;

    double at(double place) const { return slope * place + start; }
  };

  double thickness() const { return thickness_sum_ / units_; }
  double length() const { return length_sum_ / units_; }

  const FiledClump* find_next(const FiledClump& end, int step) const {
    const int gap = static_cast<int>(kNextGap * pitch_.gap);
    const int reach = static_cast<int>(kNextPitch * pitch_.centres);
    const int far_reach = std::max(2 * pitch_.centres + 4, static_cast<int>(kSecondPitch * pitch_.centres));
    const int front = side_towards(end.box, axis_, step), back = side_towards(end.box, axis_, -step);
    const FiledClump* next = find_between(end, front + step * gap, front + step * reach);
    return next ? next : find_between(end, back + step * gap, front + step * far_reach);
  }

  const FiledClump* find_between(const FiledClump& end, int a, int b) const {
    return next_clump(
        lanes_, end, axis_,
        {std::min(a, b), std::max(a, b), low_side(end.box, across_) - 1, high_side(end.box, across_) + 1});
  }

  bool lies_beyond(const I2BOX& box, const I2BOX& end, int step) const {
    return step * (low_side(box, axis_) - low_side(end, axis_)) > 0 &&
           step * (high_side(box, axis_) - high_side(end, axis_)) > 0;
  }

  Match match_of(const I2BOX& box, int distance) const {
    const int box_length = extent(box, axis_);
    if (!is_like(extent(box, across_), thickness())) return Match::none;
    const bool is_unit = is_like(box_length, length());
    if (is_unit && is_like(distance, pitch_.centres)) return Match::unit;
    if (is_like(box_length, 2 * length() + gap_, kPairDifference) && is_like(distance, 1.5 * pitch_.centres)) {
      return Match::pair;
    }
    return is_unit && is_like(distance, 2 * pitch_.centres) ? Match::after_missing : Match::none;
  }

  /// The last dash of a column may be cut short.
  bool is_short_end(const I2BOX& box, const I2BOX& end) const {
    return is_like(extent(box, across_), thickness()) && extent(box, axis_) < length() &&
           std::abs(-overlap(box, end, axis_) - gap_) < kLikeDifference;
  }

  void add(CHAR_GROUP& piece, Match match) {
    const double mean_thickness = thickness(), mean_length = length();
    const int piece_thickness = extent(piece.box, across_), piece_length = extent(piece.box, axis_);
    switch (match) {
      case Match::pair:
        units_ += 2;
        thickness_sum_ += 2 * piece_thickness;
        length_sum_ += 2 * mean_length;
        break;
      case Match::after_missing:
        units_ += 2;
        thickness_sum_ += piece_thickness + mean_thickness;
        length_sum_ += piece_length + mean_length;
        break;
      default:
        units_ += 1;
        thickness_sum_ += piece_thickness;
        length_sum_ += piece_length;
    }
    pieces_.push_back(&piece);
    low_ = std::min(low_, low_side(piece.box, axis_));
    high_ = std::max(high_, high_side(piece.box, axis_));
    gap_ = (high_ - low_ - length_sum_) / (units_ - 1);
  }

  /// A column of ones or brackets is text.
  bool reads_as_strokes() const {
    const auto is_stroke = [](const CHAR_GROUP* piece) {
      const CHAR_RESULT* result = piece->starting_results.front();
      const CHOICE* choice = result ? result->choices.front() : nullptr;
      return choice && choice->code_count > 0 &&
             std::u16string_view(u"1(){}[]").find(choice_code_at(*choice, 0)) != std::u16string_view::npos;
    };
    return 2 * std::ranges::count_if(pieces_, is_stroke) > std::ssize(pieces_);
  }

  /// Where many lines begin alike, equal letters stand below one another, with others close by on their lines.
  bool stand_in_words() const {
    constexpr double kLeastLength = 1.5;                        // thicknesses; dots of a ground lie close together, too
    constexpr double kNear = 0.4, kLevel = 0.1, kLowest = 0.5;  // lengths
    if (length() < kLeastLength * thickness()) return false;
    const CLUMP_BUCKETS& grid = lanes_.grid();
    const auto has_letter_beside = [&](const CHAR_GROUP* piece) {
      const I2BOX& own = piece->box;
      const auto is_letter = [&](const I2BOX& box) {
        return -own.h_overlap(box) < kNear * length() && box.height() > kLowest * length() &&
               std::abs(box.bottom - own.bottom) <= std::max(kLevel * length(), 1.0);
      };
      const SideClumps beside = nearest_at_sides(grid, grid.window(own, 1, 0), *piece, Axis::horizontal, is_letter);
      return beside.before || beside.after;
    };
    return 2 * std::ranges::count_if(pieces_, has_letter_beside) > std::ssize(pieces_);
  }

  std::size_t count_marked(Flags<GroupFlag> marks) const {
    return std::ranges::count_if(pieces_, [marks](const CHAR_GROUP* piece) { return piece->flags.has_any(marks); });
  }

  /// Upright ones must be long: a column of ones is text.
  bool are_dashes() const {
    constexpr std::size_t kFewest = 8;
    constexpr int kThinnest = 2;                                    // pixels; thinner ones belong to a screen
    constexpr double kShortestLevel = 1.5, kShortestUpright = 3.5;  // thicknesses
    const double shortest = axis_ == Axis::horizontal ? kShortestLevel : kShortestUpright;
    return pieces_.size() >= kFewest && thickness() >= kThinnest && length() > shortest * thickness();
  }

  /// The straight line through the centres; none when they don't make one.
  std::optional<Fit> fit_line() const {
    const std::size_t count = pieces_.size();
    if (pitch_.only_dashes && !are_dashes()) return {};
    LINLSQ points;
    for (const CHAR_GROUP* piece : pieces_) {
      const I2COORD centre = piece->box.centre();
      points.add(along(centre, axis_), along(centre, across_));
    }
    if (count < rule_.fewest || !points.has_slope() || std::abs(points.m()) >= kSteepest) return {};
    const Fit fit{points.m(), points.c(points.m())};
    double off_line = 0;
    for (const CHAR_GROUP* piece : pieces_) {
      const I2COORD centre = piece->box.centre();
      off_line += std::abs(fit.at(along(centre, axis_)) - along(centre, across_));
    }
    if (off_line >= (count < kLongChain ? kStraight : kLongStraight) * count * thickness()) return {};
    const bool is_unsure = kSureShare * count_marked(rule_.sure_repeat) < count &&
                           count - count_marked(Flags(rule_.repeat) | rule_.sure_repeat) > 1 &&
                           length() < kDashLength * thickness();
    return is_unsure ? std::nullopt : std::optional(fit);
  }

  F4COORD point_at(int place, const Fit& fit) const {
    const auto a = static_cast<float>(place), b = static_cast<float>(fit.at(place));
    return axis_ == Axis::horizontal ? F4COORD(a, b) : F4COORD(b, a);
  }

  /// Takes the pieces out of the text and gives the region that holds them a rule line.
  void make_line(const Fit& fit) {
    POLY_REGN* region = enclosing_region(*pieces_.back()->outlines.front());
    CLUMP* line = region ? new CLUMP : nullptr;
    for (CHAR_GROUP* piece : pieces_) {
      POLY_STEP* outline = piece->outlines.front();
      piece->shape_class = static_cast<uint8_t>(rule_.tag());
      outline->set_tag(rule_.tag());
      outline->set_flag(NodeFlag::line_part, true);
      if (!line) continue;
      outline->set_flag(NodeFlag::clump, false);
      line->members.append_at_end(outline);
      line->box |= piece->box;
    }
    if (!line) return;
    line->members.sort(
        [this](const POLY_BASE* a, const POLY_BASE* b) { return low_side(a->box, axis_) - low_side(b->box, axis_); });
    line->end_a = point_at(low_side(pieces_.front()->box, axis_), fit);
    line->end_b = point_at(high_side(pieces_.back()->box, axis_), fit);
    line->length = along(line->end_b, axis_) - along(line->end_a, axis_);
    line->thickness = static_cast<float>(thickness());
    line->kind = rule_.kind;
    line->unit_size = round_half_away(length());
    line->unit_count = units_;
    line->style = line->unit_size <= 2 * line->thickness ? ClumpStyle::dotted : ClumpStyle::dashed;
    region->rule_lines.append_at_end(line);
  }

  const CLUMP_LANES& lanes_;
  const LineRule& rule_;
  const Axis axis_;
  const Axis across_;
  const Pitch pitch_;

  const FiledClump& start_;
  std::vector<CHAR_GROUP*> pieces_;
  int low_;
  int high_;
  int units_ = 1;  // a pair and a missing piece count as well
  double thickness_sum_;
  double length_sum_;
  double gap_;  // mean, between units
};

void follow_chain(const CLUMP_LANES& lanes, const FiledClump& start, const LineRule& rule) {
  const std::optional<Pitch> pitch = start_pitch(lanes, start, rule);
  if (!pitch || pitch->centres > kWidestPitch * std::max(start.box.width(), start.box.height())) return;
  Chain chain(lanes, rule, start, *pitch);
  chain.walk(-1);
  chain.walk(1);
  chain.settle();
}

}  // namespace

void join_repeat_chains(const CLUMP_BUCKETS& grid) {
  const auto may_start = [](const CHAR_GROUP& clump, const LineRule& rule) {
    return clump.flags.has_any(Flags(rule.repeat) | rule.sure_repeat) && !clump.flags.has(GroupFlag::rejected_chain);
  };
  std::vector<const FiledClump*> starts;
  for (const FiledClump& filed : grid.filed_clumps()) {
    if (may_start(*filed.clump, kRow) || may_start(*filed.clump, kColumn)) starts.push_back(&filed);
  }
  if (starts.empty()) return;
  const CLUMP_LANES lanes(grid);
  for (const LineRule* rule : {&kRow, &kColumn}) {
    for (const FiledClump* start : starts) {
      if (run_is_cancelled()) return;
      const POLY_STEP* outline = start->clump->outlines.front();
      // Those before may have made it part of a line.
      if (may_start(*start->clump, *rule) && outline && outline->test_flag(NodeFlag::clump)) {
        follow_chain(lanes, *start, *rule);
      }
    }
  }
}

}  // namespace tevk
