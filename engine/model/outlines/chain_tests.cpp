// Points, boxes and other outlines against a chain.
#include <algorithm>
#include <cstdlib>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/chain_visits.h"
#include "engine/model/outlines/scan_tables.h"
#include "engine/model/outlines/vector_outline.h"

namespace tevk {
namespace {

// On each axis the gap is 0 between the sides, so a point in the box or on its edge gets 0. The
// squares are taken in 64 bits.
int64_t squared_distance(I2COORD point, const I2BOX& box) {
  int64_t dx = std::max({box.left - point.x, point.x - box.right, 0});
  int64_t dy = std::max({box.top - point.y, point.y - box.bottom, 0});
  return dx * dx + dy * dy;
}

/// While a chain is walked, a probe's result holds the windings that end with it and whether it was hit.
constexpr int kHit = 1;
// Windings are counted in twos to keep bit 0 free for the hit. This holds for negative sums too:
// -2 with the hit set is -1, and (-1 - 1) / 2 gives back -1.
constexpr int kOneWinding = 2;

/// The first probe of a row that isn't to the left of x.
std::span<ENCLOSURE_PROBE>::iterator first_from(std::span<ENCLOSURE_PROBE> row, int x) {
  // Relies on the row being sorted by x, as PROBE_ROWS::file leaves it.
  return std::ranges::lower_bound(row, x, {}, [](const ENCLOSURE_PROBE& probe) { return probe.point.x; });
}

/// The vertices of a chain by rows, each row in ascending order.
class VertexRows {
 public:
  // A counting sort by row. Counts go in two places ahead, so that after the summing first_[r + 1]
  // is the start of row r; filling the row moves it on to the row's end. With 2 and 3 vertices in
  // two rows, first_ goes from 0, 0, 2, 5 to 0, 2, 5, 5, and row r then spans first_[r] to
  // first_[r + 1].
  explicit VertexRows(const POLY_STEP& outline)
      : top_(outline.box.top), first_(static_cast<std::size_t>(outline.box.height()) + 3) {
    for (ChainStep step : outline.steps()) ++first_[step.y - top_ + 2];
    for (std::size_t i = 2; i < first_.size(); ++i) first_[i] += first_[i - 1];
    x_.resize(static_cast<std::size_t>(outline.step_count));
    for (ChainStep step : outline.steps()) x_[first_[step.y - top_ + 1]++] = static_cast<int16_t>(step.x);
    for (std::size_t i = 0; i + 2 < first_.size(); ++i) std::sort(x_.begin() + first_[i], x_.begin() + first_[i + 1]);
  }
  /// For a row of the outline's box.
  bool contains(I2COORD point) const {
    std::size_t row = static_cast<std::size_t>(point.y - top_);
    // The row isn't checked here, so callers must test the box first.
    return std::binary_search(x_.begin() + first_[row], x_.begin() + first_[row + 1], point.x);
  }

