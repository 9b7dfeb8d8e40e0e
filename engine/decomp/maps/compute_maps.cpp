/*
 * Paints a region into its maps in three steps: its direct child regions and outlines, the gaps
 * between bars, then the groups, which get their class on the way. Outlines with the clump flag
 * are left out of the first step. Groups are judged by shape or, in a textual PDF, by the PDF's
 * letters. run.image must be set, since it is dereferenced without a check.
 */
#include "engine/decomp/maps/compute_maps.h"

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/maps/group_cells.h"
#include "engine/decomp/maps/group_classes.h"
#include "engine/decomp/maps/map_drawing.h"
#include "engine/decomp/outlines/drawings.h"
#include "engine/decomp/outlines/picture_or_frame.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

/// What an outline that isn't a character leaves on the map. Its tag is the kind of its rule line; without one, how
/// straight it is.
uint8_t outline_class(const DecompositionRun& run, const POLY_STEP& outline) {
  const int tag = outline.get_tag();
  // The edge values have to be caught first, because past them the tag is read as a ClumpKind.
  if (tag == kMixedEdges || outline.test_flag(NodeFlag::drawn)) return cell::picture;
  if (tag == kStraightEdges) return is_drawing(outline, *run.image) ? cell::picture : cell::line;
  switch (ClumpKind{tag}) {
    case ClumpKind::underline:
    case ClumpKind::crossed_line:
    case ClumpKind::cell_row:
    case ClumpKind::cell_column:
      // Zero makes paint_children draw nothing, so these rules leave no trace on the map.
      return 0;
    case ClumpKind::row:
    case ClumpKind::column:
      return cell::line;
    case ClumpKind::grid_row:
    case ClumpKind::grid_column:
      return cell::picture;
    default:
      return run.textual_pdf ? cell::picture : cell::speck;
  }
}

/// Whether text ends at a region as at a line.
bool is_barrier(const POLY_REGN& region) {
  // A region with this flag is a barrier whatever its type. Text, graphic, picture and noise
  // regions otherwise need the right hint, and are painted as pictures without it.
  if (region.test_flags(RegionFlag::own_outline)) return true;
  switch (region.region_type) {
    case BOX_REGN:
    case CELL_REGN:
    case TABLE_REGN:
    case CONT_TABLE_REGN:
    case CONT_REGN:
      return true;
    case TEXT_REGN:
      return region.text_hint() == Hint::yes;
    case GRAPHIC_REGN:
    case PICTURE_REGN:
      return region.graphic_hint() == Hint::yes;
    case NOISE_REGN:
      return region.graphic_hint() == Hint::no && region.user_zone >= 0;
    default:
      return false;
  }
}

/// The bars of a chart are one picture.
void join_bars(const DLIST<POLY_BASE>& nodes, const PIXELS& image, const RegionMaps& maps) {
  for (const I2BOX& gap : gaps_between_bars(nodes, image)) {
    // The bottom row is left out but the right column is included: a gap within a single row
    // paints nothing, while one within a single column can still paint that column.
    for (int y = maps.row_of(gap.top); y < maps.row_of(gap.bottom); ++y) {
      for (int x = maps.column_of(gap.left); x <= maps.column_of(gap.right); ++x) maps.classes.set(x, y, cell::picture);
    }
  }
}

void paint_children(const DecompositionRun& run, const POLY_REGN& region, const RegionMaps& maps) {
  for (const POLY_BASE* child : region.children) {
    if (const POLY_REGN* inner = as_region(child)) {
      const uint8_t bits = is_barrier(*inner) ? cell::line : cell::picture;
      fill_polygon_cells(*inner, maps, bits);
      draw_polygon_cells(*inner, maps, bits);
    } else if (const POLY_STEP* outline = as_chain(child); outline && !outline->test_flag(NodeFlag::clump)) {
      const uint8_t bits = outline_class(run, *outline);
      if (bits != 0) draw_outline_cells(*outline, maps, bits, OutlineDepth::alone);
    }
  }
}

/// Gives a group its class; whether it is to be painted.
bool classify(const DecompositionRun& run, CHAR_GROUP& group) {
  // Here a group is painted whatever its class, doubtful ones included.
  if (!run.textual_pdf) {
    group.decomp_class = group_class_by_shape(run, group);
    return true;
  }
  const std::optional<uint8_t> told = group_class_by_pdf_letters(group, run.pdf_letters);
  // Without an answer the group keeps the class it had. An empty optional also differs from text,
  // so such a group isn't painted, and neither is one told to be something else.
  if (told) group.decomp_class = *told;
  return told == cell::text;
}

}  // namespace

void compute_maps(const DecompositionRun& run, const POLY_REGN& region, DLIST<CHAR_GROUP>& groups,
                  const RegionMaps& maps) {
  paint_children(run, region, maps);
  join_bars(region.children, *run.image, maps);
  CancelPoll poll;
  for (CHAR_GROUP* group : groups) {
    // The groups from here on keep their earlier class and stay unpainted.
    if (poll.is_cancelled()) return;
    if (!classify(run, *group)) continue;
    const int score = group->decomp_class == cell::text ? group_text_score(*group) : 0;
    paint_group_class(*group, {.group_class = group->decomp_class, .score = score}, maps);
  }
}

}  // namespace tevk
