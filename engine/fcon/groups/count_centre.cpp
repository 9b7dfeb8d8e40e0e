#include "engine/fcon/groups/count_centre.h"

namespace tevk {

int hist_mean_index(std::span<const int>) { return 0; }
int hist_balance_index(std::span<const int>) { return 0; }

}  // namespace tevk
