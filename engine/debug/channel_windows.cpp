/*
 * Accepts a page size for debug channels and ignores it.
 */
#include "engine/debug/channel.h"

namespace tevk {

void debug_channels_set_page_size(int, int) {}

}  // namespace tevk
