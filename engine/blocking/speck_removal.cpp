/*
 * Defines the pass as a no-op: regions and classifiers stay unchanged.
 */
#include "engine/blocking/speck_removal.h"

namespace tevk {

void post_blocking_noise_pass(const ISLIST<POLY_REGN>&, CLASSIFIER_SET&) {}

}  // namespace tevk
