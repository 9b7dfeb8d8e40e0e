#include "engine/debug/channel.h"

namespace tevk {

void debug_channel_report(const DEBUG_CHANNEL&, const ChannelReport&) {}

}  // namespace tevk
