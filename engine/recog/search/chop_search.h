#pragma once
// Looks for a way to cut and join the groups of a span so that they read as a given text.
#include <string_view>

#include "engine/recog/search/word_span.h"

namespace tevk {

/// When it answers true, the region's groups are cut so, and the results are there.
bool search_chops_in_span(const WordSpan& span, std::u16string_view text, int font_id);

}  // namespace tevk
