// Measures the outlines of page images one by one, as the stages do, and prints the time for a step of a chain.
#include <climits>
#include <cstdio>
#include <vector>

#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/model/outlines/scan_tables.h"
#include "host/image/ink/binarise.h"
#include "host/image/shapes/contour.h"

namespace {

using namespace tevk;

// Takes the outlines of letter size from a page and runs one measure at a time over all of them,
// with the same arguments for each letter. The time of a pass is divided by the steps of all the
// outlines together, so pages with few or many letters can be compared.
constexpr int kRuns = 21;
/// Outlines of letters, in pixels.
constexpr int kLeastSize = 8;
// Both limits are included and apply to the longer side: a dash 30 wide and 4 high is kept, a dot
// of 6 by 6 is not.
constexpr int kMostSize = 200;

std::vector<std::unique_ptr<POLY_STEP>> letters_of(CImage& page) {
  const CONTOUR_TREE contours = trace_contours(PIXELS(&page), I2BOX(0, 0, page.x_size(), page.y_size()));
  std::vector<std::unique_ptr<POLY_STEP>> letters;
  for (const CONTOUR& contour : contours.contours) {
    const int size = std::max(contour.box.width(), contour.box.height());
    if (size < kLeastSize || size > kMostSize) continue;
    letters.push_back(std::make_unique<POLY_STEP>());
    letters.back()->set_from_contour(contour, contours.steps_of(contour));
  }
  return letters;
}

}  // namespace

int main(int count, char** paths) {
  return for_each_page(count, paths, [](const char* path, CImage& scan) {
    CImage page = binarise(scan);
    const auto letters = letters_of(page);
    int64_t steps = 0;
    for (const auto& letter : letters) steps += letter->step_count;
    std::printf("%s: %zu letters, %lld steps; nanoseconds a step:", path, letters.size(),
                static_cast<long long>(steps));

    // As high as the largest letter that letters_of keeps, and 56 columns wider. The drawing
    // measures share it and it is not cleared between letters, as only the time matters.
    CImage image(kMostSize + 56, kMostSize, 1);
    const PIXELS pixels(&image);
    std::vector<int> rows(kMostSize), ends(kMostSize);
    // Results are written here because a volatile write must take place; otherwise the compiler
    // could drop calls whose answer nobody uses.
    volatile int sink = 0;
    auto measure = [&](const char* name, auto work) {
      std::vector<double> times;
      for (int run = 0; run < kRuns; ++run) {
        // The clock runs over all letters at once, since one outline alone takes too little time
        // to measure well.
        times.push_back(milliseconds([&] {
          for (const auto& letter : letters) work(*letter);
        }));
      }
      // Milliseconds times 1e6 are nanoseconds: 3 ms for 600000 steps make 5 ns a step.
      std::printf(" %s %.2f", name, median(times) * 1e6 / static_cast<double>(steps));
    };
    measure("filled", [&](const POLY_STEP& letter) { letter.render_filled(5, 0, pixels); });
    measure("turned", [&](const POLY_STEP& letter) { letter.render_filled_rotated(5, 0, pixels); });
    measure("edges", [&](const POLY_STEP& letter) { letter.render_xor(5, 0, pixels); });
    measure("extent", [&](const POLY_STEP& letter) {
      const I2BOX& box = letter.box;
      I2BOX extent = box;
      letter.horizontal_extent_in_rows(box.top + 5, box.bottom - 5, extent, box.left, box.right);
      sink = sink + extent.left;
    });
    measure("profile", [&](const POLY_STEP& letter) { letter.left_profile(letter.box.top, rows); });
    measure("projection", [&](const POLY_STEP& letter) { letter.add_row_projection(letter.box.top, false, rows); });
    measure("range", [&](const POLY_STEP& letter) { sink = sink + letter.projection_range({100, 12}).max; });
    measure("slant profile", [&](const POLY_STEP& letter) {
      letter.projection_profile({100, 12}, 100 * letter.box.top, rows, ends);
    });
    measure("sides", [&](const POLY_STEP& letter) {
      // Set up anew for each letter, so that no extremes are carried over from the one before.
      SIDE_EXTREMES extremes{{INT16_MIN, 0}, {INT16_MIN, 0}, {INT16_MAX, 0}, {INT16_MAX, 0}};
      letter.side_extremes(letter.box.centre().y, extremes, false);
      sink = sink + extremes.upper_left.x;
    });
    measure("corners", [&](const POLY_STEP& letter) { sink = sink + letter.slanted_top_corners()[0].x; });
    measure("mean", [&](const POLY_STEP& letter) { sink = sink + static_cast<int>(letter.mean_vertex_x()); });
    measure("runs", [&](const POLY_STEP& letter) { sink = sink + scanline_table_from_outline(letter).pair_count(); });
    std::printf("\n");
  });
}
