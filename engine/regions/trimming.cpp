/*
 * Leaves the page untouched; where an answer is due, it is false.
 */
#include "engine/regions/trimming.h"

namespace tevk {

void trim_boxes(BlockingPage&) {}
bool trim_text(BlockingPage&) { return false; }
void retrim_changed_regions(BlockingPage&) {}
bool trim_graphics(BlockingPage&) { return false; }

}  // namespace tevk
