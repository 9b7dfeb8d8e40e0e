// Measures how long the groups of a page take to be told apart on its map: each stage by itself. Besides the pages
// given, it draws a halftone.
#include <cstdio>
#include <string>
#include <vector>

#include "bench/drawn_pages.h"
#include "bench/page_groups.h"
#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/decomp/alignment/neighbourhood.h"
#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/gaps/gap_search.h"
#include "engine/decomp/gaps/segment_search.h"
#include "engine/decomp/gaps/text_runs.h"
#include "engine/decomp/maps/clean_maps.h"
#include "engine/decomp/maps/compute_maps.h"
#include "engine/decomp/maps/gap_bridging.h"
#include "engine/decomp/maps/map_codes.h"
#include "engine/decomp/maps/map_regions.h"
#include "engine/decomp/maps/region_maps.h"
#include "engine/decomp/maps/rule_line_cells.h"
#include "engine/decomp/maps/spread_text.h"
#include "host/image/ink/binarise.h"

namespace {

using namespace tevk;

// Times eight stages of work on the cell maps of a page, one after the other, and prints the
// median of each. The stages feed each other through the same maps, areas and gaps, so their order
// is fixed, and some untimed steps between them prepare what the next one needs.
constexpr int kRuns = 21;

void measure(const std::string& name, CImage& page) {
  const PIXELS pixels(&page);
  // In the order of the calls to time below: a name is matched to its times by position alone, so
  // a stage added or moved there must be added or moved here.
  const char* const stages[] = {"compute", "separators", "clean", "spread", "gaps", "runs", "lines", "bridge"};
  std::vector<double> times[std::size(stages)];
  std::size_t count = 0;
  for (int run = 0; run < kRuns; ++run) {
    // Groups, run state and maps are set up afresh in each run and outside the clock, since the
    // stages write to them and a second pass would start from finished maps.
    TracedPage traced(pixels);
    POLY_REGN& root = traced.root;
    DLIST<CHAR_GROUP>& groups = traced.groups;
    classify_clumps_in_buckets({.box = root.box, .region = &root, .dpi = pixels.y_resolution()}, groups);
    count = groups.size();

    DecompositionRun decomposition;
    decomposition.image = &pixels;
    const RegionMaps maps = maps_of(root);
    int stage = 0;
    auto time = [&](auto work) { times[stage++].push_back(milliseconds(work)); };
    time([&] { compute_maps(decomposition, root, groups, maps); });
    time([&] { extrapolate_separators(maps.classes); });
    time([&] { clean_maps(decomposition, groups, maps); });
    // Not timed, but spread_text and what follows work on the codes it leaves behind.
    normalise_map_codes(maps.classes);
    time([&] { spread_text(groups, maps, pixels.x_resolution()); });
    DLIST<POLY_REGN> areas;
    GapList gaps;
    // The areas are taken from the map after the text has spread; find_region_segments goes
    // through them, and they are deleted once the runs are tracked.
    regions_from_map(maps.classes, MapLevels::outer_and_holes, areas);
    time([&] { find_region_segments({maps.classes, maps.scores}, areas, gaps); });
    time([&] { track_text_runs(maps.classes, maps.scores, gaps); });
    while (POLY_REGN* area = areas.pop_front()) delete_poly(area);
    time([&] { mark_line_cells(decomposition, root, maps); });
    time([&] { bridge_map_gaps(maps.classes); });
  }
  std::printf("%s: %zu groups; milliseconds:", name.c_str(), count);
  for (std::size_t i = 0; i < std::size(stages); ++i) std::printf(" %s %.2f", stages[i], median(times[i]));
  std::printf("\n");
}

}  // namespace

int main(int count, char** paths) {
  const int code = for_each_page(count, paths, [](const char* path, CImage& image) {
    CImage page = binarise(image);
    measure(path, page);
  });
  // A page that fails ends the program with its code, before the halftone is drawn.
  if (code != 0) return code;
  CImage dots = halftone(400, 500);
  measure("halftone", dots);
}
