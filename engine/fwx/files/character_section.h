#pragma once
// The characters that a shape or language file knows.
#include "engine/fwx/files/section_stream.h"
#include "engine/fwx/fwx_types.h"

namespace tevk {

struct FWX_CHARACTERS {
  std::vector<FWX_GROUP> groups{};
  std::vector<FWX_CLASS> classes{};
};

/// Throws FwxSectionError.
FWX_CHARACTERS fwx_read_characters(std::istream& file);

/// Variants have up to 4 codes, and all characters together up to 255 different ones.
void fwx_write_characters(std::ostream& file, const FWX_CHARACTERS& characters);

}  // namespace tevk
