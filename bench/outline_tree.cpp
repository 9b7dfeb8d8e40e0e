// Measures how long pages take from pixels to the linked outline tree, against the tracing alone. Besides the pages
// given, it draws halftones of more and more dots, on which the time for each dot should stay the same.
#include <cstdio>
#include <string>
#include <vector>

#include "bench/drawn_pages.h"
#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/regions/region.h"
#include "host/image/ink/binarise.h"
#include "host/image/shapes/contour.h"

namespace {

constexpr int kRuns = 21;

void measure(const std::string& name, tevk::CImage& page) {
  const tevk::PIXELS pixels(&page);
  const tevk::I2BOX whole(0, 0, page.x_size(), page.y_size());
  std::vector<double> contour_times, tree_times;
  std::size_t contours = 0;
  for (int run = 0; run < kRuns; ++run) {
    contour_times.push_back(milliseconds([&] { contours = tevk::trace_contours(pixels, whole).contours.size(); }));
    tevk::DLIST<tevk::POLY_BASE> tree;
    tevk::make_page_outline(page.x_size(), page.y_size(), tree);
    tree_times.push_back(milliseconds([&] { tevk::trace_block_contours(pixels, tree, false); }));
    tevk::delete_poly_list(tree);
  }
  const double tracing = median(contour_times), both = median(tree_times);
  std::printf("%s: %zu contours traced in %.2f ms, tree of them in %.2f ms more, ratio %.2f, %.0f ns a contour\n",
              name.c_str(), contours, tracing, both - tracing, both / tracing - 1, 1e6 * both / contours);
}

}  // namespace

int main(int count, char** paths) {
  const int code = for_each_page(count, paths, [](const char* path, tevk::CImage& image) {
    tevk::CImage page = tevk::binarise(image);
    measure(path, page);
  });
  if (code != 0) return code;
  for (const int rows : {125, 250, 500, 1000}) {
    tevk::CImage page = halftone(400, rows);
    measure("halftone", page);
  }
}
