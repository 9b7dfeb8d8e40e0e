/*
 * Takes the shared page record and returns with it unchanged.
 */
#include "engine/blocking/blocking_driver.h"

namespace tevk {

void block_page(BlockingPage&) {}

}  // namespace tevk
