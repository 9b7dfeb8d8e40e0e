// Joins and splits the regions that blocking found until they are columns, paragraphs and captions.
#include "engine/regions/region_tidy.h"

#include "engine/blocking/baselines/baseline_fit.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/noise/content_box.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/model/regions/region_order.h"
#include "engine/regions/columns/column_estimate.h"
#include "engine/regions/columns/column_region_merge.h"
#include "engine/regions/columns/column_region_split.h"
#include "engine/regions/columns/gutter_split.h"
#include "engine/regions/columns/region_map.h"
#include "engine/regions/joins/horizontal_joins.h"
#include "engine/regions/joins/label_columns.h"
#include "engine/regions/joins/narrow_column_joins.h"
#include "engine/regions/joins/overlap_joins.h"
#include "engine/regions/joins/sibling_joins.h"
#include "engine/regions/joins/spaced_headings.h"
#include "engine/regions/joins/vertical_joins.h"
#include "engine/regions/outlines/region_boxes.h"
#include "engine/regions/splits/final_splits.h"
#include "engine/regions/splits/rule_line_steps.h"
#include "engine/regions/splits/shape_splits.h"
#include "engine/regions/splits/spacing_split.h"
#include "engine/run/stage.h"
#include "host/base/host_settings.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Nonzero shows the region map, and has it built even where no text is to be cleared.
INT_THRESHOLD regntidy_show_region_map{0};

/// What the host said of the page's text.
Hint page_text_hint(const BlockingPage& page) {
  // Climbs from the first text region to the top of its tree, where the hint is read; a top that
  // is no region gives undecided.
  const POLY_BASE* node = page.text_regions.front();
  while (node && node->parent) node = node->parent;
  const POLY_REGN* top = as_region(node);
  return top ? top->text_hint() : Hint::undecided;
}

// One pair that shares rows is enough: columns of rows 0 to 500 and 400 to 900 count, while 0 to
// 400 above 500 to 900 don't.
bool has_columns_side_by_side(const DLIST<POLY_BASE>& columns) {
  for (const POLY_BASE* a : columns) {
    for (const POLY_BASE* b : columns) {
      if (a != b && a->box.v_overlap(b->box) > 0) return true;
    }
  }
  return false;
}

/// Splits and joins along the columns of the page.
JoinMode tidy_columns(BlockingPage& page) {
  // Held until the function ends, because the merge below still needs these columns after the
  // split.
  const OwnedNodes table_columns = estimate_columns(page);
  make_line_metrics(page);
  announce_step(4, "Estimate", "Split by Col\n-");
  split_regions_by_columns(page);
  // The split changes the regions, so the metrics are made again before the merge.
  make_line_metrics(page);
  announce_step(4, "Split By Col", "Merge in Col\n-");
  merge_regions_in_columns(page, table_columns);
  announce_step(3, "Columns", "SP Split\n-\n-");
  split_regions_by_spacing(page);
  // Read last, so that the mode follows the margins as these steps leave them.
  return has_columns_side_by_side(page.margins) ? JoinMode::side_by_side : JoinMode::one_column;
}

/// The same where the host said whether the page holds text: columns aren't looked for.
JoinMode tidy_hinted_page(BlockingPage& page, Hint hint) {
  join_regions_vertically(page);
  // Without text the margins stay on the page; with text they are freed, and the later joins treat
  // the page as one column.
  if (hint == Hint::no) return JoinMode::no_text;
  delete_poly_list(page.margins);
  return JoinMode::one_column;
}

/// Text inside graphics is noise where turned text is looked for, unless the host is sure of the page's text.
void clear_graphics_of_text(BlockingPage& page, bool finds_turned_text) {
  const bool clears = finds_turned_text && !sts_bSureText;
  if (!clears && !regntidy_show_region_map) return;
  // Showing and clearing share one map, whose buffer lives until the function ends.
  MapBuffer buffer = build_region_map(page);
  const CellMap map = buffer.map();
  if (regntidy_show_region_map) show_region_map(map);
  if (clears) demote_text_in_graphics(page, map);
}

