/*
 * Types regions by weighing the ink and area sums of their subtree against the number of groups in
 * it. type_boxes either tests a box itself or types the graphic containers among a region's
 * children, for which type_nontext_region does the weighing. Both ways may pass the children on to
 * retype_weak_text_regions with a limit for the groups. The inverse flag comes last because it
 * depends on the type just given: a box that became a picture gets no vote.
 */
#include "engine/decomp/box_types.h"

#include <algorithm>

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/outlines/picture_or_frame.h"
#include "engine/decomp/pdf_graphics.h"
#include "engine/decomp/region_stats.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// In small print there are more groups on the same area: limits for their number rise by the offset.
INT_THRESHOLD offset_by_height{50};  // divided by the text's height in inches
// Cancels the offset at 50 / 500 = 0.1 inch, so the limits rise only for text lower than that.
INT_THRESHOLD usual_offset{500};     // is taken off again
INT_THRESHOLD picture_groups{350};
INT_THRESHOLD weak_text_score{800};
INT_THRESHOLD box_text_score{1000};
constexpr int kPdfBoxTextScore = 300;

DOUBLE_THRESHOLD drawn_share{0.2};      // of the region's area
DOUBLE_THRESHOLD text_ink_weight{3.0};  // against that of everything else

/// Mean height of the text in inches; that of a pixel without text.
float text_height(const SubtreeStats& stats, int resolution) {
  // One pixel avoids a division by zero and makes the offset large: at 300 dpi it is 50 * 300 -
  // 500 = 14500.
  if (stats.text_score <= 0 || stats.text_height <= 0) return 1.0f / static_cast<float>(resolution);
  return static_cast<float>(stats.text_height / (static_cast<double>(stats.text_score) * resolution));
}

bool is_in_table(const POLY_REGN& region) {
  const POLY_REGN* outer = as_region(region.parent);
  return outer && (outer->region_type == CONT_TABLE_REGN || outer->region_type == CELL_REGN);
}

void type_box_by_stats(const DecompositionRun& run, POLY_REGN& box) {
  if (box.text_hint() == Hint::no) return;
  if (is_in_table(box)) {
    box.region_type = CELL_REGN;
    return;
  }
  const SubtreeStats stats = child_type_stats(box);
  const int most_groups = run.textual_pdf ? kPdfBoxTextScore : box_text_score;
  // Line kinds count a sixth here but in full for the type below: 600 of them, 200 solid and 60
  // line art make a content of 360. Text ink of 300 with few groups then gives a graphic, as 660 >
  // 200.
  const unsigned content = stats.line_kind_area / 6 + stats.solid_area + stats.line_art_area;
  if (stats.text_ink_area >= content && !is_dark_picture(box, stats)) return;
  if (stats.text_score >= most_groups) return;
  box.region_type = stats.line_art_area + stats.line_kind_area > stats.solid_area ? GRAPHIC_REGN : PICTURE_REGN;
  retype_weak_text_regions(box.children, most_groups);
  box.set_flags(RegionFlag::own_outline, true);
}

/// The container goes on below its typed self, with all that it holds.
void type_graphic_child(const DecompositionRun& run, POLY_REGN& child) {
  // Has to come before the merge, since it may retype the children, which the merge hands to the
  // new node.
  type_nontext_region(run, child_type_stats(child), child);
  POLY_REGN* content = new POLY_REGN;
  content->copy_attributes(child);
  content->region_type = CONT_GR_REGN;
  content->merge(child);
  child.add_child(content);
}

/// Whether most of the text regions directly below a box are inverse.
void vote_inverse(POLY_REGN& box) {
  int votes = 0;
  for (const POLY_BASE* node : box.children) {
    const POLY_REGN* text = as_region(node);
    if (text && text->region_type == TEXT_REGN) votes += text->test_flags(RegionFlag::inverse) ? 1 : -1;
  }
  // A tie, or no text at all, clears the flag.
  box.set_flags(RegionFlag::inverse, votes > 0);
}

void tell_inverse_text(POLY_REGN& region) {
  if (region.region_type == BOX_REGN) vote_inverse(region);
  if (region.region_type == TABLE_REGN) region.set_flags(RegionFlag::inverse, text_group_area(region) > 0);
  if (region.region_type != CONT_TABLE_REGN) return;
  for (POLY_BASE* node : region.children) {
    POLY_REGN* box = as_region(node);
    if (box && box->region_type == BOX_REGN) vote_inverse(*box);
  }
}

}  // namespace

void type_nontext_region(const DecompositionRun& run, const SubtreeStats& stats, POLY_REGN& region) {
  const int groups = stats.text_score;
  // For text of 0.04 inch the offset is 50 / 0.04 - 500 = 750, so much text means more than 1100
  // groups instead of 350.
  const int offset =
      std::max(0, static_cast<int>(offset_by_height / text_height(stats, run.image->y_resolution()) - usual_offset));
  const unsigned drawn = stats.line_art_area + stats.line_kind_area;
  const unsigned content = drawn + stats.solid_area;
  const bool is_drawing =
      drawn > 2 * stats.solid_area && static_cast<float>(drawn) > dblmuldbl(drawn_share, region.area);
  const bool has_much_text = groups > picture_groups + offset;

  if (!is_drawing && (stats.text_ink_area <= content || !has_much_text)) {
    region.region_type = PICTURE_REGN;
  } else if (has_much_text && dblmuldbl(text_ink_weight, stats.text_ink_area) > static_cast<float>(content)) {
    // Text wins even over a drawing when three times its ink exceeds the content, as 900 does
    // against 2000. The children keep their types.
    region.region_type = NONBOX_REGN;
    return;
  } else {
    // Just drawings get here: anything else that passed the first test has much text with more ink
    // than content, which meets the second one too.
    region.region_type = GRAPHIC_REGN;
  }
  const int most_groups = weak_text_score + offset;
  // Letters leave most of their area free, unlike the paper between the lines of a drawing.
  const bool is_too_full = 2 * stats.text_ink_area > static_cast<unsigned>(std::abs(region.area));
  const bool text_is_weak = groups < most_groups && (stats.text_ink_area < content || is_too_full) && !run.sure_text;
  retype_weak_text_regions(region.children, text_is_weak ? most_groups : 0);
}

void type_boxes(const DecompositionRun& run, POLY_REGN& region, bool has_region_children) {
  if (region.region_type == BOX_REGN && region.graphic_hint() != Hint::no) {
    type_box_by_stats(run, region);
  } else if (has_region_children) {
    // A box whose hint rules out graphics comes here too. New nodes go below the child, so the
    // list being walked stays the same.
    for (POLY_BASE* node : region.children) {
      POLY_REGN* child = as_region(node);
      if (!child || child->region_type != CONT_GR_REGN) continue;
      if (child->graphic_hint() == Hint::no) {
        child->region_type = NOISE_REGN;
      } else {
        type_graphic_child(run, *child);
      }
    }
    if (run.textual_pdf) make_pictures_of_outlines(region, run.image->y_resolution());
  }
  tell_inverse_text(region);
}

}  // namespace tevk
