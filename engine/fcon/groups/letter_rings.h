#pragma once
// Letters of a batch that have something in common.
#include "engine/fcon/records.h"

namespace tevk {

/// Letters of a line by their numbers, without its end.
struct BATCH_LINE {
  int first;
  int last;  // not included
};
std::vector<BATCH_LINE> lines_of(const GALLEY& galley);
/// A line of underscores or dashes, to be written on, joins the one above it. It is no text when both are longer than
/// any line.
void join_blanks(GALLEY& galley, std::vector<BATCH_LINE>& lines);

/// All letters of the batch, a ring for each character.
std::vector<LetterRing> letter_slot_rings(FCON_STATE& state);
/// Those that font groups begin with: clear ones, and by choice without those that look the same in both cases.
std::vector<LetterRing> telling_letter_rings(FCON_STATE& state, bool skip_both_cases);
/// 'c' and 'e' that aren't bold: they differ only in the bar.
LetterRing ring_of_c_and_e(const GALLEY& galley);

/// A ring for each group, or each template, in the order of their first letters. Letters without a template stay alone.
std::vector<LetterRing> ring_split_by_group(const GALLEY& galley, const LetterRing& ring);
std::vector<LetterRing> split_rings_by_template(const GALLEY& galley, const LetterRing& ring);

/// The letters without a group from the given one to the line's end.
LetterRing ring_ungrouped_run(const GALLEY& galley, int letter);

}  // namespace tevk
