/*
 * Each of these functions returns an empty result without looking at the batch it gets.
 */
#include "engine/fcon/groups/font_groups.h"

namespace tevk {

std::vector<LetterRing> letter_slot_rings(FCON_STATE&) { return {}; }
std::vector<LetterRing> ring_split_by_group(const GALLEY&, const LetterRing&) { return {}; }
LetterRing ring_ungrouped_run(const GALLEY&, int) { return {}; }

}  // namespace tevk
