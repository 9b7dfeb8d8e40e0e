/*
 * Joins two regions into one, or cuts one in two, and keeps the lines, the blocking figures and
 * the outline tree in step. A join unites figures and contents first, fits and sorts the lines
 * next, frees the absorbed region, and only then measures boxes, spacing and alignment. A cut
 * hands the leading lines one by one to a new region and measures both halves. Line fits draw on
 * the figures of the region they stand in, so these have to be brought up to date before the lines
 * are.
 */
#include "engine/regions/joins/region_merge.h"

#include <memory>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/line_ops.h"
#include "engine/blocking/region_tree.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/line_below.h"
#include "engine/regions/outlines/region_boxes.h"
#include "engine/regions/pdf_region_order.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD regntidy_merge_rejoin_lines{1};
INT_THRESHOLD regntidy_rejoin_height_factor{4};

/// Fits all lines at the region's slope.
void refit_lines(const POLY_REGN& region, const BK_REGN& figures) {
  for (const TEXT_LINE* line : region.text_lines) {
    BK_LINE& fit = *bk_line_of(*line);
    fit.slope = figures.skew;
    refit_line(fit, figures.min_height);
  }
}

/// Joins the lines that were parts of one in either region.
void rejoin_lines(POLY_REGN& region, BK_REGN& figures) {
  for (const TEXT_LINE* line : region.text_lines) {
    line_deskewed_extent(*bk_line_of(*line), figures.ref_x, figures.line_spacing);
  }
  // Two ways out: a true answer means that all lines are fitted anew at the region's slope,
  // otherwise each line gets its fit restored.
  if (join_and_refit_lines(region, figures.size_hint * regntidy_rejoin_height_factor, figures.line_spacing)) {
    refit_lines(region, figures);
  } else {
    for (const TEXT_LINE* line : region.text_lines) restore_fit(*bk_line_of(*line));
  }
  measure_line_spacing(figures, region);
}

/// A graphic that nobody asked for takes in the text that has grown out of it.
void widen_graphic_around(const POLY_REGN& text) {
  POLY_REGN* graphic = as_region(text.parent);
  if (!graphic || !graphic->is_graphic()) return;
  if (graphic->graphic_hint() == Hint::yes || graphic->box.contains(text.box)) return;
  I2BOX box = graphic->box;
  box |= text.box;
  graphic->set_box(box);
}

// What is left of the baseline distance without the letter parts that reach into it. Baselines 40
// apart, with a descender of 8 and a cap height of 20, give 12.
double gap_between(const TEXT_LINE& upper, const TEXT_LINE& lower, double skew) {
  return baselines_at_facing_ends(upper, lower, skew).distance() - line_size(*bk_line_of(upper)).descender -
         line_size(*bk_line_of(lower)).cap_height;
}

/// The line below the widest gap; of equal gaps the upper one counts.
const TEXT_LINE* line_below_widest_gap(const DLIST<TEXT_LINE>& lines, const LineStretch& stretch, double skew) {
  // Chosen starts at the line after the first, so a stretch of one line is cut right below it, and
  // a stretch at the region's end answers null.
  const TEXT_LINE* upper = stretch.first;
  const TEXT_LINE* chosen = lines.next_of(upper);
  // Lines that overlap have negative gaps, so the search starts far below zero. Gaps of 5, 9 and 9
  // choose the line below the first 9.
  double widest = -32767;
  for (const TEXT_LINE* lower = chosen; lower && upper != stretch.last; upper = lower, lower = lines.next_of(lower)) {
    const double gap = gap_between(*upper, *lower, skew);
    if (gap <= widest) continue;
    widest = gap;
    chosen = lower;
  }
  return chosen;
}

void move_first_line(POLY_REGN& from, POLY_REGN& to) {
  TEXT_LINE* line = from.text_lines.pop_front();
  to.text_lines.append_at_end(line);
  line->region = &to;
  BK_LINE& members = *bk_line_of(*line);
  // The letters' outlines belong to the region too, so they change over with the line, from all
  // three lists.
  for (DLIST<CHAR_GROUP>* groups : {&members.members, &members.held_out, &members.set_aside}) {
    for (CHAR_GROUP* group : *groups) group_adopt_outlines(*group, from, to);
  }
}

}  // namespace

void merge_regions(BlockingPage& page, POLY_REGN& survivor, POLY_REGN* region) {
  end_if_cancelled();
  // What lies in a region goes with it.
  if (lies_in(survivor, *region)) move_region(page, survivor, region->parent);
  BK_REGN& figures = blocking_of(survivor);
  // The figures are united before the lines are fitted, because the fit takes its slope and least
  // height from them.
  bk_regn_merge(figures, blocking_of(*region));
  survivor.merge(*region);
  refit_lines(survivor, figures);
  sort_and_merge_lines(survivor);
  // The region is gone from here on, and the caller's pointer to it with it. Whatever is needed of
  // it has to be taken before.
  destroy_region(page, region);
  box_region_lines(survivor, page.text_regions);
  measure_line_spacing(figures, survivor);
  if (regntidy_merge_rejoin_lines) rejoin_lines(survivor, figures);
  measure_line_alignment(figures, survivor);
  widen_graphic_around(survivor);
  if (page.pdf_parse) sort_regions_by_order(page.text_regions);
}

POLY_REGN* split_region_at_widest_gap(POLY_REGN& region, const LineStretch& stretch, double skew) {
  const TEXT_LINE* cut = line_below_widest_gap(region.text_lines, stretch, skew);
  if (!cut || !region.parent) return nullptr;

  BK_REGN& figures = blocking_of(region);
  // Cleared before the figures are copied, since neither half can keep x-heights measured on the
  // whole.
  figures.x_heights_done = false;
  POLY_REGN* upper = new POLY_REGN;
  upper->copy_attributes(region);
  upper->order_index = region.order_index;
  auto upper_figures = std::make_unique<BK_REGN>(figures);
  if (const TEXT_SIZE* size = figures.sizes.front()) {
    upper_figures->sizes.append_at_end(clone_text_size(*size).release());
  }
  while (region.text_lines.front() != cut) move_first_line(region, *upper);
  DLIST_ITERATOR<POLY_BASE>(region.parent->children, &region).insert(upper);
  measure_line_spacing(*upper_figures, *upper);
  measure_line_spacing(figures, region);
  // Moving the record empties the local pointer, so the upper half is measured before this.
  upper->blocking_record = std::move(upper_figures);
  return upper;
}

}  // namespace tevk
