#include "engine/recog/search/chop_search.h"

namespace tevk {

bool search_chops_in_span(const WordSpan&, std::u16string_view, int) { return false; }

}  // namespace tevk
