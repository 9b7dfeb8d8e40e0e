#include "engine/recog/pair_gaps.h"

namespace tevk {

float pair_gap_score_letters(const CHOICE&, const CHOICE&, const PairGap&) { return 0; }
CentreOffset pair_centre_offset(const CHAR_RESULT&, const CHOICE&, const CHAR_RESULT&, const CHOICE&) { return {}; }

}  // namespace tevk
