#pragma once
#include "engine/pdf/tags/tag_records.h"

namespace tevk {

/// Gives each paragraph the area that it covers: its lines and the room between them, without what lies around it.
void complete_paragboxes(TAGZONE_STATE& state);

}  // namespace tevk
