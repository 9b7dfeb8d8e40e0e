/*
 * Shares one array of three groups; reading takes nothing from the stream and freeing keeps the
 * groups.
 */
#include "engine/fwx/model_sections.h"

namespace tevk {

std::array<FWX_TEMPLATE_GROUP, 3>& fwx_template_groups() {
  static std::array<FWX_TEMPLATE_GROUP, 3> groups;
  return groups;
}

int fwx_read_template_section(std::istream&) { return 0; }
void fwx_free_sections() {}

}  // namespace tevk
