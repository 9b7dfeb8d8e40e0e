#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Finds the batch's font groups among the page's fonts, or adds them. Letters get the number of their page font.
void assign_page_fonts(FCON_STATE& state);

}  // namespace tevk
