#include "engine/decomp/groups/fragment_joining.h"

#include <algorithm>
#include <cstdlib>

#include "engine/decomp/alignment/group_neighbours.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kSpeck = 4;       // pixels: what is smaller both ways gathers nothing round it
constexpr int kMostParts = 10;  // more are a texture, no pieces of one character

// Clusters of overlapping groups.
constexpr int kMostGrowth = 3;  // sizes of the first group
constexpr int kMergePasses = 2;
constexpr double kReachBeside = 1.5;
constexpr double kReachAbove = 2.3;
constexpr int kSimilarSize = 4;  // pixels

// Pieces beside each other.
constexpr double kCommonHeight = 0.9;  // of the lower piece's
constexpr int kProbeReach = 3;
constexpr int kSmallestProbe = 5;
constexpr int kMostPieces = 4;
constexpr double kWidestPair = 1.2;  // heights of the higher piece

/// Joins every other group near by that `wanted` tells to this one; how many there were.
template <class Wanted>
int join_near(CLUMP_BUCKETS& grid, const ClumpWindow& window, FiledClump& clump, Wanted wanted) {
  CHAR_GROUP& group = *clump.clump;
  int joined = 0;
  grid.take_near(window, [&](CHAR_GROUP& other) {
    if (&other == &group || !wanted(other.box)) return false;
    group.outlines.splice_back(other.outlines);
    group.box |= other.box;
    group_forget_measures(group);
    group_free(&other);
    ++joined;
    return true;
  });
  clump.box = group.box;
  if (CHAR_RESULT* result = group.starting_results.front()) result->box = group.box;  // it is to be read whole
  return joined;
}

/// One outline with edges as letters have them lets all of the group pass for a character; whether there is one.
bool spread_letter_edges(CHAR_GROUP& clump) {
  bool has_letter_edges = false;
  for (const POLY_STEP* outline : clump.outlines) has_letter_edges |= outline->get_tag() == kMixedEdges;
  if (!has_letter_edges) return false;
  for (POLY_STEP* outline : clump.outlines) outline->set_tag(kMixedEdges);
  return true;
}

bool is_speck(const I2BOX& box) { return box.width() < kSpeck && box.height() < kSpeck; }

/// Takes in the groups that lie in this one.
void absorb_contained_clumps(CLUMP_BUCKETS& grid, FiledClump& clump) {
  if (is_speck(clump.box) || (clump.box.width() > grid.dpi() && clump.box.height() > grid.dpi())) return;
  const ClumpWindow window = grid.window(clump.box, 0, 0);
  I2BOX probe = clump.box;
  probe.outset(kSpeck, kSpeck);
  const auto is_inside = [&probe](const I2BOX& box) { return probe.contains(box); };
  int count = 0;
  grid.for_each_near(window,
                     [&](const FiledClump& other) { count += other.clump != clump.clump && is_inside(other.box); });
  if (count <= kMostParts && join_near(grid, window, clump, is_inside) > 0) spread_letter_edges(*clump.clump);
}

/// Whether a large cluster is rather a few words or marks among others of their size.
bool stands_among_likes(const CLUMP_BUCKETS& grid, const I2BOX& cluster) {
  const int size = std::max(cluster.width(), cluster.height());
  int64_t inside_area = 0;
  int others = 0, similar = 0;
  grid.for_each_near(grid.window(cluster, kReachBeside, kReachAbove), [&](const FiledClump& other) {
    if (cluster.contains(other.box)) {
      inside_area += other.box.area();
      return;
    }
    ++others;
    similar += std::abs(std::max(other.box.width(), other.box.height()) - size) <= kSimilarSize;
  });
  return 2 * inside_area >= cluster.area() || others <= 2 || similar >= 2;
}

/// Joins the groups that overlap this one, and those that overlap them; how many there were.
int merge_overlap_cluster(CLUMP_BUCKETS& grid, FiledClump& clump) {
  if (is_speck(clump.box)) return 0;
  I2BOX cluster = clump.box;
  for (int count = 0, before = -1; count > before;) {
    before = count;
    count = 0;
    grid.for_each_near(grid.window(cluster, 0, 0), [&](const FiledClump& other) {
      if (other.clump == clump.clump || !other.box.overlaps(cluster)) return;
      cluster |= other.box;
      ++count;
    });
    const bool is_wide = cluster.width() > kMostGrowth * clump.box.width();
    const bool is_high = cluster.height() > kMostGrowth * clump.box.height();
    if (count == 0 || count > kMostParts || (is_wide && is_high)) return 0;
  }
  const int largest_character = grid.dpi() / 6;
  if ((cluster.width() > largest_character || cluster.height() > largest_character) &&
      !stands_among_likes(grid, cluster)) {
    return 0;
  }
  const int joined = join_near(grid, grid.window(cluster, 0, 0), clump,
                               [&cluster](const I2BOX& box) { return cluster.contains(box); });
  if (joined > 0) spread_letter_edges(*clump.clump);
  return joined;
}

