/*
 * Looks for cells whose context costs make them doubtful as single characters, cuts those that may
 * be several, and tries to join those that may be parts with their neighbours. Lower costs mean
 * more doubt. Everything done in one call shares a stamp one above the word's highest, and the
 * word takes on this stamp only if something was cut or joined.
 */
#include "engine/recog/words/weak_cells.h"

#include <algorithm>

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/pieces/chopper_dispatch.h"
#include "engine/recog/pieces/join_recognition.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// At -2000 a cell is cut, at -1824 it is not.
INT_THRESHOLD chop_below{-1824};       // the cost of being no more than one character
INT_THRESHOLD join_below{-7938};       // the cost of being no less than one,
INT_THRESHOLD join_with_below{-1824};  // and that of a neighbour

CHAR_RESULT* first_of_size(const CHAR_GROUP& group, int group_count) {
  for (CHAR_RESULT* cell : group.starting_results) {
    if (cell->group_count == group_count) return cell;
  }
  return nullptr;
}

/// Whether a cell may be a part of what stands beside it.
bool is_joinable(const CHAR_RESULT& cell) {
  // A neighbour of more than one group must also look more like a part of a character than like
  // several.
  return !is_space(*cell.first_group) && cell.second_context_cost < join_with_below &&
         (cell.group_count == 1 || cell.second_context_cost < cell.context_cost);
}

int chop_weak_cells(const WORD_ARC& word, const PieceJob& job) {
  int count = 0;
  for (CHAR_GROUP* group : word_groups(word, job.region)) {
    if (is_space(*group)) continue;
    // Stays at the same group after a cut and looks at its first single cell again, until that is
    // good enough or cannot be cut.
    for (int cuts = 1; cuts > 0; count += cuts) {
      CHAR_RESULT* cell = first_of_size(*group, 1);
      if (!cell || cell->context_cost >= chop_below) break;
      cuts = std::max(0, dispatch_chopper(*cell, job, static_cast<int>(job.region.kern)));
    }
  }
  return count;
}

int try_cell_joins(CHAR_RESULT& cell, const PieceJob& job) {
  int count = 0;
  for (CHAR_RESULT* before : cell.first_group->ending_results) {
    // The question is about the whole stretch that the join would cover, from the start of the
    // left cell to the end of the right one.
    if (is_joinable(*before) && !result_over(*before->first_group, cell.end_group)) {
      count += vp_join_recognize(*before, cell, job) != nullptr;
    }
  }
  // Without a group behind it, the cell can only be joined to what stands before it.
  if (!cell.end_group) return count;
  for (CHAR_RESULT* behind : cell.end_group->starting_results) {
    if (is_joinable(*behind) && !result_over(*cell.first_group, behind->end_group)) {
      count += vp_join_recognize(cell, *behind, job) != nullptr;
    }
  }
  return count;
}

int join_weak_cells(const WORD_ARC& word, const PieceJob& job) {
  int count = 0;
  // Single groups come first, so the second round may take up what was joined in the first.
  for (const int size : {1, 2}) {
    for (CHAR_GROUP* group : word_groups(word, job.region)) {
      CHAR_RESULT* cell = is_space(*group) ? nullptr : first_of_size(*group, size);
      if (cell && cell->second_context_cost < join_below) count += try_cell_joins(*cell, job);
    }
  }
  return count;
}

}  // namespace

void repair_weak_cells(WORD_ARC& word, POLY_REGN& region) {
  const int stamp = wordgraph_arc_max_node_stamp(word, region.graph_nodes) + 1;
  const PieceJob job{region, static_cast<int>(word.start->font), stamp};
  if (chop_weak_cells(word, job) + join_weak_cells(word, job) > 0) {
    wordgraph_arc_set_node_stamp(word, stamp, region.graph_nodes);
  }
}

}  // namespace tevk
