#include "engine/decomp/groups/group_repeats.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/decomp/alignment/group_lanes.h"
#include "engine/decomp/alignment/group_neighbours.h"
#include "engine/decomp/limits.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kThickest = 16;  // pixels across the run

// Shape of a piece. Thin ones of a column may also be frames, as hollow dots are.
constexpr double kRowWidth = 0.35;       // heights
constexpr double kRowCompactness = 1.5;  // above width / height
constexpr double kColumnHeight = 3.0;    // widths
constexpr double kFrameHole = 0.3;       // of the outline's area
constexpr double kFrameSides = 0.75;     // of the vertical steps
constexpr int kFrameMargin = 2;          // pixels

// How much the pieces of a run may differ.
constexpr int kPitchTolerance = 2;  // of doubled distances
constexpr double kPitchRatio = 1.25;
constexpr int kSizeTolerance = 4;
constexpr double kSizeRatio = 3.0;

constexpr double kReach = 7.5;    // sizes of the line from end to end
constexpr int kShortestRun = 24;  // pixels at 300 dpi
constexpr double kBandReach = 1.25;
constexpr int kSeries = 7;

// Text lies over and under a run of letters, not of dots.
constexpr double kCloseBefore = 1.0;  // sizes of the neighbour
constexpr double kCloseBehind = 0.5;
constexpr int kFewNeighbours = 3;
constexpr int kFewNeighboursOfDashes = 5;
constexpr int kDashLength = 4;  // thicknesses

/// A group between its two nearest neighbours on either side.
using Run = std::array<const FiledClump*, 5>;
constexpr int kMiddle = 2;

/// Whether the outline's upright steps run along the sides of its box, and no large hole lies in it.
bool outline_is_frame_like(const CHAR_GROUP& clump) {
  const POLY_STEP* outline = clump.outlines.front();
  if (!outline) return false;
  const float largest_hole = dblmuldbl(kFrameHole, std::abs(outline->area));
  for (const POLY_BASE* child : outline->children) {
    if (std::abs(child->area) > largest_hole) return false;
  }
  int upright = 0, at_sides = 0;
  for (const ChainStep step : outline->steps()) {
    if (!step.is_vertical()) continue;
    ++upright;
    at_sides += step.x <= outline->box.left + kFrameMargin || step.x >= outline->box.right - kFrameMargin;
  }
  return at_sides > dblmuldbl(kFrameSides, upright);
}

bool has_shape(const CHAR_GROUP& clump, Axis axis) {
  const double width = clump.box.width(), height = clump.box.height();
  if (axis == Axis::vertical) return height >= dblmuldbl(kColumnHeight, width) || outline_is_frame_like(clump);
  return width >= dblmuldbl(kRowWidth, height) &&
         group_compactness(clump) <= static_cast<float>(width / height + kRowCompactness);
}

I2BOX line_box(const CHAR_GROUP& clump) { return {clump.box.left, clump.rows.top, clump.box.right, clump.rows.second}; }

int reach_of(const FiledClump& clump, Axis axis) {
  if (axis == Axis::vertical) return std::max(clump.box.height(), kMinWindow);
  const I2BOX line = line_box(*clump.clump);
  const int height = std::max(line.height(), kMinWindow);
  return static_cast<int>(0.5 * kReach * (line.width() / 2 < height ? height : line.width()));
}

struct Spread {
  int least = 32767;
  int most = 0;

  void add(int value) {
    least = std::min(least, value);
    most = std::max(most, value);
  }
  bool is_even(int tolerance, double ratio) const {
    return most - least <= tolerance && most <= dblmuldbl(ratio, least);
  }
};

/// How the pieces of a run differ. Once they are uneven, more pieces don't mend it.
class Evenness {
 public:
  explicit Evenness(Axis axis) : axis_(axis) {}

  void add_piece(const I2BOX& box) {
    length_.add(extent(box, axis_));
    thickness_.add(extent(box, cross_axis(axis_)));
  }
  void add_step(const I2BOX& from, const I2BOX& to) { pitch_.add(std::abs(doubled_centre(to) - doubled_centre(from))); }

  bool holds() const {
    if (pitch_.most - pitch_.least > kPitchTolerance && pitch_.most > dblmuldbl(kPitchRatio, pitch_.least))
      return false;
    return length_.is_even(kSizeTolerance, kSizeRatio) && thickness_.is_even(kSizeTolerance, kSizeRatio) &&
           thickness_.most <= pitch_.least;
  }
  int widest_pitch() const { return pitch_.most / 2; }

