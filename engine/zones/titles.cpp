#include "engine/zones/titles.h"

namespace tevk {

std::vector<tagRECT> detect_titles(CPage&) { return {}; }
void insert_title_zones(CPage&, const std::vector<tagRECT>&) {}

}  // namespace tevk
