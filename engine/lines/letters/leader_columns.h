#pragma once
#include <vector>

namespace tevk {

class CPage;
struct UL_HLINE;

/// Makes leaders of spaces that end where the leaders above them do, when a line lies in them.
void complete_leader_columns(CPage& page, std::vector<UL_HLINE>& lines);

}  // namespace tevk
