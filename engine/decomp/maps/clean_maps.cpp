/*
 * Judges groups again by the cells around them, once the maps hold a first painting. Three passes
 * share the groups' decomp_class and the class map: small specks may become text, isolated text
 * becomes specks, and doubtful groups are settled in rounds until one changes nothing. A new class
 * is painted at once, so groups later in the same pass already see it. The order of groups and
 * passes therefore affects the result.
 */
#include "engine/decomp/maps/clean_maps.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/limits.h"
#include "engine/decomp/maps/group_cells.h"
#include "engine/decomp/maps/map_counts.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/model/groups/spaced_rows.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/run/debug_log.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr int kSmallGroup = 4 * kCellSize;  // pixels: a larger speck stays one

// How far the surroundings of a group reach, as a multiple of its size.
constexpr double kSideReach = 1.5;
constexpr double kFarReach = 2.0;

constexpr double kWidestLetterGap = 4.5;  // letter heights, in a spaced heading

constexpr int kLeastLetterArea = 16;  // pixels, of a letter in a table cell

// clean_maps fills the first two fields by position, so their order counts. The third is set anew
// for each doubtful group.
struct TextTrust {
  bool sure_text = false;
  bool tree_given = false;
  bool in_spaced_row = false;
};

I2BOX widened(const I2BOX& box, float dx, float dy) {
  auto coordinate = [](float value) { return clamp_coordinate(static_cast<int>(value)); };
  return {coordinate(box.left - dx), coordinate(box.top - dy), coordinate(box.right + dx), coordinate(box.bottom + dy)};
}

int window_size(const I2BOX& box) { return std::max({box.width(), box.height(), kMinWindow}); }

// The first outline stands for the whole group, which must have one.
bool group_in_cell_region(const CHAR_GROUP& group) {
  const POLY_REGN* cell = as_region(group.outlines.front()->parent);
  return cell && cell->region_type == CELL_REGN;
}

// any_parent waives the table cell, but not the demands on edges and area; an area of 16 is still
// too small.
bool may_be_letter_in_table(const CHAR_GROUP& group, bool any_parent) {
  const POLY_STEP& outline = *group.outlines.front();
  return (any_parent || group_in_cell_region(group)) && outline.get_tag() == kMixedEdges &&
         outline.area > kLeastLetterArea;
}

/// `cell::text`, `cell::speck` or, when that tells nothing, `cell::doubtful`.
uint8_t classify_by_surroundings(const CHAR_GROUP& group, const RegionMaps& maps, TextTrust trust) {
  const I2BOX& box = group.box;
  // A box 10 wide and 12 high is taken as 16 high with a size of 20. The frame beside it then
  // reaches 30 pixels to the sides and 8 up and down, the column 48 up and down.
  const int height = std::max(box.height(), static_cast<int>(kSmallOutline));
  const int size = window_size(box);
  const FrameCells beside =
      count_frame_cells(maps, widened(box, dblmuldbl(size, kSideReach), static_cast<float>(height / 2)), box);
  const I2BOX column = widened(box, 0, static_cast<float>(3 * height));
  const FrameCells above_and_below = count_frame_cells(maps, column, box);

  const int area = (box.right / kCellSize - box.left / kCellSize) * (box.bottom / kCellSize - box.top / kCellSize);
  // With an area of 10 cells, 6 of text against 1 of other things are enough, as 6 is above both 4
  // and 5. This comes before the look to the sides, which could still make the group a speck.
  if (area >= 8 && above_and_below.text > 4 * above_and_below.nontext && above_and_below.text > area / 2) {
    return cell::text;
  }
  if (beside.nontext > beside.text) {
    if (trust.in_spaced_row) return cell::text;
    // A single text cell beside the group already rules out the exception for letters in tables.
    return beside.text == 0 && may_be_letter_in_table(group, trust.sure_text) ? cell::text : cell::speck;
  }
  if (above_and_below.text > above_and_below.nontext) return cell::text;

  const bool has_text_beside = beside.text > beside.nontext;
  if (trust.tree_given && has_text_beside) return cell::text;
  const bool is_dot = box.width() <= 3 && box.height() <= 3;
  if (above_and_below.text == 0 && (beside.nontext > 0 || is_dot)) {
    const float reach = dblmuldbl(size, kFarReach);
    I2BOX left = column, right = column;
    left.left = widened(column, reach, 0).left;
    right.right = widened(column, reach, 0).right;
    // Text has to be found on both sides; on one side alone it leaves the decision to the last
    // line.
    if (count_frame_cells(maps, left, column).text > 0 && count_frame_cells(maps, right, column).text > 0) {
      return cell::speck;
    }
  }
  return has_text_beside ? cell::text : cell::doubtful;
}

// Group and map change together, since the map is what later groups are judged by.
void set_class(CHAR_GROUP& group, uint8_t group_class, const RegionMaps& maps) {
  const bool is_text = group_class == cell::text;
  group.decomp_class = group_class;
  paint_group_class(
      group, {.group_class = group_class, .score = is_text ? group_text_score(group) : 0, .whole_box = is_text}, maps);
}

