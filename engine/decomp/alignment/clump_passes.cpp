/*
 * Draws into a debug window how the alignment scoring sees the groups of a region. Groups are
 * copied into a grid of their own first, so scores and flags set here don't reach the region. A
 * copy shares its outlines with the original, and the address of the first outline is what links
 * the two. Some views replay one scoring step for a chosen group, others show the widths, scores
 * or ragged surroundings of the whole region.
 */
#include "engine/decomp/alignment/clump_passes.h"

#include <array>
#include <cstdlib>
#include <optional>
#include <string>
#include <vector>

#include "engine/decomp/alignment/alignment_scores.h"
#include "engine/decomp/alignment/alignment_votes.h"
#include "engine/decomp/alignment/group_lanes.h"
#include "engine/decomp/alignment/neighbour_scores.h"
#include "engine/decomp/alignment/row_lanes.h"
#include "engine/decomp/alignment/text_line_bands.h"
#include "engine/decomp/groups/group_repeats.h"
#include "engine/decomp/limits.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

// Chooses how `PassGrid` files the copies: `characters` goes through `fill`, `all` through
// `refill`.
enum class Filed { characters, all };

// The outlines themselves aren't cloned: the new list points to the same ones. `find` and
// `draw_neighbours` rely on that to recognise a group. The caller has to take the new group into
// an owning list.
CHAR_GROUP* copy_of(const CHAR_GROUP& group) {
  CHAR_GROUP* copy = group_init_copy(group);
  copy->box = group.box;
  for (POLY_STEP* outline : group.outlines) copy->outlines.append_at_end(outline);
  return copy;
}

OwnedGroups copies_of(const DLIST<CHAR_GROUP>& groups) {
  OwnedGroups copies;
  for (const CHAR_GROUP* group : groups) copies.append_at_end(copy_of(*group));
  return copies;
}

/// Copies of a region's groups with their bands.
class PassGrid : public CLUMP_BUCKETS {
 public:
  PassGrid(const POLY_REGN& region, int dpi, Filed filed) : CLUMP_BUCKETS(region.box, dpi) {
    OwnedGroups copies = copies_of(region.groups);
    filed == Filed::all ? refill(copies) : fill(copies, 0);
    // The same order as in `score_clumps`: file, build the width map, then compute the bands.
    build_width_map();
    compute_clump_bands(*this);
  }

  /// The copy of a group; null when it isn't filed.
  const FiledClump* find(const CHAR_GROUP& group) const {
    for (int slot = 0; slot < slot_count(); ++slot) {
      // Compares addresses, not shapes, so two groups that look alike are never mixed up.
      if (filed(slot).clump->outlines.front() == group.outlines.front()) return &filed(slot);
    }
    return nullptr;
  }
};

void draw_box(MANWIN& window, const I2BOX& box, int colour) {
  window.brush_color(pen::none);
  window.pen_color(colour);
  window.rectangle(box.left, box.top, box.right, box.bottom);
}

void draw_points(MANWIN& window, const I2BOX& box, int points) {
  constexpr int kLeast = -4, kMost = 3;
  constexpr std::array<int, kMost - kLeast + 1> kColours = {pen::red,  pen::red,  pen::sky,  pen::magenta,
                                                            pen::cyan, pen::navy, pen::wine, pen::gold};
  // Points outside -4 to 3 take the colour at the nearer end, while the text shows the true
  // number: -7 is drawn in the first red with "-7", and 0 uses index 4, cyan.
  const int colour = kColours[std::clamp(points, kLeast, kMost) - kLeast];
  draw_box(window, box, colour);
  window.text_color(colour);
  window.text_size(4);
  window.text(box.left, box.top, std::to_string(points));
}

/// Draws what each neighbour would add if there were no others. `score(grid, lanes, slot)` tells that of the group in a
/// slot.
template <class Score>
void draw_neighbours(MANWIN& window, const PassGrid& grid, const CHAR_GROUP& group, double reach_above, Score score) {
  const FiledClump* shown = grid.find(group);
  if (!shown) return;
  const I2BOX band = band_box(*shown->clump);
  grid.for_each_near(grid.window(band, kWindowReach, reach_above), [&](const FiledClump& other) {
    if (&other == shown) return;
    // A fresh grid with just the two copies keeps the other neighbours from adding to the score.
    OwnedGroups pair;
    pair.append_at_end(copy_of(*shown->clump));
    pair.append_at_end(copy_of(*other.clump));
    CLUMP_BUCKETS alone(grid.box(), grid.dpi());
    alone.refill(pair);
    CLUMP_LANES lanes(alone);
    lanes.take_bands();
    // Filing may put either copy first, so the slot of the shown group is found by its outline.
    const int slot = lanes.clump(0).outlines.front() == group.outlines.front() ? 0 : 1;
    // The points appear on the neighbour that gave them, not on the group they count for.
    draw_points(window, other.box, score(alone, lanes, slot));
  });
  draw_box(window, band, pen::black);
}

