/*
 * Supplies the steps for dealing out the groups of one text region to several. First the lines are
 * dissolved, which gathers their groups in the region; then empty parts with the same attributes
 * are made. Once the caller has moved the groups, each box is fitted to what its region holds.
 */
#include "engine/regions/columns/region_parts.h"

#include "engine/blocking/block_records.h"
#include "engine/blocking/region_lines.h"
#include "engine/model/regions/region.h"

namespace tevk {

void dissolve_lines(POLY_REGN& region) {
  // The lines that the x-heights belong to are about to go.
  blocking_of(region).x_heights_done = false;
  for (const TEXT_LINE* line : region.text_lines) {
    BK_LINE& members = *bk_line_of(*line);
    // All three lists of a line must be emptied into the region before the lines are dropped
    // below.
    region.groups.splice_back(members.members);
    region.groups.splice_back(members.held_out);
    region.groups.splice_back(members.set_aside);
  }
  region.groups.splice_back(region.loose_groups);
  drop_all_lines(region);
}

std::unique_ptr<POLY_REGN> make_part(const POLY_REGN& region) {
  auto part = std::make_unique<POLY_REGN>();
  part->copy_attributes(region);
  part->order_index = region.order_index;
  // The part gets a record of its own, copied from the region's.
  part->blocking_record = std::make_unique<BK_REGN>(blocking_of(region));
  return part;
}

void fit_region_to_groups(POLY_REGN& region) {
  // The box starts out empty and grows with each group, so the old extent of the region has no
  // influence.
  I2BOX box;
  for (const CHAR_GROUP* group : region.groups) box |= group->box;
  region.set_box(box);
}

}  // namespace tevk
