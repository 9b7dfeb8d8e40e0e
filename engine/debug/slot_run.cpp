/*
 * Answers 0 for each run without touching the slot.
 */
#include "engine/debug/slot_run.h"

namespace tevk {

int classify_with_slot(CLASSIFIER_SLOT&, const SlotRun&) { return 0; }

}  // namespace tevk
