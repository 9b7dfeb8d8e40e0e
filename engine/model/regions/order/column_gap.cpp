// Gaps between columns are looked for at the right sides of what stands on the page.
#include "engine/model/regions/order/column_gap.h"

#include <algorithm>
#include <set>
#include <utility>

#include "engine/run/run_state.h"

namespace tevk {
namespace {

/// Places and gaps are told apart in these steps, in pixels.
int step_of(int line_height) { return std::max(line_height / 4, 1); }

/// Columns run round a quotation: it lies in the boxes of text on both sides.
bool is_run_round(const Place& place, const Places& places, const ColumnGap& gap) {
  const auto lies_in_text = [&](bool on_left) {
    return std::ranges::any_of(places, [&](const Place* other) {
      return !gap.is_crossed_by(other->box) && gap.has_on_left(other->box) == on_left && other->box.overlaps(place.box);
    });
  };
  return lies_in_text(true) && lies_in_text(false);
}

/// How much stands on each side of a gap, or crosses it, on a row of the page.
struct Beside {
  int left = 0;
  int right = 0;
  int across = 0;
};

}  // namespace

int height_beside(const Places& places, const ColumnGap& gap) {
  const I2BOX all = box_of(places);
  const int step = step_of(gap.line_height);
  std::vector<Beside> changes(all.height() / step + 2);
  for (const Place* place : places) {
    const I2BOX& box = place->box;
    const bool is_across = gap.is_crossed_by(box);
    if (is_across && (place->region->is_graphic() || is_run_round(*place, places, gap))) continue;
    int Beside::*const side = is_across ? &Beside::across : gap.has_on_left(box) ? &Beside::left : &Beside::right;
    ++(changes[(box.top - all.top) / step].*side);
    --(changes[(box.bottom - all.top - 1) / step + 1].*side);
  }
  Beside here;
  int rows = 0;
  for (const Beside& change : changes) {
    here.left += change.left, here.right += change.right, here.across += change.across;
    if (here.across > 0) {
      rows -= here.left > 0 || here.right > 0;
    } else {
      rows += here.left > 0 && here.right > 0;
    }
  }
  return rows * step;
}

std::optional<ColumnGap> find_column_gap(const Places& places, int line_height) {
  const int step = step_of(line_height), end = box_of(places).right;
  std::set<int> sides;
  for (const Place* place : places) {
    if (place->box.right < end) sides.insert((place->box.right / step + 1) * step);
  }
  std::optional<ColumnGap> best;
  std::pair<bool, int> most;  // a gap that nothing crosses is better than any other
  for (const int x : sides) {
    if (run_is_cancelled()) return {};
    const ColumnGap gap{x, line_height};
    const bool is_clear =
        std::ranges::none_of(places, [&](const Place* place) { return gap.is_crossed_by(place->box); });
    const int height = height_beside(places, gap);
    if (height > 0 && std::pair(is_clear, height) > most) most = {is_clear, height}, best = gap;
  }
  return best;
}

}  // namespace tevk
