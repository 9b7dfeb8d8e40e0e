#pragma once
#include "engine/fcon/groups/fonts_of_groups.h"

namespace tevk {

/// Finds faces and fixed pitches that the groups didn't show, by all letters of each font.
void complete_fonts(const GALLEY& galley, FontsOfGroups& fonts);

}  // namespace tevk
