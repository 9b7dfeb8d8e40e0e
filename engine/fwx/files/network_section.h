#pragma once
// The networks of the shape file.
#include "engine/fwx/files/section_stream.h"
#include "engine/fwx/files/template_section.h"

namespace tevk {

/// Prototypes learn which network looks after them. Throws FwxSectionError.
FWX_NETS fwx_read_networks(std::istream& file, FWX_TEMPLATE_GROUPS& templates);

/// Each network for common cells looks after all classes that it knows. One for digits needs one for groups.
void fwx_write_networks(std::ostream& file, const FWX_NETS& nets);

}  // namespace tevk
