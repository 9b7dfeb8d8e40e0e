/*
 * Checks the cells of a run against the letters read in it. A letter goes to the cell that holds
 * its middle; its flags, taken once from its first choice, tell whether a boundary cuts it
 * wrongly, and whether the cell holds figures or letters, narrow or wide ones. Letters and
 * boundaries must both ascend, as one index goes through the letters without turning back.
 */
#include "engine/blocking/pitch/run_letters.h"

#include <string_view>

#include "engine/blocking/member_letter.h"
#include "engine/model/groups/choice.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

bool is_wrong_cut(const PITCH_GAP& boundary, const CellLetter& letter) {
  if (boundary.x <= letter.box.left || boundary.x >= letter.box.right) return false;
  return (boundary.kind == PITCH_GAP::in_ink && letter.resists_cut) ||
         (boundary.kind == PITCH_GAP::in_costly_ink && letter.resists_costly_cut);
}

bool parts_characters(const PITCH_GAP& boundary) {
  return boundary.kind == PITCH_GAP::white || boundary.kind == PITCH_GAP::touching;
}

/// The letters between two boundaries.
struct Cell {
  int letters = 0;
  bool has_figure = false;
  bool has_letter = false;
  bool has_sign = false;
  const CellLetter* last = nullptr;

  void add(const CellLetter& letter) {
    ++letters;
    has_figure |= letter.is_figure;
    has_letter |= letter.is_letter;
    has_sign |= letter.is_sign;
    last = &letter;
  }
  // Letters that share a cell don't show how much room one of them takes, so only a single one
  // counts.
  CellKinds kinds() const { return letters == 1 ? CellKinds{last->is_narrow, last->is_wide} : CellKinds{}; }
};

}  // namespace

CellLetter::CellLetter(const CHAR_GROUP& member) : box(member.box) {
  constexpr int kSureDistance = 2;
  const CHOICE* choice = first_choice(member);
  const char16_t code = choice ? choice_code_at(*choice, 0) : kEmptyCode;
  // Without a reading all the flags are false: the member resists no cut, but still counts as a
  // letter of its cell.
  const bool is_read = choice && code != kEmptyCode && code != kRejectCode;
  is_figure = is_read && (ChrUIsDigit(code) || is_one_of(code, u"lIO"));
  is_letter = is_read && ChrUIsAlpha(code);
  is_sign = is_read && ChrUIsPunct(code);
  is_narrow = is_read && is_one_of(code, u"i.,:;'`!/\\\"");
  is_wide = is_read && ChrUIsAlNum(code) && !is_one_of(code, u"fijlmnrtw1IJLMW");
  resists_cut = is_read && choice->D <= kSureDistance && !is_one_of(code, u"+^#&@%=_-/~mMwWvVLxXzZ");
  resists_costly_cut = is_read && code != kJoinCode && !is_one_of(code, u"-_");
}

RunLetters read_run(std::span<const PITCH_GAP> boundaries, std::span<const CellLetter> letters, bool is_dotted) {
  RunLetters run;
  bool has_mixed_cell = false;
  std::size_t next = 0;
  // Twice the middle, to stay in whole numbers: a box from 10 to 21 gives 31, which is before a
  // boundary at 16 (32) but behind one at 15 (30).
  const auto middle = [](const CellLetter& letter) { return letter.box.left + letter.box.right; };
  while (next < letters.size() && middle(letters[next]) < 2 * boundaries.front().x) ++next;

  for (std::size_t i = 1; i < boundaries.size(); ++i) {
    Cell cell;
    for (; next < letters.size() && middle(letters[next]) < 2 * boundaries[i].x; ++next) {
      cell.add(letters[next]);
      run.is_cut_wrongly |=
          is_wrong_cut(boundaries[i - 1], letters[next]) || is_wrong_cut(boundaries[i], letters[next]);
    }
    if (is_dotted || !parts_characters(boundaries[i - 1]) || !parts_characters(boundaries[i])) continue;
    run.numeric_cells += cell.has_figure;
    run.alphabetic_cells += cell.has_letter;
    has_mixed_cell |= cell.has_figure && cell.has_sign;
    // The last place is tested first, so the only cell of a run counts as last.
    CellKinds& kinds = i + 1 == boundaries.size() ? run.last : i == 1 ? run.first : run.middle;
    kinds = kinds + cell.kinds();
  }
  // This has to wait for the counts of all cells: a figure that shares its cell with a sign tells
  // of a wrong cut only among numbers.
  if (has_mixed_cell && run.is_numeric()) run.is_cut_wrongly = true;
  return run;
}

}  // namespace tevk
