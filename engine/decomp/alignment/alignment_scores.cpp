/*
 * Scores groups in a grid in two rounds: the first files them, finds their bands and runs the
 * alignment pass, the second files them again with the cell means at hand.
 */
#include "engine/decomp/alignment/alignment_scores.h"

#include "engine/decomp/alignment/alignment_votes.h"
#include "engine/decomp/alignment/group_lanes.h"
#include "engine/decomp/alignment/neighbour_scores.h"
#include "engine/decomp/alignment/text_line_bands.h"
#include "engine/run/run_state.h"

namespace tevk {

void clump_alignment_pass(const CLUMP_BUCKETS& grid) {
  CLUMP_LANES lanes(grid);
  lanes.take_bands();
  CancelPoll poll;
  for (int slot = 0; slot < grid.slot_count() && !poll.is_cancelled(); ++slot) {
    if (lanes.clump(slot).band_height() == 0) {
      lanes.clump(slot).nbr_score = 0;
    } else {
      // Must come before the vote, which takes over `nbr_score` where that is decisive.
      clump_neighbour_score(grid, lanes, slot);
      clump_alignment_vote(grid, lanes, slot);
    }
  }
}

void score_clumps(CLUMP_BUCKETS& grid, DLIST<CHAR_GROUP>& clumps, uint32_t options) {
  grid.fill(clumps, options);
  grid.build_width_map();
  compute_clump_bands(grid);
  if (run_is_cancelled()) return;
  clump_alignment_pass(grid);
  if (run_is_cancelled()) return;
  grid.build_cell_means();
  grid.refill(clumps);
  // Filing anew calls for a new width map and new bands.
  grid.build_width_map();
  compute_clump_bands(grid);
}

}  // namespace tevk
