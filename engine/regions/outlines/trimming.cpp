/*
 * Runs the trimming over the page's lists. trim_boxes can first settle what graphics and tables
 * hold, then lets the regions trim their neighbours; retrim_changed_regions repeats the trimming
 * for flagged entries of other_regions. Both use one Neighbourhood for the whole walk and drop
 * absorbed parts from the lists only at the end, as the walk still runs over them.
 */
#include "engine/regions/outlines/trimming.h"

#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "engine/regions/graphics/text_tests.h"
#include "engine/regions/outlines/region_boxes.h"
#include "engine/regions/outlines/sibling_trimming.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

/// Labels of a graphic that stand in it as text regions become parts of it.
void take_in_labels(const POLY_REGN& graphic, const POLY_REGN& part, ISLIST<POLY_REGN>& text_regions) {
  for (POLY_BASE* node : part.children) {
    POLY_REGN* inner = as_region(node);
    if (!inner) continue;
    end_if_cancelled();
    if (inner->region_type == CONT_GR_REGN) {
      take_in_labels(graphic, *inner, text_regions);
    } else if (inner->region_type == TEXT_REGN && inner->text_hint() != Hint::yes &&
               region_enclosed_by_children(graphic, *inner) && region_not_text_like(*inner)) {
      // The label already stands below the graphic in the tree, so only its list entry and its
      // type change.
      text_regions.remove(inner);
      inner->region_type = CONT_GR_REGN;
    }
  }
}

bool holds_text(const POLY_REGN& table, const ISLIST<POLY_REGN>& text_regions) {
  for (const POLY_REGN* text : text_regions) {
    // A text that reaches out of the table's box doesn't count.
    if (table.box.contains(text->box)) return true;
  }
  return false;
}

void make_picture(POLY_REGN& table) {
  table.region_type = PICTURE_REGN;
  table.set_table_hint(Hint::undecided);
  table.set_text_hint(Hint::undecided);
  table.set_graphic_hint(Hint::undecided);
}

/// On pages whose text is known, a table without text is none.
void settle_contents(BlockingPage& page) {
  for (POLY_REGN* region : page.other_regions) {
    if (region->is_graphic() && region->graphic_hint() != Hint::yes) {
      take_in_labels(*region, *region, page.text_regions);
    }
    if (page.textual_pdf && region->region_type == TABLE_REGN && !region->test_flags(RegionFlag::keeps_box) &&
        !holds_text(*region, page.text_regions)) {
      make_picture(*region);
    }
  }
}

}  // namespace

void trim_boxes(BlockingPage& page) {
  // Larger regions come first and so take in or cut smaller ones before these have their turn.
  page.other_regions.sort(compare_area_desc);
  if (!page.pdf_parse) settle_contents(page);
  Neighbourhood neighbourhood;
  for (POLY_REGN* region : page.other_regions) trim_neighbours(*region, neighbourhood, page);
  // Text taken into a graphic by the walk above is still in this list; its new type makes
  // trim_neighbours pass over it.
  for (POLY_REGN* region : page.text_regions) trim_neighbours(*region, neighbourhood, page);
  drop_parts_of_graphics(page);
}

void retrim_changed_regions(BlockingPage& page) {
  Neighbourhood neighbourhood;
  for (POLY_REGN* region : page.other_regions) {
    if (!region->test_flags(RegionFlag::changed)) continue;
    region_single_line(*region);
    trim_neighbours(*region, neighbourhood, page);
  }
  drop_parts_of_graphics(page);
}

}  // namespace tevk