void draw_series(MANWIN& window, const POLY_REGN& region, const CHAR_GROUP& group, int dpi, const RepeatKind& kind) {
  const PassGrid grid(region, dpi, Filed::all);
  const FiledClump* shown = grid.find(group);
  if (!shown) return;
  // The copies may bring this flag along; clearing it leaves only what the search below marks.
  for (CHAR_GROUP* clump : grid.clumps()) clump->flags.clear(kind.repeat);
  find_repeat(grid, *shown, kind);
  for (const CHAR_GROUP* clump : grid.clumps()) {
    if (clump->flags.has(kind.repeat)) draw_box(window, clump->box, pen::magenta);
  }
  draw_box(window, shown->box, pen::black);
}

// Near along an axis means that the boxes overlap across it and the gap is smaller than the other
// box. A negative overlap is the gap: if one box ends at 10 and the other runs from 15 to 27, the
// gap of 5 is below 12 and they are near.
bool is_right_beside(const I2BOX& box, const I2BOX& other) {
  const auto is_near = [&](Axis axis) {
    return overlap(box, other, cross_axis(axis)) > 0 && -overlap(box, other, axis) < extent(other, axis);
  };
  return is_near(Axis::horizontal) || is_near(Axis::vertical);
}

/// Of a group whose score tells nothing: whether it belongs to what is around it. None where that isn't clear either.
std::optional<bool> belongs_to_neighbours(const CLUMP_BUCKETS& grid, const FiledClump& group) {
  constexpr int kSpeck = 11;  // pixels of area
  constexpr int kEnough = 24;
  const POLY_STEP& outline = *group.clump->outlines.front();
  const int area = std::abs(outline.area);
  int near = 0, in_rows = 0, larger = 0;
  bool is_contained = false, has_large_neighbour = false;
  // Reads `nbr_score` of the group and its neighbours, so the grid must have been scored before.
  const ClumpWindow window = grid.window(group.box, kWindowReach, kWindowReach);
  grid.for_each_near(window, [&](const FiledClump& other) {
    // The walk can't be broken off, so further neighbours are ignored once the answer is settled.
    // With 25 near and 10 larger, 20 < 25 ends the count; with 13 larger it goes on until one of
    // them lies right beside the group.
    const bool is_settled = near > kEnough && (2 * larger < near || has_large_neighbour);
    const I2COORD place(place_in_row(other.box, window.pixels), other.box.centre().y);
    if (is_settled || &other == &group || !window.pixels.contains(place)) return;
    ++near;
    // `near` counts each neighbour in the window, but only those scored as part of a row count for
    // the rest.
    if (other.clump->nbr_score < 1) return;
    ++in_rows;
    is_contained |= other.box.contains(group.box);
    const int other_area = std::abs(other.clump->outlines.front()->area);
    // Larger means at least three times the area and more than a speck: for an area of 10 that
    // starts at 30, for an area of 3 at 12, since 9 is still a speck.
    if (other_area <= kSpeck || other_area < 3 * area) return;
    ++larger;
    has_large_neighbour |= is_right_beside(group.box, other.box);
  });
  const bool is_letter = outline.test_flag(NodeFlag::line_part) && group.clump->nbr_score >= 1 && area > kSpeck;
  // Any of three grounds is enough. With 10 near, these are 5 larger ones of which one is right
  // beside, 7 larger ones around a rectangular outline (21 >= 20), or 8 in rows around a letter
  // (30 < 32).
  if ((has_large_neighbour && 2 * larger >= near) ||
      (outline.test_shape(ShapeFlag::rectangular) && 3 * larger >= 2 * near) || (is_letter && 3 * near < 4 * in_rows)) {
    return true;
  }
  // A tiny group of up to 12 pixels stands alone unless the box of a neighbour in a row encloses
  // it, as with a dot inside a letter's box.
  if (area <= kSpeck + 1 && !is_contained) return false;
  return {};
}

}  // namespace

void clump_pass_noise(MANWIN& window, const POLY_REGN& region, const CHAR_GROUP& group, int dpi) {
  const PassGrid grid(region, dpi, Filed::characters);
  draw_neighbours(window, grid, group, 0, [](const CLUMP_BUCKETS& alone, const CLUMP_LANES& lanes, int slot) {
    clump_neighbour_score(alone, lanes, slot);
    // Whole-number division drops the rest, so a score of 1 or -1 is shown as 0.
    return lanes.clump(slot).nbr_score / 2;  // it counts twice with nothing on the other side
  });
}

void clump_pass_repeats(MANWIN& window, const POLY_REGN& region, const CHAR_GROUP& group, int dpi) {
  const PassGrid grid(region, dpi, Filed::characters);
  draw_neighbours(window, grid, group, kWindowReach,
                  [](const CLUMP_BUCKETS& alone, const CLUMP_LANES& lanes, int slot) {
                    // `clump_neighbour_score` isn't run here: the vote uses the `nbr_score` that
                    // the copy holds and passes it on unchanged from 6 or -6 outwards.
                    clump_alignment_vote(alone, lanes, slot);
                    return lanes.clump(slot).align_score;
                  });
}

