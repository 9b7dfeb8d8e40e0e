#include "tools/cgtest/ground_truth_run.h"

namespace tevk {

void plug_in_ground_truth_run() {}

}  // namespace tevk