/// Makes specks text that stand among text, as dots and commas do.
void recover_small_text(std::span<CHAR_GROUP* const> groups, const RegionMaps& maps, bool sure_text) {
  CancelPoll poll;
  for (CHAR_GROUP* group : groups) {
    if (poll.is_cancelled()) return;
    if (group->decomp_class != cell::speck || std::max(group->box.width(), group->box.height()) > kSmallGroup) continue;
    // Only sure_text is passed on, so a given tree and spaced rows don't count here. A doubtful
    // answer leaves the speck as it is.
    if (classify_by_surroundings(*group, maps, {.sure_text = sure_text}) != cell::text) continue;
    // The speck bits go first, or they would stay beside the text bits.
    draw_outline_cells(*group->outlines.front(), maps, cell::speck, OutlineDepth::with_children, CellChange::clear);
    set_class(*group, cell::text, maps);
  }
}

/// Makes specks of text that stands among pictures. Its cells stay text as well.
void demote_isolated_text(std::span<CHAR_GROUP* const> groups, const RegionMaps& maps, int resolution) {
  const float above = dblmuldbl(kLineMargin, resolution);
  CancelPoll poll;
  for (CHAR_GROUP* group : groups) {
    if (poll.is_cancelled()) return;
    if (group->decomp_class != cell::text) continue;
    const float beside = dblmuldbl(window_size(group->box), kSideReach);
    const FrameCells around = count_frame_cells(maps, widened(group->box, beside, above));
    // Doubtful cells count in the group's favour: 3 text, 4 doubtful and 6 other cells keep it as
    // text, while 3, 1 and 6 don't.
    if (around.text + around.doubtful > around.nontext) continue;
    // Catches a tie without doubtful cells, 0 against 0 included: the group stays text.
    if (around.text >= around.nontext) continue;
    group->decomp_class = cell::speck;
    paint_group_class(*group, {.group_class = cell::speck, .whole_box = true}, maps);
  }
}

/// Lets the groups that are settled decide for those beside them, until none is left that can be told.
void settle_doubtful_groups(std::span<CHAR_GROUP* const> groups, const RegionMaps& maps, TextTrust trust) {
  std::vector<CHAR_GROUP*> doubtful;
  for (CHAR_GROUP* group : groups) {
    if (group->decomp_class == cell::doubtful) doubtful.push_back(group);
  }
  std::unordered_set<const CHAR_GROUP*> in_rows;
  for (const LetterRow& row : find_spaced_rows(doubtful, kWidestLetterGap)) in_rows.insert(row.begin(), row.end());
  CancelPoll poll;
  auto settle = [&](CHAR_GROUP* group) {
    // Once cancelled, a round erases nothing, which ends the loop below as well.
    if (poll.is_cancelled()) return false;
    trust.in_spaced_row = in_rows.contains(group);
    const uint8_t group_class =
        is_border_line_box(group->box, maps) ? cell::speck : classify_by_surroundings(*group, maps, trust);
    if (group_class == cell::doubtful) return false;
    set_class(*group, group_class, maps);
    return true;
  };
  // A group settled in one round may tip its neighbours in the next. Each round but the last
  // shortens the list, so the loop ends.
  while (std::erase_if(doubtful, settle) > 0) {
  }
}

/// Thin strokes, at least an inch long, with the height of a line of text.
bool is_wide_drawing(const POLY_REGN& region, int resolution) {
  constexpr double kThinStrokes = 20.0;  // compactness
  const POLY_STEP* outline = as_chain(region.owned_node.get());
  if (region.region_type != CONT_GR_REGN || !outline || outline->get_tag() == kUnevenEdges) return false;
  // At 300 pixels per inch the region must be at least 300 wide and the outline 30 to 150 high; an
  // outline 40 high must also be at least 200 wide.
  const int width = outline->box.width(), height = outline->box.height();
  return region.box.width() >= resolution && region.box.width() >= 4 * region.box.height() && width >= 5 * height &&
         10 * height >= resolution && 2 * height <= resolution && InkShape(*outline).compactness() >= kThinStrokes;
}

}  // namespace

void scan_wide_graphic_children(const POLY_REGN& region, const RegionMaps& maps, int resolution) {
  if (!debug_log_is_on()) return;
  const auto reach = static_cast<float>(resolution / 2);
  for (const POLY_BASE* child : region.children) {
    const POLY_REGN* drawing = as_region(child);
    if (!drawing || !is_wide_drawing(*drawing, resolution)) continue;
    const FrameCells around = count_frame_cells(maps, widened(drawing->box, reach, reach), drawing->box);
    debug_log_line("Wide drawing at %d, %d: %d text, %d other and %d doubtful cells around it\n", drawing->box.left,
                   drawing->box.top, around.text, around.nontext, around.doubtful);
  }
}

void clean_maps(const DecompositionRun& run, DLIST<CHAR_GROUP>& groups, const RegionMaps& maps) {
  std::vector<CHAR_GROUP*> open_groups;  // a halftone has few of them
  for (CHAR_GROUP* group : groups) {
    if (group->decomp_class & (cell::text | cell::doubtful | cell::speck)) open_groups.push_back(group);
  }
  // A speck turned into text here can be demoted by the next pass. A demoted group isn't looked at
  // again, as the last pass takes only doubtful ones.
  recover_small_text(open_groups, maps, run.sure_text);
  demote_isolated_text(open_groups, maps, run.image->x_resolution());
  settle_doubtful_groups(open_groups, maps, {run.sure_text, run.tree_given});
}

}  // namespace tevk