void clump_pass_neighbours_a(MANWIN& window, const POLY_REGN& region, const CHAR_GROUP& group, int dpi) {
  draw_series(window, region, group, dpi, kRowRepeat);
}

void clump_pass_neighbours_b(MANWIN& window, const POLY_REGN& region, const CHAR_GROUP& group, int dpi) {
  draw_series(window, region, group, dpi, kColumnRepeat);
}

void clump_pass_neighbours_c(MANWIN& window, const POLY_REGN& region, int dpi) {
  constexpr float kStroke = 0.2F;  // pixels for each one of width
  const PassGrid grid(region, dpi, Filed::all);
  const int columns = grid.cell_count(Axis::horizontal), rows = grid.cell_count(Axis::vertical);
  window.pen_color(pen::red);
  for (int column = 0; column < columns; ++column) {
    const float left = grid.box().left + static_cast<float>(column * kBucketSize);
    // One profile for each column of cells, taken over all rows; the last cell index is inclusive,
    // hence `rows - 1`.
    const RowProfile widths = grid.row_profile({.pixels = {}, .cells = {column, 0, column, rows - 1}});
    for (int y = widths.top; y <= widths.bottom(); ++y) {
      if (widths[y] == 0) continue;
      window.move(left, static_cast<float>(y) + 0.5F);
      // The bar's length tells the width at this height: 40 is drawn 8 pixels long. The half pixel
      // puts it in the middle of its row.
      window.draw(left + kStroke * static_cast<float>(widths[y]), static_cast<float>(y) + 0.5F);
    }
  }

  constexpr int kMostSpecks = 9;
  // One count for each cell, row after row: with 5 columns, row 2 and column 3 are at index 13.
  std::vector<int> specks(columns * rows);
  for (const auto& [clump, box] : grid.filed_clumps()) {
    if (clump->outlines.front()->step_count >= kLargeOutlineSteps) continue;
    const int column = grid.column_of(box.centre().x), row = grid.row_of(box.centre().y);
    int& count = specks[row * columns + column];
    count = std::min(count + 1, kMostSpecks);
    // Each speck paints its cell's square over again, so the last colour tells the count: pen 2
    // for one speck, 4 for three, and 10 from nine on.
    window.pen_color(count + 1);
    window.brush_color(count + 1);
    const float left = static_cast<float>(grid.box().left + column * kBucketSize);
    const float top = static_cast<float>(grid.box().top + row * kBucketSize);
    window.rectangle(left + 8, top + 0.5F, left + 16, top + 8.5F);
  }
}

void show_clump_scores(MANWIN& window, const POLY_REGN& region, int dpi) {
  OwnedGroups copies = copies_of(region.groups);
  CLUMP_BUCKETS grid(region.box, dpi);
  score_clumps(grid, copies, 0);
  for (const FiledClump& group : grid.filed_clumps()) {
    const int score = group.clump->nbr_score;
    window.text_color(pen::red);
    window.text_size(3);
    window.text(group.box.left, group.box.top, std::to_string(score));
    const bool is_line_part = group.clump->outlines.front()->test_flag(NodeFlag::line_part);
    // Only unclear scores, 0 and -1, and parts of lines are tested further. Another group with a
    // score of 5 gets its number and no box.
    if (score != 0 && score != -1 && !is_line_part) continue;
    if (const auto belongs = belongs_to_neighbours(grid, group)) {
      // Orange belongs to its surroundings, red doesn't; where neither is clear, no box is drawn.
      draw_box(window, group.box, *belongs ? pen::orange : pen::red);
    }
  }
}

void show_noise_clumps(MANWIN& window, const POLY_REGN& region, int dpi) {
  constexpr int kLargeRegion = 1000;  // pixels
  constexpr int kReach = 50;
  constexpr float kRagged = 10.0F;  // compactness
  // Both sides must exceed the limit; a long but narrow region shows nothing.
  if (region.box.width() <= kLargeRegion || region.box.height() <= kLargeRegion) return;
  const PassGrid grid(region, dpi, Filed::all);
  for (const FiledClump& group : grid.filed_clumps()) {
    I2BOX reach = group.box, ragged;
    reach.outset(kReach, kReach);
    grid.for_each_near(grid.window(reach, 0, 0), [&](const FiledClump& other) {
      const I2COORD centre = other.box.centre();
      // `ragged` grows to span the centres of the ragged groups within reach. The group is marked
      // only if that span encloses it: for a box from 100 to 110 both ways, centres at (80, 90)
      // and (130, 125) do, two centres to its left don't.
      if (&other != &group && reach.contains(centre) && group_compactness(*other.clump) > kRagged) ragged |= centre;
    });
    if (ragged.contains(group.box)) draw_box(window, group.box, pen::green);
  }
}

}  // namespace tevk