 private:
  int doubled_centre(const I2BOX& box) const { return low_side(box, axis_) + high_side(box, axis_); }

  Axis axis_;
  Spread pitch_;  // doubled distances of the pieces' centres
  Spread length_;
  Spread thickness_;
};

/// Looks for next groups. The runs of neighbours overlap, so it remembers what it found last.
class NextClumps {
 public:
  explicit NextClumps(const CLUMP_BUCKETS& grid)
      : lanes_(grid), found_(std::min(std::bit_ceil(kKinds * grid.slot_count() + 1u), kMostFound)) {}

  const CLUMP_BUCKETS& grid() const { return lanes_.grid(); }
  const FiledClump* find(const FiledClump& clump, Axis axis, const ClumpReach& reach) {
    const auto slot = static_cast<std::size_t>(&clump - &grid().filed(0));
    const std::size_t kind = 4 * (axis == Axis::vertical) + 2 * (reach.from < reach.to) + reach.must_overlap;
    Found& found = found_[(kKinds * slot + kind) % found_.size()];
    if (found.clump != &clump || found.axis != axis || found.reach != reach) {
      found = {&clump, axis, reach, next_clump(lanes_, clump, axis, reach)};
    }
    return found.next;
  }

 private:
  static constexpr unsigned kKinds = 8;  // of searches for one group
  static constexpr unsigned kMostFound = 1 << 14;

  struct Found {
    const FiledClump* clump = nullptr;
    Axis axis{};
    ClumpReach reach{};
    const FiledClump* next = nullptr;
  };
  CLUMP_LANES lanes_;
  std::vector<Found> found_;
};

/// The run around a group; none when it is too short or uneven.
std::optional<Run> run_around(NextClumps& clumps, const FiledClump& clump, Axis axis, Evenness& evenness) {
  const Axis across = cross_axis(axis);
  const int reach = reach_of(clump, axis);
  Run run{};
  run[kMiddle] = &clump;
  evenness.add_piece(clump.box);
  for (const int step : {-1, 1}) {
    for (int i = kMiddle; std::abs(i - kMiddle) < kMiddle; i += step) {
      const I2BOX& box = run[i]->box;
      const int edge = side_towards(box, axis, step);
      const FiledClump* next =
          clumps.find(*run[i], axis, {edge, edge + step * reach, low_side(box, across), high_side(box, across)});
      if (!next) return {};
      evenness.add_piece(next->box);
      evenness.add_step(box, next->box);
      if (!evenness.holds()) return {};
      run[i + step] = next;
    }
  }
  return run;
}

/// Whether so many of the gaps' sides have something close to them.
bool have_neighbours(NextClumps& clumps, const Run& run, Axis axis, int reach, int wanted) {
  const Axis across = cross_axis(axis);
  int count = 0;
  for (std::size_t i = 1; i < run.size(); ++i) {
    const I2BOX& box = run[i - 1]->box;
    for (const int step : {-1, 1}) {
      const int edge = side_towards(box, across, step);
      const FiledClump* other = clumps.find(
          *run[i - 1], across, {edge, edge + step * reach, high_side(box, axis), low_side(run[i]->box, axis), false});
      if (!other) continue;
      const int gap = step * (side_towards(other->box, across, -step) - edge);
      const int size = std::max(extent(other->box, across), kMinWindow);
      count += gap < dblmuldbl(step < 0 ? kCloseBefore : kCloseBehind, size);
      if (count == wanted) return true;
    }
  }
  return false;
}

bool is_dash(const I2BOX& box, Axis axis) { return extent(box, axis) >= kDashLength * extent(box, cross_axis(axis)); }

bool stands_alone(NextClumps& clumps, const Run& run, Axis axis, int pitch) {
  const auto is_dash_at = [&](int i) { return is_dash(run[i]->box, axis); };
  const bool has_dashes = is_dash_at(kMiddle - 1) && is_dash_at(kMiddle) && is_dash_at(kMiddle + 1);
  return !have_neighbours(clumps, run, axis, pitch, has_dashes ? kFewNeighboursOfDashes : kFewNeighbours);
}

