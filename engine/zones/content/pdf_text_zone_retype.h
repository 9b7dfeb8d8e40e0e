#pragma once
#include "engine/zones/content/zone_check.h"

namespace tevk {

/// Makes graphics of the labels inside and around the drawings of a PDF page.
void pdf_text_zone_retype(ZONE_CHECK& zones, const CPage& page);

}  // namespace tevk
