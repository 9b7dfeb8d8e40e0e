/*
 * Holds two callbacks for the whole process through which accuracy tools reach the engine's
 * results. Both start as null, and a null one is skipped.
 */
#include "engine/debug/ground_truth.h"

#include "engine/params/accuracy.h"
#include "host/base/host_parameters.h"

namespace tevk {
namespace {

GroundTruthRun ground_truth_run = nullptr;
OpenTruthView truth_view = nullptr;

}  // namespace

void set_ground_truth_run(GroundTruthRun run) { ground_truth_run = run; }

void run_ground_truth_test(DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>& text_regions) {
  if (ground_truth_run && (teeout_cheats || !arg_t.empty())) ground_truth_run(tree, text_regions);
}

void set_truth_view(OpenTruthView open) { truth_view = open; }

std::unique_ptr<TruthView> open_truth_view(const ISLIST<POLY_REGN>& text_regions) {
  // Null also when nobody has set a callback.
  return truth_view ? truth_view(text_regions) : nullptr;
}

}  // namespace tevk
