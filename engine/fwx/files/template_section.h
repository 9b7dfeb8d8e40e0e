#pragma once
// The prototypes of the shape file.
#include "engine/fwx/files/section_stream.h"
#include "engine/fwx/fwx_types.h"

namespace tevk {

/// Replaces the groups that the section holds. Throws FwxSectionError.
void fwx_read_templates(std::istream& file, FWX_TEMPLATE_GROUPS& groups);

void fwx_write_templates(std::ostream& file, const FWX_TEMPLATE_GROUPS& groups);

}  // namespace tevk
