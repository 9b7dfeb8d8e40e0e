/*
 * Sets the pattern flag on outlines and leaves the shape of the tree alone. One way in goes
 * through every list of siblings and looks for rows of long, thin bars, once for each axis. The
 * other weighs the specks within very large outlines against the outline's own area. Neither needs
 * the other to have run.
 */
#include "engine/pdf/parse/regular_patterns.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {
namespace {

INT_THRESHOLD pparse_PDF_smalloutlinearea{25};  // smaller outlines are specks

constexpr std::size_t kLeastBars = 10;  // among the children of a node

using Bars = std::vector<POLY_BASE*>;

void mark(std::span<POLY_BASE* const> bars) {
  for (POLY_BASE* bar : bars) bar->set_flag(NodeFlag::pattern, true);
}

/// The nodes that run along the axis, ordered across it.
Bars bars_of(const DLIST<POLY_BASE>& nodes, Axis axis) {
  constexpr int kLeastLength = 101, kMostWidth = 24;  // pixels
  const Axis across = cross_axis(axis);
  Bars bars;
  for (POLY_BASE* node : nodes) {
    // Measured on the bounding box, so a slanted stroke counts only if its whole box is this
    // narrow.
    if (extent(node->box, axis) >= kLeastLength && extent(node->box, across) <= kMostWidth) bars.push_back(node);
  }
  std::ranges::stable_sort(bars, {}, [across](const POLY_BASE* bar) { return low_side(bar->box, across); });
  return bars;
}

/// Whether a bar stands close beside one of those before it.
bool goes_on(const Bars& bars, std::size_t i, Axis axis) {
  constexpr std::size_t kBarsBack = 6;
  constexpr int kMostGap = 10, kLeastOverlap = 50;  // pixels
  const Axis across = cross_axis(axis);
  const I2BOX& box = bars[i]->box;
  // Looks back over several bars, because bars at quite different places along the axis can come
  // between two neighbours in this order. After a bar that ends at 8, one that begins at 17 is
  // close enough and one at 18 is not.
  return std::any_of(bars.begin() + (i - std::min(i, kBarsBack)), bars.begin() + i, [&](const POLY_BASE* before) {
    return low_side(box, across) < high_side(before->box, across) + kMostGap &&
           overlap(before->box, box, axis) > kLeastOverlap;
  });
}

void mark_rows_of_bars(const DLIST<POLY_BASE>& nodes, Axis axis) {
  constexpr std::size_t kLeastInRow = 4;
  constexpr int kLeastExtent = 46;  // pixels from the first bar to the last
  const Axis across = cross_axis(axis);
  const Bars bars = bars_of(nodes, axis);
  if (bars.size() < kLeastBars) return;
  std::size_t marked = 0;
  // Each turn takes the longest run from `first` on in which every bar goes on from an earlier
  // one, and the next turn starts behind it. Four bars that together reach over 40 pixels are too
  // narrow and stay unmarked.
  for (std::size_t first = 0, end = 0; first < bars.size(); first = end) {
    for (end = first + 1; end < bars.size() && goes_on(bars, end, axis);) ++end;
    const int reach = high_side(bars[end - 1]->box, across) - low_side(bars[first]->box, across);
    if (end - first < kLeastInRow || reach < kLeastExtent) continue;
    mark(std::span(bars).subspan(first, end - first));
    marked += end - first;
  }
  // When more than three quarters stand in rows, the stragglers are marked as well. Of 12 bars, 10
  // marked ones are enough (40 > 36), but 9 are not (36 = 36).
  if (4 * marked > 3 * bars.size()) mark(bars);
}

bool is_speck(const POLY_BASE& node) {
  return node.kind == POLYT_STEP && std::abs(node.area) < pparse_PDF_smalloutlinearea;
}

void mark_speckled_outline(POLY_BASE& outline) {
  int64_t specks = 0;
  for_subtree<const POLY_BASE>(outline, [&](const POLY_BASE& node) {
    // The outline itself is left out of the sum but marked along with its specks below.
    if (&node != &outline && is_speck(node)) specks += std::abs(node.area_with_holes());
  });
  // The specks must fill more than a third: an outline with an area of 90000 needs over 30000.
  if (3 * specks <= std::abs(outline.area)) return;
  for_subtree(outline, [&](POLY_BASE& node) {
    if (&node == &outline || is_speck(node)) node.set_flag(NodeFlag::pattern, true);
  });
}

}  // namespace

void group_aligned_children(DLIST<POLY_BASE>& tree) {
  const auto mark_rows = [](const DLIST<POLY_BASE>& nodes) {
    // A shorter list can't hold enough bars, so it isn't sorted through at all.
    if (nodes.size() < kLeastBars) return;
    mark_rows_of_bars(nodes, Axis::horizontal);
    mark_rows_of_bars(nodes, Axis::vertical);
  };
  // The roots are in no node's list of children, so they need a call of their own.
  mark_rows(tree);
  for (POLY_BASE* root : tree) {
    for_subtree(*root, [&mark_rows](const POLY_BASE& node) { mark_rows(node.children); });
  }
}

void reduce_large_outlines(DLIST<POLY_BASE>& tree, const PIXELS& image) {
  constexpr std::size_t kMany = 5000;
  const int square_inch = image.x_resolution() * image.y_resolution();
  for (POLY_BASE* node : tree) {
    if (node->kind != POLYT_STEP) {
      // Other nodes are only passed through; the search ends at the first outline on each path,
      // large or not. At 300 dpi it needs an area above 90000 and more than 5000 direct children.
      reduce_large_outlines(node->children, image);
    } else if (node->children.size() > kMany && std::abs(node->area) > square_inch) {
      mark_speckled_outline(*node);
    }
  }
}

}  // namespace tevk
