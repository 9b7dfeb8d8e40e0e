#include "engine/blocking/text_underlines.h"

namespace tevk {

void remove_underlines(BlockingPage&) {}
void mark_underlined_lines(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
