// Finds the text columns of a page.
#include "engine/regions/columns/column_estimate.h"

#include <algorithm>
#include <utility>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "engine/regions/columns/column_cut.h"
#include "engine/regions/columns/column_merge.h"
#include "engine/regions/columns/column_sources.h"
#include "engine/regions/columns/gutter_split.h"
#include "engine/regions/splits/rule_tests.h"
#include "engine/run/stage.h"
#include "host/base/list_moves.h"
#include "host/base/parameter.h"
#include "host/image/debug_window.h"
#include "host/image/image.h"

namespace tevk {
namespace {

INT_THRESHOLD regntidy_show_column_layers{0};

/// Whether most text stands in cells of one width.
bool is_in_cells(const ISLIST<POLY_REGN>& regions) {
  // Sums of box areas, so one large region can outweigh many small ones. A tie, or a page without
  // text, counts as not in cells.
  int64_t cells = 0, others = 0;
  for (const POLY_REGN* region : regions) {
    const bool has_cells =
        region->test_flags(Flags(RegionFlag::fixed_pitch) | RegionFlag::separate_cells | RegionFlag::dot_matrix);
    (has_cells ? cells : others) += int64_t{region->box.width()} * region->box.height();
  }
  return cells > others;
}

struct PageRules {
  std::vector<I2BOX> separators;  // outlines of the longer horizontal rules
  std::vector<const CLUMP*> rows;
};
PageRules collect_rules(const DLIST<POLY_BASE>& tree, int resolution) {
  PageRules rules;
  const auto collect = [&](const POLY_BASE& node) {
    const ClumpKind kind{node.get_tag()};
    const bool is_rule = kind == ClumpKind::row || kind == ClumpKind::grid_row || kind == ClumpKind::leader;
    // At a resolution of 300 this takes nodes wider than 150 pixels. The row rules collected below
    // have no such limit.
    if (is_rule && node.box.width() > resolution / 2) rules.separators.push_back(node.box);
    const POLY_REGN* region = as_region(&node);
    if (!region) return;
    for (const CLUMP* rule : region->rule_lines) {
      // Borrowed from the region, so the tree must keep its rules for as long as the result is
      // used.
      if (is_row_rule(*rule)) rules.rows.push_back(rule);
    }
  };
  for (const POLY_BASE* root : tree) for_subtree(*root, collect);
  return rules;
}

void show_layers(const Columns& aligned, const ColumnSources& sources) {
  const std::unique_ptr<MANWIN> window = open_debug_image_window("layers");
  if (!window) return;
  window->pen_color(pen::red);
  for (const COLUMN& column : aligned) window->rectangle(to_rect(column.box));
  window->pen_color(pen::cyan);
  for (const ColumnPiece& piece : sources.minor) window->rectangle(to_rect(piece.box));
  window->pen_color(pen::wine);
  for (const ColumnPiece& piece : sources.others) window->rectangle(to_rect(piece.box));
  window->pen_color(pen::gold);
  for (const I2BOX& box : sources.overlapped_text) window->rectangle(to_rect(box));
  window->update();
}

// Each aligned block is cut by itself, and the minor and other pieces apart from them, so the
// sources don't mix before `merge_column_sets` gets all three sets. `cut` views
// `sources.overlapped_text`, which must therefore stay in place until the last cut.
Columns find_columns(BlockingPage& page, std::span<const I2BOX> separators) {
  const int resolution = page.image.x_resolution();
  ColumnSources sources = classify_regions_for_columns(page);
  const ColumnCut cut{.overlapped_text = sources.overlapped_text,
                      .resolution = resolution,
                      .fixed_pitch = is_in_cells(page.text_regions),
                      .finds_hidden_gutters = !page.textual_pdf};
  ColumnSets sets;
  for (ColumnPieces& block : sources.aligned) cut_column_pieces(block, cut, sets.aligned);
  if (regntidy_show_column_layers) show_layers(sets.aligned, sources);
  cut_column_pieces(sources.minor, cut, sets.minor);
  cut_column_pieces(sources.others, cut, sets.others);
  return merge_column_sets(std::move(sets), separators, resolution);
}

/// What lies in the column at all its rows, on a page that may be askew.
POLY_REGN* make_column_region(const COLUMN& column, double skew) {
  I2BOX box = column.box;
  // The braces make `std::minmax` return copies; with two plain arguments it would return
  // references to products that are gone after this line. Ordering the shifts also covers a
  // negative skew.
  const auto [least_shift, most_shift] = std::minmax({box.top * skew, box.bottom * skew});
  // With a skew of 1/64, a top of 640 and a bottom of 3200, the shifts are 10 and 50: sides at 200
  // and 900 become 190 and 850, the strip that all rows share.
  box.left = clamp_coordinate(box.left - static_cast<int>(least_shift));
  box.right = clamp_coordinate(box.right - static_cast<int>(most_shift));
  POLY_REGN* region = new POLY_REGN;
  region->set_box(box);
  region->region_type = CONT_COL_REGN;
  return region;
}

/// Columns that horizontal rules join are one table: the first of them stays.
void drop_columns_joined_by_rules(DLIST<POLY_BASE>& columns, const PageRules& rules, int reach) {
  constexpr int kMostRules = 2;
  const auto widened = [reach](I2BOX box) {
    box.outset(reach, 0);
    return box;
  };
  const auto is_joined = [&](const POLY_BASE& column) {
    const I2BOX box = widened(column.box);
    // A column is compared with those before it in the list, so the first one is never dropped.
    for (const POLY_BASE* first = columns.front(); first != &column; first = columns.next_of(first)) {
      const I2BOX first_box = widened(first->box);
      if (box.v_overlap(first_box) < 0) continue;
      const auto count = std::ranges::count_if(
          rules.rows, [&](const CLUMP* rule) { return rule->box.overlaps(box) && rule->box.overlaps(first_box); });
      // Two shared rules are let pass; a third one makes the column part of the earlier one's
      // table.
      if (count > kMostRules) return true;
    }
    return false;
  };
  take_matching(columns, is_joined, delete_poly);
}

void drop_columns_crossed_by_rules(DLIST<POLY_BASE>& columns, const PageRules& rules, int resolution) {
  const auto is_crossed = [&](const POLY_BASE& column) {
    I2BOX box = column.box;
    // At a resolution of 300 this adds 300 pixels on the left and right and takes 30 off the top
    // and bottom, so that rules along the column's upper or lower edge don't count.
    box.outset(resolution, -(resolution / 10));
    return std::ranges::any_of(rules.rows, [&box](const CLUMP* rule) { return runs_across(*rule, box); });
  };
  take_matching(columns, is_crossed, delete_poly);
}

}  // namespace

// Ordinary columns are appended to `page.margins`, behind what already stands there, and table
// columns go into the returned list. The two get different tests: rules that join neighbours thin
// out the margins, while rules that run across remove table columns.
DLIST<POLY_BASE> estimate_columns(BlockingPage& page) {
  for (POLY_REGN* region : page.text_regions) measure_line_alignment(blocking_of(*region), *region);
  const int resolution = page.image.x_resolution();
  const PageRules rules = collect_rules(page.tree, resolution);
  DLIST<POLY_BASE> table_columns;
  for (const COLUMN& column : find_columns(page, rules.separators)) {
    (column.part_of_table ? table_columns : page.margins).append_at_end(make_column_region(column, page.skew));
  }
  drop_columns_joined_by_rules(page.margins, rules, resolution / 20);
  // The step above keeps the first column, so the list is empty here just when it was empty before
  // and no ordinary column was found. The columns beside a gutter then serve instead, without the
  // test for joining rules.
  if (page.margins.empty() && !page.pdf_parse) {
    for (const I2BOX& box : columns_beside_gutter(page)) {
      page.margins.append_at_end(make_column_region({.box = box}, page.skew));
    }
  }
  drop_columns_crossed_by_rules(table_columns, rules, resolution);
  return table_columns;
}

}  // namespace tevk
