// Measures how long pages take from their image to regions of text and the rest, and counts these.
#include "engine/decomp/decompose.h"

#include <cstdio>
#include <vector>

#include "bench/timing.h"
#include "engine/model/page_records.h"
#include "engine/model/region.h"
#include "host/image/files.h"
#include "host/page/page.h"

namespace {

// An odd number, so that the median is one of the measured times.
constexpr int kRuns = 21;

}  // namespace

int main(int count, char** paths) {
  for (int i = 1; i < count; ++i) {
    // The first file that can't be loaded ends the bench, and the paths after it aren't measured.
    tevk::LoadedImage loaded = tevk::load_image(paths[i]);
    if (!loaded) {
      std::fprintf(stderr, "%s\n", loaded.error.c_str());
      return 1;
    }
    tevk::CPage page;
    page.load(std::move(loaded.image));
    const tevk::PIXELS image(page.GetImage(tevk::kBilevelImage));
    std::vector<double> times;
    std::size_t texts = 0, others = 0, groups = 0;
    for (int run = 0; run < kRuns; ++run) {
      // Records, tree and lists are new in each run, so no run starts with what an earlier one
      // left.
      tevk::PageRecords records;
      const tevk::PageInWork in_work(records);
      tevk::DLIST<tevk::POLY_BASE> tree;
      tevk::ISLIST<tevk::POLY_REGN> text_regions, other_regions;
      tevk::DecompositionInput input;
      input.image = &image;
      // Only the call is timed; setting up, counting and deleting stay outside.
      times.push_back(milliseconds([&] { tevk::decomp_image_entry(input, {tree, text_regions, other_regions}); }));
      texts = text_regions.size();
      others = other_regions.size();
      // Set back in each run, since the loop below adds up. The line printed thus shows the groups
      // of the last run, not of all 21.
      groups = 0;
      for (const tevk::POLY_REGN* region : text_regions) groups += region->groups.size();
      tevk::delete_poly_list(tree);
    }
    std::printf("%s: %.1f ms, %zu text regions with %zu groups, %zu others\n", paths[i], median(times), texts, groups,
                others);
  }
}
