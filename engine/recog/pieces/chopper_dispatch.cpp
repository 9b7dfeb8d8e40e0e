#include "engine/recog/pieces/chopper_dispatch.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/chop/chopper.h"
#include "engine/debug/channel.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/choices/choice_costs.h"

namespace tevk {
namespace {

constexpr int kMaxOffers = 1000;  // cuts that one chopper may propose for a cell

struct Pieces {
  CHAR_RESULT* left;
  CHAR_RESULT* right;
};

/// Whether the cut goes through a group, at least `margin` pixels from the sides that it runs along.
bool goes_through(const ChopperCut& cut, const I2BOX& group, int margin) {
  const I2COORD from = cut.start;
  const I2COORD to = cut.start + cut.vector;
  const int dx = std::abs(cut.vector.x);
  const int dy = std::abs(cut.vector.y);
  const bool columns_fit =
      group.left + margin < std::min(from.x, to.x) && std::max(from.x, to.x) < group.right - margin;
  const bool rows_fit = group.top + margin < std::min(from.y, to.y) && std::max(from.y, to.y) < group.bottom - margin;
  if ((dx == 0 && columns_fit) || (dy == 0 && rows_fit)) return true;
  return group.contains(from) && group.contains(to) && ((dx <= dy && columns_fit) || (dx >= dy && rows_fit));
}

/// The group of the cell that a cut is for, null when it misses them all.
CHAR_GROUP* group_to_cut(const CHAR_RESULT& cell, const ChopperCut& cut, int margin, const DLIST<CHAR_GROUP>& groups) {
  if (cell.group_count == 1) return cell.first_group;
  for (CHAR_GROUP* group : GroupRun(cell, groups)) {
    if (!goes_through(cut, group->box, margin)) continue;
    return result_list_find_single(group->starting_results) ? group : nullptr;
  }
  return nullptr;
}

std::optional<Pieces> cut_group(const CHOPPER& chopper, ChopperCut& cut, CHAR_GROUP* group, POLY_REGN& region) {
  DLIST_ITERATOR<CHAR_GROUP> place(region.groups, group);
  const CHAR_GROUP* piece = chopper.split
                                ? chopper.split(cut, place, region)
                                : group_cut_outline(group, {cut.start, cut.vector, cut.side}, &region.groups, region);
  if (!piece) return {};
  return Pieces{result_list_find_single(group->starting_results), result_list_find_single(piece->starting_results)};
}

std::optional<Pieces> chopper_record_run(const CHOPPER& chopper, CHAR_RESULT& cell, POLY_REGN& region) {
  if (!chopper.can_cut() || !chopper.channel->lets_run()) return {};
  if (chopper.option_callback) {
    chopper.option_callback(debug_focus_box.contains(cell.box) ? chopper.flags : chopper.flags & kCutsAnywhere);
  }
  const int margin = chopper.flags & kCutsAnywhere ? 0 : std::max(0, (cell.box.height() - 20) / 10) + 2;
  const ChopperInput input{cell, region.groups, region.pitch};
  for (int offers = 0; offers < kMaxOffers; ++offers) {
    std::optional<ChopperCut> cut = chopper.image_cut
                                        ? chopper.image_cut(input, result_render(cell, region.groups, {1, 1, 1, 1}))
                                        : chopper.find_cut(input);
    if (!cut) break;
    if (CHAR_GROUP* group = group_to_cut(cell, *cut, margin, region.groups)) {
      debug_channel_report(*chopper.channel, {.result = &cell, .groups = &region.groups});
      return cut_group(chopper, *cut, group, region);
    }
    if (!chopper.has_more) break;
  }
  return {};
}

/// The last chopper finds a place in any character. It only gets those that hardly read as one and have room for two,
/// and pieces, which may have been cut in the wrong place.
int chopper_count(const CHAR_RESULT& cell) {
  constexpr double kTwoNarrowLetters = 0.6;  // by the height of small letters
  const LineRows& rows = cell.first_group->rows;
  const bool has_room =
      cell.first_group->split_marks.any() || cell.box.width() >= kTwoNarrowLetters * (rows.base - rows.mean);
  return has_room && hardly_reads(cell) ? kChopStageCount : kCutPathChop;
}

std::optional<Pieces> cut_in_two(CHAR_RESULT& cell, POLY_REGN& region) {
  for (const int count = chopper_count(cell); cell.chop_tries < count; ++cell.chop_tries) {
    if (auto pieces = chopper_record_run(chopper_registry()[cell.chop_tries], cell, region)) return pieces;
  }
  return {};
}

/// Makes sure that there is a result for a run of groups.
void recognize_run(CHAR_GROUP* first, CHAR_GROUP* end, const PieceJob& job) {
  if (result_over(*first, end)) return;
  CHAR_RESULT* result = result_make_span(first, end, job.region.groups, false);
  if (result) recognize_piece(*result, job.font_id, job.region);
}

/// Whether a piece is to be cut again: one that isn't read, or hardly, and has the width of two letters.
bool is_still_fused(const CHAR_RESULT& piece, int char_width) {
  constexpr double kTwoLetters = 0.7;  // narrow ones, in mean character widths
  if (piece.choices.empty() || choice_code_at(*piece.choices.front(), 0) == kRejectCode) return true;
  return piece.box.width() > kTwoLetters * char_width && hardly_reads(piece);
}

}  // namespace

bool hardly_reads(const CHAR_RESULT& cell) {
  constexpr int kHardlyRead = -50000;  // right in one of four cases
  const CHOICE* choice = cell.choices.front();
  return !choice || choice_code_at(*choice, 0) <= kRejectCode || choice_word_cost(*choice, cell) <= kHardlyRead;
}

int dispatch_chopper(CHAR_RESULT& cell, const PieceJob& job, int min_width) {
  int cuts = 0;
  std::vector<CHAR_RESULT*> to_cut{&cell};
  while (!to_cut.empty()) {
    CHAR_RESULT& whole = *to_cut.back();
    to_cut.pop_back();
    const std::optional<Pieces> pieces = cut_in_two(whole, job.region);
    if (!pieces) continue;
    ++cuts;
    const auto [left, right] = *pieces;
    for (CHAR_RESULT* piece : {left, right}) result_set_chop_score(*piece, job.stamp);
    for (CHAR_RESULT* piece : {left, right}) recognize_piece(*piece, job.font_id, job.region);
    if (left->first_group != whole.first_group) recognize_run(whole.first_group, left->end_group, job);
    if (right->end_group != whole.end_group) recognize_run(right->first_group, whole.end_group, job);
    // The left piece goes first. Each is narrower than the whole, so this ends.
    for (CHAR_RESULT* piece : {right, left}) {
      const int width = piece->box.width();
      if (width <= min_width || width >= whole.box.width()) continue;
      if (is_still_fused(*piece, job.region.char_width)) to_cut.push_back(piece);
    }
  }
  return cuts;
}

}  // namespace tevk
