/*
 * Judges whether a text region may become a part of a graphic. It weighs the region's size, its
 * `text_score`, the shapes of its lines and members, clear labels, and its place among the
 * graphic's children. `text_region_absorbable` combines these tests for one text;
 * `graphic_may_absorb` extends it to a region with its subtree, and `column_text_absorbable` to
 * the text beside a graphic. Page and regions are only read.
 */
#include "engine/regions/graphics/text_tests.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/letter_share.h"
#include "engine/blocking/member_shapes.h"
#include "engine/decomp/groups/clear_label.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// Limits of the regions' `text_score`: below the first it is no text, above the second it surely is.
INT_THRESHOLD polygon_text_count_min{51};
INT_THRESHOLD polygon_text_count_max{500};
INT_THRESHOLD polygon_text_count_base{250};
INT_THRESHOLD polygon_text_count_extra{500};
INT_THRESHOLD polygon_text_size_ref{50};
INT_THRESHOLD polygon_min_complex{5};  // members with thin strokes
INT_THRESHOLD polygon_min_alnum{10};
INT_THRESHOLD polygon_wide_text_inches{5};
DOUBLE_THRESHOLD polygon_text_height_inches{0.07};
DOUBLE_THRESHOLD polygon_text_edge_frac{0.35};  // of the text's height that may stick out of a graphic
DOUBLE_THRESHOLD polygon_text_area_ratio{0.9};  // of the page's area
DOUBLE_THRESHOLD polygon_text_density{5.0};

bool lines_run_into_each_other(const DLIST<TEXT_LINE>& lines) {
  constexpr double kLeastHeight = 0.07, kLeastAspect = 0.015;
  const TEXT_LINE* above = nullptr;
  for (const TEXT_LINE* line : lines) {
    if (above && above->box.overlaps(line->box)) {
      const int common_width = above->box.h_overlap(line->box), common_height = above->box.v_overlap(line->box);
      const BK_LINE &a = *bk_line_of(*above), &b = *bk_line_of(*line);
      if (common_height > kLeastHeight * (above->box.height() + line->box.height()) &&
          common_height > kLeastAspect * common_width && std::min(a.right, b.right) > std::max(a.left, b.left)) {
        return true;
      }
    }
    above = line;
  }
  return false;
}

/// Whether a line has more members than letters fit into it, or ones beside its baseline, which ends where its last
/// letter starts.
bool is_odd_line(const TEXT_LINE& line) {
  const DLIST<CHAR_GROUP>& members = bk_line_of(line)->members;
  const int count = static_cast<int>(members.size()), height = line.box.height();
  if (height == 0 || count > 4 * line.box.width() / height) return true;
  const BASELINE_CURVE& baseline = line.baseline;
  if (count <= 2 || baseline.piece_count == 0) return false;
  const BEZIER_PIECE& last = baseline.pieces[baseline.piece_count - 1];
  return baseline.pieces[0].points[0].x > members.front()->box.left ||
         members.back()->box.left > last.points[last.order].x;
}

MemberShapes shapes_of(const POLY_REGN& region) {
  MemberShapes shapes;
  for (const TEXT_LINE* line : region.text_lines) shapes += member_shapes(*line);
  return shapes;
}

bool has_clear_label(const POLY_REGN& text) {
  for (const TEXT_LINE* line : text.text_lines) {
    if (is_clear_label(bk_line_of(*line)->members)) return true;
  }
  return false;
}

int64_t page_area(const POLY_BASE& node) {
  const POLY_BASE* top = &node;
  while (top->parent) top = top->parent;
  return top->area;
}

/// Up to this score text can be a part of a graphic. Small print may have more.
int highest_label_score(const POLY_REGN& text, int resolution) {
  // At a resolution of 300, a height of 30 gives 50 * 300 / 30 - 500 = 0 extra and a limit of 250;
  // a height of 15 gives 500 extra and 750. Larger print would fall below 0 and is held at 250. An
  // unknown height of 0 gets the extra 500 too.
  const int height = blocking_of(text).size_hint;
  const double extra = height > 0
                           ? static_cast<double>(polygon_text_size_ref) * resolution / height - polygon_text_count_extra
                           : polygon_text_count_extra;
  return polygon_text_count_base + std::max(0, static_cast<int>(extra));
}

bool sticks_out(const I2BOX& text, const I2BOX& graphic) {
  // Text 40 high may stick out by 14 pixels at the top or the bottom; its sides aren't looked at.
  const double most = polygon_text_edge_frac * text.height();
  return graphic.top - text.top > most || text.bottom - graphic.bottom > most;
}

bool has_line_across(const POLY_REGN& text, int x, ColumnRun rows) {
  const auto crosses = [&](const I2BOX& box) {
    return box.top < rows.bottom && box.bottom > rows.top && box.left < x && x < box.right;
  };
  // The region's own box is a cheap first test. Touching the column or the rows at an edge is no
  // crossing.
  if (!crosses(text.box)) return false;
  for (const TEXT_LINE* line : text.text_lines) {
    if (crosses(line->box)) return true;
  }
  return false;
}

}  // namespace

