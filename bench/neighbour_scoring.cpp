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
#include "host/image/ink/binarise.h"

namespace {

using namespace tevk;

constexpr int kRuns = 21;

void measure(const std::string& name, CImage& page, bool force_rotated) {
  const PIXELS pixels(&page);
  std::vector<double> times;
  std::size_t count = 0;
  for (int run = 0; run < kRuns; ++run) {
    TracedPage traced(pixels);
    POLY_REGN& root = traced.root;
    DLIST<CHAR_GROUP>& groups = traced.groups;
    count = groups.size();
    const ClumpSearch search{
        .box = root.box, .region = &root, .dpi = pixels.y_resolution(), .force_rotated = force_rotated};
    times.push_back(milliseconds([&] { classify_clumps_in_buckets(search, groups); }));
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