double slimness(const I2BOX& box) {
  const double width = box.width(), height = box.height();
  return std::max(height / width, width / height);
}

/// Where the rest of a character may lie that a piece and its higher neighbour are parts of: along the axis as far as
/// the piece goes, and a little towards the neighbour unless the piece is a speck; across it as far as the neighbour
/// goes.
I2BOX place_beside(const I2BOX& own, const I2BOX& higher, Axis axis) {
  const bool is_row = axis == Axis::horizontal;
  const I2BOX place = is_row ? I2BOX(own.left, higher.top, own.right, higher.bottom)
                             : I2BOX(higher.left, own.top, higher.right, own.bottom);
  if (own.width() < kSmallestProbe || own.height() < kSmallestProbe) return place;
  const int reach = low_side(higher, axis) < low_side(own, axis) ? -kProbeReach : kProbeReach;
  I2BOX reached = place;
  reached.translate(is_row ? I2COORD(reach, 0) : I2COORD(0, reach));
  reached |= place;
  return reached;
}

/// Widens a box by all groups that reach into it, until there are no more or too many. Answers how many there are.
int take_in_pieces(const CLUMP_BUCKETS& grid, const ClumpWindow& window, I2BOX& cluster) {
  int pieces = 0;
  for (bool has_grown = true; has_grown && pieces <= kMostPieces;) {
    has_grown = false;
    pieces = 0;
    grid.for_each_near(window, [&](const FiledClump& other) {
      if (!other.box.overlaps(cluster)) return;
      ++pieces;
      has_grown |= !cluster.contains(other.box);
      cluster |= other.box;
    });
  }
  return pieces;
}

/// Joins a broken-off piece to the higher one beside it, with what lies between, when they make a fuller shape.
bool join_side_fragment(CLUMP_BUCKETS& grid, const ClumpWindow& window, FiledClump& clump, const CHAR_GROUP& neighbour,
                        Axis axis) {
  const Axis across = cross_axis(axis);
  const I2BOX own = clump.box, higher = neighbour.box;
  const bool reaches_beyond =
      low_side(higher, across) < low_side(own, across) || high_side(higher, across) > high_side(own, across);
  if (!reaches_beyond || overlap(own, higher, across) <= dblmuldbl(kCommonHeight, extent(own, across))) return false;

  I2BOX cluster = place_beside(own, higher, axis);
  const int pieces = take_in_pieces(grid, window, cluster);
  const int height = extent(higher, across);
  const int tolerance = std::max(height / 10, 3);
  const bool keeps_height = std::abs(low_side(cluster, across) - low_side(higher, across)) <= tolerance &&
                            std::abs(high_side(cluster, across) - high_side(higher, across)) <= tolerance;
  if (pieces < 2 || pieces > kMostPieces || slimness(own) <= slimness(cluster) || !keeps_height ||
      dblmuldbl(kWidestPair, height) <= extent(cluster, axis)) {
    return false;
  }
  const int joined = join_near(grid, window, clump, [&cluster](const I2BOX& box) { return box.overlaps(cluster); });
  if (spread_letter_edges(*clump.clump) && axis == Axis::horizontal) clump.clump->shape_class = kMixedEdges;
  return joined > 0;
}

void join_fragment(CLUMP_BUCKETS& grid, FiledClump& clump, Axis axis) {
  const ClumpWindow window =
      axis == Axis::horizontal ? grid.window(clump.box, 1.0, 0.5) : grid.window(clump.box, 0.5, 1.0);
  const Axis across = cross_axis(axis);
  const int least = std::min(extent(clump.box, across), kSpeck);
  const auto [before, after] = nearest_at_sides(
      grid, window, *clump.clump, axis, [&](const I2BOX& box) { return overlap(box, clump.box, across) >= least; });
  if (before && join_side_fragment(grid, window, clump, *before, axis)) return;
  if (after) join_side_fragment(grid, window, clump, *after, axis);
}

}  // namespace

void join_clump_fragments(const I2BOX& box, DLIST<CHAR_GROUP>& clumps, int dpi) {
  CLUMP_BUCKETS grid(box, dpi);
  grid.refill(clumps);
  CancelPoll poll;
  const auto for_clumps = [&](auto work) {
    for (FiledClump& clump : grid.filed_clumps()) {
      if (poll.is_cancelled()) return;
      work(clump);
    }
  };
  for_clumps([&grid](FiledClump& clump) { absorb_contained_clumps(grid, clump); });
  for (int pass = 0, joined = 1; pass < kMergePasses && joined > 0; ++pass) {
    joined = 0;
    for_clumps([&](FiledClump& clump) { joined += merge_overlap_cluster(grid, clump); });
  }
  for_clumps([&grid](FiledClump& clump) {
    join_fragment(grid, clump, Axis::horizontal);
    join_fragment(grid, clump, Axis::vertical);
  });
  grid.drain(clumps);
}

}  // namespace tevk
