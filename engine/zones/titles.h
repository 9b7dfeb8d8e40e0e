#pragma once
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

class CPage;

/// Boxes with large print that may be titles.
std::vector<tagRECT> detect_titles(CPage& page);
/// Makes text zones of them where no other zone stands.
void insert_title_zones(CPage& page, const std::vector<tagRECT>& titles);

}  // namespace tevk
