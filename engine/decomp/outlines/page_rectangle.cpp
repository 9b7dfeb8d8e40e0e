/*
 * Replaces the box of an outline that covers nearly the whole page by that of its main band. The
 * outline is cut into rectangles, neighbours of similar width are joined, and the first joined
 * band that is large enough gives the new box.
 */
#include "engine/decomp/outlines/page_rectangle.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <vector>

#include "engine/model/outlines/polygon_rects.h"
#include "engine/params/decomp.h"

namespace tevk {
namespace {

constexpr int kLeastTolerance = 4;  // pixels

/// Joins rectangles that stand below each other and are nearly equally wide.
std::vector<tagRECT> join_bands(std::span<const tagRECT> rects, int tolerance) {
  tolerance = std::max(tolerance, kLeastTolerance);
  std::vector<tagRECT> joined;
  int first_width = 0;  // of what the last one was joined from
  for (const tagRECT& rect : rects) {
    const int width = std::abs(rect.width());
    if (!joined.empty() && std::abs(std::abs(joined.back().width()) - width) < tolerance &&
        std::abs(first_width - width) < 2 * tolerance) {
      tagRECT& last = joined.back();
      last = {(last.left + rect.left) / 2, last.top, (last.right + rect.right) / 2, rect.bottom};
    } else {
      joined.push_back(rect);
      first_width = width;
    }
  }
  return joined;
}

double area_of(const tagRECT& rect) { return static_cast<double>(rect.width()) * rect.height(); }

}  // namespace

bool fit_page_rectangle(POLY_VECT& outline, I2COORD page_size) {
  const double area = std::abs(outline.area);
  if (area <= pparse_rectnewdecratio * page_size.x * page_size.y) return false;
  const std::vector<tagRECT> bands = join_bands(polygon_to_rects(outline), outline.box.width() / 100);
  const auto fit = std::ranges::find_if(
      bands, [least = area * pparse_rectnewdecratio](const tagRECT& band) { return area_of(band) > least; });
  // When no band is large enough the box stays as it was, yet the result is still true.
  if (fit != bands.end()) outline.set_box(to_box(*fit));
  return !bands.empty();
}

}  // namespace tevk
