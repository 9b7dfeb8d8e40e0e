/*
 * Answers the description that was set, unless it asks for user zones alone and the page has none
 * but ignored ones; then text, tables and graphics are all searched.
 */
#include "host/page/page_layout.h"

#include "host/base/host_settings.h"
#include "host/page/page.h"

namespace tevk {

uint32_t page_layout_flags(const CPage& page) {
  const auto descriptor = static_cast<uint32_t>(static_cast<int>(page_description));
  if (searched_content(descriptor) != kUserZonesDescriptor) return descriptor;
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    if (page.UserZone(i).type != WT_IGNORE) return descriptor;
  }
  const uint32_t text = force_single_column ? kSureContent : kSearched;
  // Only the lower 24 bits are replaced, so the marks survive.
  const uint32_t marks = descriptor - searched_content(descriptor);
  return marks | make_descriptor(text, kSearched, kSearched);
}

}  // namespace tevk
