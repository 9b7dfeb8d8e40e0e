#include "engine/fwx/cell_classify.h"

namespace tevk {

void fwx_add_candidate(FWX_CELL&, const FWX_READING&) {}
void fwx_sort_candidates(FWX_CELL&) {}
int fwx_promote_candidate(FWX_CELL&, FWX_CANDIDATE*, FWX_CANDIDATE*, uint8_t) { return 0; }
int fwx_activation_score(int) { return 0; }

}  // namespace tevk
