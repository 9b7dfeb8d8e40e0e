#include "engine/fcon/groups/font_groups.h"

namespace tevk {

int word_slant_verdict(const GALLEY&, int) { return 0; }
SmallCapitals small_caps_word_test(GALLEY&, int) { return SmallCapitals::no; }
bool tall_letter_test(const FCON_LETTER&) { return false; }
bool tall_letter_broad_test(const FCON_LETTER&) { return false; }
bool x_height_letter_test(const FCON_LETTER&) { return false; }

}  // namespace tevk