 private:
  int top_;
  std::vector<int32_t> first_;
  std::vector<int16_t> x_;
};

}  // namespace

// Sums the vertical steps that cross a ray from the point to the right. A point that is itself a
// vertex gives kOnOutline instead, and a chain without steps gives 0.
int POLY_STEP::point_winding(I2COORD point) const {
  int sum = 0;
  int x = start.x;
  int y = start.y;
  int left = step_count;
  for (uint8_t byte : packed_codes()) {
    // Four steps can't come back to the point's row from more than four rows away, nor reach the
    // point from more than four columns to its left. Steps far to the right are still walked,
    // because they cross the ray.
    if (std::abs(y - point.y) > kStepsPerByte || point.x - x > kStepsPerByte) {
      x += kByteMoves[byte].x;
      y += kByteMoves[byte].y;
      left -= kStepsPerByte;
      continue;
    }
    // The last byte may hold fewer than four steps; its other codes must not be followed.
    for (int i = std::min(left, kStepsPerByte); i > 0; --i, byte >>= 2) {
      ChainStep step{x, y, byte & 3};
      if (y == point.y && x == point.x) return kOnOutline;
      if (step.is_vertical() && step.row() == point.y && x > point.x) sum += step.dy();
      x += step.dx();
      y += step.dy();
    }
    left -= kStepsPerByte;
  }
  return sum;
}

// Gives each probe the result point_winding would, but walks the chain once for all of them.
// Filing reorders the probes, so callers must go by probe.node and not by position.
void POLY_STEP::classify_probes(std::span<ENCLOSURE_PROBE> probes, PROBE_ROWS& rows) const {
  if (probes.size() <= 2 || step_count == 0) {
    for (ENCLOSURE_PROBE& probe : probes) probe.result = point_winding(probe.point);
    return;
  }
  // Also clears the results, which the walk below adds to. Probes above or below the box are in
  // none of the rows visited and so stay 0.
  rows.file(probes, box);
  for (ChainStep step : steps()) {
    std::span<ENCLOSURE_PROBE> row = rows.row(step.y);
    if (!row.empty()) {
      // Several probes may share a point, and each of them has to be marked.
      for (auto probe = first_from(row, step.x); probe != row.end() && probe->point.x == step.x; ++probe) {
        probe->result |= kHit;
      }
    }
    if (!step.is_vertical()) continue;
    row = rows.row(step.row());
    if (row.empty()) continue;
    // Counts for all probes to the left: noted with the last of them, summed up below.
    if (auto probe = first_from(row, step.x); probe != row.begin()) probe[-1].result += step.dy() * kOneWinding;
  }
  for (int y = box.top; y <= box.bottom; ++y) {
    int sum = 0;
    std::span<ENCLOSURE_PROBE> row = rows.row(y);
    // From right to left, each probe takes up the counts noted with it and with those to its
    // right. With probes at 2, 5 and 9, an edge at 7 is noted with 5 and reaches 5 and 2, but not
    // 9.
    for (auto probe = row.rbegin(); probe != row.rend(); ++probe) {
      bool hit = probe->result & kHit;
      sum += (probe->result - hit) / kOneWinding;
      probe->result = hit ? kOnOutline : sum;
    }
  }
}

bool POLY_STEP::inside_region(const POLY_VECT& region) const {
  if (!region.box.contains(box)) return false;
  if (std::optional<I2BOX> rectangle = region.as_rectangle()) return rectangle->contains(box);
  // The cheap test of single vertices comes first; the runs between them are tested only if all
  // pass.
  for (ChainStep step : steps()) {
    if (region.contains_point({step.x, step.y}) == 0) return false;
  }
  I2COORD from = start;
  I2COORD to = start;
  for (int i = 0; i < step_count; ++i) {
    to += step_vector(i);
    // Equal steps are joined into one straight run, so that segment_crosses is called once per
    // run. The last step always closes its run.
    if (i + 1 < step_count && code_at(i + 1) == code_at(i)) continue;
    if (region.segment_crosses(from, to)) return false;
    from = to;
  }
  return true;
}

// Fails if a vertex of the other outline lies strictly inside this one; shared vertices are
// allowed. Both outlines move by single steps, so the other can get in only by way of a vertex
// they share.
bool POLY_STEP::is_inside(const POLY_STEP& other) const {
  if (step_count == 0 || !other.box.contains(box)) return false;
  int winding = point_winding(other.start);
  if (winding != 0 && winding != kOnOutline) return false;
  VertexRows vertices(*this);
  // Only where the other outline leaves this one can it enter it.
  bool touched = winding == kOnOutline;
  for (ChainStep step : other.steps()) {
    I2COORD point(step.x, step.y);
    // Has to come before the lookup, which takes only rows of the box.
    if (!box.contains(point)) {
      touched = false;
    } else if (vertices.contains(point)) {
      touched = true;
    } else if (touched) {
      // A full walk of this chain, made only for the first vertex after a contact.
      if (point_winding(point) != 0) return false;
      touched = false;
    }
  }
  return true;
}

int POLY_STEP::intersects_box(const I2BOX& other) const {
  if (!box.overlaps(other)) return 0;
  int count = 0;
  for (ChainStep step : steps()) {
    // A step counts only with both ends in the box, so a chain that runs around the box gives 0.
    count += other.contains(I2COORD(step.x, step.y)) && other.contains(I2COORD(step.x + step.dx(), step.y + step.dy()));
  }
  return count;
}

int POLY_STEP::nearest_vertex(I2COORD point, I2COORD* vertex) const {
  // Starting here keeps the result within an int. If the chain is empty or no vertex is nearer,
  // INT32_MAX comes back and `vertex` is left as it was; among equals the first wins.
  int64_t best = INT32_MAX;
  for (ChainStep step : steps()) {
    int64_t dx = step.x - point.x, dy = step.y - point.y;
    int64_t distance = dx * dx + dy * dy;
    if (distance >= best) continue;
    best = distance;
    if (vertex) *vertex = {step.x, step.y};
  }
  return static_cast<int>(best);
}

int POLY_STEP::nearest_vertices(const POLY_STEP& other, I2COORD* here, I2COORD* there) const {
  int best = INT32_MAX;
  for (ChainStep step : steps()) {
    I2COORD point(step.x, step.y);
    // No vertex of the other chain is nearer than its box, so this spares a walk through all of
    // them.
    if (squared_distance(point, other.box) >= best) continue;
    I2COORD vertex;
    int distance = other.nearest_vertex(point, &vertex);
    if (distance >= best) continue;
    best = distance;
    if (here) *here = point;
    if (there) *there = vertex;
  }
  return best;
}

int POLY_STEP::box_overlap_area(const I2BOX& other) const {
  if (!box.overlaps(other) || other.width() == 0 || other.height() == 0) return 0;
  int64_t sum = 0;
  for (ChainStep step : steps()) {
    if (step.is_vertical() || step.y <= other.top) continue;
    if (int column = step.column(); other.left <= column && column < other.right) {
      // Each column adds its signed depth below the box's top, cut off at the box's height. With
      // top 10 and height 5, a lower edge at 18 adds 5 and an upper one at 12 takes off 2, which
      // leaves 3 rows.
      sum += step.dx() * std::min(step.y - other.top, other.height());
    }
  }
  return static_cast<int>(sum);
}

void POLY_STEP::add_row_crossings(SCANLINE_TABLE& table) const {
  for_subtree<const POLY_BASE>(*this, [&table](const POLY_BASE& node) {
    const POLY_STEP* chain = as_chain(&node);
    if (!chain) return;
    // Only places are entered, without the step's direction, so the edges of outer chains and of
    // holes look alike in the table.
    for_vertical_steps(*chain, [&table](const ChainStep& step) { table.enter(step.row(), step.x); });
  });
}

void POLY_STEP::add_column_crossings(SCANLINE_TABLE& table) const {
  for_subtree<const POLY_BASE>(*this, [&table](const POLY_BASE& node) {
    const POLY_STEP* chain = as_chain(&node);
    if (!chain) return;
    for (ChainStep step : chain->steps()) {
      // Walks the steps directly, since for_vertical_steps would pass over the horizontal ones
      // needed here.
      if (!step.is_vertical()) table.enter(step.column(), step.y);
    }
  });
}

}  // namespace tevk
