#pragma once
// What the shape file holds besides its classes.
#include <istream>

#include "engine/fwx/fwx_types.h"

namespace tevk {

// 0, or below 0 for a section that doesn't hold together.
int fwx_read_net_section(std::istream& file);
int fwx_read_template_section(std::istream& file);
/// Passes over the section.
int fwx_read_compare_section(std::istream& file);
void fwx_free_sections();

/// Goes before the first cell: leaves out what the current model has no use for.
void fwx_fit_to_language();

// What was read
const FWX_NETS& fwx_nets();
const FWX_TEMPLATE_GROUPS& fwx_template_groups();

}  // namespace tevk