/// The groups already marked as repeats in the band that the run takes.
std::vector<const FiledClump*> marked_in_band(const CLUMP_BUCKETS& grid, const Run& run, const RepeatKind& kind) {
  const bool is_row = kind.axis == Axis::horizontal;
  const Axis across = cross_axis(kind.axis);
  const FiledClump& middle = *run[kMiddle];
  I2BOX band;
  for (const FiledClump* clump : run) band |= clump->box;
  const ClumpWindow window = is_row ? grid.window(line_box(*middle.clump), 2 * kReach, kBandReach)
                                    : grid.window(middle.box, kBandReach, 2 * kReach);
  std::vector<const FiledClump*> marked;
  grid.for_each_near(window, [&](const FiledClump& other) {
    const int place = along(other.box.centre(), across);
    if (place >= low_side(band, across) && place <= high_side(band, across) && other.clump->flags.has(kind.repeat)) {
      marked.push_back(&other);
    }
  });
  return marked;
}

/// The band that a series of dots gets: about as high as text with that pitch.
I2BOX series_band(const I2BOX& box, int pitch) {
  I2BOX band = box;
  if (box.height() >= pitch) return band;
  if (2 * box.height() < box.width()) {
    band.outset(0, (pitch - box.height()) / 2);
  } else {
    band.top = clamp_coordinate(box.bottom - pitch);
  }
  return band;
}

/// Groups that repeat next to each other.
struct Series {
  std::vector<const FiledClump*> pieces;
  I2BOX band;
  std::size_t settled = 0;
};

/// Marks the run around a group. Answers all that repeat there when they are enough to be sure.
std::optional<Series> mark_repeat(NextClumps& clumps, const FiledClump& clump, const RepeatKind& kind) {
  const Axis axis = kind.axis;
  if (extent(clump.box, cross_axis(axis)) > kThickest) return {};
  if (axis == Axis::horizontal && clump.clump->rows.top == clump.clump->rows.second) return {};
  Evenness evenness(axis);
  const std::optional<Run> run = run_around(clumps, clump, axis, evenness);
  if (!run) return {};
  const int length = high_side(run->back()->box, axis) - low_side(run->front()->box, axis);
  if (length < clumps.grid().dpi() * kShortestRun / 300) return {};
  const int pitch = evenness.widest_pitch();
  if (!stands_alone(clumps, *run, axis, pitch)) return {};
  if (!std::ranges::all_of(*run, [axis](const FiledClump* piece) { return has_shape(*piece->clump, axis); })) return {};

  for (const FiledClump* piece : *run) piece->clump->flags.set(kind.repeat);
  Series series{marked_in_band(clumps.grid(), *run, kind), series_band(clump.box, pitch)};
  if (series.pieces.size() < kSeries) return {};
  for (const FiledClump* piece : series.pieces) piece->clump->flags.set(kind.sure_repeat);
  return series;
}

/// Gives a series of dots its band. Groups that get a text line by that may stand in a series of their own, which is
/// settled before this one goes on.
void mark_rows(NextClumps& clumps, const FiledClump& clump) {
  std::vector<Series> open;
  const auto mark_around = [&](const FiledClump& middle) {
    if (std::optional<Series> series = mark_repeat(clumps, middle, kRowRepeat)) open.push_back(std::move(*series));
  };
  mark_around(clump);
  while (!open.empty()) {
    Series& series = open.back();
    if (series.settled == series.pieces.size()) {
      open.pop_back();
      continue;
    }
    const FiledClump& filed = *series.pieces[series.settled];
    CHAR_GROUP& piece = *filed.clump;
    if (piece.rows.top == piece.rows.second && series.band.height() > 0) {
      piece.rows.top = series.band.top;
      piece.rows.second = series.band.bottom;
      mark_around(filed);
      continue;
    }
    piece.band_top = series.band.top;
    piece.band_bottom = series.band.bottom;
    ++series.settled;
  }
}

}  // namespace

void find_bucket_repeats(const CLUMP_BUCKETS& grid) {
  NextClumps clumps(grid);
  CancelPoll poll;
  for (const FiledClump& clump : grid.filed_clumps()) {
    if (poll.is_cancelled()) return;
    mark_rows(clumps, clump);
    mark_repeat(clumps, clump, kColumnRepeat);
  }
}

void find_repeat(const CLUMP_BUCKETS& grid, const FiledClump& clump, const RepeatKind& kind) {
  NextClumps clumps(grid);
  mark_repeat(clumps, clump, kind);
}

}  // namespace tevk
