// Measures how long the groups of pages take to become text lines, and counts these.
#include <cstdio>
#include <vector>

#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/face/locate/decompose.h"
#include "engine/model/page_records.h"
#include "engine/model/regions/region.h"

// Takes each page apart into regions anew for every run, but times only assign_lines. It has to
// start from fresh regions, as it leaves its lines in them. The median of the runs is printed, so
// a few slow ones hardly matter.
int main(int count, char** paths) {
  constexpr int kRuns = 21;
  return for_each_bilevel_page(count, paths, [](const char* path, tevk::CImage& page) {
    const tevk::PIXELS image(&page);
    std::vector<double> times;
    std::size_t lines = 0;
    for (int run = 0; run < kRuns; ++run) {
      tevk::PageRecords records;
      const tevk::PageInWork in_work(records);
      tevk::DLIST<tevk::POLY_BASE> tree;
      tevk::ISLIST<tevk::POLY_REGN> text_regions, other_regions;
      tevk::DecompositionInput input;
      input.image = &image;
      tevk::decomp_image_entry(input, {tree, text_regions, other_regions});
      times.push_back(milliseconds([&] { tevk::assign_lines(text_regions, image.x_resolution()); }));
      // Set back in each run, or the printed count would be the sum of all 21.
      lines = 0;
      for (const tevk::POLY_REGN* region : text_regions) lines += region->text_lines.size();
      // Comes after the last use of the regions.
      tevk::delete_poly_list(tree);
    }
    std::printf("%s: %.2f ms, %zu lines\n", path, median(times), lines);
  });
}
