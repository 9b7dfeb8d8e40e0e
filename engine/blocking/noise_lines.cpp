/*
 * Leaves the page as it is: this remove_noise does nothing.
 */
#include "engine/blocking/noise_removal.h"

namespace tevk {

void remove_noise(BlockingPage&) {}

}  // namespace tevk
