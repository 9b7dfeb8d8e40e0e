#pragma once
#include "engine/model/fonts/font_record.h"

namespace tevk {

/// Merges a font into the one before it in the list that is most like it; false when none is. It stays in the list.
bool merge_font_into_earlier(FONT_RECORD& font, bool use_outlines, const DLIST<FONT_RECORD>& fonts);

}  // namespace tevk
