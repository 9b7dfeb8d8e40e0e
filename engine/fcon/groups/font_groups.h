#pragma once
// Groups the letters of a batch by font: words that share a glyph are set in the same one.
#include <optional>

#include "engine/fcon/records.h"

namespace tevk {

/// Groups the letters and measures the groups.
void fcon_build_font_groups(FCON_STATE& state);

/// A number for each character that fonts are compared by, 0 to 126; none for others.
std::optional<int> fcon_char_slot(uint16_t code);
/// All letters of the batch, a ring for each character.
std::vector<LetterRing> letter_slot_rings(FCON_STATE& state);
/// A ring for each group, in the order of their first letters.
std::vector<LetterRing> ring_split_by_group(const GALLEY& galley, const LetterRing& ring);
/// The letters without a group from the given one to the line's end.
LetterRing ring_ungrouped_run(const GALLEY& galley, int letter);

/// Of the rest of the word: 0 unknown, 1 upright, above 3 slanted, as letters are.
int word_slant_verdict(const GALLEY& galley, int letter);
enum class SmallCapitals { no, yes, has_lowercase };
/// Marks the word's first capital when the others are small ones.
SmallCapitals small_caps_word_test(GALLEY& galley, int letter);

// Whether a letter's height is that of capitals, at least about that, or the x-height.
bool tall_letter_test(const FCON_LETTER& letter);
bool tall_letter_broad_test(const FCON_LETTER& letter);
bool x_height_letter_test(const FCON_LETTER& letter);

}  // namespace tevk
