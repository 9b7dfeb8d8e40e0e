#include "engine/recog/one_or_i.h"

namespace tevk {

void prefer_tall_letter_reading(SLIST<WORD_CHOICE>&, FollowingWord) {}

}  // namespace tevk
