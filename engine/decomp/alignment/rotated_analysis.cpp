#include "engine/decomp/alignment/rotated_analysis.h"

#include <algorithm>
#include <vector>

#include "engine/decomp/alignment/alignment_scores.h"
#include "engine/decomp/alignment/group_neighbours.h"
#include "engine/decomp/alignment/neighbourhood.h"
#include "engine/decomp/alignment/orientation_vote.h"
#include "engine/decomp/limits.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kNarrowest = 3;         // pixels of a neighbour along the line
constexpr int kLeastCommon = 4;       // pixels that a neighbour shares with the band
constexpr double kCommonShare = 0.3;  // of the group's height

// What the scores find out about the neighbours above and below.
constexpr Flags kLikes =
    Flags(GroupFlag::like_above) | GroupFlag::like_far_above | GroupFlag::like_below | GroupFlag::like_far_below;

I2BOX transposed(const I2BOX& box) { return {box.top, box.left, box.bottom, box.right}; }

/// A group that stands for another one on the page with its axes exchanged.
CHAR_GROUP* make_twin(CHAR_GROUP& clump) {
  CHAR_GROUP* twin = group_init_copy(clump);
  twin->box = transposed(clump.box);
  twin->flags.clear(kLikes);
  twin->lower_reference_row = twin->box.bottom;  // the outline isn't turned, so it can't tell the baseline
  twin->outlines.append_at_end(clump.outlines.front());
  clump.link = twin->link = new CLUMP_LINK{.clump = &clump, .twin = twin};
  return twin;
}

/// Gives the groups their twins. Specks go back to the list: nothing tells how they read.
DLIST<CHAR_GROUP> make_rotated_twins(CLUMP_BUCKETS& grid, DLIST<CHAR_GROUP>& clumps) {
  DLIST<CHAR_GROUP> twins;
  grid.take_all([&](CHAR_GROUP& clump) {
    const POLY_STEP* outline = clump.outlines.front();
    if (!outline || !outline->test_flag(NodeFlag::clump)) {
      group_free(&clump);
      return true;
    }
    if (outline->step_count < kLargeOutlineSteps) {
      clump.flags.set(GroupFlag::undecided);
      clumps.append_at_end(&clump);
      return true;
    }
    twins.append_at_end(make_twin(clump));
    return false;
  });
  return twins;
}

/// The nearest groups that share the band of this one.
SideClumps nearest_row_neighbours(const CLUMP_BUCKETS& grid, const CHAR_GROUP& clump) {
  const float least = std::max<float>(kLeastCommon, dblmuldbl(kCommonShare, clump.box.height()));
  return nearest_at_sides(grid, grid.window(clump.box, 1.0, 0), clump, Axis::horizontal, [&](const I2BOX& box) {
    const int common = std::min(box.bottom, clump.band_bottom) - std::max(box.top, clump.band_top);
    return box.width() >= kNarrowest && common >= least;
  });
}

void link_neighbours(const CLUMP_BUCKETS& grid, const CLUMP_BUCKETS& twin_grid) {
  const auto link_of = [](const CHAR_GROUP* clump) { return clump ? clump->link : nullptr; };
  for (CHAR_GROUP* clump : grid.clumps()) {
    const auto [left, right] = nearest_row_neighbours(grid, *clump);
    clump->link->left = link_of(left);
    clump->link->right = link_of(right);
  }
  for (CHAR_GROUP* twin : twin_grid.clumps()) {
    const auto [up, down] = nearest_row_neighbours(twin_grid, *twin);
    twin->link->up = link_of(up);
    twin->link->down = link_of(down);
  }
}

/// Vertical text takes the scores of its twin, which saw it as a row.
void take_direction(CHAR_GROUP& clump) {
  const bool is_vertical = clump.link->direction == TextDirection::vertical;
  clump.flags.set(GroupFlag::vertical_text, is_vertical);
  if (!is_vertical) return;
  const CHAR_GROUP& twin = *clump.link->twin;
  clump.align_score = twin.align_score;
  clump.band_mark = twin.band_mark;
  clump.band_top = twin.band_top;
  clump.band_bottom = twin.band_bottom;
  clump.flags.clear(kLikes);
  clump.flags.set(twin.flags & kLikes);
}

}  // namespace

bool analyse_rotated(const ClumpSearch& search, CLUMP_BUCKETS& grid, DLIST<CHAR_GROUP>& clumps) {
  OwnedGroups twins = make_rotated_twins(grid, clumps);
  CLUMP_BUCKETS twin_grid(transposed(search.box), search.dpi, search.small_region);
  score_clumps(twin_grid, twins, page_option::rotated_text);
  link_neighbours(grid, twin_grid);
  const bool is_decided = vote_orientation(search.region, grid);
  for (CHAR_GROUP* clump : grid.clumps()) {
    take_direction(*clump);
    if (!is_decided) clump->flags.set(GroupFlag::undecided);
  }
  twin_grid.drain(twins);
  return grid.drain_vertical(clumps);
}

void settle_unvoted_clumps(POLY_REGN& table) {
  std::vector<CHAR_GROUP*> undecided;
  int horizontal = 0, vertical = 0;
  for (POLY_BASE* child : table.children) {
    const POLY_REGN* cell = as_region(child);
    if (!cell || cell->region_type != CELL_REGN) continue;
    for (POLY_BASE* part : cell->children) {
      const POLY_REGN* text = as_region(part);
      if (!text || text->region_type != TEXT_REGN) continue;
      for (CHAR_GROUP* clump : text->groups) {
        if (clump->flags.has(GroupFlag::undecided)) {
          undecided.push_back(clump);
        } else {
          ++(clump->flags.has(GroupFlag::vertical_text) ? vertical : horizontal);
        }
      }
    }
  }
  for (CHAR_GROUP* clump : undecided) clump->flags.set(GroupFlag::vertical_text, horizontal < vertical);
}

}  // namespace tevk
