// Gaps between columns are looked for at the right sides of what stands on the page.
#include "engine/model/regions/order/column_gap.h"

#include <algorithm>
#include <set>
#include <utility>
#include <vector>

#include "engine/run/run_state.h"

namespace tevk {
namespace {

/// Places and gaps are told apart in these steps, in pixels.
int step_of(int line_height) { return std::max(line_height / 4, 1); }

/// For which places of a gap a box crosses it, as `ColumnGap` tells of each: up to `last_before` the box is on its
/// right, from `first_behind` on its left.
struct GapLimits {
  int last_before;
  int first_behind;

  GapLimits(const I2BOX& box, int line_height)
      : last_before(std::min((box.left + box.right) >> 1, box.left + line_height)),
        first_behind(std::max(((box.left + box.right) >> 1) + 1, box.right - line_height)) {}
  bool cross(int x) const { return last_before < x && x < first_behind; }
};

/// How much stands on each side of a gap, or crosses it, on a row of the page.
struct Beside {
  int left = 0;
  int right = 0;
  int across = 0;
};

/// Compares gaps between the same places.
class GapComparison {
 public:
  GapComparison(const Places& places, int line_height)
      : places_(places), step_(step_of(line_height)), all_(box_of(places)), run_round_(places.size()) {
    limits_.reserve(places.size());
    for (const Place* place : places) limits_.emplace_back(place->box, line_height);
  }

  bool is_clear(int x) const {
    return std::ranges::none_of(limits_, [x](const GapLimits& limits) { return limits.cross(x); });
  }

  int height_beside(int x) {
    changes_.assign(all_.height() / step_ + 2, {});
    for (std::size_t i = 0; i < places_.size(); ++i) {
      const bool is_across = limits_[i].cross(x);
      if (is_across && (places_[i]->region->is_graphic() || is_run_round(i, x))) continue;
      const I2BOX& box = places_[i]->box;
      int Beside::*const side = is_across                    ? &Beside::across
                                : x > limits_[i].last_before ? &Beside::left
                                                             : &Beside::right;
      ++(changes_[(box.top - all_.top) / step_].*side);
      --(changes_[(box.bottom - all_.top - 1) / step_ + 1].*side);
    }
    Beside here;
    int rows = 0;
    for (const Beside& change : changes_) {
      here.left += change.left, here.right += change.right, here.across += change.across;
      if (here.across > 0) {
        rows -= here.left > 0 || here.right > 0;
      } else {
        rows += here.left > 0 && here.right > 0;
      }
    }
    return rows * step_;
  }

 private:
  /// Columns run round a quotation: it lies in the boxes of text on both sides.
  bool is_run_round(std::size_t i, int x) {
    if (!run_round_[i]) {
      GapLimits& sides = run_round_[i].emplace(limits_[i]);
      for (std::size_t other = 0; other < places_.size(); ++other) {
        if (!places_[other]->box.overlaps(places_[i]->box)) continue;
        sides.last_before = std::max(sides.last_before, limits_[other].last_before);
        sides.first_behind = std::min(sides.first_behind, limits_[other].first_behind);
      }
    }
    return run_round_[i]->first_behind <= x && x <= run_round_[i]->last_before;
  }

  const Places& places_;
  const int step_;
  const I2BOX all_;
  std::vector<GapLimits> limits_;                    // of each place
  std::vector<std::optional<GapLimits>> run_round_;  // the widest of what reaches into the place's box, once asked for
  std::vector<Beside> changes_;
};

}  // namespace

int height_beside(const Places& places, const ColumnGap& gap) {
  return GapComparison(places, gap.line_height).height_beside(gap.x);
}

std::optional<ColumnGap> find_column_gap(const Places& places, int line_height) {
  const int step = step_of(line_height), end = box_of(places).right;
  std::set<int> sides;
  for (const Place* place : places) {
    if (place->box.right < end) sides.insert((place->box.right / step + 1) * step);
  }
  std::optional<ColumnGap> best;
  std::pair<bool, int> most;  // a gap that nothing crosses is better than any other
  GapComparison gaps(places, line_height);
  for (const int x : sides) {
    if (run_is_cancelled()) return {};
    const bool is_clear = gaps.is_clear(x);
    if (most.first && !is_clear) continue;
    const int height = gaps.height_beside(x);
    if (height > 0 && std::pair(is_clear, height) > most) most = {is_clear, height}, best = {x, line_height};
  }
  return best;
}

}  // namespace tevk
