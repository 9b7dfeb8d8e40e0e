#include "engine/debug/channel.h"
#include "engine/run/debug_log.h"
#include "engine/run/run_state.h"
#include "host/text/utf8.h"

namespace tevk {

void debug_channel_report(const DEBUG_CHANNEL&, const ChannelReport& report) {
  if (!debug_log_is_on() || !report.classifier) return;
  debug_log_printf("%s - %s\n", image_file_stem().c_str(), report.classifier);
  debug_log_flush();
  for (const CHOICE* choice : *report.choices) {
    if (choice->source == report.source) debug_log_append(utf8_from_utf16(choice_dump(*choice)));
  }
}

}  // namespace tevk
