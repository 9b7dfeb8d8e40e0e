/*
 * Widens text areas on the map and then uses them to settle groups that aren't text yet.
 * spread_text lets each text group grow into the cells around it; spread_pdf_groups reads the
 * areas it finds on the map and turns every remaining group into text or picture, on the map as
 * well as in the group.
 */
#include "engine/decomp/maps/spread_text.h"

#include "engine/decomp/maps/group_cells.h"
#include "engine/decomp/maps/text_growth.h"
#include "engine/model/groups/char_group.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

/// What a textual PDF page's map tells of a group's place.
struct GroupPlace {
  bool in_text_area = true;  // and in no picture
  bool has_text = false;
};

// One cell outside a text area, or with a picture mark, is enough to rule the area out; one text
// cell is enough for has_text.
GroupPlace place_of(const I2BOX& cells, const CellMap& map) {
  GroupPlace place;
  for (int row = cells.top; row < cells.bottom; ++row) {
    for (int column = cells.left; column < cells.right; ++column) {
      const uint8_t code = map.row(row)[column];
      if ((code & (cell::text_area | cell::picture)) != cell::text_area) place.in_text_area = false;
      if (code & cell::text) place.has_text = true;
    }
  }
  return place;
}

/// Leaves nothing but the group's picture mark, and text where there is some.
void paint_over(const CHAR_GROUP& group, const I2BOX& cells, bool has_text, const RegionMaps& maps) {
  for (int row = cells.top; row < cells.bottom; ++row) {
    for (int column = cells.left; column < cells.right; ++column) {
      uint8_t& code = maps.classes.row(row)[column];
      // Without text the whole box becomes picture, not just the group's own cells. With text,
      // only the text cells survive, and the group is painted over them afterwards.
      if (!has_text) {
        code = cell::picture;
      } else if ((code & cell::text) == 0) {
        code = 0;
      }
    }
  }
  if (has_text) paint_group_class(group, {.group_class = cell::picture}, maps);
}

}  // namespace

void spread_text(DLIST<CHAR_GROUP>& groups, const RegionMaps& maps, int resolution) {
  CancelPoll poll;
  for (const CHAR_GROUP* group : groups) {
    if (poll.is_cancelled()) return;
    if (group->decomp_class == cell::text) spread_text_around_clump(*group, maps, resolution);
  }
  // Growth marks only cells without text, so the text cells themselves join the area here. A
  // cancelled run returns before this.
  for (uint8_t& code : maps.classes.cells()) {
    if (code & cell::text) code |= cell::text_area;
  }
}

void spread_pdf_groups(DLIST<CHAR_GROUP>& groups, const RegionMaps& maps) {
  for (CHAR_GROUP* group : groups) {
    // Each decision is painted at once, so a later group whose box overlaps this one is judged by
    // the changed map.
    if (group->decomp_class == cell::text) continue;
    const I2BOX cells = cells_of_box(group->box, maps);
    const GroupPlace place = place_of(cells, maps.classes);
    if (place.in_text_area) {
      group->decomp_class = cell::text;
      paint_group_class(*group, {.group_class = cell::text, .score = group_text_score(*group)}, maps);
    } else {
      group->decomp_class = cell::picture;
      paint_over(*group, cells, place.has_text, maps);
    }
  }
}

}  // namespace tevk
