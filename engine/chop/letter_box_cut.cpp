/*
 * Cuts a letter with a known box off its cell. chop_word_image has one cut line chosen, then
 * either cuts through a single group or sorts whole groups to the two sides of the line. Both ways
 * reorder the region's groups until the letter's own form one unbroken run, because a cell is a
 * run of groups.
 */
#include "engine/chop/letter_box_cut.h"

#include "engine/chop/cut_path_chopper.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

constexpr int kCloseToSide = 2;  // pixels in which a letter counts as reaching the cell's side

LetterCut upright_cut(int x, const I2BOX& cell, bool letter_is_right) {
  return {{x, cell.bottom}, {0, -cell.height()}, letter_is_right};
}

/// Whether the group lies on both sides of the cut.
bool is_crossed(const I2BOX& group, const LetterCut& cut) {
  // Both ends have to lie strictly outside the line: a group from 10 to 20 is crossed at 15, but
  // not at 10 or 20.
  const I2COORD end = cut.start + cut.vector;
  const auto lies_in = [](int low, int a, int b, int high) { return low < std::min(a, b) && std::max(a, b) < high; };
  if (cut.vector.x == 0) return lies_in(group.left, cut.start.x, end.x, group.right);
  if (cut.vector.y == 0) return lies_in(group.top, cut.start.y, end.y, group.bottom);
  return group.contains(cut.start) && group.contains(end);
}

// For a level cut the answer depends on its direction: beyond is below a cut that runs right and
// above one that runs left, so the letter comes first either way.
bool lies_beyond(const I2BOX& group, const LetterCut& cut) {
  if (cut.vector.y != 0) return group.left >= cut.start.x;
  return cut.vector.x > 0 ? group.top >= cut.start.y : group.bottom <= cut.start.y;
}

/// Groups from the first up to the end, none without a first one.
struct LetterGroups {
  CHAR_GROUP* first = nullptr;
  CHAR_GROUP* end = nullptr;
};

/// Cuts a group of the cell. Only the half that isn't the letter's leaves the letter.
LetterGroups cut_group(CHAR_GROUP* group, const LetterCut& cut, CHAR_GROUP* first, CHAR_GROUP* end, POLY_REGN& region) {
  CHAR_GROUP* const right = group_cut_outline(group, {cut.start, cut.vector, cut.side()}, &region.groups, region);
  if (!right) return {};
  // The group itself keeps the left half. Once that stands in front, all behind it up to `end` is
  // the letter's.
  if (cut.letter_is_right) {
    group_move_before(group, first, end, first, region);
    return {region.groups.next_of(group), end};
  }
  // Moves what follows the right half before it, one by one and in the same order, until that half
  // is the last.
  while (region.groups.next_of(right) != end) {
    group_move_before(region.groups.next_of(right), right, end, right, region);
  }
  return {first, right};
}

/// Puts the groups before an upright or level cut in front of those beyond.
LetterGroups part_groups(const CHAR_RESULT& cell, const LetterCut& cut, POLY_REGN& region) {
  if (cut.vector.x != 0 && cut.vector.y != 0) return {};
  CHAR_GROUP* beyond = nullptr;
  // Keeps the order within each side: left, right, left becomes left, left, right.
  for (CHAR_GROUP* group : result_groups(cell, region.groups)) {
    if (lies_beyond(group->box, cut)) {
      if (!beyond) beyond = group;
    } else if (beyond) {
      group_move_before(group, beyond, cell.end_group, beyond, region);
    }
  }
  if (!beyond || beyond == cell.first_group) return {};
  return cut.letter_is_right ? LetterGroups{beyond, cell.end_group} : LetterGroups{cell.first_group, beyond};
}

}  // namespace

// The first side with foreign ink wins, in the order left, overlapping next letter, right, above,
// below. With the letter ending at 42 and the next starting at 38, a path is sought between 37 and
// 43; failing that, the cut is upright at 40.
std::optional<LetterCut> choose_split_column(const I2BOX& letter, const I2BOX* next_letter, const ChopperInput& input,
                                             const PIXELS& image) {
  const I2BOX& cell = input.cell.box;
  if (letter.left > cell.left + kCloseToSide) return upright_cut(letter.left, cell, true);
  if (next_letter && next_letter->left < letter.right - 1) {
    const auto path = vp_find_path(input, image, next_letter->left - 1, letter.right + 1);
    if (path) return LetterCut{path->start, path->direction};
    return upright_cut((next_letter->left + letter.right) / 2, cell, false);
  }
  if (letter.right < cell.right - kCloseToSide) return upright_cut(letter.right, cell, false);
  // Runs leftwards, so that the letter below it lies on its left and `letter_is_right` can stay
  // false.
  if (letter.top > cell.top + kCloseToSide) return LetterCut{{cell.right, letter.top}, {-cell.width(), 0}};
  if (letter.bottom >= cell.bottom - kCloseToSide) return {};
  return LetterCut{{cell.left, letter.bottom}, {cell.width(), 0}};
}

// Makes one cut only, so a letter with foreign ink on several sides takes several calls.
CHAR_RESULT* chop_word_image(CHAR_RESULT& cell, const I2BOX& letter, const I2BOX* next_letter, POLY_REGN& region) {
  const ChopperInput input{cell, region.groups, region.pitch};
  const PIXELS image = result_render(cell, region.groups, {1, 1, 1, 1});
  const std::optional<LetterCut> cut = choose_split_column(letter, next_letter, input, image);
  if (!cut) return nullptr;
  // A lone group is cut even when its box isn't crossed, as there are no other groups to part it
  // from.
  CHAR_GROUP* crossed = cell.group_count == 1 ? cell.first_group : nullptr;
  for (CHAR_GROUP* group : result_groups(cell, region.groups)) {
    if (!crossed && is_crossed(group->box, *cut)) crossed = group;
  }
  const auto [first, end] =
      crossed ? cut_group(crossed, *cut, cell.first_group, cell.end_group, region) : part_groups(cell, *cut, region);
  if (!first) return nullptr;
  if (CHAR_RESULT* known = result_over(*first, end)) return known;
  return result_make_span(first, end, region.groups, false);
}

}  // namespace tevk
