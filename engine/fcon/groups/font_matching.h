#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Finds the batch's font groups among the page's fonts, or adds them. Letters get the number of their page font, those
/// without a group one of the fonts beside them.
void assign_page_fonts(FCON_STATE& state);

}  // namespace tevk
