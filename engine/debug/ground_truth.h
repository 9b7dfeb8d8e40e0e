#pragma once
// Where a program that measures accuracy gets hold of the engine's results.
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;

using GroundTruthRun = void (*)(DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>& text_regions);
/// Called for each page that was read while the parameter `arg_t` names the true text; null for nobody.
void set_ground_truth_run(GroundTruthRun run);
void run_ground_truth_test(DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>& text_regions);

}  // namespace tevk
