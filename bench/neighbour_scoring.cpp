// Measures how long pages take to score their character groups by what lies around them, with and without the search
// for vertical text. Besides the pages given, it draws a halftone, where each dot has hundreds of neighbours.
#include <cstdio>
#include <string>
#include <vector>

#include "bench/drawn_pages.h"
#include "bench/page_groups.h"
#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/decomp/alignment/neighbourhood.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/page_records.h"
#include "host/image/ink/binarise.h"

namespace {

using namespace tevk;

constexpr int kRuns = 21;

void measure(const std::string& name, CImage& page, bool force_rotated) {
  const PIXELS pixels(&page);
  std::vector<double> times;
  std::size_t count = 0;
  for (int run = 0; run < kRuns; ++run) {
    PageRecords records;
    const PageInWork in_work(records);
    DLIST<POLY_BASE> tree;
    POLY_REGN& root = make_page_outline(page.x_size(), page.y_size(), tree);
    trace_block_contours(pixels, tree, false);
    DLIST<CHAR_GROUP> groups = groups_of(root, pixels);
    count = groups.size();
    const ClumpSearch search{
        .box = root.box, .region = &root, .dpi = pixels.y_resolution(), .force_rotated = force_rotated};
    times.push_back(milliseconds([&] { classify_clumps_in_buckets(search, groups); }));
    group_list_clear(groups);
    delete_poly_list(tree);
  }
  std::printf("%s%s: %zu groups in %.2f ms, %.2f us each\n", name.c_str(), force_rotated ? ", vertical too" : "", count,
              median(times), 1e3 * median(times) / count);
}

}  // namespace

int main(int count, char** paths) {
  const int code = for_each_page(count, paths, [](const char* path, CImage& image) {
    CImage page = binarise(image);
    for (const bool force_rotated : {false, true}) measure(path, page, force_rotated);
  });
  if (code != 0) return code;
  CImage dots = halftone(400, 125);
  measure("halftone", dots, false);
}
