#include "engine/debug/ground_truth.h"

#include "host/base/host_parameters.h"

namespace tevk {
namespace {

GroundTruthRun ground_truth_run = nullptr;

}  // namespace

void set_ground_truth_run(GroundTruthRun run) { ground_truth_run = run; }

void run_ground_truth_test(DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>& text_regions) {
  if (ground_truth_run && !arg_t.empty()) ground_truth_run(tree, text_regions);
}

}  // namespace tevk
