/*
 * Passes the groups of one list through a bucket grid, where scores, repeats and rule lines are
 * worked out in turn, each step on what the last one left there, and brings them back to the same
 * list.
 */
#include "engine/decomp/alignment/neighbourhood.h"

#include "engine/decomp/alignment/alignment_scores.h"
#include "engine/decomp/alignment/group_grid.h"
#include "engine/decomp/alignment/rotated_analysis.h"
#include "engine/decomp/groups/dotted_lines.h"
#include "engine/decomp/groups/fragment_joining.h"
#include "engine/decomp/groups/group_repeats.h"
#include "engine/decomp/groups/lines_by_text.h"
#include "engine/model/page_options.h"
#include "engine/run/run_state.h"

namespace tevk {

bool classify_clumps_in_buckets(const ClumpSearch& search, DLIST<CHAR_GROUP>& clumps) {
  const bool finds_rotated = search.force_rotated || (search.options & page_option::rotated_text) != 0;
  if (finds_rotated) join_clump_fragments(search.box, clumps, search.dpi);

  CLUMP_BUCKETS grid(search.box, search.dpi, search.small_region);
  score_clumps(grid, clumps, finds_rotated ? page_option::rotated_text : 0);
  // Returning here skips the drain, so groups still in the grid don't get back to the list.
  if (run_is_cancelled()) return false;
  find_bucket_repeats(grid);
  if (run_is_cancelled()) return false;
  if (search.region) retype_lines_by_text(*search.region, grid);
  join_repeat_chains(grid);
  // This path drains the grid itself.
  if (finds_rotated) return analyse_rotated(search, grid, clumps);
  grid.drain(clumps);
  return false;
}

}  // namespace tevk
