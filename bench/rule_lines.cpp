// Measures how long the rule lines of a page take to be found and cut out of its outlines, and tells how many there
// are. Besides the pages given, it draws some whose stains and borders aren't lines.
#include "engine/lines/line_removal.h"

#include <cstdio>
#include <vector>

#include "bench/dirty_pages.h"
#include "bench/drawn_pages.h"
#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/regions/region.h"

namespace {

using namespace tevk;

void measure(const char* name, CImage& image, int runs) {
  const PIXELS pixels(&image);
  std::vector<double> times;
  std::size_t lines = 0, cells = 0;
  for (int run = 0; run < runs; ++run) {
    DLIST<POLY_BASE> tree;
    POLY_REGN& page = make_page_outline(image.x_size(), image.y_size(), tree);
    trace_block_contours(pixels, tree, false);
    outline_tree_depth(page);
    times.push_back(milliseconds([&] { separate_touching_lines(pixels, page.children, {}); }));
    lines = cells = 0;
    for_subtree<POLY_BASE>(page, [&](const POLY_BASE& node) {
      const POLY_REGN* region = as_region(&node);
      if (!region) return;
      lines += region->rule_lines.size();
      cells += region->region_type == CELL_REGN;
    });
    delete_poly_list(tree);
  }
  std::printf("%s: %.1f ms, %zu lines, %zu cells\n", name, least(times), lines, cells);
}

void measure_drawn(const char* name, CImage image) { measure(name, image, 3); }

}  // namespace

int main(int count, char** paths) {
  const auto measure_page = [](const char* path, CImage& image) { measure(path, image, 11); };
  const int code = for_each_bilevel_page(count, paths, measure_page);
  if (code != 0) return code;
  const CImage book = printed_sheet(2, 38);
  measure_drawn("black borders and specks", with_specks(with_borders(book), 5000, 4));
  measure_drawn("coffee stain", with_coffee_stain(book));
  measure_drawn("noise, 30 % ink", noise(2000, 0.3));
  measure_drawn("16,000 nested rings", nested_rings(16000));
}
