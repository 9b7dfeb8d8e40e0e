#pragma once
// Sections of the shape file. Numbers in it have their highest byte first.
#include <istream>

#include "engine/fwx/fwx_types.h"

namespace tevk {

// 0, or below 0 for a section that doesn't hold together.
int fwx_read_net_section(std::istream& file);
int fwx_read_template_section(std::istream& file);
/// Passes over the section.
int fwx_read_compare_section(std::istream& file);
void fwx_free_sections();

/// What was read.
FWX_NETS& fwx_nets();
std::array<FWX_TEMPLATE_GROUP, 3>& fwx_template_groups();

// 0 past the end of the file.
uint16_t fwx_read_be16(std::istream& file);
uint32_t fwx_read_be32(std::istream& file);

}  // namespace tevk
