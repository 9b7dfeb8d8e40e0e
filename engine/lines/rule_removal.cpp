#include "engine/lines/rule_removal.h"

namespace tevk {

std::vector<RLINE> line_removal(CImage&, const RuleRemoval&) { return {}; }

}  // namespace tevk