bool region_enclosed_by_children(const POLY_REGN& container, const POLY_REGN& region) {
  const I2BOX& box = region.box;
  if (box.left <= container.box.left || box.right >= container.box.right) return false;
  // Different children may vouch for different sides. A child counts for left or right when it
  // shares rows with the region, and for above or below when it shares columns.
  bool has_left = false, has_right = false, has_above_or_below = false;
  for (const POLY_BASE* child : container.children) {
    const I2BOX& other = child->box;
    if (box.h_overlap(other) > 0) has_above_or_below |= box.top > other.top || box.bottom < other.bottom;
    if (box.v_overlap(other) > 0) {
      has_left |= box.left > other.left;
      has_right |= box.right < other.right;
    }
    if (has_left && has_right && has_above_or_below) return true;
  }
  return false;
}

bool region_not_text_like(const POLY_REGN& region) {
  // A score under 51 settles the matter unless there is a clear label, and one over 500 settles it
  // the other way. The looks of the lines are studied in between.
  if (region.text_score < polygon_text_count_min) return !has_clear_label(region);
  if (region.text_lines.empty()) return true;
  if (region.text_score > polygon_text_count_max) return false;
  if (lines_run_into_each_other(region.text_lines)) return true;
  for (const TEXT_LINE* line : region.text_lines) {
    if (is_odd_line(*line)) return true;
  }
  const MemberShapes shapes = shapes_of(region);
  const int complex = shapes.letters + shapes.others;
  return complex < polygon_min_complex || complex < shapes.blots;
}

bool text_region_absorbable(const POLY_REGN& graphic, const POLY_REGN& text, const BlockingPage& page) {
  const int resolution = page.image.y_resolution();
  const int width = text.box.width();
  // At a resolution of 300, text over 21 pixels high and over 1500 wide is refused at once.
  const bool is_high = text.box.height() > polygon_text_height_inches * resolution;
  if (is_high && width > polygon_wide_text_inches * resolution) return false;
  if (region_mostly_alnum(text, polygon_min_alnum, page.options & page_option::rotated_text)) return false;
  if (has_clear_label(text)) return false;
  if (is_high && width > resolution && sticks_out(text.box, graphic.box)) return false;

  // On these pages the score and the place among the graphic's children decide the rest.
  if (page.textual_pdf) {
    return text.text_score < polygon_text_count_max && region_enclosed_by_children(graphic, text);
  }
  if (region_not_text_like(text) && region_enclosed_by_children(graphic, text)) return true;
  const int64_t most = highest_label_score(text, resolution);
  if (text.text_score >= most || text.text_hint() == Hint::yes || !text.parent) return false;
  // A graphic over nine tenths of the page gets no text by the comparison of scores and areas
  // below.
  if (graphic.area > polygon_text_area_ratio * static_cast<double>(page_area(graphic))) return false;
  // With a limit of 250 and a score of 100, the graphic must be more than 5 * 100 / 250 = 2 times
  // as large as the text. The products are formed in 64 bits, as areas times scores can exceed 32.
  return static_cast<double>(most * std::abs(graphic.area)) >
         polygon_text_density * static_cast<double>(int64_t{text.text_score} * std::abs(text.area));
}

bool graphic_may_absorb(const POLY_REGN& graphic, const POLY_REGN& region, const BlockingPage& page) {
  if (region.region_type == TEXT_REGN &&
      (region.text_hint() == Hint::yes || !text_region_absorbable(graphic, region, page))) {
    return false;
  }
  if (region.region_type == IGNORE_REGN && region.test_flags(RegionFlag::keep)) return false;
  // A refusal anywhere below refuses the whole region.
  for (const POLY_BASE* child : region.children) {
    const POLY_REGN* inner = as_region(child);
    if (!inner) continue;
    if (inner->table_hint() == Hint::yes || inner->graphic_hint() == Hint::yes) return false;
    if (!graphic_may_absorb(graphic, *inner, page)) return false;
  }
  // Overlaps are negative where boxes stand apart, and without the clamp two negative ones would
  // multiply to a positive area. About half of the region's box has to lie in the graphic's.
  const int common_width = std::max(0, region.box.h_overlap(graphic.box));
  const int common_height = std::max(0, region.box.v_overlap(graphic.box));
  return common_width * common_height >= region.box.width() * region.box.height() / 2;
}

bool column_text_absorbable(const POLY_REGN& graphic, int x, ColumnRun rows, const BlockingPage& page) {
  // Without a parent there are no siblings whose text could be in the way.
  if (!graphic.parent) return true;
  for (const POLY_BASE* node : graphic.parent->children) {
    const POLY_REGN* text = as_region(node);
    if (!text || text->region_type != TEXT_REGN || !has_line_across(*text, x, rows)) continue;
    if (!text_region_absorbable(graphic, *text, page)) return false;
  }
  return true;
}

}  // namespace tevk
