// Measures how long the outline trees of pages take into a file and back.
#include <cstdio>
#include <filesystem>
#include <vector>

#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/model/files/tree_file.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/regions/region.h"
#include "host/image/ink/binarise.h"

// Binarises each page, traces its outlines into a tree, and times how long that tree takes to be
// saved and loaded. The tree is made once for a page and saved in every run, while each run loads
// into a list of its own and deletes it. The medians of these runs are printed.
constexpr int kRuns = 21;

int main(int count, char** paths) {
  const std::string file = std::filesystem::temp_directory_path() / "bench_tree_file.cg";
  return for_each_page(count, paths, [&file](const char* path, tevk::CImage& image) {
    tevk::CImage page = tevk::binarise(image);
    tevk::DLIST<tevk::POLY_BASE> tree;
    tevk::make_page_outline(page.x_size(), page.y_size(), tree).region_type = tevk::TEXT_REGN;
    tevk::trace_block_contours(tevk::PIXELS(&page), tree, false);
    std::vector<double> save_times, load_times;
    for (int run = 0; run < kRuns; ++run) {
      tevk::DLIST<tevk::POLY_BASE> again;
      // Saving comes first, as the load below reads this very file.
      save_times.push_back(milliseconds([&] { tevk::save_outline_tree(file, tree); }));
      load_times.push_back(milliseconds([&] { tevk::load_outline_tree(file, again); }));
      tevk::delete_poly_list(again);
    }
    // The size is told in whole kB, rounded down: 2500 bytes give 2.
    std::printf("%s: %ju kB, saved in %.2f ms, loaded in %.2f ms\n", path, std::filesystem::file_size(file) / 1024,
                median(save_times), median(load_times));
    std::filesystem::remove(file);
    tevk::delete_poly_list(tree);
  });
}
