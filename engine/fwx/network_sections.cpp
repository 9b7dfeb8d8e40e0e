/*
 * Holds one shared set of networks, made on first use; the readers answer 0 and leave the stream
 * alone.
 */
#include "engine/fwx/model_sections.h"

namespace tevk {

FWX_NETS& fwx_nets() {
  static FWX_NETS nets;
  return nets;
}

int fwx_read_net_section(std::istream&) { return 0; }
int fwx_read_compare_section(std::istream&) { return 0; }
uint16_t fwx_read_be16(std::istream&) { return 0; }
uint32_t fwx_read_be32(std::istream&) { return 0; }

}  // namespace tevk
