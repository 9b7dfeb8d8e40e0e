// Builds the outlines of page images, lets the hundred largest take what lies inside them, and deletes them all.
#include <algorithm>
#include <cstdio>
#include <vector>

#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/image/ink/binarise.h"
#include "host/image/shapes/contour.h"

namespace {

using namespace tevk;

// Odd, so that the median is one of the measured times.
constexpr int kRuns = 11;
constexpr std::size_t kContainers = 100;

}  // namespace

int main(int count, char** paths) {
  return for_each_page(count, paths, [](const char* path, CImage& image) {
    CImage page = binarise(image);
    // Traced once and outside the timing; each run builds its outlines anew from these contours.
    CONTOUR_TREE contours = trace_contours(PIXELS(&page), I2BOX(0, 0, page.x_size(), page.y_size()));

    std::vector<double> building, nesting, deleting;
    std::size_t outer = 0;
    for (int run = 0; run < kRuns; ++run) {
      DLIST<POLY_BASE> flat;
      building.push_back(milliseconds([&] {
        for (const CONTOUR& contour : contours.contours) {
          POLY_STEP* outline = new POLY_STEP;
          outline->set_from_contour(contour, contours.steps_of(contour));
          flat.append_at_end(outline);
        }
      }));
      // Sorting is done on a list of pointers, so the outlines keep their order in `flat`. It
      // isn't timed.
      std::vector<POLY_BASE*> largest;
      for (POLY_BASE* outline : flat) largest.push_back(outline);
      // A page with fewer than 100 outlines uses all of them, which keeps the sort and the span
      // below within the vector.
      const std::size_t containers = std::min(largest.size(), kContainers);
      std::ranges::partial_sort(largest, largest.begin() + containers,
                                [](POLY_BASE* a, POLY_BASE* b) { return compare_area_desc(a, b) < 0; });
      nesting.push_back(milliseconds([&] {
        for (POLY_BASE* container : std::span(largest).first(containers)) {
          // A new list for each container, so that it adopts only what was gathered for itself.
          DLIST<POLY_BASE> inside;
          container->nest_list(flat, inside, nullptr);
          container->adopt_children(inside);
        }
      }));
      // Has to stand between nesting and deleting: what `flat` still holds here is reported as
      // outermost.
      outer = flat.size();
      deleting.push_back(milliseconds([&] { delete_poly_list(flat); }));
    }
    // The number of steps is reckoned as four to each element of `steps`, hence "about".
    std::printf(
        "%s: %zu outlines of about %zu steps, %zu outermost: built in %.2f ms, nested in %.2f ms, deleted in %.2f ms\n",
        path, contours.contours.size(), 4 * contours.steps.size(), outer, median(building), median(nesting),
        median(deleting));
  });
}