/// Puts what the regions of no kind hold in their place, and collects the page's regions in reading order.
void collect_regions(BlockingPage& page) {
  DLIST_ITERATOR<POLY_BASE> at(page.tree);
  at.begin();
  while (POLY_BASE* node = *at) {
    // The iterator moves on before the node may be dissolved, so it never stands on the node that
    // is taken away.
    at.next();
    POLY_REGN* region = as_region(node);
    if (region && region->region_type == NONBOX_REGN) dissolve_region(page, region);
  }
  // Runs after the loop, so that nodes freed from dissolved regions are collected too.
  collect_in_reading_order(page.tree, page.text_regions, page.other_regions, page.sure_text, page.skew);
}

}  // namespace

// Runs the stages in a fixed order, each on the regions that the one before left. Splits and joins
// alternate and several come back, since a join can make a region that needs cutting and a cut can
// leave pieces that belong elsewhere. The page's lists are filled anew from the tree at the end.
void tidy_regions(BlockingPage& page) {
  const bool finds_turned_text = !page.pdf_parse && (page.options & page_option::rotated_text);

  announce_step(2, "Sublines", "RegnTidy\nSJ by Spacing\n-\n-");
  collect_noise_regions(page);
  join_graphics_across_rules(page);
  boxup_regions(page);
  split_regions_at_gutters(page);
  split_regions_by_spacing(page);
  split_regions_at_rules(page);
  // Left out where turned text is looked for, as turned lines are themselves tall and narrow.
  if (!page.pdf_parse && !finds_turned_text) demote_vertical_strips(page);
  join_regions_vertically(page);
  const Hint text_hint = page_text_hint(page);

  announce_step(3, "SJ by Spacing", "New Columns\nEstimate\n-");
  split_regions_by_spacing(page);
  join_regions_vertically(page);
  split_regions_at_width_jumps(page);
  mark_captions_below_graphics(page);
  // Columns are estimated only when the host left the question of text open; the mode chosen here
  // steers the first horizontal join.
  const JoinMode mode = text_hint == Hint::undecided ? tidy_columns(page) : tidy_hinted_page(page, text_hint);

  announce_step(3, "SP Split", "HJoin\n-\n-");
  join_spaced_headings(page);
  join_regions_horizontally(page, mode);

  announce_step(3, "HJoin", "RL Split\n-\n-");
  dissolve_small_marked_regions(page);
  // The horizontal joins may have brought text together across a rule or a wide gap, so both
  // splits run again.
  split_regions_at_rules(page);
  split_regions_by_spacing(page);

  announce_step(3, "RL Split", "LS Join\n-\n-");
  join_regions_vertically(page);
  join_overlapping_regions(page);
  join_digit_columns(page, false);
  join_marker_columns(page, false);

  announce_step(3, "LS Join", "Join 1Line\n-\n-");
  join_single_line_regions(page);

  announce_step(3, "Join 1Line", "HJoin(2)\n-\n-");
  // The second round has a mode of its own, whatever was chosen for the first.
  join_regions_horizontally(page, JoinMode::second_round);
  if (page.pdf_parse) join_box_contents(page);
  clear_graphics_of_text(page, finds_turned_text);
  split_regions_at_side_shifts(page);
  split_regions_at_width_jumps(page);
  // Comes after the splits at side shifts and width jumps, so that small pieces they leave are
  // tested as well.
  drop_small_text_regions(page, sts_DecompMinCharCount);
  split_regions_by_line_count(page);
  join_labels_to_entries(page);
  if (finds_turned_text) split_regions_at_graphic_edges(page);
  // The lists let go of their regions without freeing them, as the tree still holds them;
  // collect_regions then fills both lists from the tree.
  page.text_regions.shallow_clear();
  page.other_regions.shallow_clear();

  announce_step(3, "HJoin(2)", "Re-Sort Regns\n-\n-");
  collect_regions(page);
}

}  // namespace tevk
