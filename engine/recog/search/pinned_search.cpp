#include "engine/recog/search/chop_search.h"

namespace tevk {

PinnedReading chop_span_to_text(const WordSpan& span, std::u16string_view, int) { return {.first = span.first}; }

}  // namespace tevk
