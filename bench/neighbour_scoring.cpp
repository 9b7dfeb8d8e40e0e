// Measures how long pages take to score their character groups by what lies around them, with and without the search
// for vertical text. Besides the pages given, it draws a halftone, where each dot has hundreds of neighbours.
#include <cstdio>
#include <string>
#include <vector>

#include "bench/drawn_pages.h"
#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/decomp/alignment/neighbourhood.h"
#include "engine/decomp/groups/group_marking.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/page_records.h"
#include "engine/model/regions/region.h"
#include "host/image/ink/binarise.h"

namespace {

constexpr int kRuns = 21;

void measure(const std::string& name, tevk::CImage& page, bool force_rotated) {
  const tevk::PIXELS pixels(&page);
  std::vector<double> times;
  std::size_t count = 0;
  for (int run = 0; run < kRuns; ++run) {
    tevk::PageRecords records;
    const tevk::PageInWork in_work(records);
    tevk::DLIST<tevk::POLY_BASE> tree;
    tevk::POLY_REGN& root = tevk::make_page_outline(page.x_size(), page.y_size(), tree);
    tevk::trace_block_contours(pixels, tree, false);
    tevk::outline_tree_depth(root);
    tevk::find_clumps_in_outline_tree(&root, root.children, pixels, 0);
    tevk::DLIST<tevk::CHAR_GROUP> clumps;
    tevk::for_subtree<tevk::POLY_BASE>(root, [&clumps](tevk::POLY_BASE& node) {
      if (node.test_flag(tevk::NodeFlag::clump)) {
        clumps.append_at_end(tevk::group_init_from_outline(tevk::as_chain(&node)));
      }
    });
    count = clumps.size();
    const tevk::ClumpSearch search{
        .box = root.box, .region = &root, .dpi = pixels.y_resolution(), .force_rotated = force_rotated};
    times.push_back(milliseconds([&] { tevk::classify_clumps_in_buckets(search, clumps); }));
    tevk::group_list_clear(clumps);
    tevk::delete_poly_list(tree);
  }
  std::printf("%s%s: %zu groups in %.2f ms, %.2f us each\n", name.c_str(), force_rotated ? ", vertical too" : "", count,
              median(times), 1e3 * median(times) / count);
}

}  // namespace

int main(int count, char** paths) {
  const int code = for_each_page(count, paths, [](const char* path, tevk::CImage& image) {
    tevk::CImage page = tevk::binarise(image);
    for (const bool force_rotated : {false, true}) measure(path, page, force_rotated);
  });
  if (code != 0) return code;
  tevk::CImage dots = halftone(400, 125);
  measure("halftone", dots, false);
}
