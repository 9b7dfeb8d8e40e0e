#include "engine/fwx/template_search.h"

namespace tevk {

void fwx_candidates_expand(FWX_CELL&, const FWX_MATCHES&, int) {}
int fwx_dot_comma_rule(FWX_CELL& cell) { return cell.candidates.empty() ? 0 : cell.candidates.front().score; }

}  // namespace tevk
